#include "cmdinput/command_window.h"

#include "platform/interrupt.h"

namespace quandel {

CommandWindowState CMDWINSTATE;
CommandWindowRequest CMDWINREQ;
WindowTitle WINTITLE;

int GRCMDW(int UNIT, std::string& LINE) {
  const CommandWindowState& window = CMDWINSTATE;
  if (!window.active || !window.readLine || UNIT != window.terminalUnit) return 0;
  return window.readLine(UNIT, LINE);
}

int CheckAbortKey() {
  if (interruptWaiting() && takeInterrupt()) return 1;
  return CMDWINSTATE.abortKey ? CMDWINSTATE.abortKey() : 0;
}

}  // namespace quandel
