// result_case_lookup.h: finds result cases and load cases by the numbers that users give.
#pragma once
#include "database/results/record.h"

namespace quandel {

// 0 one match, 1 several, -1 none, -2 an error.
[[nodiscard]] int FNDRES(int FILE, int SUP, int CASE, int RUN, int PRINT, int& ATYPE, int OCC, int& INDEX, int& RTYPE);
[[nodiscard]] int FWDREF(int FILE, int SUP, int LCASE, int PRINT, int& ATYPE, int& OCC, int& INDEX);
void GETATT(int& ATYPE, const Record& REC, int& OCC, float& VALUE);

}  // namespace quandel
