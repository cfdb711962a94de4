// card_sorting.h: the lines of a SACS deck by the kind of their cards, and the units of the deck.
#pragma once
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"
#include "converters/deck/reader/load_case_names.h"

namespace quandel::deck {

std::string cardKey(std::string_view line);  // columns 1-4 in capitals, the key of its kind
bool isPassedOver(std::string_view line);    // blank lines and remarks
bool endsDeck(std::string_view line);
bool isLoadCase(std::string_view line);  // a LOADCN card
bool isLoadLine(std::string_view line);  // a LOAD card with a load

struct SortedDeck {
  RenamedCases renamed;
  bool hasRenamed = false;
  bool hasLoadData = false;
  bool hasGroupOverrides = false;
  bool hasLdopt = false, hasOptions = false;
  Name<2> ldoptUnits, optionsUnits;
};

// Fills CONVERSIONRUN.cards with all but the MEMOV cards, reads the LDOPT and OPTIONS cards and
// lists in the check and the log file what is not converted. 0, or -2 (LDOPT) or -3 (OPTIONS) for a
// card that can't be read.
[[nodiscard]] int sortCards(DeckModel& MODEL, SortedDeck& DECK);
// Sorts the MEMOV cards, with the LOADCN and WAVE cards that tell their load cases. Answers whether
// there are any.
bool sortMemberOverrides();
// Sets UNITSYS and the factors of the deck, and converts the values of the LDOPT card. 0 or -1.
[[nodiscard]] int settleUnits(DeckModel& MODEL, const SortedDeck& DECK);

}  // namespace quandel::deck
