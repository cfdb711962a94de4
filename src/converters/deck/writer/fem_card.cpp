/*
 * Turns a name and a run of numbers into fixed-width cards on the model output. putCards cuts the
 * numbers into groups of four and hands each to putOneCard, which places every value at its own
 * column; putNamed adds a line of text behind such a card.
 */
#include "converters/deck/writer/fem_card.h"

#include <algorithm>
#include <string>

#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr std::size_t nameWidth = 8, valueWidth = 16, valuesOnCard = 4;

void putOneCard(std::string_view name, std::span<const double> values, std::size_t fields) {
  std::string card = padded(name, nameWidth);
  card.resize(nameWidth + fields * valueWidth);
  for (std::size_t i = 0; i < fields; ++i) {
    const double value = i < values.size() ? values[i] + 0.0 : 0.0;  // + 0.0: no negative zero
    editCard16(card.data() + nameWidth + i * valueWidth, value);
  }
  put(Output::model, card);
}

}  // namespace

void putCards(std::string_view name, std::span<const double> numbers, LastCard last) {
  // The body runs at least once, so a record without numbers still gets its name card. Six numbers
  // with LastCard::filled give two cards, the second nameless and ending in two zeros.
  do {
    const std::size_t count = std::min(numbers.size(), valuesOnCard);
    putOneCard(name, numbers.first(count), last == LastCard::filled ? valuesOnCard : count);
    numbers = numbers.subspan(count);
    name = {};
  } while (!numbers.empty());
}

void putNamed(std::string_view record, int number, std::string_view name, int width, int first) {
  const std::string_view core = trimmed(name);
  // The length is that of the whole trimmed name, even when the line below cuts it: 104 for four
  // letters.
  const double length = 100 + core.size();
  putCards(record, std::array<double, 4>{double(first), double(number), length, 0},
           LastCard::filled);
  put(Output::model, std::string(nameWidth, ' ') + padded(core.substr(0, width - 1), width));
}

}  // namespace quandel::deck
