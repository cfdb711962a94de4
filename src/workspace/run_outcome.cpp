#include "workspace/run_outcome.h"

#include "cmdinput/input_state.h"
#include "cmdinput/token_reader.h"

namespace quandel {

RunOutcome RUNOUTCOME;

void noteFailedCommand() {
  if (!userAnswers(QINSTATE.TRMUNI)) RUNOUTCOME.exitStatus = 1;
}

void giveUpCommand() { RUNOUTCOME.givesUpCommand = true; }

}  // namespace quandel
