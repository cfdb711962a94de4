// set_command.h: SET.
#pragma once
#include <string>

namespace quandel {

// The SET command with all that it changes in the command loop.
void SPRSET(int SELECTIONSLOT, bool& COMMANDFILE, int& DATARD, int& MODE, int& COPYSRC,
            int& COPYREQ, int& COMMANDUNIT);
// Adds an extension file to the working file. 0 done or ended by the user, -1 not.
[[nodiscard]] int SETEXT(std::string& PREFIX);
// Opens a new, empty working file in place of the present one: DATARD becomes 0 and MODE 1. When it
// cannot be created a scratch file serves, the status is -1 and MODE becomes 0.
[[nodiscard]] int SETPRM(std::string& PREFIX, int& DATARD, int& MODE);

}  // namespace quandel
