#include "converters/deck/reader/member_list.h"

#include <algorithm>
#include <string>

#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

void beginMemberList(std::string_view program) {
  putRemark(Output::memberList, "%   ");
  putRemark(Output::memberList,
            "%       " + std::string(program) + " --> FEM: MEMBER AND ELEMENT LIST ");
  for (const char* line : {"% ====================================================",
                           "% This file may be used to create members in Arboline.",
                           "% READ in the FEM file and then execute these commands.",
                           "% ===================================================="}) {
    putRemark(Output::memberList, line);
  }
}

void listMember(const DeckModel& MODEL, int row, const CardFields& card) {
  const Member& member = MODEL.MEMBERLIST(row);
  put(Output::memberList,
      "% element= " + integerColumns(row, 5) + " node1= " + member.end[0].text() +
          " node2= " + member.end[1].text() + "  " + std::string(card.text(81, 89)));
  std::string name = padded(card.text(8, 15), 8);
  std::ranges::replace(name, ' ', '_');
  std::string nodes;
  for (int end = 0; end < 2; ++end) {
    if (CONVERSIONRUN.JOINTALNUM && member.deckEnd[end] == 0) return;
    nodes +=
        CONVERSIONRUN.JOINTALNUM ? integerColumns(member.deckEnd[end], 5) : member.end[end].text();
  }
  put(Output::memberList, "CREATE MEMBER " + name + nodes + " END ");
}

void endMemberList() {
  putRemark(Output::memberList, "% ====================THE END=========================");
}

void RepeatedCards::add(std::span<const std::string> cards) {
  constexpr std::size_t dataColumns = 80;
  std::string all;
  for (const std::string& card : cards) all += padded(card.substr(0, dataColumns), dataColumns);
  if (known_.insert(all).second) return;
  put(Output::check, "Warning: " + std::string(kind_) +
                         " card stands in the deck again. Each one is a " + lowerCase(kind_) + ":");
  put(Output::check, cards.front());
}

}  // namespace quandel::deck
