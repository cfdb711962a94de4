// left_out_lines.h: the rest of a model that did not come. A command file or pipe has its commands,
// and perhaps their answers: they are left out, up to a line that has no part in it.
#pragma once
#include <string>
#include <string_view>

namespace quandel {

// As the command reader would take a line: it begins another model, or it runs whatever models
// there are, such as EXIT.
enum class LineKind { NoCommand, Command, RunsAnyway, BeginsModel };

struct LeftOutLines {
  LineKind (*kindOf)(std::string_view line) = nullptr;  // null: none is left out
  std::string first;
  int count = 0;
  bool mayHaveOpened =
      false;  // another data base: there was a word that no command has, or an OPEN
};

// What becomes of a line that was read for a command while they are left out.
LineKind sortOut(std::string_view line);
// What was left out until now, on standard error.
void tellLeftOutLines();

}  // namespace quandel
