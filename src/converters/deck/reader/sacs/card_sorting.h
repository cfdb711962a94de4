// card_sorting.h: the lines of a SACS deck by the kind of their cards, and the units of the deck.
#pragma once
#include "converters/deck/model_tables.h"
#include "converters/deck/reader/load_case_names.h"

namespace quandel::deck {

struct SortedDeck {
  RenamedCases renamed;
  bool hasRenamed = false;
  bool hasLdopt = false, hasOptions = false;
  bool tellsLdopt = false;  // one of them has more than its name
  Name<2> ldoptUnits, optionsUnits;
  bool hasShearDeformation = false;  // SD on OPTIONS
};

// Fills CONVERSIONRUN.cards, reads the LDOPT and OPTIONS cards and lists in the check and the log
// file what is not converted. Lists of overrides have the LOADCN and WAVE cards that tell their
// load cases, too. 0, or -2 (LDOPT) or -3 (OPTIONS) for a card that can't be read.
[[nodiscard]] int sortCards(DeckModel& model, SortedDeck& deck);
// Sets the units of the deck, and converts the values of the LDOPT card. 0 or -1.
[[nodiscard]] int settleUnits(DeckModel& model, const SortedDeck& deck);

}  // namespace quandel::deck
