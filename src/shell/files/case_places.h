// case_places.h: which numbers the loads and results of a merged file get.
//
// A case has the same numbers in all superelements, also when their files are merged one after the
// other: what is in the others already tells the numbers of the next one. A file is read from its
// beginning to its end, so that its cases show too late where they belong: then it is merged again.
#pragma once
#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "operations/result_case_numbers.h"
#include "operations/result_cases.h"
#include "shell/files/absent_loads.h"
#include "shell/files/load_numbers.h"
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
  // that others have in runs that come next. `areSeveral`: superelements of the model.
  CasePlaces(const CasesThere& chosen, const ResultCases& cases, LoadsElsewhere loads,
             bool areSeveral)
      : chosen_(chosen), own_(&cases), loads_(std::move(loads)), areSeveral_(areSeveral) {}

  // Before the file of a superelement. `all`: what all superelements have by now, `cases` the same
  // one by one. `withWaves`: a wave, its load case and its result case have one number.
  void begin(const CasesThere& all, const ResultCases& cases, bool withWaves);
  // A file has waves, which BEGIN did not know: false when the offsets are new ones then.
  bool acceptsWaves();
  bool haveWaves() const { return withWaves_; }
  bool areSeveral() const { return areSeveral_; }  // superelements of the model
  // For each time that the file is read. Only those of cases; a series belongs to its superelement
  // alone.
  const MergeOffsets& offsets() {
    references_.clear();
    elsewhere_.clear();
    behind_.clear();
    namedLoads = {};
    return offsets_;
  }
  // Of the file that is read since then.
  NamedLoads namedLoads;

  // A case with its new numbers. False: others have the same case under other numbers, or another
  // case under these. The offsets are new ones then.
  bool accepts(const RDRESREF& one);
  // The loads behind a case, with their new numbers.
  void note(const RBLODCMB& behind) {
    if (areSeveral_) behind_.push_back(behind);
  }
  // When the file was read, or as far as its first values: its load cases have the new numbers
  // `stored`. False: others have them otherwise; the offsets are new ones then.
  enum class Read { ToFirstValues, Whole };
  bool acceptsLoads(const std::vector<int>& stored, Read read);
  bool compareLoads() const {
    const bool haveOthers = !loads_.isEmpty() || offsets_.loads != nullptr;
    return areSeveral_ && haveOthers && !withWaves_ && !areLoadsFinal_;
  }
  // When the file was read. No results tell where loads that come alone belong: superelements that
  // get them one after the other have them under the same numbers, behind those that results name.
  // False: the offset is a new one.
  bool acceptsLoadsAlone();
  // Whether that was the last reason for new offsets.
  bool movedLoads() { return std::exchange(haveMovedLoads_, false); }
  // The file is merged: the next ones go by it.
  void keep();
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
  bool moveTo(int resultCase);
  bool moveRest(int reference);
  bool moveBehindAll();
  bool isInPlace(const RDRESREF& one);
  int knownAs(const RDRESREF& one);
  int referenceElsewhere(int reference) const {
    const auto other = elsewhere_.find(reference);
    return other == elsewhere_.end() ? reference : other->second;
  }
  // Whether all is as others have it, in the first place and mostly.
  bool areLoadsAlike(const std::vector<int>& stored) const;

  CasesThere chosen_, all_;
  const ResultCases* own_ = nullptr;  // in the chosen superelements
  const ResultCases* cases_ = nullptr;
  LoadsElsewhere loads_;
  MergeOffsets offsets_;
  std::vector<int> references_;
  std::map<int, int> elsewhere_;  // what others have for those that they list otherwise
  std::map<CaseKey, int> unlisted_;
  std::vector<RBLODCMB> behind_;  // those cases, when there are several superelements
  std::set<int> tried_;           // offsets of result cases
  bool areSeveral_ = false, areLoadsFinal_ = false, haveMovedLoads_ = false;
  bool withWaves_ = false, hasBegun_ = false;
  bool isFirst_ = true;          // no file is merged yet
  bool areBehindAll_ = false;    // the last offsets, which are final
  bool areListedTwice_ = false;  // some cases, in different superelements
};

}  // namespace quandel
