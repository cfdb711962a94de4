// model_lookups.h: beam lengths, section records and load cases of the input file.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>

#include "database/results/record.h"

namespace quandel {

[[nodiscard]] int KIFELG(int IEL, float& ELEN, std::array<float, 6>& XYZ);
void KIFSEC(std::string_view OPTION, int ISEC, std::string& NAME, int& NW, Record& REC);
// The first record of a group whose numbers at IPOS equal IVAL.
[[nodiscard]] int KIFFND(std::string_view NAME, int& NW, std::span<const int> IPOS, std::span<const int> IVAL, Record& REC);
[[nodiscard]] int KIFMXL(int& MAXLC);

}  // namespace quandel
