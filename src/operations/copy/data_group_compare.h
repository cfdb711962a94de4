// data_group_compare.h: compares models, loads and result cases of two superelements.
//
// 0 identical, 1 absent in the source, 2 absent in the destination, 3 different, 4 absent in both,
// -1 data base error, -3 dictionary error.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

[[nodiscard]] int VERDGR(std::string_view NAME, int NREF, std::span<const int> KPOS, int SRCF, int DSTF,
                         float ABSTOL, float RELTOL, int MODE);
[[nodiscard]] int VERMOD(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL);
[[nodiscard]] int VERLOA(int SRCF, int SRCSUP, int DSTF, int DSTSUP, float ABSTOL, float RELTOL);
[[nodiscard]] int VERRES(int FILE, int& TOPSUP);      // are all superelements' result cases the same?
[[nodiscard]] int VERNAM(int FILE, int& TOPSUP);      // gives unnamed result cases their names

}  // namespace quandel
