// Format descriptions such as "(5X,A,I6/1X,1P,4E16.8)": parsed once, then run over the items.
#include <algorithm>
#include <cctype>

#include "platform/io_status.h"
#include "platform/number_editing.h"

namespace quandel {
namespace {

struct Edit {
  char kind = 0;  // the letter of the descriptor; '/', ':', '\'' for a quoted text, '(' for a group
  int repeat = 1;
  int width = 0;    // also the count of X, the column of T and the factor of P; 0 for a plain A
  int digits = -1;  // -1 when none are given
  std::string text;
  std::vector<Edit> group;
};

bool takesItem(const Edit& edit) {
  return std::string_view("IFEDGLA").find(edit.kind) != std::string_view::npos;
}

class FormatParser {
 public:
  explicit FormatParser(std::string_view format) : format_(format) {}

  bool parse(std::vector<Edit>& edits) {
    return take('(') && parseGroup(edits, 0) && peek() == '\0';
  }

 private:
  static constexpr int largestNumber = 32767;
  static constexpr int deepestGroup = 16;

  // The next character that is not blank, as a capital; NUL at the end.
  char peek() {
    while (at_ < format_.size() && format_[at_] == ' ') ++at_;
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
    for (; std::isdigit(static_cast<unsigned char>(peek())); ++at_) {
      value = value * 10 + (peek() - '0');
      if (value > largestNumber) {
        sound_ = false;
        value = largestNumber;
      }
    }
    return value;
  }

  // From behind "(" to behind its ")".
  bool parseGroup(std::vector<Edit>& edits, int depth) {
    while (sound_) {
      if (take(',')) continue;
      if (take(')')) return true;
      edits.emplace_back();
      if (!parseEdit(edits.back(), depth)) return false;
    }
    return false;
  }

  bool parseEdit(Edit& edit, int depth) {
    const bool minus = take('-');
    const bool sign = minus || take('+');
    const int count = number(-1);
    edit.kind = peek();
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
        if (edit.kind == 'I' && take('.')) edit.digits = number(-2);
        return edit.repeat > 0 && edit.width > 0 && edit.digits != -2;
      case 'F':
      case 'E':
      case 'D':
      case 'G':
        edit.width = number(0);
        if (take('.')) edit.digits = number(-1);
        return edit.repeat > 0 && edit.width > 0 && edit.digits >= 0;
      default:
        return false;
    }
  }

  // Behind the opening quote; a doubled quote stands for one.
  bool parseText(Edit& edit) {
    const char quote = edit.kind;
    edit.kind = '\'';
    while (at_ < format_.size()) {
      const char c = format_[at_++];
      if (c == quote) {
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

class FormatRun {
 public:
  explicit FormatRun(std::span<const EditItem> items) : items_(items) {}

  int run(std::span<const Edit> format) {
    std::span<const Edit> rest = format;
    for (;;) {
      const std::size_t before = next_;
      if (!pass(rest)) break;
      if (next_ == items_.size()) break;
      if (next_ == before) return ioFormatLoop;
      // More items than the format takes: a new record, and on from the last group.
      endRecord();
      const auto lastGroup = std::find_if(format.rbegin(), format.rend(),
                                          [](const Edit& edit) { return edit.kind == '('; });
      if (lastGroup != format.rend()) rest = format.last(lastGroup - format.rbegin() + 1);
    }
    if (status_ == ioSuccess) endRecord();
    return status_;
  }

  std::vector<std::string>& records() { return records_; }

 private:
  // False when the run ends here: no item is left, or one is of the wrong type.
  bool pass(std::span<const Edit> edits) {
    for (const Edit& edit : edits)
      for (int i = 0; i < edit.repeat; ++i)
        if (!apply(edit)) return false;
    return true;
  }

  bool apply(const Edit& edit) {
    if (takesItem(edit)) {
      if (next_ == items_.size()) return false;
      if (!writeItem(edit, items_[next_])) {
        status_ = ioFormatMismatch;
        return false;
      }
      ++next_;
      return true;
    }
    switch (edit.kind) {
      case '(':
        return pass(edit.group);
      case '/':
        endRecord();
        return true;
      case ':':
        return next_ < items_.size();
      case '\'':
        std::ranges::copy(edit.text, columns(edit.text.size()).begin());
        return true;
      case 'P':
        scale_ = edit.width;
        return true;
      case 'X':
        column_ += static_cast<std::size_t>(edit.width);
        return true;
      default:  // T
        column_ = static_cast<std::size_t>(edit.width) - 1;
        return true;
    }
  }

  bool writeItem(const Edit& edit, const EditItem& item) {
    const std::size_t width = static_cast<std::size_t>(edit.width);
    const bool general = edit.kind == 'G';
    if (const auto* text = std::get_if<std::string>(&item)) {
      if (edit.kind != 'A' && !general) return false;
      std::span<char> field = columns(width > 0 ? width : text->size());
      const std::size_t shown = std::min(field.size(), text->size());
      std::fill(field.begin(), field.end(), ' ');
      std::copy_n(text->begin(), shown, field.end() - shown);
      return true;
    }
    if (const auto* whole = std::get_if<std::int64_t>(&item)) {
      if (edit.kind != 'I' && !general) return false;
      std::span<char> field = columns(width);
      if (edit.digits == 0 && *whole == 0 && !general)
        std::fill(field.begin(), field.end(), ' ');  // Iw.0 shows no zero
      else
        editInteger(field, *whole, general ? 0 : edit.digits);
      return true;
    }
    if (const auto* logical = std::get_if<bool>(&item)) {
      if (edit.kind != 'L' && !general) return false;
      editLogical(columns(width), *logical);
      return true;
    }
    const double value = std::get<double>(item);
    switch (edit.kind) {
      case 'F':
        editFixed(columns(width), value, edit.digits, scale_);
        return true;
      case 'G':
        editGeneral(columns(width), value, edit.digits, scale_);
        return true;
      case 'E':
      case 'D': {
        std::span<char> field = columns(width);
        editExponent(field, value, edit.digits, scale_);
        if (edit.kind == 'D') std::replace(field.begin(), field.end(), 'E', 'D');
        return true;
      }
      default:
        return false;
    }
  }

  // The next columns of the record, which is lengthened with blanks when it ends before them.
  std::span<char> columns(std::size_t width) {
    if (record_.size() < column_ + width) record_.resize(column_ + width, ' ');
    std::span<char> field = std::span<char>(record_).subspan(column_, width);
    column_ += width;
    return field;
  }

  void endRecord() {
    records_.push_back(std::move(record_));
    record_.clear();
    column_ = 0;
  }

  std::span<const EditItem> items_;
  std::size_t next_ = 0;
  int scale_ = 0;
  int status_ = ioSuccess;
  std::string record_;
  std::size_t column_ = 0;
  std::vector<std::string> records_;
};

}  // namespace

int editRecords(std::string_view format, std::span<const EditItem> items,
                std::vector<std::string>& records) {
  std::vector<Edit> edits;
  if (!FormatParser(format).parse(edits)) return ioFormatSyntax;
  FormatRun run(items);
  const int status = run.run(edits);
  if (status != ioSuccess) return status;
  for (std::string& record : run.records()) records.push_back(std::move(record));
  return ioSuccess;
}

}  // namespace quandel
