// time_table.h: how far a time-series table was read.
#pragma once
#include <string>

namespace quandel {

struct TableReader {
  std::string keptLine;  // read ahead: it belongs to the next time step
  bool hasKeptLine = false;
  bool fileEnded = false;
  int unreadableLines = 0, linesTooMany = 0;
  int valuesInLastRow = 0;    // of the time step read last
  std::string componentName;  // given last, also for an earlier table

  void begin() {
    hasKeptLine = fileEnded = false;
    unreadableLines = linesTooMany = 0;
  }
};
extern TableReader TABLEREADER;

}  // namespace quandel
