// script_conditions.h: the load conditions of the load-combination script.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITLCNDJS(DeckModel& MODEL);  // fills WLCNUM

}  // namespace quandel::deck
