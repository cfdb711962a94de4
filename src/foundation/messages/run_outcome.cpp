/*
 * Keeps the global record of how the run went: a failure sets status 1, which nothing here takes
 * back, and a failed command counts only if it ran unattended.
 */
#include "foundation/messages/run_outcome.h"

#include "foundation/shell_services.h"
#include "foundation/utility/named_values.h"
#include "platform/terminal.h"

namespace quandel {

RunOutcome RUNOUTCOME;

void noteFailure() {
  RUNOUTCOME.exitStatus = 1;
  RUNOUTCOME.hasFailed = true;
}

// A service set by the shell decides alone.
bool isUnattended() {
  return SHELLSERVICES.commandIsUnattended != nullptr ? SHELLSERVICES.commandIsUnattended()
                                                      : BATMOD() || !inputIsTerminal();
}

void noteFailedCommand() {
  if (isUnattended()) noteFailure();
}

void giveUpCommand() { RUNOUTCOME.givesUpCommand = true; }

void keepCommand() { RUNOUTCOME.keepsCommand = true; }

}  // namespace quandel
