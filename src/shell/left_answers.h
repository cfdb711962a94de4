// left_answers.h: what a failed command has not asked for.
#pragma once

#include <string>

namespace quandel {

// The answers of a command that has failed in a command file or pipe may stand on the next lines:
// they go with it, up to the line that begins the next command.
void passOverAnswers();

// Another model did not come, and nobody saw it: the one before it is neither changed nor written,
// nor does the next one take its place in a file when it was to be in another one.
void missModel(bool isInFile);

// What is left out or refused may have been to bring another model: then it counts as a command
// that has failed. MAYBEANSWER: it must be a whole one.
void guardModel(const std::string& line, bool mayBeAnswer = false);

}  // namespace quandel
