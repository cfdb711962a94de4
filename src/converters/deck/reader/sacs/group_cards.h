// group_cards.h: the GRUP cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills GROUPLIST and adds the sections of tubes and tapered segments. 0, 1 with a warning, -1.
[[nodiscard]] int READGRUP(DeckModel& MODEL, int ESTIMATE);

}  // namespace quandel::deck
