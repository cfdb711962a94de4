/*
 * Turns cards into rows of AREALIST and sets of DUMMYLIST. An area is complete with its one card,
 * while a dummy set depends on the order of cards: DUMMY opens a set, and the KEEP and DELETE
 * cards behind it fill the last one. A full table ends the reader with an error; a full joint list
 * costs the rest of the card.
 */
#include "converters/deck/reader/sacs/area_dummy_reader.h"

#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

bool isEmpty(const DummySet& set) {
  return set.label.blank() && set.keep.empty() && set.remove.empty();
}

// Adds the joints of a KEEP or DELETE card; beyond the limit the rest of the card is left out.
void addJoints(const CardFields& card, std::vector<Name<4>>& joints, std::size_t limit,
               const Message& message) {
  // Fourteen names of four columns with a gap between them: 8-11, 13-16 and so on to 73-76.
  for (int column = 8; column <= 73; column += 5) {
    const Name<4> joint = card.text(column, column + 3);
    if (joint.blank()) continue;
    if (joints.size() == limit) {
      sayLeftOut(message, limit);
      return;
    }
    joints.push_back(joint);
  }
}

}  // namespace

int READAREA(DeckModel& MODEL) {
  int cards = 0;
  for (const std::string& line : dataCards(lists::areas)) {
    const CardFields card(line);
    if (card.isBlank(5, 78)) continue;
    ++cards;
    const std::string flag = upperCase(card.text(80, 80));
    // These cards are counted above, so the warning includes them although they add no area.
    if (flag == "D" || flag == "I") continue;
    Area area{.identifier = card.text(5, 6)};
    // Blank names are stored too, so that a joint keeps its place among the seven.
    for (int i = 0; i < 7; ++i) area.joint[i] = card.text(51 + 4 * i, 54 + 4 * i);
    if (MODEL.AREALIST.add(area) == 0) {
      return limitReached(messages::tooManyAreas, MODEL.AREALIST.limit(), messages::badArea);
    }
  }
  if (cards > 0) {
    nameLeftOut(Output::check, {"Warning: " + std::to_string(cards) +
                                " AREA card(s): what acts on their areas is not converted."});
  }
  return 0;
}

int READDUMMY(DeckModel& MODEL) {
  constexpr std::size_t mostKept = 20, mostDeleted = 1000;
  Table<DummySet>& sets = MODEL.DUMMYLIST;
  for (const std::string& line : CONVERSIONRUN.cards(lists::nonStructural)) {
    const CardFields card(line);
    const std::string key = cardKey(line);
    if (key == "DUMM") {
      // A set without name and joints gives way to the next DUMMY card. Removing it before the add
      // keeps it from using up the limit.
      const bool isHead = !sets.empty() && isEmpty(sets(sets.size()));  // the card before
      if (isHead) sets.removeLast();
      if (sets.add({.label = card.text(7, 14)}) == 0) {
        return limitReached(messages::tooManyDummyCards, sets.limit(), messages::badNonStructural);
      }
    } else if (sets.empty()) {
      nameLeftOut(Output::log, {"Warning: Card before the first DUMMY card skipped:", line});
    } else if (key == "KEEP") {
      addJoints(card, sets(sets.size()).keep, mostKept, messages::tooManyKeptJoints);
    } else if (key == "DELE") {
      addJoints(card, sets(sets.size()).remove, mostDeleted, messages::tooManyDeletedJoints);
    }
  }
  return 0;
}

}  // namespace quandel::deck
