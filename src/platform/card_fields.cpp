/*
 * Cuts numbers and texts out of fixed columns, which the caller names or a format description
 * yields. CardFormat::parse writes the description out as a flat list of fields, each with its
 * line and columns. FormattedFields walks that list with next_ and line_ and hands each field's
 * columns to a CardFields, which converts them. Failures do not stop the reading: the value
 * becomes 0 or empty, and the first refusal stays in the status for one check at the end.
 */
#include "platform/card_fields.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "platform/format_description.h"
#include "platform/number_editing.h"

namespace quandel {

// Clips the columns to the line: 5 to 10 of a line of 8 characters gives 4 characters. A field
// wholly behind the end is empty.
std::string_view CardFields::columns(int first, int last) const {
  const auto from = static_cast<std::size_t>(std::max(first, 1)) - 1;
  const auto to = std::min(static_cast<std::size_t>(std::max(last, 0)), line_.size());
  return from < to ? line_.substr(from, to - from) : std::string_view();
}

void CardFields::refuse(int first, int last, int status) {
  if (status_ != ioSuccess) return;
  status_ = status;
  badFirst_ = first;
  badLast_ = last;
}

int CardFields::integer(int first, int last) {
  std::int64_t value = 0;
  // A value that changes when cut to 32 bits does not fit: 2147483648 would become -2147483648 and
  // is refused.
  if (readInteger(columns(first, last), value) == ioSuccess &&
      value == static_cast<std::int32_t>(value))
    return static_cast<int>(value);
  refuse(first, last);
  return 0;
}

float CardFields::real(int first, int last, int decimals) {
  float value = 0;
  if (readReal(columns(first, last), value, decimals) == ioSuccess && std::isfinite(value))
    return value;
  refuse(first, last);
  return 0;
}

double CardFields::exactReal(int first, int last, int decimals) {
  double value = 0;
  // The range is that of a float although the digits are those of a double, so 1E39 is refused
  // here as in real.
  if (readReal(columns(first, last), value, decimals) == ioSuccess &&
      std::isfinite(static_cast<float>(value)))
    return value;
  refuse(first, last);
  return 0;
}

std::string_view CardFields::text(int first, int last) const {
  const std::string_view text = columns(first, last);
  // For an all-blank field the search gives npos, and npos + 1 wraps to 0, which makes the text
  // empty.
  return text.substr(0, text.find_last_not_of(' ') + 1);
}

void CardFields::integers(int first, int width, std::span<int> values) {
  for (int& value : values) {
    value = integer(first, first + width - 1);
    first += width;
  }
}

void CardFields::reals(int first, int width, std::span<float> values, int decimals) {
  for (float& value : values) {
    value = real(first, first + width - 1, decimals);
    first += width;
  }
}

namespace {

// The fields of a description, repeated ones and groups written out.
class FieldList {
 public:
  bool add(std::span<const FormatEdit> edits) {
    for (const FormatEdit& edit : edits)
      for (int i = 0; i < edit.repeat; ++i)
        if (++steps_ > mostSteps || !add(edit)) return false;
    return true;
  }

  std::vector<CardFormat::Field> fields;
  int line = 0;
  int column = 0;  // the last one taken

 private:
  // 10,000 times 32,767 is 327,670,000, so column stays within an int.
  static constexpr int mostSteps = 10'000;  // each may take 32767 columns
  static constexpr std::size_t mostFields = 1000;

  bool add(const FormatEdit& edit) {
    switch (edit.kind) {
      case '(':
        return add(edit.group);
      case '/':
        ++line;
        column = 0;
        return true;
      case 'X':
        column += edit.width;
        return true;
      case 'I':
      case 'F':
      case 'E':
      case 'D':
      case 'G':
      case 'A':
        // After column 8 a field of width 5 takes columns 9 to 13.
        fields.push_back({edit.kind, line, column + 1, column + edit.width,
                          edit.kind == 'I' ? 0 : std::max(edit.digits, 0)});
        column += edit.width;
        return edit.width > 0 && fields.size() <= mostFields;
      default:
        return false;
    }
  }

  int steps_ = 0;
};

}  // namespace

bool CardFormat::parse(std::string_view description) {
  *this = {};
  std::vector<FormatEdit> edits;
  if (!parseFormat(description, edits)) return false;

  const auto isGroup = [](const FormatEdit& edit) { return edit.kind == '('; };
  const auto lastGroup = std::find_if(edits.rbegin(), edits.rend(), isGroup);
  // base() points one behind the element found, so minus one gives the group itself. Only groups
  // of the outermost level are looked at.
  const auto repeated = lastGroup == edits.rend() ? edits.begin() : lastGroup.base() - 1;
  FieldList list;
  if (!list.add({edits.begin(), repeated})) return false;
  const Repeat repeat{list.fields.size(), list.line, list.column};
  // A repeated part without fields is refused, since needsLine would then stay true however many
  // lines were given.
  if (!list.add({repeated, edits.end()}) || list.fields.size() == repeat.field) return false;

  fields_ = std::move(list.fields);
  repeat_ = repeat;
  lastLine_ = list.line;
  return true;
}

FormattedFields::FormattedFields(const CardFormat& format, std::string_view line)
    : format_(format), card_(line) {}

bool FormattedFields::needsLine() const {
  const auto fields = format_.fields();
  return next_ >= fields.size() || fields[next_].line > line_;
}

void FormattedFields::nextLine(std::string_view line) {
  card_.nextLine(line);
  // Lines that the format still has, also those behind a last slash, are passed before the
  // repetition begins.
  if (next_ < format_.fields().size() || line_ < format_.lastLine()) {
    ++line_;
    return;
  }
  next_ = format_.repeat().field;
  line_ = format_.repeat().line;
  isRepeated_ = true;
}

bool FormattedFields::take(std::string_view kinds) {
  if (needsLine()) {
    card_.refuse(0, 0, ioEndOfFile);
    return false;
  }
  field_ = format_.fields()[next_++];
  // Only the line on which the group begins is shifted: with 6 columns before it, a field in
  // column 7 is read from column 1. Lines after a slash count from column 1 anyway.
  if (isRepeated_ && field_.line == format_.repeat().line) {
    field_.first -= format_.repeat().columnsBefore;
    field_.last -= format_.repeat().columnsBefore;
  }
  if (kinds.find(field_.kind) != std::string_view::npos) return true;
  card_.refuse(field_.first, field_.last, ioFormatMismatch);
  return false;
}

int FormattedFields::integer() { return take("IG") ? card_.integer(field_.first, field_.last) : 0; }

float FormattedFields::real() {
  return take("FEDGI") ? card_.real(field_.first, field_.last, field_.decimals) : 0;
}

double FormattedFields::exactReal() {
  return take("FEDGI") ? card_.exactReal(field_.first, field_.last, field_.decimals) : 0;
}

std::string_view FormattedFields::text() {
  return take("AGIFED") ? card_.text(field_.first, field_.last) : std::string_view();
}

}  // namespace quandel
