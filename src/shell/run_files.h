// run_files.h: the files of a run itself: its journal and the command file named at its start.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

enum class JournalStart { Opened, NotWanted, Failed };
// Settles the journal's name with the user or from the command line, and opens it.
JournalStart openJournal(std::string& prefix);

// A fresh scratch file has taken the place of a named one without OPEN: so the journal has one in
// front of its next command. Else that would work on the named file when the journal runs again.
void noteScratchFile();

// The next commands come from the file that the user named at the start, if any. A run without a
// journal does not read it, and says so.
void openCommandFile(bool hasJournal);

// Whether a command file may be begun now. One that is begun by its own commands, or by those of a
// file that it began, would never end: the user is told.
bool mayBeginCommandFile(const std::string& name);
// For the next command file: a unit from which no commands are read at present.
int freeCommandUnit();

// Whether the unit reads the journal that this run is writing: such a file grows with every command
// taken from it.
bool readsOwnJournal(int unit);

// The value of an argument: 0, -1 not given.
[[nodiscard]] int ARGTXT(std::string_view ARGUMENT, std::string& TEXT);

}  // namespace quandel
