#include "operations/sum_attributes.h"

#include <algorithm>

namespace quandel {

void describeSum(RDRESREF& sum, std::span<const RDRESREF> cases) {
  constexpr int staticLoadVector = 10, quasiStatic = 6;
  const RDRESREF& first = cases.front();
  const bool areAlike = std::ranges::all_of(cases, [&](const RDRESREF& one) {
    return one.analysis == first.analysis && one.complexFlag == first.complexFlag &&
           one.attributes == first.attributes;
  });
  if (areAlike) {
    sum.analysis = RDRESREF::combined + first.analysisType();  // that may be a sum, too
    sum.attributes = first.attributes;
  } else {
    sum.analysis = RDRESREF::combined + (sum.complexFlag == 1 ? quasiStatic : 0);
    sum.attributes = {{staticLoadVector, 0, 0}};
  }
  for (CaseAttribute& attribute : sum.attributes) {
    if (attribute.code == staticLoadVector) attribute.number = sum.number;
  }
}

}  // namespace quandel
