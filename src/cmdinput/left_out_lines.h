// left_out_lines.h: the rest of a model that did not come. A command file or pipe has its commands,
// and perhaps their answers: they are left out, up to a line that has no part in it.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// What the command reader would take a line for. RunsAnyway: it needs no model, such as EXIT.
enum class LineKind { NoCommand, Command, RunsAnyway, BeginsModel };

struct LeftOutLines {
  LineKind (*kindOf)(std::string_view line) = nullptr;  // null: none is left out
  std::string first;
  int count = 0;
  // What was refused or left out may have been an OPEN: it was one, or a word that no command has.
  bool mayHaveOpened = false;
};

// What becomes of a line that was read for a command while they are left out.
LineKind sortOut(std::string_view line);
// What was left out until now, on standard error.
void tellLeftOutLines();

}  // namespace quandel
