// fem_card.h: records of the written model. A card has a name in columns 1-8 and four numbers of 16
// columns; a longer record goes on over cards without a name.
#pragma once
#include <array>
#include <span>
#include <string_view>
#include <type_traits>

namespace quandel::deck {

// One record; its last card is filled up with zeros.
void putRecord(std::string_view name, std::span<const double> values);
template <class... Values>
requires(std::is_arithmetic_v<Values>&&...) void putRecord(std::string_view name,
                                                           Values... values) {
  const std::array<double, sizeof...(values)> all{static_cast<double>(values)...};
  putRecord(name, std::span<const double>(all));
}

// Cards without a name: the further values of a record of variable length. Nothing follows the last
// value.
void putValues(std::span<const double> values);

// A TD record: `first` (4 as a rule), the number of what is named, 100 + the length of the name, 0;
// then a line with the name in `width` columns. A blank that closes the name counts as one of them.
void putNamed(std::string_view record, int number, std::string_view name, int width, int first = 4);

}  // namespace quandel::deck
