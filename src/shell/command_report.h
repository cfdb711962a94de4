// command_report.h: what standard error tells of a command that failed where nobody could put it
// right: the command, as it was read, and below it the errors and warnings that it gave.
#pragma once
#include <string_view>

namespace quandel {

// Called with each output line before it is shown. Errors and losses appear at once, with the
// warnings above them; warnings alone when the command has failed. The same with and without batch
// mode, but where output and errors lead to the same place nothing is said twice.
void keepForReport(std::string_view text);
void endCommandReport();
void endRunReport();  // tells where all messages of a failed run stand

}  // namespace quandel
