/*
 * Composes lines of numbers and texts in fixed columns and writes them to a unit. The methods
 * append to line_ and return the object, so calls can be chained; end writes what has gathered and
 * starts anew. Numbers that do not fit are widened or change their form, and the first failed
 * write stays in status_ for the caller to ask.
 */
#include "converters/ansys/ansys_line.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <span>

#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"
#include "platform/record_files.h"

namespace quandel {

namespace {

constexpr int widestNumber = 60;  // no form of a 4-byte real takes more columns

}  // namespace

AnsysOutput& AnsysOutput::text(std::string_view text) {
  line_ += text;
  return *this;
}

AnsysOutput& AnsysOutput::text(std::string_view text, int width) {
  line_ += padded(text, width);
  return *this;
}

AnsysOutput& AnsysOutput::integer(int value, int width) {
  // Room for the longest int, a sign and ten digits. No null character is added, hence the append
  // with a length.
  char digits[12];
  const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
  const std::size_t size = end - digits;
  const std::size_t columns = width;
  // A longer number keeps all its digits and shifts what follows: 1234567 in 5 columns takes 7.
  if (size < columns) line_.append(columns - size, ' ');
  line_.append(digits, size);
  return *this;
}

// Tries the columns asked for, then wider ones.
template <class Edit>
void AnsysOutput::edited(int width, Edit edit) {
  const std::size_t start = line_.size();
  for (;; ++width) {
    // Begins the field anew at its new width. The span is taken after the resize, which may move
    // the text. With 6 decimals -1.5 fails at 9, 10 and 11 columns and fits in 12 as
    // "-.150000E+01".
    line_.resize(start + width);
    if (edit(std::span<char>(line_).subspan(start)) || width > widestNumber) return;
  }
}

AnsysOutput& AnsysOutput::exponent(float value, int width, int decimals) {
  edited(width, [&](std::span<char> field) { return editExponent(field, value, decimals); });
  return *this;
}

AnsysOutput& AnsysOutput::fixed(float value, int width, int decimals) {
  const double exact = value, scale = std::pow(10.0, decimals);
  const double shown = std::round(exact * scale) / scale;
  // Compares the error of rounding with the size of the number. With 6 decimals 1.25E-5 would be
  // off by about 5E-7, far more than the 6E-11 allowed, so it takes the E form. Zero passes
  // because equality is enough.
  const bool keepsItsDigits = std::abs(shown - exact) <= 5.0e-6 * std::abs(exact);
  const std::size_t start = line_.size();
  line_.resize(start + width);
  if (keepsItsDigits && editFixed(std::span<char>(line_).subspan(start), exact, decimals)) {
    return *this;
  }
  // Removes the field that was tried, or the E form would stand behind it.
  line_.resize(start);
  return exponent(value, width, decimals);
}

AnsysOutput& AnsysOutput::general(float value, int width, int digits) {
  edited(width, [&](std::span<char> field) { return editGeneral(field, value, digits); });
  return *this;
}

AnsysOutput& AnsysOutput::compact(float value, int width) {
  std::string text;
  int length = 0;
  TXREAL(value, "Right", "Pretty", 6, text, width, length);
  // Stars mean that the width was too small.
  if (text.starts_with('*')) TXREAL(value, "Left", "Pretty", 6, text, widestNumber, length);
  line_ += text;
  return *this;
}

AnsysOutput& AnsysOutput::exact(float value) {
  char digits[24];
  // Without a precision to_chars gives the shortest text that reads back as the same float.
  line_.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
  return *this;
}

void AnsysOutput::end() {
  line(line_);
  line_.clear();
}

void AnsysOutput::line(std::string_view text) {
  // Does not touch line_, so a line being composed is kept.
  const int status = writeLine(unit_, text);
  if (status_ == 0) status_ = status;
}

int columnsFor(int lowest, int highest, int width, int gap) {
  // The longest number is at one of the two ends, as the sign counts as a column: -123456789 has
  // 10, and with a gap of 1 needs 11.
  const std::size_t digits =
      std::max(std::to_string(lowest).size(), std::to_string(highest).size());
  return std::max<int>(width, gap + digits);
}

}  // namespace quandel
