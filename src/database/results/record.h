// record.h: a record as engineers count it: number 1 is the record's own length.
#pragma once
#include <cmath>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace quandel {

// The nearest integer, halves away from zero. What is no number or lies outside the 32-bit range
// becomes the nearest limit (0 for no number).
inline int nearestInteger(double value) {
  constexpr double limit = 2147483647.0;
  if (!(std::abs(value) < limit))
    return std::isnan(value) ? 0 : value > 0 ? 2147483647 : -2147483647;
  const int whole = static_cast<int>(value);  // towards zero; what was cut off is exact
  const double cutOff = value - whole;
  if (cutOff == 0) return whole;  // as a rule
  return whole + (cutOff >= 0.5 ? 1 : 0) - (cutOff <= -0.5 ? 1 : 0);
}

// Single precision has all whole numbers up to here.
constexpr int largestRecordNumber = 16777216;

// Text inside a record array stands one 4-byte element to an array element, in its first 4 bytes,
// whatever the array's precision; it is copied bit for bit and never converted as a number.
template <class Number>
std::int32_t textElement(const Number& element) {
  std::int32_t bits;
  std::memcpy(&bits, &element, sizeof bits);
  return bits;
}
template <class Number>
void setTextElement(Number& element, std::int32_t bits) {
  element = 0;
  std::memcpy(&element, &bits, sizeof bits);
}

// 1-based access to the 4-byte cells of a record, checked: a cell behind the end reads as 0.
class Record {
 public:
  Record() = default;
  explicit Record(std::size_t capacity) : cells_(capacity, 0.0F) {}
  Record(std::initializer_list<float> numbers) : cells_(numbers) {}

  std::size_t capacity() const { return cells_.size(); }
  void reserveCells(std::size_t count) {
    if (cells_.size() < count) cells_.resize(count, 0.0F);
  }
  int length() const { return integer(1); }  // number 1
  float number(std::size_t i) const { return i >= 1 && i <= cells_.size() ? cells_[i - 1] : 0.0F; }
  int integer(std::size_t i) const { return nearestInteger(number(i)); }
  std::int32_t cell(std::size_t i) const {  // its bits: text elements
    std::int32_t bits = 0;
    if (i >= 1 && i <= cells_.size()) std::memcpy(&bits, &cells_[i - 1], sizeof bits);
    return bits;
  }
  void set(std::size_t i, double value) {
    reserveCells(i);
    cells_[i - 1] = static_cast<float>(value);
  }

  std::span<float> cells() { return cells_; }
  std::span<const float> cells() const { return cells_; }

 private:
  std::vector<float> cells_;
};

}  // namespace quandel
