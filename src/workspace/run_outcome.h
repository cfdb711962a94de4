// run_outcome.h: what the exit status will tell of this run.
#pragma once

namespace quandel {

struct RunOutcome {
  int exitStatus = 0;  // 1 when something could not be saved or done as asked
};
extern RunOutcome RUNOUTCOME;

// A command was refused or failed. Without anybody at a keyboard to put it right, the run then ends
// with status 1.
void noteFailedCommand();

}  // namespace quandel
