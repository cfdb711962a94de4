// requested_cases.h: where the cases that SET COPY was asked for come to stand in the destination.
#pragma once
#include <set>

#include "operations/copy/copy_settings.h"
#include "operations/copy/load_places.h"

namespace quandel {

struct CaseToReplace {
  int reference = 0;            // 0: a new case
  bool isOneOfSeveral = false;  // that fit, and none is the same in all attributes
};
// The case that a request replaces among those of the destination; not one in `taken`.
CaseToReplace caseToReplace(const ResultCases& there, const CaseRequest& request,
                            const std::set<int>& taken);

// Why a case cannot be copied. Cases: those of a combination would get other references. Place: it
// could not be told from several that are there, or from one that is copied as well.
enum class CaseRefusal { None, Cases, Place };
struct CaseGoal {
  int reference = 0;  // in all superelements alike
  bool isNew = false;
  CaseRefusal refusal = CaseRefusal::None;
};
// A goal for each request: new cases come behind those that are there, those of WAVES where their
// load cases are.
std::vector<CaseGoal> settleGoals(const ResultCases& there,
                                  const std::vector<CaseRequest>& requests,
                                  const WaveNumbers& WAVES = {});

}  // namespace quandel
