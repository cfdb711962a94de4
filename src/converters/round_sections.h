// round_sections.h: beams without a local z axis. How one is turned about its length matters to all
// but those that bend alike in all directions.
#pragma once
#include <unordered_set>

namespace quandel {

// The numbers of sections of the current input file's superelement that bend alike in all
// directions, and 0: a beam without one.
std::unordered_set<int> sectionsThatBendAlike();

}  // namespace quandel
