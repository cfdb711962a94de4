// dynamic_case_order.h: the result cases of waves, in the order of response interface files.
#pragma once
#include <vector>

#include "kiftool/result_records.h"

namespace quandel {

struct DynamicCase {
  RDRESREF resultCase;
  CaseAttribute direction;  // radians
  CaseAttribute frequency;
};

// The dynamic result cases of the input file by wave direction and, within one, by frequency; equal
// ones by reference. A case stands there twice when its own record and its load case both tell
// direction and frequency. What the load case tells about the wave holds. -1: a case cannot be
// read, which was told.
[[nodiscard]] int RSTORF(std::vector<DynamicCase>& CASES);

}  // namespace quandel
