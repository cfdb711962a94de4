// superelement_lists.h: the superelements of the input file as lists and as the table to choose
// from.
#pragma once
#include <span>
#include <vector>

namespace quandel {

// The way from the top superelement to IHREF: places among the subordinates (IOPT 0) or hierarchy
// references. IHPREF: the superelement one level up, 0 when not known.
[[nodiscard]] int KIFRUT(int IHREF, int IHPREF, int IOPT, std::vector<int>& ROUTE);
int LFINDN(int IVAL, std::span<const int> LIST);  // the first place of IVAL, from 1; 0 none
// The first-level superelements below IHA. A file without a hierarchy has none. BETWEEN gets those
// between them and IHA, by their references.
[[nodiscard]] int GESLST(int IHA, std::vector<int>& LIST, std::vector<int>* BETWEEN = nullptr);
// What lies between these superelements and the top one, by their references.
std::vector<int> superelementsAbove(std::span<const int> list);
// Prints the table of these superelements, an empty list as the whole file; on a unit, or as
// messages when IUNIT is below 0. Selects the top level when one of them has data; SELECT false: a
// model that is being read has nothing there yet, and what is in use stays. -1: the hierarchy is
// damaged, which was told.
[[nodiscard]] int KIFLST(int IUNIT, std::span<const int> LIST, bool SELECT = true);
// The type of a superelement as the hierarchy tells it, and that of the selected one as it is
// identified itself; 0 not known.
int hierarchyType(int hierarchy);
int identifiedType();

}  // namespace quandel
