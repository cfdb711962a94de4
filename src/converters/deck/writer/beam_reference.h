// beam_reference.h: material, section, releases and offsets of a SACS beam element.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITBEAMREF(DeckModel& MODEL, int MEMBER);  // GELREF1; 0 or -1
[[nodiscard]] int WRITWBREF(DeckModel& MODEL, int MEMBER);    // that of a wishbone; 0 or -1

}  // namespace quandel::deck
