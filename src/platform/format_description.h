// format_description.h: what a format description such as "(5X,A,I6/1X,1P,4E16.8)" asks for.
// Writing (number_editing.h) and reading (card_fields.h) obey it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace quandel {

struct FormatEdit {
  char kind = 0;  // the letter of the descriptor; '/', ':', '\'' for a quoted text, '(' for a group
  int repeat = 1;
  int width = 0;    // also the count of X, the column of T and the factor of P; 0 for a plain A
  int digits = -1;  // -1 when none are given
  int exponentDigits = 0;  // 3 in E21.13E3; 0 when none are given
  std::string text;
  std::vector<FormatEdit> group;
};

// False for what is malformed, or has a number above 32767.
[[nodiscard]] bool parseFormat(std::string_view format, std::vector<FormatEdit>& edits);

}  // namespace quandel
