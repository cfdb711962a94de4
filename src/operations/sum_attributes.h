// sum_attributes.h: what a combination of result cases has from them.
#pragma once
#include <span>
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

// Gives SUM the analysis and the attributes of its cases, such as their time. When they differ in
// these, it has none of them: it is a static case of its own. CASES: one or more.
void describeSum(RDRESREF& sum, std::span<const RDRESREF> cases);

// The same for a sum that was described by its FORMER cases: what a user has given it since, such
// as a load parameter, stays. Answers what the cases have now where he gave something else.
std::vector<CaseAttribute> describeSumAnew(RDRESREF& sum, std::span<const RDRESREF> former,
                                           std::span<const RDRESREF> cases);

}  // namespace quandel
