#include "converters/deck/conversion_messages.h"

#include <algorithm>
#include <string>
#include <vector>

#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

const MessageText& textOf(Message message) {
  return *std::ranges::find(texts::messageTexts, message, &MessageText::message);
}

}  // namespace

void SACSMSG(Message MESSAGE, int IVALUE, std::string_view TEXT) {
  const MessageText& row = textOf(MESSAGE);
  const auto sayWith = [&row](std::initializer_list<MessageValue> values) {
    const auto& [first, second, third] = row.lines;
    if (third.data() != nullptr) return say(row.level, {first, second, third}, values);
    if (second.data() != nullptr) return say(row.level, {first, second}, values);
    say(row.level, {first}, values);
  };
  switch (row.filling) {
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

void sayLeftOut(Message MESSAGE, int IVALUE, std::string_view TEXT, std::string_view WHERE) {
  SACSMSG(MESSAGE, IVALUE, TEXT);
  const MessageText& row = textOf(MESSAGE);
  const bool hasNumber = row.filling == Filling::number || row.filling == Filling::numberThenText;
  std::vector<std::string> values;
  if (hasNumber) values.push_back(std::to_string(IVALUE));
  values.insert(values.end(), {std::string(trimmed(TEXT)), "."});
  auto value = values.begin();
  for (const std::string_view line : row.lines) {
    if (line.data() == nullptr) continue;
    std::string text(line);
    for (std::size_t at = 0; (at = text.find_first_of("${", at)) != std::string::npos;) {
      const std::size_t end = text[at] == '{' ? at + 2 : text.find_first_not_of('$', at);
      text.replace(at, std::min(end, text.size()) - at, *value);
      at += value++->size();
    }
    put(Output::log, text);
  }
  if (!WHERE.empty()) put(Output::log, WHERE);
  ++DECKUNITS.leftOut;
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
