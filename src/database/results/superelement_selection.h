// superelement_selection.h: the data groups of one superelement at a time.
#pragma once
#include <cstdint>
#include <string_view>

namespace quandel {

// Saves the heads of the output file's groups as superelement IREF. 7342: it replaced an older one.
[[nodiscard]] int PSEL73(int IREF);
// Makes superelement IREF current on the input file; 0 takes the first one and returns its number.
// 7345: there is none.
[[nodiscard]] int CSEL73(int& IREF);
[[nodiscard]] int RSEL73();       // releases the selection of both files
[[nodiscard]] int DSEL73();       // deletes the selected groups with their records
bool SMOD73(std::string_view OPTION, std::string_view KEYWORD, std::int64_t& MODE);

}  // namespace quandel
