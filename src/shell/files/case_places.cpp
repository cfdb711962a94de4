/*
 * Finds numbers for the cases and loads of a merged file by trial: the file is read with the
 * current offsets, and each case and load is checked against what other superelements have. An
 * answer of false means that the offsets have changed and the file must be read again, after
 * `offsets` has cleared what the last reading noted. `begin` comes before each file and `keep`
 * after it, so that later files follow the loads of earlier ones. The trials end because each
 * result offset is tried once at most, after which the cases go behind all others and are no
 * longer checked.
 */
#include "shell/files/case_places.h"

#include <algorithm>

namespace quandel {

// Only the first file gets fresh offsets; later ones start from those that the last file ended
// with, except for its table of loads.
void CasePlaces::begin(const CasesThere& all, const ResultCases& cases, bool withWaves) {
  all_ = all;
  cases_ = &cases;
  withWaves_ = withWaves;
  tried_.clear();
  areBehindAll_ = areLoadsFinal_ = false;
  offsets_.loads = nullptr;
  if (!hasBegun_) offsets_ = nextTo(cases);
  hasBegun_ = true;  // the chosen superelements go on together
  tried_.insert(offsets_.resultCase);
}

// With equal offsets for results and loads a wave already fits, and only the table of single loads
// has to go. Otherwise both are chosen anew, and the tried offsets, which were for separate
// numbers, are forgotten.
bool CasePlaces::acceptsWaves() {
  if (std::exchange(withWaves_, true)) return true;
  const MergeOffsets before = offsets_;
  if (offsets_.resultCase == offsets_.loadCase) {
    offsets_.loads = nullptr;
    offsets_.areWaves = offsets_.laterFrom > 0;
    return offsets_ == before;
  }
  offsets_ = nextTo(*cases_);
  tried_ = {offsets_.resultCase};
  areBehindAll_ = false;
  return offsets_ == before;
}

// Lets the file's case 1 fall on the first case that others have in the next run: if that is 21,
// the result offset is 20, and a lowest load of 8 gives the load offset 7. A load offset that
// would reach into the loads of the chosen superelements is replaced by the one behind all.
MergeOffsets CasePlaces::nextTo(const ResultCases& cases) const {
  MergeOffsets offsets = behindAll();
  const int run = chosen_.highestRun;
  if (cases.highestRun() <= run) return offsets;
  const auto isNext = [&](const auto& one) { return one.second.run == run + 1; };
  const auto next = std::ranges::find_if(cases.all(), isNext);
  const int first = next == cases.all().end() ? 0 : next->first, firstLoad = loads_.lowest(run + 1);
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

// The load cases keep the offset that they have in all files; those of waves go with these.
bool CasePlaces::moveTo(int resultCase) {
  // An offset that was tried before would lead round in a circle, so it sends the cases behind all
  // others instead.
  MergeOffsets offsets = offsets_;
  offsets.laterFrom = offsets.laterBy = 0;
  offsets.areWaves = false;
  offsets.resultCase = resultCase;
  if (withWaves_) offsets.loadCase = resultCase;
  if (!isFree(offsets) || !tried_.insert(resultCase).second) return moveBehindAll();
  return std::exchange(offsets_, offsets) != offsets;
}

bool CasePlaces::moveBehindAll() {
  areBehindAll_ = true;
  MergeOffsets offsets = behindAll();
  // Without waves the loads are placed independently of the results and keep what was found for
  // them.
  if (!withWaves_) {
    offsets.loadCase = offsets_.loadCase;
    offsets.loads = offsets_.loads;
    offsets.furtherLoad = offsets_.furtherLoad;
  }
  return std::exchange(offsets_, offsets) != offsets;
}

// The cases from this one on: those in front of it have their places.
bool CasePlaces::moveRest(int reference) {
  if (reference <= offsets_.resultCase) return moveBehindAll();  // no case of the file can have it
  // With offset 20, the file's case 5 is 25. If another case has 25 and the last one of all is 40,
  // `by` is 16: cases 1 to 4 keep 21 to 24 and case 5 becomes 41. There is one such split at most;
  // a second one moves all cases.
  const int by = behindAll().resultCase + 1 - reference;
  if (offsets_.laterFrom > 0 || by <= 0) return moveBehindAll();
  offsets_.laterFrom = reference - offsets_.resultCase;
  offsets_.laterBy = by;
  offsets_.areWaves = withWaves_;
  return true;
}

bool CasePlaces::accepts(const RDRESREF& one) {
  // Behind all others no case is compared any more. The same case may then have two references,
  // which is why `areListedTwice_` stays set for later files.
  if (!areBehindAll_ && !isInPlace(one)) return false;
  references_.push_back(one.reference);
  areListedTwice_ = areListedTwice_ || areBehindAll_;
  if (!areSeveral_ || !areListedTwice_) return true;
  if (const int other = knownAs(one); other != one.reference) elsewhere_[one.reference] = other;
  return true;
}

// Until the command ends superelements may list a case, or two cases, under one reference or
// another. What the loads know it by: a reference, or a negative number of its own.
int CasePlaces::knownAs(const RDRESREF& one) {
  const CaseKey key = keyOf(one);
  if (const auto unlisted = unlisted_.find(key); unlisted != unlisted_.end())
    return unlisted->second;
  for (const int other : cases_->referencesOf(one)) {
    if (loads_.hasCase(other)) return other;
  }
  const RDRESREF* const there = cases_->at(one.reference);
  if (there == nullptr || isSameCase(*there, one)) return one.reference;
  // The right side is evaluated first, so the size does not count the new entry: the numbers are
  // -1, -2 and so on, which no reference can be.
  return unlisted_[key] = -1 - static_cast<int>(unlisted_.size());
}

// Otherwise there are other offsets.
bool CasePlaces::isInPlace(const RDRESREF& one) {
  const RDRESREF* there = cases_->at(one.reference);
  const RDRESREF* const same = sameCase(*cases_, one);
  const RDRESREF* const own = own_->at(one.reference);
  // A different case in the chosen superelements themselves is in the way too, whatever the others
  // have there.
  if (own != nullptr && !isSameCase(*own, one)) there = own;
  if (same == there) return true;  // there is neither, or it is the same one
  if (same == nullptr) return !moveRest(one.reference);
  // The first number of the cases that were split off, 41 in the example at `moveRest`. These were
  // moved on purpose, and following a single one would pull the others along.
  const int later = offsets_.laterFrom + offsets_.resultCase + offsets_.laterBy;
  if (offsets_.laterFrom > 0 && one.reference >= later) return !moveBehindAll();
  // Shifts all cases by the distance of this one: with offset 20, a case at 23 that others have at
  // 33 gives offset 30.
  return !moveTo(offsets_.resultCase + same->reference - one.reference);
}

// A load that others have, but that no case of this file names, also counts as different: its
// number may mean another load there.
bool CasePlaces::areLoadsAlike(const std::vector<int>& stored) const {
  if (offsets_.loads != nullptr) return false;
  std::vector<int> named;
  for (const RBLODCMB& behind : behind_) {
    if (!loads_.has(referenceElsewhere(behind.reference), behind)) return false;
    for (const BasicCase& load : behind.loads) named.push_back(load.reference);
  }
  std::ranges::sort(named);
  return std::ranges::all_of(stored, [&](int load) {
    return load <= chosen_.lastLoadCase() || !loads_.hasLoad(load) ||
           std::ranges::binary_search(named, load);
  });
}

// Turns the new numbers back into the file's own, lets `loads_` place these, and compares. With
// offset 7, load 9 is the file's 2; if it is placed at 12, the table gets 2 to 12 and the file is
// read again.
bool CasePlaces::acceptsLoads(const std::vector<int>& stored, Read read) {
  if (areLoadsAlike(stored)) return true;
  LoadsOfFile file;
  std::map<int, int> now, former;
  if (offsets_.loads != nullptr) {
    for (const auto& [own, load] : *offsets_.loads) former[load] = own;
  }
  const auto add = [&](int load) {  // answers its number in the file
    const auto known = former.find(load);
    const int offset = offsets_.loads == nullptr ? offsets_.loadCase : offsets_.furtherLoad;
    const int own = known == former.end() ? load - offset : known->second;
    now[own] = load;
    file.loads.insert(own);
    return own;
  };
  for (const int load : stored) {
    if (load > chosen_.lastLoadCase()) add(load);
  }
  for (const RBLODCMB& behind : behind_) {
    LoadNumbers loads = numbersOf(behind);
    for (int& load : loads) load = isCaseNumber(load) ? add(load) : 0;
    file.named.emplace_back(referenceElsewhere(behind.reference), std::move(loads));
  }
  std::map<int, int> placed =
      loads_.place(file, chosen_.highestRun + 1, offsets_.loadCase, chosen_.lastLoadCase());
  if (placed == now) return true;
  // Loads that are missing from the table come behind the highest number in it, so they cannot
  // meet one that was placed.
  offsets_.furtherLoad = chosen_.lastLoadCase();  // some may stand behind the first values
  for (const auto& [own, load] : placed)
    offsets_.furtherLoad = std::max(offsets_.furtherLoad, load);
  offsets_.loads = std::make_shared<const std::map<int, int>>(std::move(placed));
  // After a whole reading all loads are in the table, and `compareLoads` asks for no further
  // comparison.
  areLoadsFinal_ = read == Read::Whole;
  haveMovedLoads_ = true;
  return false;
}

// Moves the offset down to the last load that is named or in the chosen superelements: from 50 to
// 8, say, so that the loads start at 9. On the next reading `last` equals the offset, and the
// answer is true.
bool CasePlaces::acceptsLoadsAlone() {
  const int last = std::max(chosen_.lastLoadCase(), all_.numbers.lastNamedLoad());
  const bool areAlone = namedLoads.areThere && references_.empty();
  if (!areAlone || !isFirst_ || !areSeveral_ || withWaves_ || last >= offsets_.loadCase ||
      loads_.lowest(chosen_.highestRun + 1) > 0)
    return true;
  offsets_.loadCase = last;
  haveMovedLoads_ = true;
  return false;
}

void CasePlaces::keep() {
  isFirst_ = false;
  for (const RBLODCMB& behind : behind_) {
    // Loads are kept under the reference that others know the case by, so that the next
    // superelement finds them.
    const int reference = referenceElsewhere(behind.reference);
    if (loads_.has(reference, behind)) continue;
    const RDRESREF* const one = cases_->at(reference);
    const int run = one == nullptr ? chosen_.highestRun + 1 : one->run;
    loads_.add(reference, run, numbersOf(behind));
  }
}

}  // namespace quandel
