// direction_sets.h: coefficients by wave direction in the wave-load input.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITCGWD(const DeckModel& MODEL);  // the sets, then the members that have each

}  // namespace quandel::deck
