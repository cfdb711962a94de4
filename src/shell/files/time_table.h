// time_table.h: how far a time-series table was read.
#pragma once
#include <array>
#include <cstddef>
#include <string>

#include "shell/files/read_files.h"

namespace quandel {

struct TableReader {
  std::string keptLine;  // read ahead: it belongs to the next time step
  bool hasKeptLine = false;
  bool fileEnded = false;
  int unreadableLines = 0, linesTooMany = 0;
  int unreadableNumbers = 0;  // of these lines: the others may be headings
  int linesTooLong = 0;       // with more values than a row has
  int valuesInLastRow = 0;    // of the time step read last,
  double time = 0;            // and its time as the table has it
  bool mayBeCutOff = false;   // the table may break off inside its last number
  std::string componentName;  // given last, also for an earlier table
  struct Lengths {
    std::size_t line = 0, number = 0;  // the last one there; 0 without an exponent
  };
  std::array<Lengths, tableRows> shortest{};  // by the place in the step

  void begin() {
    hasKeptLine = fileEnded = mayBeCutOff = false;
    shortest = {};
    unreadableLines = linesTooMany = unreadableNumbers = linesTooLong = 0;
  }
};
extern TableReader TABLEREADER;

}  // namespace quandel
