// seastate_writer.h: the load block of the wave-load input: depths, currents, winds, seastates.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills WINDIDX and NWINDIDX, and writes the wind map. 0 or -1.
[[nodiscard]] int putSeastates(DeckModel& model);

}  // namespace quandel::deck
