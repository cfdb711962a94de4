/*
 * Fills the fields of a conversion message, says it on the screen and, for things left out, also
 * writes it to the log. The functions share valuesFor, which turns the filling of a message into
 * its values, and tell, which gathers the lines. Those that answer -1 say two messages, what went
 * wrong and what was being read or where, and let a reader hand the -1 straight on.
 */
#include "converters/deck/conversion_messages.h"

#include <algorithm>
#include <string>
#include <vector>

#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// What fills the fields of a message.
std::vector<MessageValue> valuesFor(Filling filling, int number, std::string_view text) {
  switch (filling) {
    case Filling::number:
      return {number};
    case Filling::text:
      return {text};
    case Filling::textAndStop:
      return {text, "."};
    default:
      return {};
  }
}

void tell(const Message& message, MessageMeaning meaning, std::vector<MessageValue> values,
          std::string_view where) {
  std::vector<std::string_view> lines;
  for (const std::string_view line : message.lines) {
    // A message has a fixed number of places for lines, and unused ones have no data. A line that
    // is empty but has data is kept, as a blank line on the screen.
    if (line.data() != nullptr) lines.push_back(line);
  }
  if (!where.empty()) {
    // The card goes in as a value and not as a line of its own, so that a "$" or "{" in it is not
    // taken for a field.
    lines.push_back("{}");
    values.push_back(where);
  }
  say(meaning, lines, values);
}

}  // namespace

void SACSMSG(const Message& MESSAGE, int IVALUE, std::string_view TEXT) {
  // What changes nothing is no reason for anybody to look.
  MessageMeaning meaning = MESSAGE.meaning;
  meaning.isReason = meaning.isFailure;
  tell(MESSAGE, meaning, valuesFor(MESSAGE.filling, IVALUE, TEXT), "");
}

void sayLeftOut(const Message& message, int number, std::string_view what, std::string_view where) {
  const std::vector<MessageValue> values = valuesFor(message.filling, number, what);
  // The conversion ends with the sum of all that it left out.
  tell(message, asLost(0, static_cast<MessageLevel>(message.meaning.level)), values, where);
  auto value = values.begin();
  for (const std::string_view line : message.lines) {
    if (line.data() == nullptr) continue;
    std::string text(line);
    // The values run on from line to line, so the filling must have one for each field of the
    // message. "GRUP $$$$ X" with LG1 has its field at 5 to 8 and becomes "GRUP LG1 X"; the search
    // goes on at 8, behind the value, so a "$" in a name like L$1 is not filled again.
    for (std::size_t at = 0; (at = text.find_first_of("${", at)) != std::string::npos; ++value) {
      const std::size_t end = text[at] == '{' ? at + 2 : text.find_first_not_of('$', at);
      const std::string filled = value->plain();
      text.replace(at, std::min(end, text.size()) - at, filled);
      at += filled.size();
    }
    put(Output::log, text);
  }
  if (!where.empty()) put(Output::log, where);
  // The text is in the log already; this call adds no lines and does the counting.
  nameLeftOut(Output::log, {});
}

int unreadableCard(const Message& message, std::string_view card, const CardFields& fields) {
  SACSMSG(message);
  say(asError, {"Columns {} to {} hold no valid number:", "{}"}, fields.badFirst(),
      fields.badLast(), card);
  return -1;
}

int missingCard(const Message& message, std::string_view cardBefore) {
  SACSMSG(message);
  say(asError, {"The deck ends where another card belongs to this one:", "{}"}, cardBefore);
  return -1;
}

int limitReached(const Message& message, int limit, const Message& reading) {
  SACSMSG(message, limit);
  SACSMSG(reading);
  return -1;
}

int tableFull(std::string_view what, int limit, const Message& reading) {
  say(asError, "Maximum number of {} ( {} ) exceeded", what, limit);
  SACSMSG(reading);
  return -1;
}

}  // namespace quandel::deck
