/*
 * Reads a format in parentheses, as Fortran has them, into a tree of edits by recursive descent.
 * parseGroup collects edits up to the closing parenthesis, parseEdit reads one and calls
 * parseGroup again for an inner group, and both move the shared position `at_` forward. A false
 * answer ends the whole parse, and the caller's list may then hold the edits read so far.
 */
#include "platform/format_description.h"

#include <cctype>

namespace quandel {
namespace {

class FormatParser {
 public:
  explicit FormatParser(std::string_view format) : format_(format) {}

  bool parse(std::vector<FormatEdit>& edits) {
    // Anything but blanks behind the last ")" makes the format invalid.
    return take('(') && parseGroup(edits, 0) && peek() == '\0';
  }

 private:
  static constexpr int largestNumber = 32767;
  // Bounds the recursion, and with it the stack: the outer group is depth 0, and groups may lie 16
  // deep within it.
  static constexpr int deepestGroup = 16;

  // The next character that is not blank, as a capital; NUL at the end.
  char peek() {
    while (at_ < format_.size() && std::isspace(static_cast<unsigned char>(format_[at_]))) ++at_;
    if (at_ == format_.size()) return '\0';
    return static_cast<char>(std::toupper(static_cast<unsigned char>(format_[at_])));
  }

  bool take(char wanted) {
    if (peek() != wanted) return false;
    ++at_;
    return true;
  }

  // A whole number, or `absent` when there is none.
  int number(int absent) {
    if (!std::isdigit(static_cast<unsigned char>(peek()))) return absent;
    int value = 0;
    // peek passes over blanks, so "1 2" is read as 12.
    for (; std::isdigit(static_cast<unsigned char>(peek())); ++at_) {
      value = value * 10 + (peek() - '0');
      // Holding the value here keeps a long row of digits from overflowing; `sound_` then makes
      // parseGroup fail.
      if (value > largestNumber) {
        sound_ = false;
        value = largestNumber;
      }
    }
    return value;
  }

  // From behind "(" to behind its ")".
  bool parseGroup(std::vector<FormatEdit>& edits, int depth) {
    while (sound_) {
      // Commas may be missing or repeated: "(I5,,I6)" and "(I5 I6)" give the same edits.
      if (take(',')) continue;
      if (take(')')) return true;
      edits.emplace_back();
      // The reference stays valid, because inner edits go into the group of this one and not into
      // `edits`.
      if (!parseEdit(edits.back(), depth)) return false;
    }
    return false;
  }

  bool parseEdit(FormatEdit& edit, int depth) {
    const bool minus = take('-');
    const bool sign = minus || take('+');
    const int count = number(-1);
    edit.kind = peek();
    // A sign belongs to P alone, as in "-2P".
    if (edit.kind == '\0' || (sign && edit.kind != 'P')) return false;
    ++at_;

    edit.repeat = count < 0 ? 1 : count;
    switch (edit.kind) {
      case '(':
        return edit.repeat > 0 && depth < deepestGroup && parseGroup(edit.group, depth + 1);
      case '/':
        return edit.repeat > 0;
      case ':':
        return count < 0;
      case '\'':
      case '"':
        return count < 0 && parseText(edit);
      case 'P':
        // P keeps its number in `width`, sign included, and X below does so too: "-2P" has width
        // -2, "3X" has 3, and both repeat once.
        edit.width = minus ? -count : count;
        edit.repeat = 1;
        return count >= 0;
      case 'X':
        edit.width = edit.repeat;
        edit.repeat = 1;
        return true;
      case 'T':
        edit.width = number(0);
        return count < 0 && edit.width > 0;
      case 'A':
        edit.width = number(0);
        return edit.repeat > 0;
      case 'L':
      case 'I':
        edit.width = number(0);
        // -2 marks a dot without digits, so "I5." is refused while "I5" passes.
        if (edit.kind == 'I' && take('.')) edit.digits = number(-2);
        return edit.repeat > 0 && edit.width > 0 && edit.digits != -2;
      case 'F':
      case 'E':
      case 'D':
      case 'G':
        edit.width = number(0);
        // A dot without digits gives -1, which the last test refuses. "E12.4E3" gives 12, 4 and 3.
        if (take('.')) edit.digits = number(-1);
        if (edit.kind != 'F' && take('E')) edit.exponentDigits = number(-1);
        return edit.repeat > 0 && edit.width > 0 && edit.digits >= 0 && edit.exponentDigits >= 0;
      default:
        return false;
    }
  }

  // Behind the opening quote; a doubled quote stands for one.
  bool parseText(FormatEdit& edit) {
    const char quote = edit.kind;
    edit.kind = '\'';
    while (at_ < format_.size()) {
      // Taken directly and not by peek, so blanks and small letters in the text survive.
      const char c = format_[at_++];
      if (c == quote) {
        // A quote followed by another is text: 'it''s' gives it's. An unclosed text fails below.
        if (at_ == format_.size() || format_[at_] != quote) return true;
        ++at_;
      }
      edit.text += c;
    }
    return false;
  }

  std::string_view format_;
  std::size_t at_ = 0;
  bool sound_ = true;
};

}  // namespace

bool parseFormat(std::string_view format, std::vector<FormatEdit>& edits) {
  return FormatParser(format).parse(edits);
}

}  // namespace quandel
