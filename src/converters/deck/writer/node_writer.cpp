/*
 * Puts the node records of a deck model and, beside them, the rows of the joint table. WRITJOINT
 * puts numbers for the whole joint list and then the coordinates, and names the joints as it goes
 * when RELTABLES asks for all. Otherwise WRITAREAJNT, called after it, names just the joints of
 * areas. Both name a joint through putJointName, and externalNode settles the number shown to
 * users.
 */
#include "converters/deck/writer/node_writer.h"

#include <unordered_set>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "foundation/text/number_text.h"

namespace quandel::deck {

namespace {

constexpr int someJoints = 0, allJoints = 1;  // what CONVERSIONRUN.RELTABLES has named

}  // namespace

// A name that reads as zero or a negative number also falls back to the position. Joint "101" in
// row 1 gives 101, or 1 when JOINTALNUM is set.
int externalNode(const DeckModel& model, int joint) {
  if (CONVERSIONRUN.JOINTALNUM) return joint;
  int number = 0;
  const bool isNumber = TXTOI4(model.JOINTLIST(joint).name.view(), number) == 0;
  return isNumber && number > 0 ? number : joint;
}

void putJointTableHead() {
  put(Output::check, "");
  put(Output::check, "Relation table: SACS JOINT - Velto concept and node data");
  put(Output::check, "SACS           Velto                       ");
  put(Output::check,
      "Joint name     Concept name   Node number   X           Y           Z            ");
  put(Output::check, std::string(81, '-'));
}

void putJointName(const DeckModel& model, int joint, int nameColumns) {
  constexpr std::size_t longestName = 4;
  const Joint& row = model.JOINTLIST(joint);
  const std::string name(trimmedBoth(row.name.view()));
  // A longer name gets neither a card nor a table row. Without reports the card is still put, but
  // the row is not.
  if (name.size() > longestName) return;
  const std::string node = "Jt" + name;
  putNamed("TDNODE", joint, node, nameColumns);
  if (!CONVERSIONRUN.REPORTFLAG) return;
  const double scale = model.LENFAC;
  put(Output::check, "(A,10X,A,7X,I11,3X,3(F10.3,A))",
      {padded(name, 5), padded(node, nameColumns), externalNode(model, joint), row.at[0] * scale,
       "  ", row.at[1] * scale, "  ", row.at[2] * scale, "  "});
}

void WRITJOINT(const DeckModel& MODEL) {
  constexpr int columnsOfNames = 8;
  const int count = MODEL.JOINTLIST.size();
  const bool areNamed = CONVERSIONRUN.RELTABLES == allJoints;
  if (areNamed && CONVERSIONRUN.REPORTFLAG && count > 0) putJointTableHead();
  for (int i = 1; i <= count; ++i) {
    putRecord(GNODE{.number = externalNode(MODEL, i), .internal = i});
    if (areNamed) putJointName(MODEL, i, columnsOfNames);
  }
  // A loop of its own keeps the coordinates behind all GNODE records. They refer to the internal
  // number i, not to the external one.
  for (int i = 1; i <= count; ++i) {
    const Vector& at = MODEL.JOINTLIST(i).at;
    putRecord(fem::GCOORD{
        .node = i, .at = {at[0] * MODEL.LENFAC, at[1] * MODEL.LENFAC, at[2] * MODEL.LENFAC}});
  }
}

int WRITAREAJNT(const DeckModel& MODEL) {
  constexpr std::size_t mostJoints = 5000;
  if (MODEL.AREALIST.empty() || CONVERSIONRUN.RELTABLES == allJoints) return 0;
  if (CONVERSIONRUN.RELTABLES == someJoints) putJointTableHead();
  std::unordered_set<JointName, NameHash> seen;
  for (const Area& area : MODEL.AREALIST) {
    for (const Name<4>& written : area.joint) {
      if (written.blank()) continue;
      const JointName name = JointName::right(written.view());
      // Names are compared right-aligned, so "101 " and " 101" count as one joint. Names not found
      // count towards the limit too; the one after 5000 ends the work with a message but still
      // returns 0.
      if (!seen.insert(name).second) continue;
      if (seen.size() > mostJoints) {
        sayLeftOut(messages::tooManyAreaJoints, mostJoints);
        return 0;
      }
      const int joint = MODEL.JOINTLIST.find(name);
      if (joint == 0) {
        sayLeftOut(messages::boundaryJointNotFound, 0, name.left().view());
        continue;
      }
      int number = 0;
      // The number itself is not used: reading it only shows whether the name can serve as a node
      // number. With JOINTALNUM that does not matter.
      const int status = CONVERSIONRUN.JOINTALNUM ? 0 : TXTOI4(name.view(), number);
      if (status != 0) return status;
      putJointName(MODEL, joint);
    }
  }
  return 0;
}

}  // namespace quandel::deck
