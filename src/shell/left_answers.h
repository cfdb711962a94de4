// left_answers.h: what a failed command has not asked for.
#pragma once

#include <string_view>

namespace quandel {

// The answers of a command that has failed in a command file or pipe may stand on the next lines:
// they go with it, up to the line that begins the next command.
void passOverAnswers();

// Another model did not come, and nobody saw it: the one before it is neither changed nor written,
// nor does the next one take its place in a file when it was to be in another one.
void missModel(bool isInFile);

// What is left out or refused may have been to bring another model: then it counts as a command
// that has failed.
enum class Refused {
  Alone,      // it was no command
  AsAnswers,  // it may be answers of another one, such as a kind of file
  Behind,     // it stood on the line of another one, as notes do
};
bool guardModel(std::string_view line, Refused refused);

}  // namespace quandel
