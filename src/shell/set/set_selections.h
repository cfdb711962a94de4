// set_selections.h: the selections that SET keeps for the other commands.
//
// Each dialogue ends when the user ends the command; what was chosen before stays.
#pragma once
#include <string_view>

namespace quandel {

// Result cases, into the work array SLOT. Positive: there are none to select from.
[[nodiscard]] int SELRES(int SLOT);
// Layers of sandwich elements. Negative: they were not given in increasing order and all are
// selected.
[[nodiscard]] int SELLAY();
// The results of one kind of points: GAUSSIAN, ELEMENT or NODAL.
void SETPTS(std::string_view POINTKIND);

// Which elements take part in nodal averages.
[[nodiscard]] int SETAVF();
// OPTION 1 stores, 2 returns whether an element type takes part (FLAG 1) or not (0). Type 0: all
// types.
void AVFTYP(int OPTION, int ELEMENTTYPE, int& FLAG);

// Settings for frame post-processing.
[[nodiscard]] int SETTFR();
// OPTION 1 returns, 2 stores how many of the first result cases are left out.
void PFROFF(int OPTION, int& COUNT);

}  // namespace quandel
