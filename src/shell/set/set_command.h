// set_command.h: SET.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

void SPRSET(int SELECTIONSLOT, bool& COMMANDFILE, int& DATARD, int& MODE, int& COPYSRC, int& COPYREQ, int& COMMANDUNIT);
[[nodiscard]] int SETEXT(std::string& PREFIX);
[[nodiscard]] int SETPRM(std::string& PREFIX);

}  // namespace quandel
