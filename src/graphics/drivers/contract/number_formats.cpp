/*
 * Spells numbers into a small local buffer and passes each to the output in one piece. Values are
 * held to a limit first, which keeps both the conversion to int and the length of the text within
 * bounds.
 */
#include "graphics/drivers/contract/number_formats.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstddef>

namespace quandel {
namespace {

struct Digits {
  // add() does not check the room. The longest real has a sign, 8 digits, a point and 3 decimals,
  // 13 characters in all.
  std::array<char, 16> text;
  std::size_t length = 0;
  void add(char character) { text[length++] = character; }
  void addWhole(int value) {
    length = static_cast<std::size_t>(
        std::to_chars(text.data() + length, text.data() + text.size(), value).ptr - text.data());
  }
  std::string_view view() const { return {text.data(), length}; }
};

}  // namespace

int wholePart(float value, int most) {
  if (std::isnan(value)) return 0;
  // A double holds the limit exactly, while a float would round 99999999 up to 100000000. Clamping
  // comes before the cast, since casting a real beyond the range of int is undefined.
  const double limit = most;
  return static_cast<int>(std::clamp<double>(value, -limit, limit));
}

void putInteger(DRVOUT& output, int value, int most) {
  Digits digits;
  digits.addWhole(std::clamp(value, -most, most));
  output.put(digits.view());
}

void putReal(DRVOUT& output, float value, int decimals) {
  constexpr std::array halfOfLast = {0.5F, 0.05F, 0.005F, 0.0005F};
  if (std::isnan(value)) value = 0;
  Digits digits;
  if (value < 0) digits.add('-');
  // Half of the last place is added so that cutting off rounds: 12.46 with 1 decimal becomes 12.51
  // and is written as 12.5.
  const float rounded = std::abs(value) + halfOfLast[decimals];
  const int whole = wholePart(rounded, sixDigits);
  digits.addWhole(whole);
  // Beyond the limit whole no longer matches rounded, and the difference could be far above 1 and
  // spoil the digits.
  float fraction = rounded > sixDigits ? 0 : rounded - static_cast<float>(whole);
  // Marks the end of what is written. It moves only past a decimal that is not 0, so 4.00 loses
  // its point too.
  std::size_t needed = digits.length;
  digits.add('.');
  for (int i = 0; i < decimals; ++i) {
    fraction *= 10;
    const int digit = static_cast<int>(fraction);
    fraction -= static_cast<float>(digit);
    digits.add(static_cast<char>('0' + digit));
    if (digit != 0) needed = digits.length;
  }
  output.put(digits.view().substr(0, needed));
}

void putPlotterReal(DRVOUT& output, float value) {
  if (std::isnan(value)) value = 0;
  Digits digits;
  if (value < 0) digits.add('-');
  const float rounded = std::abs(value) + 0.0005F;
  const int whole = wholePart(rounded);
  const int thousandths =
      static_cast<int>((rounded > eightDigits ? 0 : rounded - static_cast<float>(whole)) * 1000);
  if (whole > 0) digits.addWhole(whole);
  digits.add('.');
  digits.add(static_cast<char>('0' + thousandths / 100));
  // The second decimal is also needed when only the third is not 0: 5 thousandths give ".005", 250
  // give ".25".
  if (thousandths % 100 != 0) digits.add(static_cast<char>('0' + thousandths / 10 % 10));
  if (thousandths % 10 != 0) digits.add(static_cast<char>('0' + thousandths % 10));
  output.put(digits.view());
}

}  // namespace quandel
