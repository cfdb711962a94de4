#include "converters/deck/conversion_messages.h"

#include <algorithm>

namespace quandel::deck {

void SACSMSG(Message MESSAGE, int IVALUE, std::string_view TEXT) {
  const auto* row = std::ranges::find(texts::messageTexts, MESSAGE, &MessageText::message);
  const auto sayWith = [row](std::initializer_list<MessageValue> values) {
    const auto& [first, second, third] = row->lines;
    if (third.data() != nullptr) return say(row->level, {first, second, third}, values);
    if (second.data() != nullptr) return say(row->level, {first, second}, values);
    say(row->level, {first}, values);
  };
  switch (row->filling) {
    case Filling::nothing:
      return sayWith({});
    case Filling::number:
      return sayWith({IVALUE});
    case Filling::text:
      return sayWith({TEXT});
    case Filling::textAndStop:
      return sayWith({TEXT, "."});
    case Filling::numberThenText:
      return sayWith({IVALUE, TEXT});
  }
}

int unreadableCard(Message MESSAGE, std::string_view card, const CardFields& fields) {
  SACSMSG(MESSAGE);
  say(asError, {"Columns {} to {} hold no valid number:", "{}"}, fields.badFirst(),
      fields.badLast(), card);
  return -1;
}

int missingCard(Message MESSAGE, std::string_view cardBefore) {
  SACSMSG(MESSAGE);
  say(asError, {"The deck ends where another card belongs to this one:", "{}"}, cardBefore);
  return -1;
}

}  // namespace quandel::deck
