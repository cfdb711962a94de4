#include "shell/command_report.h"

#include <string>
#include <utility>
#include <vector>

#include "cmdinput/input_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/file_names.h"
#include "platform/record_files.h"
#include "platform/terminal.h"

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

}  // namespace

void keepForReport(std::string_view text) {
  const MessageMeaning message = MSGCOM.beingWritten;
  if ((message.level < asHarmless && !message.isFailure) || !isWanted()) return;
  const std::string line = MSGCOM.wholeLine.value_or(std::string(text));
  if (line.empty()) return;
  if (message.isForEverybody) {
    begin();
    showError(line);
  } else if (message.isReason) {
    report.lines.push_back(line);
    if (message.level >= asError && !message.isFailure) report.warnings.push_back(line);
  }
  const bool isBetween = QINSTATE.commandLines.empty();  // the next command has no part in it
  if (!message.isFailure || (!RUNOUTCOME.hasFailed && !isBetween)) return;
  begin();
  showKeptLines();  // it may speak of the messages above it
  if (isBetween) RUNOUTCOME.hasFailed = false;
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
