/*
 * Writes numbers into fields of fixed width and reads them back from such fields. The edit
 * functions place a number at the right end of the field; one that does not fit leaves stars.
 * Cards have a quicker way of their own: editCard takes its digits from leadingDigits and turns to
 * editExponent for sizes out of reach, and readCardFields tries readUsualField before the general
 * readCardField. General reading goes through takeApart, which splits the text into digits and
 * exponent, then convertShort where one rounding is enough, else convertLong. Calls share nothing
 * but constant tables.
 */
#include "platform/number_editing.h"

#include <strings.h>

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>

#include "platform/io_status.h"

namespace quandel {
namespace {

// Room for the digits of one number; only very wide fields need memory of their own.
class Workspace {
 public:
  // Up to 160 characters lie in the object itself, so fields of usual width cost no allocation.
  explicit Workspace(std::size_t size) : size_(size) {
    if (size > small_.size()) large_ = std::make_unique<char[]>(size);
  }
  char* begin() { return large_ ? large_.get() : small_.data(); }
  char* end() { return begin() + size_; }

 private:
  std::array<char, 160> small_;
  std::unique_ptr<char[]> large_;
  std::size_t size_;
};

// Answers false, so that a caller can fill the field and report the failure in one statement.
bool fillWithStars(std::span<char> field) {
  std::fill(field.begin(), field.end(), '*');
  return false;
}

bool placeRight(std::span<char> field, std::string_view text) {
  if (text.size() > field.size()) return fillWithStars(field);
  const std::size_t blanks = field.size() - text.size();
  std::fill_n(field.begin(), blanks, ' ');
  std::copy(text.begin(), text.end(), field.begin() + blanks);
  return true;
}

// Sign and digits to the right; the zero before the point goes when it is one column too much.
bool placeNumber(std::span<char> field, bool negative, std::string_view digits) {
  // For -0.5 in 3 columns, "0.5" and the sign need 4, so the zero goes and "-.5" fits. In 2
  // columns even that gives stars. "0." is left whole, since a lone point would be no number.
  const std::size_t signWidth = negative ? 1 : 0;
  if (digits.size() + signWidth > field.size() && digits.size() > 2 && digits[0] == '0' &&
      digits[1] == '.')
    digits.remove_prefix(1);
  if (digits.size() + signWidth > field.size()) return fillWithStars(field);
  placeRight(field, digits);
  if (negative) field[field.size() - digits.size() - 1] = '-';
  return true;
}

// Minus infinity in 8 columns is "-Inf", in 9 "-Infinity". NaN is shown without a sign. A field
// too narrow for the short word gets stars from placeRight.
bool placeNotFinite(std::span<char> field, double value) {
  if (std::isnan(value)) return placeRight(field, "NaN");
  const bool negative = value < 0;
  const bool roomForWord = field.size() >= (negative ? 9u : 8u);
  if (negative) return placeRight(field, roomForWord ? "-Infinity" : "-Inf");
  return placeRight(field, roomForWord ? "Infinity" : "Inf");
}

// The digits of magnitude * 10**places, rounded to a whole number.
std::string scaledDigits(double magnitude, int places) {
  // For negative places the value is first written out exactly, with all its decimals. Rounding it
  // there and once more below could turn a value just under a half into a half.
  constexpr int exactPlaces = 1074;  // no double has more
  const int shownPlaces = places < 0 ? exactPlaces : places;
  // The largest double has 309 digits before the point, so 320 leave room for them and the point.
  std::string digits(static_cast<std::size_t>(shownPlaces) + 320, ' ');
  const char* end = std::to_chars(digits.data(), digits.data() + digits.size(), magnitude,
                                  std::chars_format::fixed, shownPlaces)
                        .ptr;
  digits.resize(end - digits.data());
  // With 0 places std::to_chars writes no point, and the end of the digits takes its part.
  const std::size_t point = std::min(digits.find('.'), digits.size());
  if (point < digits.size()) digits.erase(point, 1);
  if (places >= 0) return digits;

  const std::size_t dropped = static_cast<std::size_t>(-places);
  // The value is below 10**point, so after the shift it is below 0.1 and rounds to 0.
  if (dropped > point) return "0";
  const std::size_t kept = point - dropped;
  // The zero in front takes a carry: "099" becomes "100", and the loop over the nines stops there
  // at the latest.
  std::string rounded = "0" + digits.substr(0, kept);
  const std::string_view rest = std::string_view(digits).substr(kept);
  // Half-way goes to the even digit: with places -2, 1250 gives 12 and 1350 gives 14. Anything but
  // zeros behind the 5 makes it more than half.
  const bool odd = (rounded.back() - '0') % 2 == 1;
  const bool tie = rest[0] == '5' && rest.find_first_not_of('0', 1) == rest.npos;
  if (rest[0] > '5' || (rest[0] == '5' && (!tie || odd))) {
    std::size_t at = rounded.size() - 1;
    while (rounded[at] == '9') rounded[at--] = '0';
    ++rounded[at];
  }
  return rounded;
}

// Shows value * 10**scale. The scale goes into the number of places and not into the value, so
// there is a single rounding: 0.0125 with 2 decimals and scale 2 gives the digits 125 and so
// "1.25".
bool editScaledFixed(std::span<char> field, double value, int decimals, int scale) {
  std::string digits = scaledDigits(std::fabs(value), decimals + scale);
  digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size()));
  const std::size_t behindPoint = decimals;
  // Zeros fill up to one digit before the point: "5" with 2 decimals becomes "005", then "0.05".
  // For 0 no digit is left, and "0.00" comes from here alone.
  if (digits.size() <= behindPoint) digits.insert(0, behindPoint + 1 - digits.size(), '0');
  digits.insert(digits.size() - behindPoint, 1, '.');
  return placeNumber(field, std::signbit(value), digits);
}

