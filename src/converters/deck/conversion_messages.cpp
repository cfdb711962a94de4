#include "converters/deck/conversion_messages.h"

#include <algorithm>
#include <span>
#include <string>

#include "converters/deck/message_texts.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr int noSacsDeck = 101;     // also the text of the numbers 162 to 199
constexpr int noStrucadDeck = 201;  // also that of the numbers above 206

const MessageText* messageText(int number) {
  const auto row = std::ranges::find(messageTexts, number, &MessageText::number);
  if (row != std::end(messageTexts)) return row;
  if (number > noStrucadDeck) return messageText(noStrucadDeck);
  if (number > noSacsDeck && number < 200) return messageText(noSacsDeck);
  return nullptr;
}

void editText(std::span<char> field, std::string_view text) {
  text = trimmed(text);
  std::ranges::fill(field, text.size() > field.size() ? '*' : ' ');
  if (text.size() <= field.size()) std::ranges::copy(text, field.begin());
}

// Fills the first run of "$". The message library would take a full stop behind it for its own.
template <class Edit>
bool fillField(std::string& line, Edit edit) {
  const std::size_t start = line.find('$');
  if (start == std::string::npos) return false;
  const std::size_t end = std::min(line.find_first_not_of('$', start), line.size());
  edit(std::span(line).subspan(start, end - start));
  return true;
}

}  // namespace

void SACSMSG(int NUMBER, int IVALUE, std::string_view TEXT) {
  const MessageText* message = messageText(NUMBER);
  if (message == nullptr) {
    say(asError, "Message text not implemented " + integerColumns(NUMBER, 3) + ".");
    return;
  }
  const Filling filling = message->filling;
  bool wantsNumber = filling == Filling::number || filling == Filling::numberThenText;
  bool wantsText = filling == Filling::text || filling == Filling::numberThenText;
  for (const std::string_view text : message->lines) {
    if (text.data() == nullptr) continue;
    std::string line(text);
    if (wantsNumber && fillField(line, [&](auto field) { editInteger(field, IVALUE); })) {
      wantsNumber = false;
    }
    if (wantsText && fillField(line, [&](auto field) { editText(field, TEXT); })) {
      wantsText = false;
    }
    MSGPUT(line);
  }
  MSGUSE(message->level);
}

int unreadableCard(int NUMBER, std::string_view card, const CardFields& fields) {
  SACSMSG(NUMBER);
  say(asError, {"Columns " + std::to_string(fields.badFirst()) + " to " +
                    std::to_string(fields.badLast()) + " hold no valid number:",
                card});
  return -1;
}

int missingCard(int NUMBER, std::string_view cardBefore) {
  SACSMSG(NUMBER);
  say(asError, {"The deck ends where another card belongs to this one:", cardBefore});
  return -1;
}

}  // namespace quandel::deck
