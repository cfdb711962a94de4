// member_segments.h: members take the values of their group and are divided into its segments.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Appends the new joints and members, and moves the loads. -1 when a group or joint is missing or a
// table is full.
[[nodiscard]] int SEGMENTMEMB(DeckModel& MODEL);

}  // namespace quandel::deck
