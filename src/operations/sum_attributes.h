// sum_attributes.h: what a combination of result cases has from them.
#pragma once
#include <span>

#include "kiftool/result_records.h"

namespace quandel {

// Gives SUM the analysis and the attributes of its cases, such as their time. When they differ in
// these, it has none of them: it is a static case of its own.
void describeSum(RDRESREF& sum, std::span<const RDRESREF> cases);

// The same when it was described by its FORMER cases. It keeps what a user gave it: a load
// parameter, and what it has neither from the former nor from the present ones.
void describeSumAnew(RDRESREF& sum, std::span<const RDRESREF> former,
                     std::span<const RDRESREF> cases);

}  // namespace quandel
