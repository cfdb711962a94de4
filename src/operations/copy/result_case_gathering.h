// result_case_gathering.h: the top superelement knows the result cases of all superelements.
#pragma once
#include <map>
#include <set>
#include <vector>

#include "database/results/record_changes.h"
#include "operations/copy/case_references.h"

namespace quandel {

// Both work on the results file FILE (0: the current one) and return the reference of its top
// superelement in TOPSUP, -1 when there is none. -1: an error, which was reported.

// Copies the RDRESREF records of the first-level superelements into the top one. 3: two
// superelements disagree, which is told.
[[nodiscard]] int VERRES(int FILE, int& TOPSUP);
// The same for the names of result cases; names that differ are told.
[[nodiscard]] int VERNAM(int FILE, int& TOPSUP);

// After a model was read: as VERRES. When its superelements list their cases in different orders,
// each gets one reference as well, which is noted and no difference.
[[nodiscard]] int listCasesRead(int file);

// After cases were added, changed or named: each gets the one reference that all superelements of
// `file` know it by, and the top one tells of it what the others agree on. Reads those alone that
// have changed since the last time, as long as the superelements agreed on all. -1 after a report.
[[nodiscard]] int renewCaseLists(int file);

// What renewCaseLists has seen of a results file.
struct SettledCases {
  struct Followed {
    FollowedGroup cases, names;
  };
  std::vector<int> superelements;
  std::map<int, Followed> followed;  // by superelement, the top one included
  CaseIndex index;
  bool areSettled = false;  // the top one tells what all others do
};
extern std::map<int, SettledCases> SETTLEDCASES;  // by file

}  // namespace quandel
