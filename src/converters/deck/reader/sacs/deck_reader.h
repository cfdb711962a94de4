// deck_reader.h: the cards of a SACS deck go to their readers.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Sorts the deck, settles its units and runs the readers. 0, or below 0: -2 LDOPT, -3 OPTIONS
// unreadable, -1 anything else.
[[nodiscard]] int READSACS(DeckModel& MODEL);
// The second pass, after the members are segmented: the MEMOV cards. 0 or -1.
[[nodiscard]] int READPASS2(DeckModel& MODEL);

}  // namespace quandel::deck
