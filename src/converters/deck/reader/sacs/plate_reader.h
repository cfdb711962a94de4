// plate_reader.h: the PGRUP and PLATE cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills PGRUPLIST and PGRUPTYPE; COUNT becomes the number of cards read. 0 or -1.
[[nodiscard]] int READPGRUP(DeckModel& MODEL, int& COUNT);
// Fills PLATELIST, and adds groups for plates without a label. 0 or -1.
[[nodiscard]] int READPLATE(DeckModel& MODEL);

}  // namespace quandel::deck
