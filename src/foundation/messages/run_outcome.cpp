#include "foundation/messages/run_outcome.h"

#include "foundation/shell_services.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/replaced_files.h"
#include "platform/terminal.h"

namespace quandel {

RunOutcome RUNOUTCOME;

void noteFailure() {
  RUNOUTCOME.exitStatus = 1;
  RUNOUTCOME.hasFailed = true;
}

void noteFailedCommand(std::size_t kind) {
  RUNNINGOUTPUT.losses.insert(static_cast<std::uint32_t>(kind));
  const bool isUnattended = SHELLSERVICES.commandIsUnattended != nullptr
                                ? SHELLSERVICES.commandIsUnattended()
                                : BATMOD() || !inputIsTerminal();
  if (isUnattended) noteFailure();
}

void giveUpCommand() { RUNOUTCOME.givesUpCommand = true; }

void keepCommand() { RUNOUTCOME.keepsCommand = true; }

}  // namespace quandel
