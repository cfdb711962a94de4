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
// ones by reference. A case's own direction and frequency count, then those of the load case behind
// it; when they contradict each other, the user is told. A case with a wave of its own stands there
// twice when the WDRESREF of its reference tells the same wave. WITHOUTWAVE: the other dynamic
// ones, but for time steps. -1: a case cannot be read, which was told.
[[nodiscard]] int RSTORF(std::vector<DynamicCase>& CASES, std::vector<RDRESREF>& WITHOUTWAVE);

// Which directions or frequencies of waves are the same: analyses may round one differently, such
// as 120 degrees to 2.094395 and to 2.0943951.
class WaveValues {
 public:
  WaveValues(const std::vector<DynamicCase>& cases, CaseAttribute DynamicCase::*value);
  int keyOf(float value) const;  // higher ones of higher values

 private:
  std::vector<float> least_;  // of those that are the same
};

}  // namespace quandel
