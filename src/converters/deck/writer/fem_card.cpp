#include "converters/deck/writer/fem_card.h"

#include <algorithm>
#include <string>

#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr std::size_t nameWidth = 8, valueWidth = 16, valuesOnCard = 4;

void putCard(std::string_view name, std::span<const double> values, std::size_t fields) {
  std::string card = padded(name, nameWidth);
  card.resize(nameWidth + fields * valueWidth);
  for (std::size_t i = 0; i < fields; ++i) {
    const double value = i < values.size() ? values[i] + 0.0 : 0.0;  // + 0.0: no negative zero
    editCard16(card.data() + nameWidth + i * valueWidth, value);
  }
  put(Output::model, card);
}

}  // namespace

void putRecord(std::string_view name, std::span<const double> values) {
  do {
    const std::size_t count = std::min(values.size(), valuesOnCard);
    putCard(name, values.first(count), valuesOnCard);
    values = values.subspan(count);
    name = {};
  } while (!values.empty());
}

void putValues(std::span<const double> values) {
  while (!values.empty()) {
    const std::size_t count = std::min(values.size(), valuesOnCard);
    putCard({}, values.first(count), count);
    values = values.subspan(count);
  }
}

void putNamed(std::string_view record, int number, std::string_view name, int width, int first) {
  const std::string_view core = trimmed(name);
  putRecord(record, first, number, 100 + static_cast<int>(core.size()), 0);
  put(Output::model, std::string(nameWidth, ' ') + padded(core, width));
}

}  // namespace quandel::deck
