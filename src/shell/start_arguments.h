// start_arguments.h: what the program can be given at its start.
#pragma once
#include <string>
#include <vector>

namespace quandel {

// Answers "--help" and "--version" on the terminal. False when the program is to run.
bool answersAtOnce(const std::vector<std::string>& arguments);

// Names the arguments that the program does not know or that cannot be as given. Those in the
// section [KAVEL] of an argument file may be for another program. Whether any argument was wrong.
bool reportWrongArguments();

}  // namespace quandel
