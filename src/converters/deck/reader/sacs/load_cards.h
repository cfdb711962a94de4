// load_cards.h: the load cases of a SACS deck: LOADCN, LOAD, DEAD, WAVE, CURR and WIND cards.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills LOADCASES and lists them in the check file. 0, or -1 beyond a limit.
[[nodiscard]] int READLOAD(DeckModel& MODEL);

}  // namespace quandel::deck
