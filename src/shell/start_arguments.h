// start_arguments.h: what the program can be given at its start.
#pragma once
#include <string>
#include <vector>

namespace quandel {

bool helpIsWanted(const std::vector<std::string>& arguments);  // "--help" or "-h"
void showStartArguments();                                     // on the terminal, a line each

}  // namespace quandel
