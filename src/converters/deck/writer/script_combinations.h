// script_combinations.h: the load combinations and design conditions of the load-combination
// script.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITLCOMJS(const DeckModel& MODEL);   // all load combinations
void WRITDESCOND(const DeckModel& MODEL);  // the design conditions of AMOD cards

}  // namespace quandel::deck
