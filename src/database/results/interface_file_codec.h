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

// --- writing --------------------------------------------------------------------------------
// A card: the name (blank on continuation cards) and up to four numbers, or an unformatted record
// of the name and exactly four numbers. `wide` is the form, not the slot's width.
template <class Number>
[[nodiscard]] int writeCard(const ResultFileSlot& file, std::string_view name, std::span<const Number> numbers, bool wide);
// Continuation cards, or unformatted records of at most the slot's record size, without a name.
template <class Number>
[[nodiscard]] int writeContinuation(const ResultFileSlot& file, std::span<const Number> numbers, bool wide);
// Control cards with fixed-point numbers: `blanks` in front of a field of `width` columns with
// `decimals`, to fill 16 columns each.
template <class Number>
[[nodiscard]] int writeControlCard(const ResultFileSlot& file, std::string_view name, std::span<const Number> numbers,
                                   int blanks, int width, int decimals);
// A text line: in columns 9 and on (8X,A), or in 72 columns from column 1 (padded).
[[nodiscard]] int writeTextLine(const ResultFileSlot& file, std::string_view line, bool fromFirstColumn);

// --- reading --------------------------------------------------------------------------------
// The next card or first record: its name (empty when blank) and four numbers. Control cards are
// read in 16 columns at any width.
template <class Number>
[[nodiscard]] int readCard(const ResultFileSlot& file, std::string& name, std::span<Number, 4> numbers, bool wide);
template <class Number>
[[nodiscard]] int readContinuation(const ResultFileSlot& file, std::span<Number> numbers, bool wide);
[[nodiscard]] int readTextLine(const ResultFileSlot& file, std::string& line, int length, bool fromFirstColumn);

extern template int writeCard<float>(const ResultFileSlot&, std::string_view, std::span<const float>, bool);
extern template int writeCard<double>(const ResultFileSlot&, std::string_view, std::span<const double>, bool);
extern template int writeContinuation<float>(const ResultFileSlot&, std::span<const float>, bool);
extern template int writeContinuation<double>(const ResultFileSlot&, std::span<const double>, bool);
extern template int writeControlCard<float>(const ResultFileSlot&, std::string_view, std::span<const float>, int, int, int);
extern template int writeControlCard<double>(const ResultFileSlot&, std::string_view, std::span<const double>, int, int, int);
extern template int readCard<float>(const ResultFileSlot&, std::string&, std::span<float, 4>, bool);
extern template int readCard<double>(const ResultFileSlot&, std::string&, std::span<double, 4>, bool);
extern template int readContinuation<float>(const ResultFileSlot&, std::span<float>, bool);
extern template int readContinuation<double>(const ResultFileSlot&, std::span<double>, bool);

}  // namespace quandel
