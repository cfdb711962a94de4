// case_references.h: the references by which records know their result cases.
//
// A case has one reference in the whole model, and another case never has it: results of several
// superelements are put together by it. Commands bring cases into some superelements, or renumber
// them there, and need not care: when they renew the top superelement's list of cases (see
// result_case_gathering.h), cases get the references that they have elsewhere.
#pragma once
#include <map>
#include <set>
#include <span>
#include <utility>

#include "operations/result_cases.h"
#include "workspace/superelement_access.h"

namespace quandel {

// Which reference each case has, as far as it is known.
class CaseIndex {
 public:
  // `record`: RDRESREF of any superelement. False: another case has this reference, or the case has
  // another one, too.
  bool add(std::span<const float> record);
  // Whether the case has a reference that is not the record's.
  bool isElsewhere(std::span<const float> record) const;
  void forget(int reference);

 private:
  std::map<int, CaseKey> cases_;
  std::set<std::pair<CaseKey, int>> references_;
};

// Gives each case its one reference, with all that belongs or refers to it. `chosen`: the
// references that may be in doubt, null: all. A case keeps the one by which the top superelement
// lists it, else the one that most superelements have. It stays where it is when one superelement
// has it twice, or nothing would tell its wave elsewhere: see moveCases.
[[nodiscard]] ServiceStatus settleReferences(int file, const SuperelementList& there,
                                             const std::set<int>* chosen);

}  // namespace quandel
