#include "converters/neutral/neutral_cards.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <utility>

#include "foundation/text/text_fields.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

constexpr int integerWidth = 8, realWidth = 16;
constexpr std::size_t integersPerCard = 10, realsPerCard = 5;
constexpr char endMark = '\x1A';  // behind the last card of files from some systems

// A number that stands right-aligned behind blanks, as nearly all do. False for all else.
bool readUsualInteger(std::string_view field, std::int64_t& value) {
  constexpr std::ptrdiff_t mostDigits = 18;
  value = 0;
  const char* from = field.data();
  const char* const end = from + field.size();
  std::uint64_t filled = 0;  // all blanks of a field at once
  if (std::endian::native == std::endian::little && field.size() == sizeof filled) {
    std::memcpy(&filled, from, sizeof filled);
    filled ^= 0x2020202020202020U;
    from += std::countr_zero(filled) / 8;
  }
  while (from != end && *from == ' ') ++from;
  if (from == end) return true;
  const bool isNegative = *from == '-';
  if (isNegative) ++from;
  if (from == end || end - from > mostDigits) return false;
  for (; from != end; ++from) {
    const int digit = *from - '0';
    if (digit < 0 || digit > 9) return false;
    value = 10 * value + digit;
  }
  if (isNegative) value = -value;
  return true;
}

// Makes "-1.23456789E+01" of a field in the form of Interface Files "-0.123456789E+02", which has
// the same digits. False when the exponent has not the usual two digits before and behind it.
bool movePoint(std::array<char, realWidth>& field) {
  constexpr std::size_t digits = 9, sign = 1, first = 2, letter = 12;
  const bool isUsual = field[letter] == 'E' && field[first + 1] == '.';
  int exponent = 10 * (field[letter + 2] - '0') + (field[letter + 3] - '0');
  exponent = field[letter + 1] == '-' ? 1 - exponent : 1 + exponent;
  if (!isUsual || std::abs(exponent) > 99) return false;
  field[0] = field[sign];
  field[sign] = '0';
  const char leading = field[first];
  field[first] = '.';
  field[first + 1] = leading;  // the others stay where they are
  static_assert(first + digits + 1 == letter);
  field[letter + 1] = exponent < 0 ? '-' : '+';
  field[letter + 2] = static_cast<char>('0' + std::abs(exponent) / 10);
  field[letter + 3] = static_cast<char>('0' + std::abs(exponent) % 10);
  return true;
}

}  // namespace

// --- reading ------------------------------------------------------------------------------------

int CardReader::take() {
  if (isAhead_) {
    isAhead_ = false;
    return aheadStatus_;
  }
  column_ = 0;
  const int status = readLine(unit_, card_);
  if (status == ioEndOfFile || (status == ioSuccess && card_.starts_with(endMark))) {
    card_.clear();
    return endOfNeutralFile;
  }
  ++line_;
  mayBeShort_ = false;
  return status == ioSuccess ? 0 : neutralReadError;
}

int CardReader::readHeader(PacketHeader& header) {
  status_ = taken_ = 0;
  problem_.clear();
  header = {};
  status_ = take();
  if (status_ != 0) return status_;
  mayBeShort_ = true;  // headers often have less than their nine fields
  header.IT = integer(2);
  for (int* field : {&header.ID, &header.IV, &header.KC, &header.N1, &header.N2, &header.N3,
                     &header.N4, &header.N5})
    *field = integer(integerWidth);
  return status_;
}

bool CardReader::passPacket(PacketHeader& header) {
  status_ = take();
  mayBeShort_ = true;
  header = {};
  header.IT = integer(2);
  skip(integerWidth);
  header.IV = integer(integerWidth);
  header.KC = integer(integerWidth);
  if (status_ != 0) return false;
  (void)skipLines(unit_, header.KC);  // when the file ends there, no other header follows
  return true;
}

bool CardReader::next() {
  if (status_ != 0) return false;
  status_ = take();
  if (status_ != 0) return false;
  ++taken_;
  return true;
}

bool CardReader::isCutOff() const { return !mayBeShort_ && lineWasCutOff(unit_); }

bool CardReader::nextIsBlank() {
  if (status_ != 0) return false;
  if (!isAhead_) {
    aheadStatus_ = take();
    isAhead_ = true;
  }
  return aheadStatus_ == 0 && isBlank(card_);
}

void CardReader::pass(int cards) {
  for (int i = 0; i < cards && next(); ++i) continue;
}

inline std::string_view CardReader::field(int width) {
  const std::size_t first = column_;
  column_ += width;
  if (status_ == 0 && column_ <= card_.size()) return {card_.data() + first, column_ - first};
  return shortField(first);
}

std::string_view CardReader::shortField(std::size_t first) {
  if (status_ != 0) return {};
  if (isCutOff()) {  // what is there may be half a number
    status_ = endOfNeutralFile;
    return {};
  }
  return std::string_view(card_).substr(std::min(first, card_.size()));
}

