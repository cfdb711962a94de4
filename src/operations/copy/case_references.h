// case_references.h: the references by which records know their result cases, in several
// superelements alike.
//
// A case has one reference in the whole model, and another case never has it: results of several
// superelements are put together by it. A case that is renumbered in some of them alone becomes
// another one, or one that the others have, and its reference changes with it.
#pragma once
#include <map>
#include <vector>

#include "operations/result_cases.h"
#include "workspace/superelement_access.h"

namespace quandel {

class CaseReferences {
 public:
  explicit CaseReferences(int resultsFile) : file_(resultsFile) {}
  // CHANGED: the superelements in which cases are renumbered; the others tell the references.
  [[nodiscard]] ServiceStatus find(const SuperelementList& there, const std::vector<int>& CHANGED);

  // After ONE was renumbered in a superelement, whose cases are OWN.
  [[nodiscard]] ServiceStatus settle(int superelement, const RDRESREF& one, ResultCases& OWN);

 private:
  [[nodiscard]] ServiceStatus findNew(int former, int& reference);
  [[nodiscard]] ServiceStatus forgetAtTop(int reference);

  int file_;
  SuperelementList there_;
  ResultCases* others_ = nullptr;  // null: all superelements are changed
  ResultCases ofTop_;              // that the top one has results of
  std::map<int, int> moved_;       // new references by the former ones
  int last_ = 0;                   // that is taken; 0: not known yet
};

// All that belongs or refers to a case of a superelement gets another reference, which must be free
// there. A wave takes its load case along.
[[nodiscard]] ServiceStatus moveCase(int FILE, int SUP, int FROM, int TO);

}  // namespace quandel
