// load_cards.h: the load cases of a StruCAD*3D deck: LOAD, DEAD, CURR and WAVE cards.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int READS3DLOAD(DeckModel& MODEL);  // LCNAMES and LOADCASES; 0 or -1

}  // namespace quandel::deck
