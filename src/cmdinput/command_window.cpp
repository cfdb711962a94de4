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
  int answer = interruptWaiting() && takeInterrupt() ? 1 : 0;
  if (answer == 0 && CMDWINSTATE.abortKey) answer = CMDWINSTATE.abortKey();
  CMDWINSTATE.wasAborted |= answer > 0;
  return answer;
}

}  // namespace quandel