// "E" and two digits, or three digits without the letter. Answers the end.
char* writeExponent(char* to, int exponent) {
  // Both forms take 4 columns, "E+05" as "-123", and editCard counts on that when it begins 4
  // columns before the end of its field.
  const char sign = exponent < 0 ? '-' : '+';
  exponent = std::abs(exponent);
  if (exponent <= 99) {
    *to++ = 'E';
    *to++ = sign;
  } else {
    *to++ = sign;
    *to++ = static_cast<char>('0' + exponent / 100);
  }
  *to++ = static_cast<char>('0' + exponent / 10 % 10);
  *to++ = static_cast<char>('0' + exponent % 10);
  return to;
}

// The exponent of a text from std::to_chars, from the character behind its "e".
int readExponent(const char* from, const char* end) {
  // std::from_chars does not accept a plus sign, so it is stepped over.
  int exponent = 0;
  std::from_chars(*from == '+' ? from + 1 : from, end, exponent);
  return exponent;
}

// A mantissa of 53 bits times 5**27, which is below 2**63, can need 116 bits.
__extension__ using Wide = unsigned __int128;

constexpr auto powersOfFive = [] {
  std::array<std::uint64_t, 28> powers{1};  // the last one below 2**63
  for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 5;
  return powers;
}();

// For 1234.5 and a count of 3 the digits are 123 and the exponent is 3.
struct LeadingDigits {
  std::uint64_t digits = 0;  // 0 when they could not be told here
  int exponent = 0;          // the power of ten of the first one
};

