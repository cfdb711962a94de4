// file_positions.h: positions in a data base file, a type for each unit they count in.
//
// All count from 1; 0 is "none". A file word is 8 bytes.
#pragma once
#include <compare>
#include <cstdint>

namespace quandel {

template <class Unit>
struct FilePosition {
  std::int64_t value = 0;
  constexpr FilePosition() = default;
  constexpr explicit FilePosition(std::int64_t v) : value(v) {}
  constexpr FilePosition& operator+=(std::int64_t count) {
    value += count;
    return *this;
  }
  friend constexpr FilePosition operator+(FilePosition p, std::int64_t count) {
    return FilePosition(p.value + count);
  }
  friend constexpr std::int64_t operator-(FilePosition a, FilePosition b) {
    return a.value - b.value;
  }
  friend constexpr auto operator<=>(FilePosition, FilePosition) = default;
  constexpr explicit operator bool() const { return value != 0; }
};

using HalfWordPosition = FilePosition<struct HalfWords>;  // 4-byte elements (MARS02, IAMS03)
using ValuePosition = FilePosition<struct Values>;        // REAL*8 values (MARD02, IAMD03)
using IntegerPosition =
    FilePosition<struct Integers>;  // integers of the file's type: file words,
                                    // half-words in a type-1 file (MARI02, IAMI03)
using WordPosition = FilePosition<struct FileWords>;  // file words

constexpr WordPosition wordOf(HalfWordPosition p) { return WordPosition((p.value + 1) / 2); }

}  // namespace quandel
