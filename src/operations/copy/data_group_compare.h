// data_group_compare.h: compares models and loads of two superelements.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

enum Comparison : int {
  identical = 0,
  absentInSource = 1,
  absentInDestination = 2,
  different = 3,
  absentInBoth = 4,
  notVerified = 5,  // switched off for this datatype
  comparisonFailed = -1
};

// Compares all records of one datatype of the current superelements. KPOS: the numbers of a record
// that hold its NREF references. Two numbers differ when they lie outside both tolerances. MODE 10:
// loads.
[[nodiscard]] int VERDGR(std::string_view NAME, int NREF, std::span<const int> KPOS, int SRCF,
                         int DSTF, float ABSTOL, float RELTOL, int MODE);
// The whole model and all loads, with a report. Models with other supports or sets count as the
// same; that is an error for the run when the user WANTSALL of the source.
[[nodiscard]] int VERMOD(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL,
                         bool WANTSALL);
[[nodiscard]] int VERLOA(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL);

}  // namespace quandel
