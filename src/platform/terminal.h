// terminal.h: the terminal that takes the place of the windows when there is no display.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

bool inputIsTerminal();                          // standard input is a keyboard
bool outputIsTerminal();
void showOnTerminal(std::string_view line);      // a line on standard output
void promptOnTerminal(std::string_view text);    // without a line end
void showError(std::string_view line);           // a line on standard error
// A line typed or piped in; false at the end of the input or when Ctrl-C dropped the line
// (`interrupted` tells which).
bool readFromTerminal(std::string& line, bool& interrupted);

}  // namespace quandel