// The first `count` digits of a magnitude, rounded from its exact value in whole numbers: some
// times faster than std::to_chars for the sizes that occur in models.
template <int count>
LeadingDigits leadingDigits(double magnitude) {
  constexpr std::uint64_t limit = [] {
    std::uint64_t power = 1;
    for (int i = 0; i < count; ++i) power *= 10;
    return power;
  }();
  constexpr int largestPower = static_cast<int>(powersOfFive.size()) - 1;

  const std::uint64_t bits = std::bit_cast<std::uint64_t>(magnitude);
  // The shift gives the exponent alone only when the sign bit is clear, so the magnitude must not
  // be negative. It must be finite, too; editCard sees to both.
  const int storedExponent = static_cast<int>(bits >> 52);
  if (storedExponent == 0) return {};  // 0 and the smallest numbers of all
  // Stored numbers leave out their leading one bit; it is put back here.
  const std::uint64_t mantissa = (bits & ((1ull << 52) - 1)) | (1ull << 52);
  const int power = storedExponent - 1075;  // magnitude = mantissa * 2**power

  // The exponent of the power of two below the magnitude: right, or one too low.
  int exponent = ((power + 52) * 1262611) >> 22;
  // For 10 and a count of 9 the power of two below is 8, so the estimate is 0. With 8 places the
  // digits come to 10**9, which is the limit, and the second round with exponent 1 finds
  // 100000000.
  for (;; ++exponent) {
    const int places = count - 1 - exponent;  // digits = magnitude * 10**places
    if (std::abs(places) > largestPower) return {};
    // 10**places is 5**places * 2**places: the fives are multiplied or divided, the twos join the
    // binary shift. Nothing is lost by that, and `rest` of `unit` is the exact remainder.
    const int shift = power + places;
    Wide numerator = mantissa, whole, rest, unit;
    if (places >= 0) {
      numerator *= powersOfFive[places];
      const int down = std::max(-shift, 0);
      if (shift > 0) numerator <<= shift;
      unit = Wide{1} << down;
      whole = numerator >> down;
      rest = numerator & (unit - 1);
    } else {
      // A shift to the left goes to the numerator, one to the right to the divisor, so no bit of
      // the mantissa falls off before the division.
      if (shift > 0) numerator <<= shift;
      unit = Wide{powersOfFive[-places]} << std::max(-shift, 0);
      whole = numerator / unit;
      rest = numerator - whole * unit;
    }
    std::uint64_t digits = static_cast<std::uint64_t>(whole);
    if (digits >= limit) continue;
    // Half-way goes to the even digit, as in scaledDigits.
    if (2 * rest > unit || (2 * rest == unit && digits % 2 == 1)) ++digits;
    // Rounding up may add a digit: 999999999.6 becomes 1000000000, which is given as 100000000
    // with an exponent one higher.
    if (digits == limit) return {limit / 10, exponent + 1};
    return {digits, exponent};
  }
}

// Writes a number below 100,000,000 with 8 digits: pairs of them side by side in one word.
void writeEightDigits(char* to, std::uint64_t number) {
  static_assert(std::endian::native == std::endian::little);
  // 12345678 is split into 1234 and 5678, then 12, 34, 56 and 78, then single digits. What comes
  // first in the text stays in the lower bits, which a little-endian machine stores first.
  const std::uint64_t fours = number / 10000 + (number % 10000 << 32);
  // 10486 / 2**20 is slightly more than 1/100, yet cut off it gives the right hundreds up to 9999;
  // 103 / 2**10 does so for the tens up to 99. The masks clear what the upper parts shift into the
  // lower ones.
  const std::uint64_t hundreds = fours * 10486 >> 20 & 0x0000007F0000007F;
  const std::uint64_t pairs = hundreds + ((fours - 100 * hundreds) << 16);
  const std::uint64_t tens = pairs * 103 >> 10 & 0x000F000F000F000F;
  const std::uint64_t text = tens + ((pairs - 10 * tens) << 8) + 0x3030303030303030;
  std::memcpy(to, &text, sizeof text);
}

// Gives one digit before the point, as editExponent does with scale 1. In 16 columns the sign
// stands in column 1, counted from 0, the first digit in 2, the decimals in 4 to 11 and the
// exponent from 12 on, which is the form that readUsualField knows.
template <int width, int decimals>
void editCard(char* field, double value) {
  if (!std::isfinite(value)) {
    placeNotFinite({field, width}, value);
    return;
  }
  const LeadingDigits leading = leadingDigits<decimals + 1>(std::fabs(value));
  // With 8 decimals this happens outside exponents of about -19 to 35. A plain zero has digits 0
  // as well, but goes on and becomes "0.00000000E+00".
  if (leading.digits == 0 && value != 0) {
    editExponent({field, width}, value, decimals, 1);
    return;
  }
  constexpr int start = width - decimals - 6;  // of the digits; the exponent takes 4 columns
  std::memset(field, ' ', start);
  if (std::signbit(value)) field[start - 1] = '-';
  static_assert(decimals % 8 == 0);
  std::uint64_t digits = leading.digits;
  // Takes blocks of eight from the right end; of the decimals + 1 digits exactly the first one is
  // left for the column before the point.
  for (int at = start + 2 + decimals - 8; at > start; at -= 8, digits /= 100'000'000)
    writeEightDigits(field + at, digits % 100'000'000);
  field[start] = static_cast<char>('0' + digits);
  field[start + 1] = '.';
  writeExponent(field + width - 4, leading.exponent);
}

