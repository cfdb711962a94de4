// journal_files.h: opens, stamps and closes the journal, and opens the message log.
#pragma once
#include <string_view>

namespace quandel {

// NEW, APPEND and UNKNOWN (which goes on with a file or creates it) open a journal, OLD a command
// file. A journal that another run is writing stays as it is, and so do COMMANDFILE and the
// standard input, from which this run takes its commands, and a link that the user did not name:
// this run's journal gets a number behind its name, and the user is told unless another run is why.
[[nodiscard]] int OPNJOU(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         bool ISNAMED = true, std::string_view COMMANDFILE = {});
int CLSJOU(int UNIT, bool STAMP);  // STAMP: writes first when it was closed
// The lines behind the opening stamp: program, computer and user.
[[nodiscard]] int JOUHDR(int UNIT, std::string_view PROGRAM, std::string_view VERSION,
                         std::string_view DATE);
// The message log: an older one becomes its backup. While other runs write theirs in the same
// folder, this one's has a number or goes on behind that of a run that has ended.
void OPNMLG(std::string_view PROGRAM, int UNIT);

// A file in which the run tells about itself could not be created, as in a folder for reading only:
// says so in one line, and what is written to the unit goes nowhere.
void doWithout(std::string_view what, std::string_view name, int status, int unit);

}  // namespace quandel
