// cases_underway.h: of each case that COPY was asked for all is copied, or nothing.
#pragma once
#include <cstddef>
#include <vector>

#include "operations/copy/replaced_cases.h"

namespace quandel {

// Cases are told by their places in the list of requests.
class CasesUnderway {
 public:
  // GOALS: their references in the destination. SUPERELEMENTS: how many are dealt with.
  CasesUnderway(CopyPortion portion, std::vector<int> goals, std::size_t SUPERELEMENTS)
      : portion_(portion),
        goals_(std::move(goals)),
        superelements_(SUPERELEMENTS),
        states_(goals_.size()),
        replaced_(portion) {}

  // What stands in the place of a case goes, and comes back when that one can't be copied.
  enum class Room { Made, Refused, Failed };
  Room makeRoom(std::size_t i, int superelement, bool mayReplace);
  // The same for what the top superelement lists of it, when that has no results of its own.
  bool forgetInTop(std::size_t i, int top);

  // Each superelement ends with one of these for each case.
  void noteCopied(std::size_t i, bool hasFailed);
  // The superelement has no such case; in place of one that is replaced everywhere it gets nothing.
  bool leaveOut(std::size_t i, int superelement, bool isReplaced);
  void passOver();  // it takes no cases

  void noteFailed(std::size_t i) { states_[i].hasFailed = true; }
  bool hasFailed(std::size_t i) const { return states_[i].hasFailed; }
  bool isWhole(std::size_t i) const;
  // Brings back what is not replaced wholly, and gives the others up. The cases that were brought
  // back are in UNDONE. False after a report.
  bool settle(std::vector<std::size_t>& UNDONE);

 private:
  struct State {
    bool isBegun = false, hasFailed = false;
    std::size_t copies = 0, superelements = 0;
  };
  CopyPortion portion_;
  std::vector<int> goals_;
  std::size_t superelements_;
  std::vector<State> states_;
  ReplacedCases replaced_;
};

}  // namespace quandel
