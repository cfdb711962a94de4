// section_scaling.h: beam sections in other length units.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// VALUES: the record's numbers behind its section number, changed in place; missing ones are passed
// over. FACTOR multiplies a length. An unknown record name ends the program.
void PASCAL(std::string_view RECORDNAME, float FACTOR, std::span<float> VALUES);

}  // namespace quandel
