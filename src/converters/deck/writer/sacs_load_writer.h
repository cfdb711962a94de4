// sacs_load_writer.h: the load cases of a SACS deck in the model and in the wave-load input.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills WINDIDX and NWINDIDX. 0 or -1.
[[nodiscard]] int WRITLOADSACS(DeckModel& MODEL);

}  // namespace quandel::deck