bool isDigit(char c) { return c >= '0' && c <= '9'; }

}  // namespace

// `minimumDigits` fills up with zeros: -7 with 3 of them in 6 columns is "  -007". A minimum of 0
// or less still shows the digits there are, so 0 is "0".
bool editInteger(std::span<char> field, std::int64_t value, int minimumDigits) {
  std::array<char, 24> text;
  const bool negative = value < 0;
  // Negated without a sign, since the smallest value has no positive counterpart in 64 bits.
  const std::uint64_t magnitude =
      negative ? 0 - static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
  const char* end = std::to_chars(text.data(), text.data() + text.size(), magnitude).ptr;
  const std::string_view digits(text.data(), end);

  const std::size_t shown =
      std::max(digits.size(), static_cast<std::size_t>(std::max(minimumDigits, 0)));
  const std::size_t length = shown + (negative ? 1 : 0);
  if (length > field.size()) return fillWithStars(field);
  placeRight(field, digits);
  std::fill_n(field.end() - shown, shown - digits.size(), '0');
  if (negative) field[field.size() - length] = '-';
  return true;
}

bool editFixed(std::span<char> field, double value, int decimals, int scale) {
  if (!std::isfinite(value)) return placeNotFinite(field, value);
  // The point needs a column as well. This also keeps a negative count away from std::to_chars,
  // which would take it for its default of 6.
  if (decimals < 0 || static_cast<std::size_t>(decimals) >= field.size())
    return fillWithStars(field);
  if (scale != 0) return editScaledFixed(field, value, decimals, scale);

  // The text may be one longer than the field, for the zero that placeNumber can drop. The last
  // character is kept from std::to_chars for the point behind a number without decimals. What is
  // longer still fails there and becomes stars.
  Workspace text(field.size() + 2);
  auto [end, error] = std::to_chars(text.begin(), text.end() - 1, std::fabs(value),
                                    std::chars_format::fixed, decimals);
  if (error != std::errc()) return fillWithStars(field);
  if (decimals == 0) *end++ = '.';
  return placeNumber(field, std::signbit(value), {text.begin(), end});
}

// 123.456 with 4 decimals is "0.1235E+03" with scale 0, "1.2346E+02" with scale 1 and "0.0123E+04"
// with scale -1. A positive scale gives one significant digit more, a negative one costs some.
bool editExponent(std::span<char> field, double value, int decimals, int scale) {
  if (!std::isfinite(value)) return placeNotFinite(field, value);
  // Keeps at least one significant digit. The 5 columns asked for besides the decimals are the
  // point and the exponent.
  const bool possible = scale > 0 ? scale <= decimals + 1 : -scale < decimals;
  if (!possible || static_cast<std::size_t>(decimals) + 5 > field.size())
    return fillWithStars(field);

  // Digits as d.ddde+xx first; then the point moves by `scale`.
  const int digits = scale > 0 ? decimals + 1 : decimals + scale;
  Workspace scientific(static_cast<std::size_t>(digits) + 8);
  char* const from = scientific.begin();
  const char* end = std::to_chars(from, scientific.end(), std::fabs(value),
                                  std::chars_format::scientific, digits - 1)
                        .ptr;
  // The "e" comes behind the digits and their point; a single digit has no point.
  char* const exponentAt = from + (digits > 1 ? digits + 1 : 1);
  // The 1 is there because the text has a digit before the point where scale 0 has none. Zero
  // shows exponent 0 whatever the scale.
  const int exponent = value == 0 ? 0 : readExponent(exponentAt + 1, end) + 1 - scale;
  // "1.235" becomes ".1235", so the digits can be copied in one run.
  if (digits > 1) std::swap(from[0], from[1]);  // the digits now stand together from from[1]
  const char* digit = digits > 1 ? from + 1 : from;

  Workspace text(static_cast<std::size_t>(decimals) + 8);
  char* to = text.begin();
  if (scale > 0)
    to = std::copy_n(digit, scale, to);
  else
    *to++ = '0';
  *to++ = '.';
  if (scale < 0) to = std::fill_n(to, -scale, '0');
  const int before = std::max(scale, 0);
  to = std::copy_n(digit + before, digits - before, to);
  to = writeExponent(to, exponent);
  return placeNumber(field, std::signbit(value), {text.begin(), to});
}

