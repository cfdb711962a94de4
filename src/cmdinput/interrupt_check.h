// interrupt_check.h: whether the running command is to be abandoned; commands from a file.
#pragma once
#include <vector>

namespace quandel {

// Call after every answer and inside long loops: true when the command must be abandoned. Ctrl-C is
// looked at until the command can't be undone any more, as when a file has got its name.
bool TRMNAT();
bool commandIsEnded();  // the same without a look for Ctrl-C
// Whether that was Ctrl-C or Shift+Esc while the command worked. "..", and Ctrl-C at a question,
// end it as well, but what was answered before them counts.
bool commandIsBrokenOff();
// Takes a Ctrl-C that has come until now: true when it ends the command.
bool breakOffCommand();
// Behind a command: Ctrl-C leaves it as it is, but no further ones are read from files.
void stopBehindCommand();
void beginCommand();               // forgets how the last one has ended
void SETCIF(int UNIT, int COUNT);  // read COUNT commands from the open unit
void CIFEND();                     // back to the terminal
// The same for the file that was named at the start of the program: its EXIT ends the run.
void beginWithCommandFile(int unit, int count);
// EXIT in a file that "#" began ends that file alone, and nothing more is read from it. False
// anywhere else.
bool exitEndsFile();
// The present file gives no more commands: goes back to the one that began it. False without one.
bool returnToOuterFile();
// The same as CIFEND where commands are left in the file: the user is told before the next command.
void stopCommandFile();

std::vector<int> commandUnits();  // of the files from which commands are read, the present one last

// Whether nobody can put right what the present command does wrong: it came from a file, or nobody
// is at a keyboard. Such a run must not end as a success.
bool commandIsUnattended();
// Its line ends with "..", as the journal has commands that have failed: nobody counts on it.
bool commandEndsWithDots();
// A word or an answer of the present command is wrong or missing. Where nobody can give another
// one, what follows can't count on the command.
void noteRefusal();

}  // namespace quandel
