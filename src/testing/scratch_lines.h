// scratch_lines.h: a nameless text file on a unit, for tests of what writes or reads lines.
//
//   ScratchLines file;
//   ASSERT_EQ(WMATDT(file.unit, counts), 0);
//   EXPECT_EQ(file.lines(), (std::vector<std::string>{"..."}));
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "platform/record_files.h"

namespace quandel {

class ScratchLines {
 public:
  static constexpr int unit = 95;

  // Holding these lines, and about to read the first of them.
  explicit ScratchLines(const std::vector<std::string>& text = {}) {
    (void)openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted);
    for (const std::string& line : text) (void)writeLine(unit, line);
    (void)rewindUnit(unit);
  }
  ~ScratchLines() { (void)closeUnit(unit); }
  ScratchLines(const ScratchLines&) = delete;
  ScratchLines& operator=(const ScratchLines&) = delete;

  // All lines from the first one on.
  std::vector<std::string> lines() const {
    std::vector<std::string> all;
    (void)rewindUnit(unit);
    for (std::string line; readLine(unit, line) == 0;) all.push_back(line);
    return all;
  }
};

}  // namespace quandel
