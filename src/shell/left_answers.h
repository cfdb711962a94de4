// left_answers.h: what a failed command has not asked for.
#pragma once

namespace quandel {

// The answers of a command that has failed in a command file or pipe may stand on the next lines:
// they go with it, up to the line that begins the next command.
void passOverAnswers();

}  // namespace quandel
