// run_outcome.h: what the exit status will tell of this run. Messages note by themselves what has
// failed (message_library.h); the rest is for what no message tells.
#pragma once

namespace quandel {

struct RunOutcome {
  int exitStatus = 0;      // 1 when something could not be saved or done as asked
  bool hasFailed = false;  // since it was last told on standard error
  // Of the running command.
  bool givesUpCommand = false, keepsCommand = false;
  bool isBrokenOff = false;  // Ctrl-C came while it worked
  bool isOneWhole = false;   // then none of its files gets its name
};
extern RunOutcome RUNOUTCOME;

void noteFailure();  // the run ends with status 1
// Whether nobody can put right what the running command does wrong: it comes from a command file.
bool isUnattended();
// A command was refused or failed: a failure of the run unless somebody at a keyboard gave it.
void noteFailedCommand();

// The running command has changed records in their place and cannot go on: when it has ended, all
// that it stored in the working file is given up.
void giveUpCommand();
// What the running command has done can't be undone any more: Ctrl-C leaves it as it is.
void keepCommand();

}  // namespace quandel
