// wave_load_geometry.h: the geometry block of the wave-load input, with the flooded members.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Also writes the head of the cross-section table. 0, or 1 when a member's group is missing.
[[nodiscard]] int putWaveLoadGeometry(const DeckModel& model);

}  // namespace quandel::deck
