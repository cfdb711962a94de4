// merge_files.h: MERGE.
#pragma once
#include <array>
#include <string>
#include <string_view>

namespace quandel {

[[nodiscard]] int MERGSQ(int& TYPE, std::string& PREFIX);
void RDREFS(int NRES, int& MAXRUN, int& MAXLC);
[[nodiscard]] int MRGOFS(const std::array<int, 8>& OFFS, int UNIT, std::string_view FORM, int IPRINT);

}  // namespace quandel