bool editGeneral(std::span<char> field, double value, int digits, int scale) {
  if (!std::isfinite(value)) return placeNotFinite(field, value);
  if (digits < 1) return editExponent(field, value, digits, scale);
  constexpr std::size_t exponentColumns = 4;  // left blank behind a number without exponent
  if (static_cast<std::size_t>(digits) + exponentColumns > field.size())
    return fillWithStars(field);

  int beforePoint = 1;  // digits before the point once the value is rounded
  // The size is judged after rounding: 99999.6 with 5 digits becomes 1.0000e+05, has 6 digits
  // before the point and so takes an exponent.
  if (value != 0) {
    Workspace text(static_cast<std::size_t>(digits) + 8);
    const char* end = std::to_chars(text.begin(), text.end(), std::fabs(value),
                                    std::chars_format::scientific, digits - 1)
                          .ptr;
    beforePoint = readExponent(text.begin() + (digits > 1 ? digits + 2 : 2), end) + 1;
  }
  if (beforePoint < 0 || beforePoint > digits) return editExponent(field, value, digits, scale);
  // editFixed has put stars in its part of the field alone; the four columns behind it need them,
  // too.
  if (!editFixed(field.first(field.size() - exponentColumns), value, digits - beforePoint))
    return fillWithStars(field);
  std::fill_n(field.end() - exponentColumns, exponentColumns, ' ');
  return true;
}

void editLogical(std::span<char> field, bool value) { placeRight(field, value ? "T" : "F"); }

namespace {
// The answer of `edit` is dropped: a number that doesn't fit shows as stars. A width of 0 or less
// gives an empty text.
template <typename Edit>
std::string columns(int width, Edit edit) {
  std::string text(std::max(width, 0), ' ');
  edit(std::span<char>(text));
  return text;
}
}  // namespace

std::string integerColumns(std::int64_t value, int width, int minimumDigits) {
  return columns(width, [&](std::span<char> field) { editInteger(field, value, minimumDigits); });
}
std::string fixedColumns(double value, int width, int decimals, int scale) {
  return columns(width, [&](std::span<char> field) { editFixed(field, value, decimals, scale); });
}
std::string exponentColumns(double value, int width, int decimals, int scale) {
  return columns(width,
                 [&](std::span<char> field) { editExponent(field, value, decimals, scale); });
}
std::string generalColumns(double value, int width, int digits, int scale) {
  return columns(width, [&](std::span<char> field) { editGeneral(field, value, digits, scale); });
}

