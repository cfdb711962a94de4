// result_case_attributes.h: attributes of result cases, and cases sorted by them.
#pragma once
#include <span>
#include <utility>

#include "database/results/record.h"

namespace quandel {

void VALWID(int& NW);
void RESATR(int& ICODE, const Record& REC, int& IVAL, float& RVAL);
// ISLOT: a work array with the references of the N selected cases, to be released by the caller.
[[nodiscard]] int SRTRES(int ICODE, int MODE, std::span<const std::pair<int, int>> ITEMS, int& ISLOT, int& N);
[[nodiscard]] int RSTORF(int ISLOT, int& N);      // dynamic cases in the order of response interfaces

}  // namespace quandel
