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

// What fills the fields of a message.
std::vector<MessageValue> valuesFor(Filling filling, int number, std::string_view text) {
  switch (filling) {
    case Filling::number:
      return {number};
    case Filling::text:
      return {text};
    case Filling::textAndStop:
      return {text, "."};
    case Filling::numberThenText:
      return {number, text};
    default:
      return {};
  }
}

void tell(const MessageText& message, MessageMeaning meaning, std::vector<MessageValue> values,
          std::string_view where) {
  std::vector<std::string_view> lines;
  for (const std::string_view line : message.lines) {
    if (line.data() != nullptr) lines.push_back(line);
  }
  if (!where.empty()) {
    lines.push_back("{}");
    values.push_back(where);
  }
  say(meaning, lines, values);
}

}  // namespace

void SACSMSG(Message MESSAGE, int IVALUE, std::string_view TEXT) {
  const MessageText& message = textOf(MESSAGE);
  // What changes nothing is no reason for anybody to look.
  MessageMeaning meaning = message.meaning;
  meaning.isReason = meaning.isFailure;
  tell(message, meaning, valuesFor(message.filling, IVALUE, TEXT), "");
}

void sayLeftOut(Message MESSAGE, int IVALUE, std::string_view TEXT, std::string_view WHERE) {
  const MessageText& message = textOf(MESSAGE);
  const std::vector<MessageValue> values = valuesFor(message.filling, IVALUE, TEXT);
  // The conversion ends with the sum of all that it left out.
  tell(message, asLost(0, static_cast<MessageLevel>(message.meaning.level)), values, WHERE);
  auto value = values.begin();
  for (const std::string_view line : message.lines) {
    if (line.data() == nullptr) continue;
    std::string text(line);
    for (std::size_t at = 0; (at = text.find_first_of("${", at)) != std::string::npos; ++value) {
      const std::size_t end = text[at] == '{' ? at + 2 : text.find_first_not_of('$', at);
      const std::string filled = value->plain();
      text.replace(at, std::min(end, text.size()) - at, filled);
      at += filled.size();
    }
    put(Output::log, text);
  }
  if (!WHERE.empty()) put(Output::log, WHERE);
  nameLeftOut(Output::log, {});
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
