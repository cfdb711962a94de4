#include "cmdinput/interrupt_check.h"

#include <algorithm>

#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/token_reader.h"
#include "foundation/messages/message_library.h"

namespace quandel {

namespace {

// The journal's command ends here too: what it has on its next line is no answer.
void endEchoedCommand() {
  InputState& in = QINSTATE;
  in.ECHOLN.resize(std::max(in.ITMEND, 0));
  if (!in.ECHOLN.empty()) in.ECHOLN += ' ';
  in.ECHOLN += in.ABTSTR;
  in.ITMBEG = in.ITMEND = static_cast<int>(in.ECHOLN.size());
}

}  // namespace

bool TRMNAT() {
  InputState& in = QINSTATE;
  if (CheckAbortKey() > 0) {
    in.RDSTAT = false;
    endEchoedCommand();
    say(asWarning, "TERMINATED BY CONTROL-C OR <SHIFT><ESC>");
    if (in.CURUNI != in.TRMUNI) {
      say(asText, "STOPPED READING FROM COMMAND INPUT FILE");
      CIFEND();
    }
    noteInputLeftEarly();
  }
  in.RDPERM = true;
  return !in.RDSTAT;
}

void SETCIF(int UNIT, int COUNT) {
  QINSTATE.CURUNI = UNIT;
  QINSTATE.CMDCNT = std::max(COUNT, 0);
  QINSTATE.endsWithFile = !QINSTATE.terminalWasRead;
}

void CIFEND() {
  QINSTATE.CURUNI = QINSTATE.TRMUNI;
  QINSTATE.CMDCNT = -1;
}

bool inputWasLeftEarly() { return QINSTATE.leftEarly; }

void noteInputLeftEarly() {
  if (!userAnswers(QINSTATE.TRMUNI)) QINSTATE.leftEarly = true;
}

}  // namespace quandel