void CardReader::refuse(std::string_view field, std::string_view reason) {
  const auto first = static_cast<std::size_t>(field.data() - card_.data()) + 1;
  problem_ = "Line " + std::to_string(line_) + ", columns " + std::to_string(first) + " to " +
             std::to_string(column_) + ": \"" + std::string(trimmedBoth(field)) + "\" " +
             std::string(reason);
  status_ = neutralReadError;
}

int CardReader::integer(int width) {
  const std::string_view text = field(width);
  std::int64_t value = 0;
  if (!readUsualInteger(text, value) && readInteger(text, value) != ioSuccess) {
    refuse(text, "is no whole number");
    return 0;
  }
  if (std::abs(value) > std::numeric_limits<int>::max()) {
    refuse(text, "is too large");
    return 0;
  }
  return static_cast<int>(value);
}

float CardReader::real(int width) { return static_cast<float>(exactReal(width)); }

double CardReader::exactReal(int width) {
  const std::string_view text = field(width);
  double value = 0;
  if (readReal(text, value) != ioSuccess) {
    refuse(text, "is no number");
    return 0;
  }
  if (!std::isfinite(static_cast<float>(value))) {
    refuse(text, "is too large");
    return 0;
  }
  return value;
}

std::string CardReader::text(int width) {
  const bool mayBeShort = std::exchange(mayBeShort_, true);  // half a text is no wrong number
  std::string text(trimmed(field(width)));
  mayBeShort_ = mayBeShort;
  return text;
}

void CardReader::skip(int columns) { column_ += columns; }

void CardReader::integers(std::span<int> values) {
  next();
  moreIntegers(values);
}

void CardReader::moreIntegers(std::span<int> values) {
  for (int& value : values) {
    if (column_ >= integersPerCard * integerWidth) next();
    value = integer(integerWidth);
  }
}

template <class Number>
void CardReader::readReals(std::span<Number> values) {
  next();
  std::size_t onCard = 0;
  for (Number& value : values) {
    if (onCard == realsPerCard) {
      next();
      onCard = 0;
    }
    value = static_cast<Number>(exactReal(realWidth));
    ++onCard;
  }
}
void CardReader::reals(std::span<float> values) { readReals(values); }
void CardReader::reals(std::span<double> values) { readReals(values); }

// --- writing ------------------------------------------------------------------------------------

void CardWriter::header(const PacketHeader& header) {
  const std::array<int, 9> numbers = header.numbers();
  integer(numbers[0], 2);
  for (std::size_t i = 1; i < numbers.size(); ++i) integer(numbers[i], integerWidth);
  end();
}

void CardWriter::integer(long long value, int width) {
  const std::size_t before = card_.size();
  card_.resize(before + static_cast<std::size_t>(width), ' ');
  if (!editInteger(std::span(card_).subspan(before), value)) ++unfit_;
}

void CardWriter::real(double value) {
  if (value == 0 && !std::signbit(value)) {
    card_ += " 0.000000000E+00";
    return;
  }
  std::array<char, realWidth> field;
  if (std::isfinite(value) && value != 0) {
    editCard16(field.data(), value);
    if (movePoint(field)) {
      card_.append(field.data(), field.size());
      return;
    }
  }
  real(value, realWidth, 9);
}

void CardWriter::real(double value, int width, int decimals, int scale) {
  const std::size_t before = card_.size();
  card_.resize(before + static_cast<std::size_t>(width), ' ');
  const std::span<char> field = std::span(card_).subspan(before);
  if (!std::isfinite(value) || !editExponent(field, value, decimals, scale)) {
    std::ranges::fill(field, '*');
    ++unfit_;
  }
}

void CardWriter::text(std::string_view text, int width) {
  card_ += padded(text, static_cast<std::size_t>(width));
}

void CardWriter::end() {
  if (status_ == 0) status_ = writeLine(unit_, card_);
  card_.clear();
}

void CardWriter::integers(std::span<const int> values) {
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (i > 0 && i % integersPerCard == 0) end();
    integer(values[i], integerWidth);
  }
  end();
}

template <class Number>
void CardWriter::writeReals(std::span<const Number> values) {
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (i > 0 && i % realsPerCard == 0) end();
    real(values[i]);
  }
  end();
}

void CardWriter::reals(std::span<const float> values) { writeReals(values); }
void CardWriter::exactReals(std::span<const double> values) { writeReals(values); }

void printUnder(int unit, std::string_view format, std::initializer_list<EditItem> items) {
  if (unit < 1) return;
  std::vector<std::string> lines;
  if (editRecords(format, std::span(items.begin(), items.size()), lines) != ioSuccess) return;
  for (const std::string& line : lines) (void)writeLine(unit, line);
}

}  // namespace quandel
