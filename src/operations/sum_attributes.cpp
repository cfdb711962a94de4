#include "operations/sum_attributes.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace quandel {

namespace {

constexpr int staticLoadVector = 10;

using Attributes = std::vector<CaseAttribute>;

const CaseAttribute* find(const Attributes& attributes, int code) {
  const auto found = std::ranges::find(attributes, code, &CaseAttribute::code);
  return found == attributes.end() ? nullptr : &*found;
}
// Also under another number, which CHANGE gives.
bool tell(const Attributes& attributes, const CaseAttribute& one) {
  const CaseAttribute* const same = find(attributes, one.code);
  return same != nullptr && same->value == one.value;
}

}  // namespace

void describeSum(RDRESREF& sum, std::span<const RDRESREF> cases) {
  constexpr int quasiStatic = 6;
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

std::vector<CaseAttribute> describeSumAnew(RDRESREF& sum, std::span<const RDRESREF> former,
                                           std::span<const RDRESREF> cases) {
  RDRESREF before = sum, now = sum;
  if (!former.empty()) describeSum(before, former);
  describeSum(now, cases);
  if (before.analysis == now.analysis && before.attributes == now.attributes) return {};

  const auto isGiven = [&](const CaseAttribute& own) {
    if (own.code == staticLoadVector && own.value == 0) return false;  // it stands for none
    if (former.empty()) return find(now.attributes, own.code) == nullptr;
    return !tell(before.attributes, own) && !std::ranges::all_of(former, [&](const RDRESREF& one) {
      return tell(one.attributes, own);
    });
  };
  const bool isAnyGiven = std::ranges::any_of(sum.attributes, isGiven);
  if (!isAnyGiven || sum.analysis == before.analysis) sum.analysis = now.analysis;

  Attributes attributes, others;
  for (CaseAttribute own : sum.attributes) {
    const CaseAttribute* const renewed = find(now.attributes, own.code);
    const CaseAttribute* const old = find(before.attributes, own.code);
    if (!isGiven(own)) {
      if (renewed == nullptr) continue;
      own.value = renewed->value;
      if (old == nullptr || own.number == old->number) own.number = renewed->number;
    } else if (renewed != nullptr && renewed->value != own.value) {
      others.push_back(*renewed);
    }
    attributes.push_back(own);
  }
  for (const CaseAttribute& renewed : now.attributes) {
    if (find(sum.attributes, renewed.code) != nullptr) continue;
    // Who gave the sum others may have taken this one out.
    const bool isLeftOut =
        isAnyGiven && (renewed.code == staticLoadVector || find(before.attributes, renewed.code));
    if (!isLeftOut) attributes.push_back(renewed);
  }
  sum.attributes = std::move(attributes);
  return others;
}

}  // namespace quandel
