// program_entry.h: from the process to the main program and back to its exit status.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "foundation/system/named_entries.h"

namespace quandel {

struct ShellState {
  int mainWindow = 0;  // minimised in a batch run, which asks nothing at a terminal
  int registeredBanners = 0;
};
extern ShellState SHELLSTATE;

// The whole run. Answers the process's exit status; arguments without the program's own name.
int runProgram(const std::vector<std::string>& arguments);

void REGAPP();                       // registers the main program and its banner
void REGBAN(BannerRoutine ROUTINE);  // as "VERSION_" and the next number
int ShellStart(std::string_view PROGRAM, std::string_view ARGUMENTLINE, bool BATCH);
int Qormain(std::string_view PROGRAM, bool BATCH);  // the main window's number

}  // namespace quandel
