/*
 * Converts typed text to numbers and reals to text of a limited width. The integer and
 * single-precision readers both call the double-precision one, pass on its nonzero status and then
 * apply their own range check; results are set to 0 before anything can fail. In the other
 * direction a real takes the compact form or a given format, and one shared ending checks the
 * width and places the number.
 */
#include "foundation/text/number_text.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "foundation/text/text_fields.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"

namespace quandel {

int TXTOR8(std::string_view TEXT, double& VALUE) {
  VALUE = 0;
  const std::string_view text = TEXT.substr(0, TEXT.find_last_not_of(' ') + 1);
  if (text.empty()) return 0;
  if (text.find_first_of("0123456789") == std::string_view::npos) return -3;
  double value = 0;
  int status = readReal(text, value);
  if (status == ioSuccess && !std::isfinite(value)) status = ioInputConversion;
  if (status == ioSuccess) VALUE = value;
  return status;
}

int TXTOR4(std::string_view TEXT, float& VALUE) {
  VALUE = 0;
  double value = 0;
  const int status = TXTOR8(TEXT, value);
  if (status != 0) return status;
  // A double just above the largest float can still round down to it, so 3.4028235E38 is accepted,
  // while -3.5E38 becomes infinite and is refused. From twice the limit on the cast is skipped.
  const float nearest = std::abs(value) < 2.0 * std::numeric_limits<float>::max()
                            ? static_cast<float>(value)
                            : std::numeric_limits<float>::infinity();
  if (!std::isfinite(nearest)) return ioInputConversion;
  VALUE = nearest;
  return 0;
}

int TXTOI4(std::string_view TEXT, int& VALUE) {
  constexpr int largest = std::numeric_limits<int>::max();
  VALUE = 0;
  double value = 0;
  const int status = TXTOR8(TEXT, value);
  if (status != 0) return status;
  // Must precede the cast, which is undefined for values an int cannot hold. The limit is
  // symmetric: -2147483648 also answers -1 and delivers -2147483647.
  if (std::abs(value) > largest) {
    VALUE = value < 0 ? -largest : largest;
    return -1;
  }
  VALUE = static_cast<int>(value);
  return VALUE == value ? 0 : -2;
}

namespace {

constexpr int widestNumber = 24;

// Drops what a reader does not need: blanks, the zeros behind the decimals (the first decimal
// stays) and an exponent of 0.
std::string tidied(std::string_view columns) {
  std::string_view mantissa = trimmedBoth(columns);
  std::string_view exponent;
  if (const auto e = mantissa.find('E'); e != std::string_view::npos) {
    exponent = mantissa.substr(e);
    mantissa = mantissa.substr(0, e);
  }
  if (exponent == "E+00") exponent = {};
  if (const auto point = mantissa.find('.'); point != std::string_view::npos) {
    // In 100.000 the last character other than 0 is the point, so point + 2 wins and 100.0
    // remains.
    const auto lastDigit = mantissa.find_last_not_of('0');
    mantissa = mantissa.substr(0, std::max(lastDigit + 1, point + 2));
  }
  return std::string(mantissa).append(exponent);
}

// The compact form in at most `room` columns; empty when it does not fit.
std::string prettyNumber(double value, int digits, int room) {
  const double magnitude = std::abs(value);
  const int sign = std::signbit(value) ? 1 : 0;

  const bool plain = !(magnitude > 0 && magnitude < 0.1) && !(magnitude > std::pow(10.0, digits));
  if (plain) {
    // The editing width exceeds the room by these columns, because blanks and zeros are dropped
    // before the length is compared with the room.
    const int besideDigits = 4 + sign;
    const int width = std::min(room + besideDigits, widestNumber);
    // A point and a zero in front of it can take the place of the last digits.
    for (int kept = std::min(digits, width - besideDigits); kept > 0; --kept) {
      if (magnitude > std::pow(10.0, kept)) break;
      // 3.14159 in 5 columns: 5 digits give 3.1416, which is too long, and 4 digits give 3.142.
      const std::string number = tidied(generalColumns(value, width, kept, 1));
      if (number.front() != '*' && static_cast<int>(number.size()) <= room) return number;
    }
  }

  const int width = std::min(room, widestNumber);
  // Six columns go to the leading digit, the point and an exponent such as E+06, so 1234567 in 8
  // columns keeps 2 decimals: 1.23E+06.
  const int decimals = std::min(digits, width - 6 - sign);
  if (decimals < 0) return {};
  const std::string number = tidied(exponentColumns(value, width, decimals, 1));
  return number.front() == '*' ? std::string() : number;
}

}  // namespace

void TXREAL(float VALUE, std::string_view JUST, std::string_view FORM, int NDIG, std::string& TEXT,
            int NWIDTH, int& NCHAR) {
  const int room = std::max(NWIDTH, 0);
  TEXT.clear();
  NCHAR = 0;
  std::string number;
  if (FORM.starts_with('P') || FORM.starts_with('p')) {
    constexpr int usualDigits = 6;
    constexpr int mostDigits = 35;
    number = prettyNumber(VALUE, NDIG > 0 ? std::min(NDIG, mostDigits) : usualDigits, room);
  } else if (FORM.starts_with('(')) {
    const EditItem item = static_cast<double>(VALUE);
    std::vector<std::string> records;
    // A format that fails or yields no record leaves the number empty, which ends in asterisks
    // below.
    if (editRecords(FORM, {&item, 1}, records) == ioSuccess && !records.empty()) {
      number = trimmedBoth(records.front());
    }
  } else {
    return;
  }

  const auto width = static_cast<std::size_t>(room);
  NCHAR = static_cast<int>(number.size());
  if (number.empty() || number.size() > width) {
    TEXT.assign(width, '*');
    NCHAR = room;
    return;
  }
  // Only a capital C or R pads the number to the full width; otherwise it stands without blanks
  // behind it and NCHAR is its own length.
  const char placement = JUST.empty() ? 'L' : JUST.front();
  if (placement == 'C') {
    TEXT = padded(std::string((width - number.size()) / 2, ' ') + number, width);
    NCHAR = room;
  } else if (placement == 'R') {
    TEXT = rightAligned(number, width);
    NCHAR = room;
  } else {
    TEXT = number;
  }
}

void TXI4CH(int IVALUE, std::array<char, 4>& CHARS) {
  const auto bits = static_cast<std::uint32_t>(IVALUE);
  for (int i = 0; i < 4; ++i) {
    CHARS[i] = static_cast<char>(bits >> (24 - 8 * i) & 0xFF);
  }
}

}  // namespace quandel
