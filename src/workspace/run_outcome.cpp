/*
 * Sets the flags in RUNOUTCOME that tell how the run went; a failed command counts as a failure
 * only when unattended.
 */
#include "workspace/run_outcome.h"

#include "cmdinput/interrupt_check.h"

namespace quandel {

RunOutcome RUNOUTCOME;

void noteFailure() {
  RUNOUTCOME.exitStatus = 1;
  RUNOUTCOME.hasFailed = true;
}

void noteFailedCommand() {
  if (commandIsUnattended()) noteFailure();
}

void warnLoudly(std::span<const std::string_view> lines, std::span<const MessageValue> values) {
  // Raised only while say runs.
  RUNOUTCOME.isLoudWarning = true;
  say(asError, lines, values);
  RUNOUTCOME.isLoudWarning = false;
}

void giveUpCommand() { RUNOUTCOME.givesUpCommand = true; }

}  // namespace quandel
