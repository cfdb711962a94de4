// set_selections.h: the selections that SET keeps for the other commands.
#pragma once
#include <string_view>

namespace quandel {

[[nodiscard]] int SELRES(int SLOT);
[[nodiscard]] int SELINT(int SLOT);
[[nodiscard]] int SELLAY();
void SETPTS(std::string_view POINTKIND);
[[nodiscard]] int SETAVF();
void AVFTYP(int OPTION, int ELEMENTTYPE, int& FLAG);
[[nodiscard]] int SETTFR();
void PFROFF(int OPTION, int& COUNT);

}  // namespace quandel
