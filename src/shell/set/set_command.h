// set_command.h: SET.
#pragma once
#include <string>

namespace quandel {

// The SET command with all that it changes in the command loop.
void SPRSET(int SELECTIONSLOT, bool& COMMANDFILE, int& COPYSRC, int& COMMANDUNIT);
// Adds an extension file to the working file. 0 done or ended by the user, -1 not.
[[nodiscard]] int SETEXT(std::string& PREFIX);
// Opens a new, empty working file in place of the present one. -1 when it cannot be created: a
// scratch file serves then.
[[nodiscard]] int SETPRM(std::string& PREFIX);

}  // namespace quandel
