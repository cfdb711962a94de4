// result_case_numbers.h: which numbers of load cases and result cases are taken.
#pragma once
#include <algorithm>
#include <array>
#include <map>

#include "database/results/record_changes.h"
#include "kiftool/datatype_dictionary.h"

namespace quandel {

// New cases go behind the last number that is taken: of a load case, also when only results name it
// (their loads may be in another file), and of a result case, which other records may name, too. A
// wave, its load case and its result case have one number, which must be free for all three.
class TakenCaseNumbers {
 public:
  // Those of the input file's current superelement. 0, or the status with which it can't be read.
  [[nodiscard]] int addStored();
  void add(int loadCase, int resultCase, int wave) {
    loadCase_ = std::max(loadCase_, loadCase);
    resultCase_ = std::max(resultCase_, resultCase);
    wave_ = std::max(wave_, wave);
  }

  int lastLoadCase() const { return std::max(loadCase_, wave_); }
  int lastNamedLoad() const { return std::max(namedLoad_, wave_); }  // by results
  int lastResultCase() const { return std::max(resultCase_, wave_); }
  int last() const { return std::max({loadCase_, resultCase_, wave_}); }
  bool hasWaves() const { return wave_ > 0; }

 private:
  int loadCase_ = 0, resultCase_ = 0, wave_ = 0, namedLoad_ = 0;
};

// What the numbers of further cases become greater by, so that they come behind those that are
// there.
struct CaseOffsets {
  int loadCase = 0, resultCase = 0;
};
// `there`: in all superelements, since a case has the same numbers in each. `areWaves`: among
// either.
inline CaseOffsets offsetsBehind(const TakenCaseNumbers& there, bool areWaves) {
  if (areWaves) return {there.last(), there.last()};
  return {there.lastLoadCase(), there.lastResultCase()};
}

// The numbers that records of a data group name besides their own reference.
class NamedNumbers {
 public:
  // Brings them up to date with the group of the input file's current superelement. 0, or the
  // status with which it can't be read.
  [[nodiscard]] int renew(const Datatype& datatype);
  // Of load cases, result cases and waves.
  using Highest = std::array<int, 3>;
  const Highest& highest() const { return highest_; }

 private:
  void forget(int reference);

  FollowedGroup followed_;
  bool isWhole_ = false;
  std::map<int, Highest> ofRecords_;  // by their references
  Highest highest_{};
};

}  // namespace quandel
