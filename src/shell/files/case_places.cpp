#include "shell/files/case_places.h"

#include <algorithm>

namespace quandel {

void CasePlaces::begin(const CasesThere& all, const ResultCases& cases, bool withWaves) {
  all_ = all;
  cases_ = &cases;
  withWaves_ = withWaves;
  tried_.clear();
  areBehindAll_ = false;
  if (!hasBegun_) offsets_ = nextTo(cases);
  hasBegun_ = true;  // the chosen superelements go on together
  tried_.insert({offsets_.resultCase, offsets_.loadCase});
}

bool CasePlaces::acceptsWaves() {
  if (std::exchange(withWaves_, true)) return true;
  const MergeOffsets before = std::exchange(offsets_, nextTo(*cases_));
  tried_ = {{offsets_.resultCase, offsets_.loadCase}};
  areBehindAll_ = false;
  return offsets_ == before;
}

MergeOffsets CasePlaces::nextTo(const ResultCases& cases) const {
  MergeOffsets offsets = behindAll();
  const int run = chosen_.highestRun;
  if (cases.highestRun() <= run) return offsets;
  int first = 0, firstLoad = 0;
  for (const auto& [reference, one] : cases.all()) {
    if (one.run != run + 1) continue;
    if (first == 0) first = reference;
    const auto loads = loads_.find(reference);
    if (loads == loads_.end() || loads->second.empty()) continue;
    const int lowest = std::ranges::min(loads->second);
    firstLoad = firstLoad == 0 ? lowest : std::min(firstLoad, lowest);
  }
  MergeOffsets found = offsets;
  if (first > 0) found.resultCase = first - 1;
  if (firstLoad > 0) found.loadCase = firstLoad - 1;
  if (withWaves_) {
    found.loadCase = found.resultCase;
  } else if (found.loadCase < chosen_.lastLoadCase()) {
    found.loadCase = offsets.loadCase;
  }
  return isFree(found) ? found : offsets;
}

bool CasePlaces::isFree(const MergeOffsets& offsets) const {
  return offsets.resultCase >= 0 && offsets.loadCase >= chosen_.lastLoadCase();
}

MergeOffsets CasePlaces::behindAll() const {
  const CaseOffsets cases = offsetsBehind(all_.numbers, withWaves_);
  return {.resultCase = cases.resultCase, .run = chosen_.highestRun, .loadCase = cases.loadCase};
}

bool CasePlaces::moveTo(int resultCase, int loadCase) {
  MergeOffsets offsets = behindAll();
  offsets.resultCase = resultCase;
  offsets.loadCase = withWaves_ ? resultCase : loadCase;
  if (!isFree(offsets) || !tried_.insert({offsets.resultCase, offsets.loadCase}).second)
    return moveBehindAll();
  return std::exchange(offsets_, offsets) != offsets;
}

bool CasePlaces::moveBehindAll() {
  areBehindAll_ = true;
  const MergeOffsets offsets = behindAll();
  return std::exchange(offsets_, offsets) != offsets;
}

// The cases from this one on: those in front of it have their places.
bool CasePlaces::moveRest(int reference) {
  if (reference <= offsets_.resultCase) return moveBehindAll();  // no case of the file can have it
  const int by = behindAll().resultCase + 1 - reference;
  if (offsets_.laterFrom > 0 || by <= 0) return moveBehindAll();
  offsets_.laterFrom = reference - offsets_.resultCase;
  offsets_.laterBy = by;
  offsets_.areWaves = withWaves_;
  return true;
}

bool CasePlaces::accepts(const RDRESREF& one) {
  if (!areBehindAll_ && !isInPlace(one)) return false;
  references_.push_back(one.reference);
  return true;
}

// Otherwise there are other offsets.
bool CasePlaces::isInPlace(const RDRESREF& one) {
  const RDRESREF* there = cases_->at(one.reference);
  const RDRESREF* const same = sameCase(*cases_, one);
  const RDRESREF* const own = own_->at(one.reference);
  if (own != nullptr && !isSameCase(*own, one)) there = own;
  if (same == there) return true;  // there is neither, or it is the same one
  if (same == nullptr) return !moveRest(one.reference);
  const int later = offsets_.laterFrom + offsets_.resultCase + offsets_.laterBy;
  if (offsets_.laterFrom > 0 && one.reference >= later) return !moveBehindAll();
  return !moveTo(offsets_.resultCase + same->reference - one.reference, offsets_.loadCase);
}

bool CasePlaces::accepts(const RBLODCMB& one) {
  const auto there = loads_.find(one.reference);
  if (areBehindAll_ || withWaves_ || there == loads_.end() || there->second.empty() ||
      one.loads.empty())
    return true;
  const int shift = there->second.front() - one.loads.front().reference;
  // There they have the numbers of a file without loads (absent_loads.h): so they may here.
  return shift == 0 || shift == -offsets_.loadCase ||
         !moveTo(offsets_.resultCase, offsets_.loadCase + shift);
}

}  // namespace quandel