namespace {

// 10**22 is the last power of ten that a double holds exactly. An exact number multiplied or
// divided by one of these is rounded just once, hence to the nearest value.
constexpr std::array<double, 23> powersOfTen{1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                             1e8,  1e9,  1e10, 1e11, 1e12, 1e13, 1e14, 1e15,
                                             1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};

// The value of 8 characters when all are digits, else -1. Every number of a file passes here.
[[gnu::always_inline]] inline std::int64_t eightDigits(const char* from) {
  static_assert(std::endian::native == std::endian::little);
  std::uint64_t text;
  // Reads 8 characters whatever they are, so the caller must have that many.
  std::memcpy(&text, from, sizeof text);
  constexpr std::uint64_t high = 0xF0F0F0F0F0F0F0F0, sixes = 0x0606060606060606,
                          zeros = 0x3030303030303030;
  // Digits are 0x30 to 0x39. The first test leaves 0x30 to 0x3F, and adding 6 lifts the last six
  // of those to 0x40 and above.
  if ((text & high) != zeros || ((text + sixes) & high) != zeros) return -1;
  text -= zeros;
  text = text * 10 + (text >> 8);  // pairs of digits, in every second byte
  constexpr std::uint64_t pairs = 0x000000FF000000FF;
  constexpr std::uint64_t weights1 = 100 + (std::uint64_t{1000000} << 32),
                          weights2 = 1 + (std::uint64_t{10000} << 32);
  // "12345678" has become the pairs 12, 34, 56 and 78. The upper half of the sum collects 12 *
  // 1000000 + 56 * 100 from the first product and 34 * 10000 + 78 from the second.
  return static_cast<std::int64_t>(
      ((text & pairs) * weights1 + ((text >> 16) & pairs) * weights2) >> 32);
}

// "  1.23456789E+01" or " -1.23456789E+01", as most numbers stand on cards. With 9 digits and a
// small power of ten, one multiplication or division gives the nearest value. False for all else.
bool readUsualField(const char* field, double& value) {
  const bool isNegative = field[1] == '-', isSmall = field[13] == '-';
  const bool hasForm = field[0] == ' ' && (isNegative || field[1] == ' ') && isDigit(field[2]) &&
                       field[3] == '.' && field[12] == 'E' && (isSmall || field[13] == '+') &&
                       isDigit(field[14]) && isDigit(field[15]);
  if (!hasForm) return false;
  const std::int64_t fraction = eightDigits(field + 4);
  if (fraction < 0) return false;
  // The 9 digits are taken as a whole number, hence the 8: "1.23456789E+01" is 123456789 / 10**7.
  const int shown = 10 * (field[14] - '0') + (field[15] - '0'),
            exponent = (isSmall ? -shown : shown) - 8;
  const auto place = static_cast<std::size_t>(std::abs(exponent));
  if (place >= powersOfTen.size()) return false;
  const auto digits = static_cast<double>((field[2] - '0') * std::int64_t{100000000} + fraction);
  const double size = exponent < 0 ? digits / powersOfTen[place] : digits * powersOfTen[place];
  value = isNegative ? -size : size;
  return true;
}

// "1       25": typed without regard to the columns, and not the number 125. After a sign or the
// letter of an exponent a blank may stand for what it leaves out.
bool holdsSeveral(std::string_view field) {
  bool isBehindBlank = false;
  char before = ' ';
  for (const char c : field) {
    const bool isPart = isDigit(c) || c == '.' || c == '+' || c == '-';
    // In "1.5E 05" the last character before the blank is a letter, so it passes as one number;
    // "1.5 +05" counts as two.
    if (isBehindBlank && isPart && (isDigit(before) || before == '.')) return true;
    isBehindBlank = c == ' ';
    if (!isBehindBlank) before = c;
  }
  return false;
}

}  // namespace

void editCard16(char* field, double value) { editCard<16, 8>(field, value); }
// 17 significant digits are enough to get the same double back on reading.
void editCard24(char* field, double value) { editCard<24, 16>(field, value); }

// Needs 16 characters for each value. Stops at the first field that can't be read; the values
// before it are set by then, those behind it are untouched.
int readCardFields(const char* fields, std::span<double> values) {
  constexpr int width = 16;
  for (double& value : values) {
    if (!readUsualField(fields, value)) {
      const int status = readCardField(fields, width, value);
      if (status != ioSuccess) return status;
    }
    fields += width;
  }
  return ioSuccess;
}

int readCardField(const char* field, int width, double& value) {
  std::string_view text(field, static_cast<std::size_t>(std::max(width, 0)));
  if (holdsSeveral(text)) return ioInputConversion;
  const int status = readReal(text, value);
  constexpr double largest = std::numeric_limits<double>::max();
  // A typed number beyond the range, such as 1E999, comes from readReal as infinity and is held to
  // the largest double. Infinity itself comes from the words below.
  if (status == ioSuccess) value = std::clamp(value, -largest, largest);
  if (status == ioSuccess) return status;

  // As placeNotFinite writes them, and in the capitals or small letters of other programs.
  text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  const bool isNegative = text.starts_with('-');
  if (isNegative || text.starts_with('+')) text.remove_prefix(1);
  const auto says = [text](std::string_view word) {
    return text.size() == word.size() && strncasecmp(text.data(), word.data(), word.size()) == 0;
  };
  if (says("NaN")) {
    value = std::numeric_limits<double>::quiet_NaN();
  } else if (says("Infinity") || says("Inf")) {
    value = std::numeric_limits<double>::infinity();
  } else {
    return status;
  }
  if (isNegative) value = -value;
  return ioSuccess;
}

