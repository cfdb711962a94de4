/*
 * Writes the member table of the check file: the heading, then a row for each call. A row is
 * gathered in three strings, for the end names, the nodes in the model and the nodes of the deck,
 * and the last is added only when it differs.
 */
#include "converters/deck/writer/member_table.h"

#include "converters/deck/run_state.h"
#include "converters/deck/writer/node_writer.h"

namespace quandel::deck {

void putMemberTableHead() {
  put(Output::check, "");
  put(Output::check, "Relation table: SACS MEMBER BY END JOINTS - Velto element data");
  put(Output::check,
      "     SACS                     Velto                       End nodes         Original ends "
      "(if different)");
  put(Output::check,
      "     End1     End2   Segment  Element number     Type     End1     End2     End1     End2");
  put(Output::check, std::string(104, '-'));
}

void putMemberTableRow(const DeckModel& MODEL, int member) {
  const Member& row = MODEL.MEMBERLIST(member);
  const auto number = [&MODEL](int joint) {
    return "   " + integerColumns(externalNode(MODEL, joint), 6);
  };
  std::string line, nodes, deckNodes;
  for (int end = 0; end < 2; ++end) {
    const int joint = MODEL.JOINTLIST.find(row.end[end]);
    const int given = row.deckEnd[end];
    // An original joint outside the list is replaced by the present one, so this end alone does
    // not bring out the extra columns.
    const bool isKnown = given >= 1 && given <= MODEL.JOINTLIST.size();
    line += "    " + row.end[end].text();
    nodes += number(joint);
    deckNodes += number(isKnown ? given : joint);
  }
  line += integerColumns(row.segment, 10) + "      " + integerColumns(member, 10) + "  Beam_2n";
  put(Output::check, line + nodes + (deckNodes == nodes ? "" : deckNodes));
}

}  // namespace quandel::deck
