/*
 * Derives the analysis and the attributes of a combination from its cases, and renews them when
 * the cases are replaced. The renewal describes the sum by its former and by its present cases;
 * what it had beyond the former description is laid over the present one. Number and complex flag
 * of the sum are read here, not set, so they must be in place before.
 */
#include "operations/sum_attributes.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace quandel {
namespace {

bool has(const RDRESREF& one, int code) {
  return std::ranges::find(one.attributes, code, &CaseAttribute::code) != one.attributes.end();
}

}  // namespace

void describeSum(RDRESREF& sum, std::span<const RDRESREF> cases) {
  constexpr int quasiStatic = 6;
  // No cases at all count as differing, which also keeps front() off an empty span.
  const bool areAlike = !cases.empty() && std::ranges::all_of(cases, [&](const RDRESREF& one) {
    const RDRESREF& first = cases.front();
    return one.analysis == first.analysis && one.complexFlag == first.complexFlag &&
           one.attributes == first.attributes;
  });
  if (areAlike) {
    sum.analysis = RDRESREF::combined + cases.front().analysisType();  // that may be a sum, too
    sum.attributes = cases.front().attributes;
  } else {
    sum.analysis = RDRESREF::combined + (sum.complexFlag == 1 ? quasiStatic : 0);
    sum.attributes = {{caseAttribute::staticLoadVector, 0, 0}};
  }
  for (CaseAttribute& attribute : sum.attributes) {
    if (attribute.code == caseAttribute::staticLoadVector) attribute.number = sum.number;
  }
}

void describeSumAnew(RDRESREF& sum, std::span<const RDRESREF> former,
                     std::span<const RDRESREF> cases) {
  // The old state has to be copied first, as describeSum overwrites analysis and attributes.
  const RDRESREF had = sum;
  RDRESREF before = sum;
  describeSum(before, former);
  describeSum(sum, cases);

  const auto isGiven = [&](const CaseAttribute& one) {
    if (one.code == caseAttribute::staticLoadVector) return false;
    // Load parameters are compared by value, not by number: if the former cases gave 1, a stored
    // 2.5 is the user's and a stored 1 is not.
    if (one.code == caseAttribute::loadParameter)
      return std::ranges::none_of(before.attributes, [&](const CaseAttribute& theirs) {
        return theirs.code == one.code && theirs.value == one.value;
      });
    // A sum of another kind than its cases has the attributes of still earlier ones.
    return had.analysis == before.analysis && !has(before, one.code) && !has(sum, one.code);
  };
  std::vector<CaseAttribute> given;
  std::ranges::copy_if(had.attributes, std::back_inserter(given), isGiven);
  // With nothing given, the static load vector must stay; the erasing below would take it out.
  if (given.empty()) return;
  // What is given wins over the same code from the cases: a given 2.5 replaces their load
  // parameter 2.
  std::erase_if(sum.attributes, [&](const CaseAttribute& one) {
    return (one.code == caseAttribute::staticLoadVector && one.value == 0) ||
           std::ranges::find(given, one.code, &CaseAttribute::code) != given.end();
  });
  sum.attributes.insert(sum.attributes.end(), given.begin(), given.end());
}

}  // namespace quandel