namespace {

// A number as it is typed: digits * 10**exponent.
struct TypedReal {
  bool isNegative = false;
  std::uint64_t digits = 0;
  int exponent = 0;
  bool hasAllDigits = true;         // no more than `digits` can hold
  // Points into the field that was read, so it is valid no longer than that text.
  std::string_view beforeExponent;  // sign, digits and point, with the blanks between them
};

// False when the field holds anything else than one number.
bool takeApart(std::string_view field, int decimals, TypedReal& typed) {
  const char* at = field.data();
  const char* const end = at + field.size();
  const auto skipBlanks = [&] {
    while (at != end && *at == ' ') ++at;
  };
  const auto takeSign = [&] {
    skipBlanks();
    const bool isNegative = at != end && *at == '-';
    if (isNegative || (at != end && *at == '+')) ++at;
    return isNegative;
  };

  typed.isNegative = takeSign();
  // Below 10**18 another digit gives less than 10**19, which 64 bits hold; so up to 19 digits are
  // kept.
  constexpr std::uint64_t mostDigits = 1'000'000'000'000'000'000;  // one more still fits
  bool hasPoint = false, hasDigit = false;
  int exponent = 0;
  for (; at != end; ++at) {
    // Below 10**10 eight more digits stay under 10**18, so the digit handled next still fits. More
    // than 8 characters must be left, for `at` is read again after the jump.
    if (hasPoint && end - at > 8 && typed.digits < mostDigits / 100'000'000) {
      const std::int64_t eight = eightDigits(at);
      if (eight >= 0) {
        typed.digits = typed.digits * 100'000'000 + static_cast<std::uint64_t>(eight);
        exponent -= 8;
        at += 8;
        hasDigit = true;
      }
    }
    if (isDigit(*at)) {
      hasDigit = true;
      if (typed.digits < mostDigits) {
        typed.digits = typed.digits * 10 + static_cast<std::uint64_t>(*at - '0');
        exponent -= hasPoint;
      } else {
        // A digit that is dropped before the point still makes the number ten times as large;
        // behind the point it changes no place.
        typed.hasAllDigits = false;
        exponent += !hasPoint;
      }
    } else if (*at == '.' && !hasPoint) {
      hasPoint = true;
    } else if (*at != ' ') {
      break;
    }
  }
  typed.beforeExponent = {field.data(), at};
  if (!hasDigit) return false;
  if (!hasPoint) exponent -= decimals;

  if (at != end) {
    // The letter may be missing when a sign stands there: "1.5+3" is 1500.
    const bool hasLetter = std::string_view("EeDdQq").find(*at) != std::string_view::npos;
    if (!hasLetter && *at != '+' && *at != '-') return false;
    if (hasLetter) ++at;
    const bool isSmall = takeSign();
    // -1 means that no digit has come yet, so "1E" is refused while "1E0" is not.
    int shown = -1;
    for (; at != end; ++at) {
      if (*at == ' ') continue;
      if (!isDigit(*at)) return false;
      // Held at 100,000,000, so that a long row of digits can't overflow the int.
      shown = std::min(std::max(shown, 0) * 10 + (*at - '0'), 100'000'000);
    }
    if (shown < 0) return false;
    exponent += isSmall ? -shown : shown;
  }
  typed.exponent = exponent;
  return true;
}

// The nearest value for digits that are exact as a double, with a power of ten that is so too.
bool convertShort(const TypedReal& typed, double& magnitude) {
  const auto place = static_cast<std::size_t>(std::abs(typed.exponent));
  if (!typed.hasAllDigits || typed.digits > (1ull << 53) || place >= powersOfTen.size())
    return false;
  const auto digits = static_cast<double>(typed.digits);
  magnitude = typed.exponent < 0 ? digits / powersOfTen[place] : digits * powersOfTen[place];
  return true;
}

// Rounding to double first must not change the result: it could when the double lies half-way
// between two floats, or among the smallest ones.
bool convertShort(const TypedReal& typed, float& magnitude) {
  double nearest;
  if (!convertShort(typed, nearest)) return false;
  // A double has 52 bits behind its leading one, a float 23, so 29 are lost. When they are a one
  // and 28 zeros, the double may itself have been rounded to that half, and the true side is
  // unknown.
  constexpr std::uint64_t lost = (1ull << 29) - 1, half = 1ull << 28;
  if ((std::bit_cast<std::uint64_t>(nearest) & lost) == half ||
      nearest < std::numeric_limits<float>::min())
    return false;
  magnitude = static_cast<float>(nearest);
  return true;
}

// Any other number.
template <class Real>
Real convertLong(const TypedReal& typed) {
  // Writes the number anew as whole digits and an exponent, without blanks or point, and leaves
  // the exact rounding to std::from_chars.
  Workspace text(typed.beforeExponent.size() + 32);
  char* to = text.begin();
  int exponent = typed.exponent;
  if (typed.hasAllDigits) {
    to = std::to_chars(to, text.end(), typed.digits).ptr;
  } else {
    constexpr std::ptrdiff_t held = 19;  // digits in typed.digits
    for (const char c : typed.beforeExponent)
      if (isDigit(c) && (c != '0' || to != text.begin())) *to++ = c;
    // typed.exponent belongs to the first 19 digits. Now all are written: for a whole number of 21
    // digits it was 2 and becomes 0. Leading zeros are left out, as they weren't among the 19.
    exponent -= static_cast<int>(to - text.begin() - held);
  }
  // std::from_chars reports too large and too small alike and sets no value. The place of the
  // first digit tells them apart: 1E400 gives infinity, 1E-400 gives 0.
  const bool isLarge = exponent + (to - text.begin()) > 0;
  *to++ = 'e';
  to = std::to_chars(to, text.end(), exponent).ptr;
  Real magnitude = 0;
  if (std::from_chars(text.begin(), to, magnitude).ec == std::errc::result_out_of_range)
    magnitude = isLarge ? std::numeric_limits<Real>::infinity() : 0;
  return magnitude;
}

// A blank field is 0. On failure `value` stays as it was.
template <class Real>
int readAnyReal(std::string_view field, Real& value, int decimals) {
  while (!field.empty() && field.front() == ' ') field.remove_prefix(1);
  if (field.empty()) {
    value = 0;
    return ioSuccess;
  }
  TypedReal typed;
  if (!takeApart(field, decimals, typed)) return ioInputConversion;
  Real magnitude = 0;
  // Zero needs no conversion, whatever its exponent, and keeps its sign.
  if (typed.digits != 0 && !convertShort(typed, magnitude)) magnitude = convertLong<Real>(typed);
  value = typed.isNegative ? -magnitude : magnitude;
  return ioSuccess;
}

}  // namespace

