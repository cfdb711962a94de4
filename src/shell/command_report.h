// command_report.h: what standard error tells of a command that failed where nobody could put it
// right: the command, as it was read, and below it the errors and warnings that it gave.
#pragma once
#include <string_view>

namespace quandel {

// Called with each output line before it is shown. In batch mode errors appear at once, and
// warnings when the command has failed. Where output and errors lead to the same place nothing is
// said twice.
void keepForReport(std::string_view LINE);
void endCommandReport();
void endRunReport();  // tells where all messages of a failed run stand

}  // namespace quandel
