// joint_reader.h: the JOINT cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills JOINTLIST and SUPPORTLIST, and clears CONVERSIONRUN.ALLDRY when a joint is wet. 0 or -1.
[[nodiscard]] int READJOIN(DeckModel& MODEL);

}  // namespace quandel::deck
