// interface_file_codec.h: the cards and unformatted records of Interface Files, narrow (fields of
// 16 columns, 4-byte reals) and wide (24 columns, 8-byte reals). docs/interface-file.md has the
// layout. Every call answers an I/O status.
#pragma once
#include <cstddef>
#include <span>
#include <string>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// The form that every record has by the file's field width, whatever its type: readers and writers
// ask here. What must be narrow on a wide file goes behind a FORMAT16 record.
constexpr bool isWide(const ResultFileSlot& file) { return file.fieldWidth > 16; }
// IEND, ENDFILE and FORMATxx, whose numbers stand in 16 columns each at any width.
constexpr bool hasControlCard(std::string_view name) {
  const char first = name.empty() ? ' ' : name.front();  // every card asks
  return (first == 'I' || first == 'E' || first == 'F') &&
         (name == "IEND" || name == "ENDFILE" || name.starts_with("FORMAT"));
}

// --- writing --------------------------------------------------------------------------------
// A card: the name (blank on continuation cards) and up to four numbers, or an unformatted record
// of the name and exactly four numbers, zeros behind those given. `wide` is the form, not the
// slot's width. ioOutputConversion: a number is too large for a 4-byte real; nothing is written.
template <class Number>
[[nodiscard]] int writeCard(const ResultFileSlot& file, std::string_view name,
                            std::span<const Number> numbers, bool wide);
// Continuation cards, or unformatted records of at most the slot's record size, without a name.
template <class Number>
[[nodiscard]] int writeContinuation(const ResultFileSlot& file, std::span<const Number> numbers,
                                    bool wide);
// Control cards with fixed-point numbers: `blanks` in front of a field of `width` columns with
// `decimals`, to fill 16 columns each. Unformatted files have them as first records.
template <class Number>
[[nodiscard]] int writeControlCard(const ResultFileSlot& file, std::string_view name,
                                   std::span<const Number> numbers, int blanks, int width,
                                   int decimals);
// A text line: in columns 9 and on (8X,A), or in 72 columns from column 1, blanks behind a shorter
// one. Unformatted: the characters alone.
[[nodiscard]] int writeTextLine(const ResultFileSlot& file, std::string_view line,
                                bool fromFirstColumn);

// --- reading --------------------------------------------------------------------------------
// All numbers were read, but not all fit the array's precision: one too large became the largest
// value, one too small 0.
constexpr int ioNumberOutOfRange = 981;

// Whether the unformatted record that was read last as a first one has no name, but numbers that
// the record before has not claimed.
bool holdsNumbersAlone(const ResultFileSlot& file);

// The next card or first record: its name (empty when blank) and four numbers. `wide` is the form
// to expect; a record that shows the other one is read as it is.
template <class Number>
[[nodiscard]] int readCard(ResultFileSlot& file, std::string& name, std::span<Number, 4> numbers,
                           bool wide);
// The numbers behind the first card. Unformatted: in records of at least the slot's record size (0:
// 1024), or card images, which the eight blanks in front tell apart; what a call leaves of a
// record, the next one takes. ioBadStructure: the next record begins before all numbers were there,
// and is not taken; of an unformatted file only `mayBeShort` looks for that. `file.unfit` counts
// numbers that do not fit, and `file.hasMoreOnCard` tells of a last card that shows further ones.
template <class Number>
[[nodiscard]] int readContinuation(ResultFileSlot& file, std::span<Number> numbers, bool wide,
                                   bool mayBeShort = false);
// `length` characters, blanks behind a shorter line.
[[nodiscard]] int readTextLine(ResultFileSlot& file, std::string& line, int length,
                               bool fromFirstColumn);

extern template int writeCard<float>(const ResultFileSlot&, std::string_view,
                                     std::span<const float>, bool);
extern template int writeCard<double>(const ResultFileSlot&, std::string_view,
                                      std::span<const double>, bool);
extern template int writeContinuation<float>(const ResultFileSlot&, std::span<const float>, bool);
extern template int writeContinuation<double>(const ResultFileSlot&, std::span<const double>, bool);
extern template int writeControlCard<float>(const ResultFileSlot&, std::string_view,
                                            std::span<const float>, int, int, int);
extern template int writeControlCard<double>(const ResultFileSlot&, std::string_view,
                                             std::span<const double>, int, int, int);
extern template int readCard<float>(ResultFileSlot&, std::string&, std::span<float, 4>, bool);
extern template int readCard<double>(ResultFileSlot&, std::string&, std::span<double, 4>, bool);
extern template int readContinuation<float>(ResultFileSlot&, std::span<float>, bool, bool);
extern template int readContinuation<double>(ResultFileSlot&, std::span<double>, bool, bool);

}  // namespace quandel
