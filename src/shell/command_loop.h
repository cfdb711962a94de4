// command_loop.h: reads commands and hands each to its routine, until EXIT or the end of the input.
#pragma once
#include <map>
#include <string>

#include "workspace/working_file.h"

namespace quandel {

// What passes from one command to the next.
struct SessionState {
  int COPYSRC = 0;
  int selectionSlot = 0;  // work array "SELECTED RESULTCASES"
  int fileType = 3, writeFileType = 3;
  std::string mainPrefix, writePrefix, converterPrefix, converterFile;
  bool commandFileOpen = false;
  int commandInputUnit = 0;
  bool journalOpen = false;
  // Of the running command.
  unsigned nature = 0;  // command_table.h
  BroughtModel brought;
  // From which model file this run has read each superelement of a data base, by its path.
  std::map<std::string, std::map<int, std::string>> partsRead;
  int lastCreate = 1, lastConvert = 1, lastLengthUnit = 1, lastForceUnit = 1;
};
extern SessionState SESSION;

// Reads the next command: its place in the main menu, 0 when the user ended it, -1 at the end of
// the input.
int nextCommand();
// Runs it as at the prompt: what it asks is read from the same input. Answers 0 when it did all
// that was asked or the user ended it; any other status is noted for the exit status.
int runCommand(int command);

void KIFMEN();

}  // namespace quandel
