// unformatted_run.h: many records of a datatype at once, on unformatted Interface Files.
#pragma once
#include <cstddef>
#include <span>
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// Narrow records of an unformatted file, which follow each other in an array, each as long as its
// first number says. That number is written when the rest follows as numbers alone.
enum class Continuation { Numbers, CardImages };
[[nodiscard]] int writeUnformatted(const ResultFileSlot& file, std::string_view name,
                                   Continuation rest, std::span<const float> records);

// Further records of an unformatted file like one that was read whole before: of the same datatype,
// with as many numbers, which stand as writeCard and writeContinuation leave them and fit, and with
// references above 0. As many as lie together in memory and have room, one behind the other in
// `records`. Answers their count.
template <class Number>
[[nodiscard]] std::size_t readAlike(ResultFileSlot& file, std::string_view name, std::size_t length,
                                    std::span<Number> records);

// The same for narrow records without a count, such as nodes and elements: a record of `length`
// numbers, this first, ends where another card with a name follows, which is read ahead.
[[nodiscard]] std::size_t readCardsAlike(ResultFileSlot& file, std::string_view name,
                                         std::size_t length, std::span<float> records);

extern template std::size_t readAlike<float>(ResultFileSlot&, std::string_view, std::size_t,
                                             std::span<float>);
extern template std::size_t readAlike<double>(ResultFileSlot&, std::string_view, std::size_t,
                                              std::span<double>);

}  // namespace quandel
