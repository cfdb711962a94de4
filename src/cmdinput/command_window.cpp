/*
 * Connects the prompts with the graphic command window through the function pointers in
 * CMDWINSTATE, and gives a plain answer where a pointer is null.
 */
#include "cmdinput/command_window.h"

#include <utility>

#include "platform/interrupt.h"

namespace quandel {

CommandWindowState CMDWINSTATE;
CommandWindowRequest CMDWINREQ;
WindowTitle WINTITLE;

void openCommandWindow(int unit) {
  if (unit != CMDWINSTATE.terminalUnit) return;
  // The pointer is cleared before the call, so the window is opened once, even if a question comes
  // up while it opens.
  if (const auto open = std::exchange(CMDWINSTATE.open, nullptr)) open();
}

bool windowAnswers(int unit) { return CMDWINSTATE.active && unit == CMDWINSTATE.terminalUnit; }

int GRCMDW(int UNIT, std::string& LINE) {
  openCommandWindow(UNIT);
  if (!CMDWINSTATE.readLine || !windowAnswers(UNIT)) return 0;
  return CMDWINSTATE.readLine(UNIT, LINE);
}

int CheckAbortKey() {
  // An interrupt that was taken spares the question of abortKey.
  int answer = interruptWaiting() && takeInterrupt() ? 1 : 0;
  if (answer == 0 && CMDWINSTATE.abortKey) answer = CMDWINSTATE.abortKey();
  // Only set here: an answer of 0 does not clear an earlier abort.
  CMDWINSTATE.wasAborted |= answer > 0;
  return answer;
}

bool mouseMayEndRun() { return !CMDWINSTATE.mayEnd || CMDWINSTATE.mayEnd(); }

}  // namespace quandel
