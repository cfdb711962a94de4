// area_dummy_reader.h: the AREA, DUMMY, KEEP and DELETE cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fill AREALIST and DUMMYLIST. 0 or -1.
[[nodiscard]] int READAREA(DeckModel& MODEL);
[[nodiscard]] int READDUMMY(DeckModel& MODEL);

}  // namespace quandel::deck