int readReal(std::string_view field, double& value, int decimals) {
  return readAnyReal(field, value, decimals);
}
int readReal(std::string_view field, float& value, int decimals) {
  return readAnyReal(field, value, decimals);
}

// A blank field is 0, and blanks between digits are passed over: "1 2" is 12. A sign alone, a
// point or a number beyond 64 bits is refused, and `value` stays as it was.
int readInteger(std::string_view field, std::int64_t& value) {
  const char* at = field.data();
  const char* const end = at + field.size();
  while (at != end && *at == ' ') ++at;
  if (at == end) {
    value = 0;
    return ioSuccess;
  }
  const bool isNegative = *at == '-';
  if (isNegative || *at == '+') ++at;
  constexpr std::uint64_t largest = std::numeric_limits<std::int64_t>::max();
  // Negative numbers reach one further, to -9223372036854775808.
  const std::uint64_t limit = isNegative ? largest + 1 : largest;
  constexpr std::uint64_t surelyFits = largest / 100;
  std::uint64_t magnitude = 0;
  bool hasDigit = false;
  for (; at != end; ++at) {
    if (*at == ' ') continue;
    if (!isDigit(*at)) return ioInputConversion;
    const auto digit = static_cast<std::uint64_t>(*at - '0');
    // The first comparison spares most numbers the division. At the limit, 922337203685477580 may
    // be followed by 7 but not by 8, unless the number is negative.
    if (magnitude > surelyFits && magnitude > (limit - digit) / 10) return ioInputConversion;
    magnitude = magnitude * 10 + digit;
    hasDigit = true;
  }
  if (!hasDigit) return ioInputConversion;
  value = static_cast<std::int64_t>(isNegative ? 0 - magnitude : magnitude);
  return ioSuccess;
}

}  // namespace quandel
