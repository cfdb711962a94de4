// data_group_copy.h: copies records of one datatype between results files, with other references.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// IREF: references to copy, 0 any; INEW: their new values. The superelements are selected before.
[[nodiscard]] int COPDGR(std::string_view NAME, int NREF, std::span<int> IREF, std::span<const int> INEW,
                         int SRCF, int DSTF, int& NCOPY);

}  // namespace quandel
