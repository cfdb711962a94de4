// shell_services.h: what the lower layers ask of the program shell above them.
//
// The shell stores its own routines here at its start. Until then output lines go to the terminal
// and to the listing, there are no message boxes but lines on standard error, and the wind-up
// saves nothing and says so.
#pragma once
#include <string_view>

namespace quandel {

struct ShellServices {
  void (*outputLine)(int MODE, int JFLAG, std::string_view TEXT) = nullptr;
  void (*windUp)() = nullptr;
  void (*messageBox)(int KIND, std::string_view TEXT) = nullptr;
  // Stored by the command input library: a line for the journal (LOGCOM).
  void (*journalComment)(int KIND, std::string_view TEXT) = nullptr;
  // Stored by it, too: whether nobody can put right what the present command does wrong. Until
  // then it depends on a terminal.
  bool (*commandIsUnattended)() = nullptr;
};
extern ShellServices SHELLSERVICES;

// The program's output-line routine. MODE -1 writes a line, copied into the journal as kind JFLAG
// when that is 0 or more; MODE 0 and above ends a message (102 and above: with an error box).
void OUTLIN(int MODE, int JFLAG, std::string_view TEXT);

// Saves what can be saved after a fatal error, then returns. Entered again while it saves, it says
// that saving failed and ends the program with status 1.
void WINDUP();

// Writes a line of a fatal report on standard error, where the user sees it, and on the standard
// output unit, which is the message log.
void reportFatally(std::string_view line);

// Writes a line for the user: on the terminal unless the program runs in batch mode, in the journal
// as kind `flag` when that is 0 or more, and on the listing. Returns it as it was shown.
std::string_view showLine(int flag, std::string_view text);

// Begins the report of a wind-up. Where one is under way already, its saving failed: that is told,
// and the program ends with status 1.
void beginWindUp();

// Whether a unit is the process's own standard output, as unit 6 is until the message log is
// opened.
bool isStandardOutput(int unit);

// Ends the program with this exit status; open units are closed first.
[[noreturn]] void STOPRG(int STATUS);

// Shows a text in a box: kind 100 information, 101 warning, 102 error, 110 help.
void MsgBoxText(int KIND, std::string_view TEXT);

}  // namespace quandel
