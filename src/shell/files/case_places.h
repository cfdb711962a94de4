// case_places.h: which numbers the loads and results of a merged file get.
//
// A case has the same numbers in all superelements, also when their files are merged one after the
// other: what is in the others already tells the numbers of the next one. A file is read from its
// beginning to its end, so that its cases show too late where they belong: then it is merged again.
#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"
#include "shell/files/absent_loads.h"
#include "shell/files/merged_records.h"

namespace quandel {

// What several superelements of the working file have together.
struct CasesThere {
  TakenCaseNumbers numbers;
  int highestReference = 0, highestRun = 0;

  void add(const ResultCases& cases) {
    highestReference = std::max(highestReference, cases.highestReference());
    highestRun = std::max(highestRun, cases.highestRun());
  }
  int lastReference() const { return std::max(highestReference, numbers.lastResultCase()); }
  int lastLoadCase() const { return numbers.lastLoadCase(); }
};

class CasePlaces {
 public:
  CasePlaces() = default;
  // `chosen`, `cases`: in the superelements to merge, before the command. `loads`: of the cases
  // that others have in the next run, by their references.
  CasePlaces(const CasesThere& chosen, const ResultCases& cases,
             std::map<int, std::vector<int>> loads = {})
      : chosen_(chosen), own_(&cases), loads_(std::move(loads)) {}

  // Before the file of a superelement. `all`: what all superelements have by now, `cases` the same
  // one by one. `withWaves`: a wave, its load case and its result case have one number.
  void begin(const CasesThere& all, const ResultCases& cases, bool withWaves);
  // A file has waves, which BEGIN did not know: false when the offsets are new ones then.
  bool acceptsWaves();
  bool haveWaves() const { return withWaves_; }
  // For each time that the file is read. Only those of cases; a series belongs to its superelement
  // alone.
  const MergeOffsets& offsets() {
    references_.clear();
    namedLoads = {};
    return offsets_;
  }
  // Of the file that is read since then.
  NamedLoads namedLoads;

  // A case with its new numbers, or the loads behind it. False: others have the same case under
  // other numbers, or another case under these. The offsets are new ones then.
  bool accepts(const RDRESREF& one);
  bool accepts(const RBLODCMB& one);
  // Of the result cases that were accepted since the offsets were asked for.
  const std::vector<int>& references() const { return references_; }
  // Whether cases were moved because others have their places.
  bool wereInTheWay() const { return areBehindAll_ || offsets_.laterFrom > 0; }

 private:
  MergeOffsets behindAll() const;
  // Where the first ones of the next run are, when others have it.
  MergeOffsets nextTo(const ResultCases& cases) const;
  // Whether the chosen superelements may have room. Loads go behind those that are there; a result
  // case may stand between others.
  bool isFree(const MergeOffsets& offsets) const;
  // Whether the offsets become others by it.
  bool moveTo(int resultCase, int loadCase);
  bool moveRest(int reference);
  bool moveBehindAll();
  bool isInPlace(const RDRESREF& one);

  CasesThere chosen_, all_;
  const ResultCases* own_ = nullptr;  // in the chosen superelements
  const ResultCases* cases_ = nullptr;
  std::map<int, std::vector<int>> loads_;
  MergeOffsets offsets_;
  std::vector<int> references_;
  std::set<std::pair<int, int>> tried_;
  bool withWaves_ = false, hasBegun_ = false;
  bool areBehindAll_ = false;  // the last offsets, which are final
};

}  // namespace quandel
