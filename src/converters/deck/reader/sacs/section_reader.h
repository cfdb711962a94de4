// section_reader.h: the SECT cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int READSECT(DeckModel& MODEL);  // fills SECTIONLIST; 0 or -1

}  // namespace quandel::deck
