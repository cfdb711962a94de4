// left_answers.h: what a failed command has not asked for.
#pragma once

#include <string>

namespace quandel {

// The answers of a command that has failed in a command file or pipe may stand on the next lines:
// they go with it, up to the line that begins the next command.
void passOverAnswers();

// What is left out, or refused in a pipe, may have been to bring another model. It counts as a
// command that has failed: the model before it is neither changed nor written, nor is its file.
void guardModel(const std::string& line);

}  // namespace quandel
