#include "shell/command_report.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "cmdinput/input_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/file_names.h"
#include "platform/record_files.h"
#include "platform/terminal.h"
#include "shell/output_lines.h"
#include "workspace/run_outcome.h"

namespace quandel {
namespace {

struct CommandReport {
  bool isBegun = false;
  std::vector<std::string> lines;     // that standard error does not have yet
  std::vector<std::string> warnings;  // those of them to be known although the command succeeds
};
CommandReport report;

bool isWanted() { return BATMOD() || !errorsFollowOutput(); }

// Of a long command the lines where it began and where it was when it failed.
void begin() {
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  if (lines.empty() || std::exchange(report.isBegun, true)) return;
  constexpr std::size_t mostLines = 4;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const bool isLeftOut = i > 0 && i + mostLines <= lines.size();
    if (!isLeftOut) showError((i == 0 ? " # " : "   ") + lines[i]);
    if (isLeftOut && i == 1) showError("   ...");
  }
}

void showKeptLines() {
  for (const std::string& line : std::exchange(report.lines, {})) showError(line);
  report.warnings.clear();
}

// How often an error was repeated tells of no further failure.
bool tellsOfFailure(std::string_view error) {
  return !RUNOUTCOME.isLoudWarning && error.find(" MORE MESSAGES LIKE THIS ONE") == error.npos;
}

}  // namespace

void keepForReport(std::string_view LINE) {
  const int level = MSGCOM.levelBeingWritten;
  if (level < asWarning) return;
  const std::string_view first = KEPTLINES.lines.empty() ? LINE : KEPTLINES.lines.front();
  const std::string text =
      upperCase(first.substr(std::min(first.find_first_not_of(" *"), first.size())));
  const bool isFailure = level >= asError && tellsOfFailure(text);
  if (isFailure) noteFailedCommand();

  if (!isWanted()) return;
  if (RUNOUTCOME.isToldToAll) {
    begin();
    showError(LINE);
  } else if (BATMOD() && level >= asError) {
    begin();
    if (isFailure) showKeptLines();  // it may speak of the messages above it
  } else if (!text.starts_with("NOTE:")) {
    report.lines.emplace_back(LINE);
    if (level >= asError && !isFailure) report.warnings.emplace_back(LINE);
  }
  if (isFailure && QINSTATE.commandLines.empty()) {  // the next command has nothing to do with it
    showKeptLines();
    RUNOUTCOME.hasFailed = false;
  }
}

void endCommandReport() {
  const bool hasFailed = std::exchange(RUNOUTCOME.hasFailed, false);
  if (isWanted() && (hasFailed || !report.warnings.empty())) {
    if (!hasFailed) report.lines = report.warnings;
    begin();
    showKeptLines();
  }
  report = {};
  QINSTATE.commandLines.clear();
}

void endRunReport() {
  const std::string log = uniqueFileName(unitFileName(STDUNITS.output));
  if (RUNOUTCOME.exitStatus != 0 && isWanted() && !log.empty() && log != "/dev/null")
    showError(" ALL MESSAGES OF THIS RUN: " + log);
}

}  // namespace quandel
