// program_entry.h: from the process to the main program and back to its exit status.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "foundation/system/named_entries.h"

namespace quandel {

struct ShellState {
  bool batch = false;             // no windows, nothing is asked at a terminal
  int mainWindow = 0;
  int registeredBanners = 0;
  int exitStatus = 0;             // 1 when something could not be saved or done as asked
};
extern ShellState SHELLSTATE;

// The whole run. Answers the process's exit status; arguments without the program's own name.
int runProgram(std::string_view executable, const std::vector<std::string>& arguments);

void REGAPP();                                        // registers the main program and its banner
void REGBAN(BannerRoutine ROUTINE);                   // as "VERSION_" and the next number
int ShellStart(std::string_view PROGRAM, std::string_view ARGUMENTLINE, bool BATCH);
int Qormain(std::string_view PROGRAM, bool BATCH);    // the main window's number, 0 none

}  // namespace quandel
