// superelement_files.h: what the files of a superelement are called, without prefix and extension.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

#include "database/results/superelement_selection.h"

namespace quandel {

enum class FileOf : char { Model = 'T', Loads = 'L', Results = 'R' };  // the latter with its model
// T7, L7 and R7 for type 7. The same type may stand in a model several times: R7H3 has hierarchy
// reference 3.
std::string superelementFile(FileOf what, int type, int reference = topSuperelement);
// The name with results, at most LENGTH characters: R12, R12H3, H3. -1 does not fit, -2, -3 illegal
// numbers.
[[nodiscard]] int KIFRNM(int IHREF, int ISELTY, int LENGTH, std::string& NAME);

// Where the letter stands in T7 and SHIP-T7; npos in other names.
std::size_t placeOfLetter(FileOf what, std::string_view name);
// The loads of T7 stand in L7, those of SHIP-T7 in SHIP-L7, those of T7-NEW in L7-NEW. Empty for a
// model of another name.
std::string loadFileOf(std::string_view model);

}  // namespace quandel
