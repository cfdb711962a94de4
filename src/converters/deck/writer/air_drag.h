// air_drag.h: air drag of the members in the wave-load input.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITAIRDRAG(DeckModel& MODEL);  // 0 or -1

}  // namespace quandel::deck
