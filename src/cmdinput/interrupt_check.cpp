#include "cmdinput/interrupt_check.h"

#include <algorithm>

#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/record_files.h"

namespace quandel {

bool TRMNAT() {
  InputState& in = QINSTATE;
  if (CheckAbortKey() > 0) {
    in.RDSTAT = false;
    in.brokenOff = true;
    endEchoedCommand();
    say(asHarmless, "TERMINATED BY CONTROL-C OR <SHIFT><ESC>");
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
  if (!CMDINT() && QINSTATE.CURUNI != UNIT)
    QINSTATE.outerFiles.push_back({QINSTATE.CURUNI, QINSTATE.CMDCNT});
  QINSTATE.CURUNI = UNIT;
  QINSTATE.CMDCNT = std::max(COUNT, 0);
  QINSTATE.endsWithFile = !QINSTATE.terminalWasRead;
}

void beginWithCommandFile(int unit, int count) {
  SETCIF(unit, count);
  QINSTATE.beganWithFile = QINSTATE.readsFirstFile = true;
}

bool exitEndsFile() {
  if (CMDINT() || (QINSTATE.readsFirstFile && QINSTATE.outerFiles.empty())) return false;
  SHWLIN("END OF COMMAND INPUT FILE");
  (void)closeUnit(QINSTATE.CURUNI);  // it was only read
  if (!returnToOuterFile()) CIFEND();
  return true;
}

void CIFEND() {
  QINSTATE.CURUNI = QINSTATE.TRMUNI;
  QINSTATE.CMDCNT = -1;
  QINSTATE.readsFirstFile = false;
  QINSTATE.outerFiles.clear();
}

bool returnToOuterFile() {
  std::vector<CommandFile>& outer = QINSTATE.outerFiles;
  if (outer.empty()) return false;
  QINSTATE.CURUNI = outer.back().unit;
  QINSTATE.CMDCNT = outer.back().commands;
  outer.pop_back();
  return true;
}

std::vector<int> commandUnits() {
  std::vector<int> units;
  for (const CommandFile& file : QINSTATE.outerFiles) units.push_back(file.unit);
  if (!CMDINT()) units.push_back(QINSTATE.CURUNI);
  return units;
}

void stopCommandFile() {
  for (const int unit : commandUnits()) {
    std::string& files = QINSTATE.stoppedFiles;
    files = unitFileName(unit) + (files.empty() ? "" : ", " + files);
  }
  CIFEND();
}

bool commandIsUnattended() { return QINSTATE.commandFromFile || !userAnswers(QINSTATE.TRMUNI); }

bool commandIsGivenUp() {
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  return !lines.empty() && lines.back().ends_with(QINSTATE.ABTSTR);
}

bool commandIsBrokenOff() { return QINSTATE.brokenOff; }

bool inputWasLeftEarly() { return QINSTATE.leftEarly; }

void noteInputLeftEarly() {
  if (commandIsUnattended()) QINSTATE.leftEarly = true;
}

}  // namespace quandel
