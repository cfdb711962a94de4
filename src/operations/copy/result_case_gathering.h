// result_case_gathering.h: the top superelement knows the result cases of all superelements.
#pragma once

namespace quandel {

// Both work on the results file FILE (0: the current one) and return the reference of its top
// superelement in TOPSUP, -1 when there is none. -1: an error, which was reported.

// Copies the RDRESREF records of the first-level superelements into the top one. 3: two
// superelements disagree, which is told.
[[nodiscard]] int VERRES(int FILE, int& TOPSUP);
// The same for the names of result cases; names that differ are told.
[[nodiscard]] int VERNAM(int FILE, int& TOPSUP);

// After cases were added, changed or named: the top superelement of FILE tells of each what the
// others agree on. -1 after a report.
[[nodiscard]] int renewCaseLists(int FILE);

}  // namespace quandel
