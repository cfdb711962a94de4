// printed_lines.h: catches what the data handling system prints on its print unit.
//
//   PrintedLines printed;
//   ... code that reports ...
//   EXPECT_TRUE(printed.has("ERROR FLAG = -3")) << printed.text();
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "database/storage/storage_parameters.h"
#include "platform/record_files.h"

namespace quandel {

// As long as it lives, the print unit is a nameless file of its own.
class PrintedLines {
 public:
  PrintedLines() : before_(DHSPAR.IW) {
    (void)openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted);
    DHSPAR.IW = unit;
  }
  ~PrintedLines() {
    (void)closeUnit(unit);
    DHSPAR.IW = before_;
  }
  PrintedLines(const PrintedLines&) = delete;
  PrintedLines& operator=(const PrintedLines&) = delete;

  // The lines printed since the last call.
  std::vector<std::string> take() {
    std::vector<std::string> lines;
    std::string line;
    (void)rewindUnit(unit);
    while (readLine(unit, line) == 0) lines.push_back(line);
    (void)openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted);
    return lines;
  }
  // All lines but those taken, each with a line end.
  std::string text() {
    for (const std::string& line : take()) all_ += line + "\n";
    return all_;
  }
  // Whether one of them holds this text.
  bool has(std::string_view part) { return text().find(part) != std::string::npos; }

  static constexpr int unit = 96;

 private:
  std::int64_t before_;
  std::string all_;
};

}  // namespace quandel
