// model_lookups.h: beam lengths, section records and load cases of the input file.
#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>

#include "database/results/record.h"

namespace quandel {

// Length and end points of a beam element, eccentricities included; 0 for other elements.
[[nodiscard]] int KIFELG(int IEL, float& ELEN, std::array<float, 6>& XYZ);
// The record of section ISEC: of a datatype by its name, or with OPTION "SECTION" of whichever has
// it. NAME and NW return its datatype and length, an empty name and 0 when there is none.
void KIFSEC(std::string_view OPTION, int ISEC, std::string& NAME, int& NW, Record& REC);
// The first record of a group whose numbers at IPOS equal IVAL; 7303 when there is none.
[[nodiscard]] int KIFFND(std::string_view NAME, int& NW, std::span<const int> IPOS,
                         std::span<const int> IVAL, Record& REC);
// The highest load-case number present, 0 without loads.
[[nodiscard]] int KIFMXL(int& MAXLC);

}  // namespace quandel
