// run_outcome.h: what the exit status will tell of this run.
#pragma once
#include <initializer_list>
#include <span>
#include <string_view>

#include "foundation/messages/message_library.h"

namespace quandel {

struct RunOutcome {
  int exitStatus = 0;      // 1 when something could not be saved or done as asked
  bool hasFailed = false;  // since it was last told on standard error
  bool givesUpCommand = false;
  // The message being written:
  bool isToldToAll = false;    // goes to standard error, whatever its level
  bool isLoudWarning = false;  // looks like an error, and tells of no failure
};
extern RunOutcome RUNOUTCOME;

void noteFailure();  // the run ends with status 1
// A command was refused or failed: a failure of the run unless somebody at a keyboard gave it, who
// can put it right.
void noteFailedCommand();

// A warning that somebody must see who finds nothing but standard error in the morning. The exit
// status stays.
template <class... Values>
void warnEverybody(std::initializer_list<std::string_view> lines, const Values&... values) {
  RUNOUTCOME.isToldToAll = true;
  say(asWarning, lines, values...);
  RUNOUTCOME.isToldToAll = false;
}

// Shows a warning with the stars of an error. The exit status stays.
void warnLoudly(std::span<const std::string_view> lines, std::span<const MessageValue> values);

// The running command has changed records in their place and cannot go on: when it has ended, all
// that it stored in the working file is given up.
void giveUpCommand();

}  // namespace quandel
