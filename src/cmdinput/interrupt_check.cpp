/*
 * Decides whether the running command must be abandoned and keeps track of the units commands are
 * read from. TRMNAT polls the abort key through breakOffCommand, clears RDSTAT when the key
 * counts, and leaves the verdict to commandIsEnded. SETCIF stacks the present file before it
 * switches to another, returnToOuterFile takes it back, and CIFEND drops the whole stack and
 * returns to TRMUNI. The state is shared through QINSTATE and RUNOUTCOME, so beginCommand has to
 * reset the flags before the next command is judged.
 */
#include "cmdinput/interrupt_check.h"

#include <algorithm>

#include "cmdinput/command_window.h"
#include "cmdinput/input_state.h"
#include "cmdinput/journal_echo.h"
#include "cmdinput/token_reader.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/replaced_files.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

// No more commands are taken from files, and in batch mode from nowhere.
void stopReading() {
  InputState& in = QINSTATE;
  if (in.CURUNI != in.TRMUNI) {
    say(asText, "STOPPED READING FROM COMMAND INPUT FILE");
    CIFEND();
  } else if (BATMOD()) {
    say(asText, "STOPPED READING COMMANDS");
  }
  in.endsWithFile = true;
  in.nextLines.clear();
  if (commandIsUnattended()) noteFailure();
}

// With namesBefore at 3 and namesGiven at 4, a file has got its name since beginCommand, and the
// command can't be undone.
bool commandCounts() {
  return RUNOUTCOME.keepsCommand || FILESOFRUN.namesGiven != QINSTATE.namesBefore;
}

}  // namespace

bool breakOffCommand() {
  // A command that counts returns before CheckAbortKey is called, so the key press is left for
  // stopBehindCommand.
  if (commandCounts() || CheckAbortKey() <= 0) return false;
  RUNOUTCOME.isBrokenOff = true;
  say(asHarmless, "TERMINATED BY CONTROL-C OR <SHIFT><ESC>");
  stopReading();
  return true;
}

bool TRMNAT() {
  InputState& in = QINSTATE;
  if (breakOffCommand()) {
    // RDPERM is still false while the last answer has not been taken. "GET 5" then becomes "GET
    // .."; the command word itself has a blank prefix and gets the dots behind it.
    in.RDSTAT = false;
    // An answer that was just given is not taken any more.
    const bool isAnswer =
        !in.RDPERM && in.ITMEND > 0 && !isBlank(std::string_view(in.ECHOLN).substr(0, in.ITMBEG));
    isAnswer ? replaceEchoedItem(in.ABTSTR) : endEchoedCommand();
  }
  return commandIsEnded();
}

bool commandIsEnded() {
  // Marks the last answer as taken, so that a later Ctrl-C in TRMNAT doesn't replace it.
  QINSTATE.RDPERM = true;
  return !QINSTATE.RDSTAT;
}

bool commandIsBrokenOff() { return RUNOUTCOME.isBrokenOff; }

void stopBehindCommand() {
  // It may have been pressed several times.
  if (CheckAbortKey() <= 0 || commandIsBrokenOff()) return;
  if (commandIsUnattended())
    say(asHarmless, "CONTROL-C CAME WHEN THE COMMAND WAS OVER, AND CHANGES NOTHING OF IT.");
  stopReading();
}

void beginCommand() {
  QINSTATE.leftNoTrace = QINSTATE.isRefused = false;
  QINSTATE.namesBefore = FILESOFRUN.namesGiven;
  RUNOUTCOME.isBrokenOff = RUNOUTCOME.givesUpCommand = RUNOUTCOME.keepsCommand = false;
}

void SETCIF(int UNIT, int COUNT) {
  // Naming the present unit again stacks nothing and just sets a new count.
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
  if (!mayAnswerAgain(QINSTATE.TRMUNI)) return;
  tellLeftOutLines();  // who types now goes on as he likes
  QINSTATE.leftOut = {};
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
  // Must run before CIFEND empties the list. Outer files come first and each name is put in front,
  // so the innermost file ends up first.
  for (const int unit : commandUnits()) {
    std::string& files = QINSTATE.stoppedFiles;
    files = unitFileName(unit) + (files.empty() ? "" : ", " + files);
  }
  QINSTATE.nextLines.clear();
  CIFEND();
}

bool commandIsUnattended() { return QINSTATE.commandFromFile || !userAnswers(QINSTATE.TRMUNI); }

bool commandEndsWithDots() {
  const std::vector<std::string>& lines = QINSTATE.commandLines;
  return !lines.empty() && lines.back().ends_with(QINSTATE.ABTSTR);
}

void noteRefusal() {
  if (!commandIsUnattended()) return;
  QINSTATE.isRefused = true;
  noteFailure();
}

}  // namespace quandel
