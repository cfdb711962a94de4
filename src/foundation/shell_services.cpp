/*
 * Passes output lines, message boxes and the wind-up on to the routines stored in SHELLSERVICES,
 * or handles them plainly while a pointer is still null. The pointers are tested at each call, so
 * a routine takes effect as soon as it is stored. The wind-up also relies on the stop flag, which
 * tells a first call from a repeated one.
 */
#include "foundation/shell_services.h"

#include <string>

#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/letters.h"
#include "platform/record_files.h"
#include "platform/terminal.h"
#include "platform/word_files.h"

namespace quandel {

ShellServices SHELLSERVICES;

void OUTLIN(int MODE, int JFLAG, std::string_view TEXT) {
  // Each part goes through the whole routine with the same mode and flag, so a stored output
  // routine receives text without line breaks.
  if (const std::size_t end = TEXT.find('\n'); end != TEXT.npos) {
    OUTLIN(MODE, JFLAG, TEXT.substr(0, end));
    return OUTLIN(MODE, JFLAG, TEXT.substr(end + 1));
  }
  std::string room;
  TEXT = lineText(TEXT, room);
  if (SHELLSERVICES.outputLine) return SHELLSERVICES.outputLine(MODE, JFLAG, TEXT);
  if (MODE != -1) return;  // without boxes, the end of a message needs nothing
  constexpr int errorLevel = 2;
  const std::string_view line = showLine(JFLAG, TEXT);
  if (BATMOD() && MSGCOM.beingWritten.level >= errorLevel) {
    // In batch mode showLine keeps the line off the terminal, so errors are repeated here. The
    // whole message is preferred, because `line` is cut at 127 characters.
    const std::string whole = MSGCOM.wholeLine.value_or(std::string(line));
    if (!whole.empty()) showError(whole);
  }
}

std::string_view showLine(int flag, std::string_view text) {
  constexpr std::size_t longestLine = 127;
  std::string_view line = trimmed(trimmed(text).substr(0, longestLine));
  if (line.empty()) line = " ";
  // The journal gets the trimmed text in full, not the shortened line.
  if (flag >= 0 && SHELLSERVICES.journalComment) SHELLSERVICES.journalComment(flag, trimmed(text));
  if (!BATMOD()) showOnTerminal(line);
  MSGLST(text);
  return line;
}

void reportFatally(std::string_view line) {
  showError(line);
  // There is nobody left to tell of a failure to write the log.
  if (!isStandardOutput(STDUNITS.output)) (void)writeLine(STDUNITS.output, line);
}

bool isStandardOutput(int unit) { return unit == 6 && unitOpenCount(unit) == 0; }

void beginWindUp() {
  tellRepeatedMessages();
  reportFatally(" ***** WINDUP ROUTINE FOR QUANDEL CALLED");
  // The flag is set at the end of a first call, so finding it set means that an earlier wind-up
  // has begun.
  if (GETSTP()) {
    reportFatally(" ***** ERROR WHEN SAVING MODEL FILE");
    reportFatally("       PROGRAM TERMINATED BY \"QUANDEL:WINDUP\"");
    WALK();
    STOPRG(1);
  }
  SETSTP();
}

void WINDUP() {
  if (SHELLSERVICES.windUp) return SHELLSERVICES.windUp();
  beginWindUp();
  reportFatally(" NO FILES SAVED: THE PROGRAM SHELL HAS NOT STARTED");
}

void STOPRG(int STATUS) { ExitWithStatus(STATUS); }

void MsgBoxText(int KIND, std::string_view TEXT) {
  if (SHELLSERVICES.messageBox) return SHELLSERVICES.messageBox(KIND, TEXT);
  const bool informs = KIND == 100 || KIND == 110;
  if (informs && BATMOD()) return;
  showError(trimmed(TEXT));
}

}  // namespace quandel
