/*
 * Writes the member list, a file of remarks and CREATE commands, and finds members and plates that
 * the deck repeats. The list is written in order: beginMemberList, listMember for a row,
 * endMemberList. RepeatedCards works apart from it: add builds a key from each set of cards and
 * reports a known one at once in the check file, and tell sums up at the end.
 */
#include "converters/deck/reader/member_list.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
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

void listMember(const DeckModel& model, int row, const CardFields& card) {
  const Member& member = model.MEMBERLIST(row);
  put(Output::memberList,
      "% element= " + integerColumns(row, 5) + " node1= " + member.end[0].text() +
          " node2= " + member.end[1].text() + "  " + std::string(card.text(81, 89)));
  std::string name = padded(card.text(8, 15), 8);
  // The name has to stay one word in the command: " 101 102" becomes "_101_102".
  std::ranges::replace(name, ' ', '_');
  std::string nodes;
  for (int end = 0; end < 2; ++end) {
    // With JOINTALNUM the command takes joint numbers, and 0 is a joint without one. The element
    // remark above has been written by then, so the row still shows in the list.
    if (CONVERSIONRUN.JOINTALNUM && member.deckEnd[end] == 0) return;
    nodes +=
        CONVERSIONRUN.JOINTALNUM ? integerColumns(member.deckEnd[end], 5) : member.end[end].text();
  }
  put(Output::memberList, "CREATE MEMBER " + name + nodes + " END ");
}

void endMemberList() {
  putRemark(Output::memberList, "% ====================THE END=========================");
}

// Takes the cards of one member or plate together, its own card first; `cards` must not be empty.
void RepeatedCards::add(std::span<const std::string> cards) {
  using Columns = std::pair<int, int>;
  constexpr Columns ofMember[] = {{8, 11}, {12, 15}, {17, 19}};  // joints, group
  constexpr Columns ofPlate[] = {{7, 10}, {12, 15}, {16, 19}, {20, 23}, {24, 27}, {28, 30}};
  const bool isMember = kind_ == "MEMBER";
  const std::span<const Columns> fields =
      isMember ? std::span<const Columns>(ofMember) : std::span<const Columns>(ofPlate);
  const CardFields card(cards.front());
  std::vector<std::string> parts;
  for (const auto& [first, last] : fields) parts.emplace_back(trimmedBoth(card.text(first, last)));
  const bool isTurned = isMember && parts[1] < parts[0];  // either joint may be first
  if (isTurned) std::swap(parts[0], parts[1]);
  std::string all;
  // The blank keeps fields apart: "1" and "23" would otherwise read like "12" and "3".
  for (const std::string& part : parts) all += part + " ";
  for (const std::string& line : cards) {
    if (!isOffsetsCard(line)) continue;
    std::string offsets = padded(CardFields(line).text(36, 71), 36);
    // The first 18 columns are the offsets of the first end. They trade places with those of the
    // second when the joints do, so a member typed from 102 to 101 has the same key as its twin
    // from 101 to 102.
    if (isTurned) std::rotate(offsets.begin(), offsets.begin() + 18, offsets.end());
    all += offsets;
  }
  if (known_.insert(all).second) return;
  // Counts the repeats, not the first card: a member that stands there three times counts 2. The
  // first repeat is the example in tell.
  if (count_++ == 0) example_ = trimmedBoth(isMember ? card.text(8, 15) : card.text(7, 10));
  put(Output::check, "Warning: " + std::string(kind_) +
                         " stands in the deck again. Each one is a " + lowerCase(kind_) + ":");
  put(Output::check, cards.front());
}

void RepeatedCards::tell() const {
  if (count_ == 0) return;
  say(asNews,
      {"WARNING: {} {}(S) STAND IN THE DECK TWICE, AND HAVE DOUBLE STIFFNESS, SUCH AS",
       "         {}. THE CHECK FILE HAS ALL OF THEM."},
      count_, kind_, example_);
}

}  // namespace quandel::deck
