// cases_underway.h: of each case that COPY was asked for all is copied, or nothing.
#pragma once
#include <cstddef>
#include <vector>

#include "operations/copy/copy_plan.h"
#include "operations/copy/replaced_cases.h"

namespace quandel {

// Cases are told by their places in the list of requests.
class CasesUnderway {
 public:
  // SUPERELEMENTS: how many are dealt with.
  CasesUnderway(CopyPortion portion, std::vector<PlannedCase> cases, std::size_t SUPERELEMENTS)
      : portion_(portion),
        cases_(std::move(cases)),
        superelements_(SUPERELEMENTS),
        states_(cases_.size()),
        replaced_(portion) {}

  // What stands in the place of a case goes, and comes back when that one can't be copied.
  // REPLACED: the result case that may stand there; null: any.
  enum class Room { Made, Refused, Failed };
  Room makeRoom(std::size_t i, int superelement, bool mayReplace, const RDRESREF* REPLACED);
  // The same for what the top superelement lists of it, when that takes no cases.
  bool forgetInTop(std::size_t i, int top);
  // The superelement takes no cases and loses what it has. HADRESULTS: more than a list of it.
  bool clear(std::size_t i, int superelement, const RDRESREF* REPLACED, bool& HADRESULTS);

  // Each superelement ends with one of these for each case.
  void noteCopied(std::size_t i, bool hasFailed);
  // The superelement has no such case; in place of one that is replaced everywhere it gets nothing.
  bool leaveOut(std::size_t i, int superelement, bool isReplaced, const RDRESREF* REPLACED);
  void passOver();  // it takes no cases
  static void tellWhatGoes(bool isReplaced);

  void noteFailed(std::size_t i) { states_[i].hasFailed = true; }
  bool hasFailed(std::size_t i) const { return states_[i].hasFailed; }
  bool isWhole(std::size_t i) const;
  // Brings back what is not replaced wholly, and gives the others up. False after a report.
  bool settle();

 private:
  struct State {
    bool isBegun = false, hasFailed = false;
    std::size_t copies = 0, superelements = 0;
  };
  // The reference that the replaced case has in the current superelement; 0: another case is there.
  int placeOf(std::size_t i, const RDRESREF* REPLACED) const;

  // The wave of a case, as if the case came to this place.
  int waveBeside(std::size_t i, int place) const;

  CopyPortion portion_;
  std::vector<PlannedCase> cases_;
  std::size_t superelements_;
  std::vector<State> states_;
  ReplacedCases replaced_;
};

}  // namespace quandel
