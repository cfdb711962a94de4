// typed_input.h: lines that the command input library reads as if a user typed them.
//
//   TypedInput input({"SET NAME 'A B'", "EXIT"});
//   NXTCOM(...);
#pragma once
#include <fstream>
#include <string>
#include <vector>

#include "cmdinput/input_state.h"
#include "foundation/messages/message_library.h"
#include "platform/record_files.h"
#include "testing/captured_output.h"
#include "testing/temporary_folder.h"

namespace quandel {

inline void writeTextFile(const std::string& name, const std::vector<std::string>& lines) {
  std::ofstream file(name);
  for (const std::string& line : lines) file << line << '\n';
}

inline std::vector<std::string> readTextFile(const std::string& name) {
  std::ifstream file(name);
  std::vector<std::string> lines;
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  return lines;
}

// A file of this test alone, in a folder that goes when the test ends: it runs in a process of its
// own.
inline std::string testFile(const std::string& name) {
  static const TestFolder folder;
  return folder.file(name);
}

// Starts the message and the command input library; the lines stand in a file on the terminal's
// unit, and what the program says is kept in `output`.
class TypedInput {
 public:
  CapturedOutput output;

  explicit TypedInput(const std::vector<std::string>& lines) {
    int stars = 3, highest = 2;
    MELDIN(6, stars, highest);
    CMIINI(3, 2147482624, 5, 6);
    type(lines);
  }
  ~TypedInput() { (void)closeUnit(5); }

  // Replaces what has not been read yet.
  void type(const std::vector<std::string>& lines) {
    const std::string name = testFile("typed");
    (void)closeUnit(5);
    writeTextFile(name, lines);
    if (openUnit(5, name, OpenMode::ReadOnly, RecordForm::Formatted) != 0) throw name;
  }
};

}  // namespace quandel
