// superelement_lists.h: the superelements of the input file as lists and as the table to choose from.
#pragma once
#include <span>
#include <string>
#include <vector>

namespace quandel {

// The way from the top superelement to IHREF: places among the subordinates (IOPT 0) or hierarchy
// references. IHPREF: the superelement one level up, 0 when not known.
[[nodiscard]] int KIFRUT(int IHREF, int IHPREF, int IOPT, std::vector<int>& ROUTE);
int LFINDN(int IVAL, std::span<const int> LIST);                       // position from 1, 0 none
[[nodiscard]] int GESLST(int IHA, std::vector<int>& LIST);             // first-level ones below IHA
void KIFLST(int IUNIT, std::span<const int> LIST);                     // IUNIT below 0: as messages
// File-name stem, at most LENGTH characters: R12, R12H3, H3. -1 does not fit, -2, -3 illegal numbers.
[[nodiscard]] int KIFRNM(int IHREF, int ISELTY, int LENGTH, std::string& NAME);

}  // namespace quandel
