// run_outcome.h: what the exit status will tell of this run.
#pragma once

namespace quandel {

struct RunOutcome {
  int exitStatus = 0;  // 1 when something could not be saved or done as asked
  bool givesUpCommand = false;
};
extern RunOutcome RUNOUTCOME;

// A command was refused or failed. Without anybody at a keyboard to put it right, the run then ends
// with status 1.
void noteFailedCommand();

// The running command has changed records in their place and cannot go on: when it has ended, all
// that it stored in the working file is given up.
void giveUpCommand();

}  // namespace quandel
