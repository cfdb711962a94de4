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

void giveUpCommand() { RUNOUTCOME.givesUpCommand = true; }

}  // namespace quandel
