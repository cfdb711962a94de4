// segment_loads.h: the loads on a member that was divided go to its segments.
#pragma once
#include <span>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// MEMBER between the joints A and B now is the first of the rows SEGMENTS, which meet in the joints
// NEWJOINTS. Answers -1 after message 98, beyond 4,000,000 loads.
[[nodiscard]] int SEGLOADS(DeckModel& MODEL, const JointName& A, const JointName& B,
                           std::span<const int> SEGMENTS, std::span<const JointName> NEWJOINTS);

}  // namespace quandel::deck
