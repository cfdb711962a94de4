// non_structural_sets.h: the sets of the DUMMY, KEEP and DELETE cards.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITNSTRSET(DeckModel& MODEL);  // fills KDDELLIST; 0 or -1

}  // namespace quandel::deck
