// print_command.h: PRINT.
#pragma once
#include "database/results/record.h"
#include "operations/result_cases.h"

namespace quandel {

// The PRINT command. -1 when there is nothing to show.
int MPRINT();
// A result case from its RDRESREF record; FIRSTLINE 1: behind the table's head, ATTRIBUTES 1: with
// all that describes it. CASES: of its superelement, which name those of a combination. Positive:
// no basic cases of a combined one were found.
[[nodiscard]] int PRTRCS(int FIRSTLINE, int ATTRIBUTES, const Record& RECORD, bool& COMBINED,
                         const ResultCases& CASES);
// The results that are selected for each kind of points.
void PRTPTS();

}  // namespace quandel
