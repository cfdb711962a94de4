// script_combinations.h: the load combinations and design conditions of the load-combination
// script.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITLCOMJS(const DeckModel& MODEL);
void WRITDESCOND(const DeckModel& MODEL);

}  // namespace quandel::deck
