// conversion_messages.h: says the messages of the SACS and StruCAD*3D conversion.
#pragma once
#include <string_view>

#include "converters/deck/message_texts.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// IVALUE and TEXT fill the fields of the message.
void SACSMSG(const Message& MESSAGE, int IVALUE = 0, std::string_view TEXT = " ");

// Says it, writes it to the log file, too, with the card or member that `where` names, and counts
// something as left out.
void sayLeftOut(const Message& message, int number = 0, std::string_view what = " ",
                std::string_view where = "");

// Says with `message` ("Reading ... from scratch file") that a card can't be read, and where:
// the first bad field of the card, or a card that should follow it. Answers -1.
int unreadableCard(const Message& message, std::string_view card, const CardFields& fields);
int missingCard(const Message& message, std::string_view cardBefore);

// Say that the deck has more of something than its table holds, and what was being read. Answer -1.
int limitReached(const Message& message, int limit, const Message& reading);
int tableFull(std::string_view what, int limit, const Message& reading);

}  // namespace quandel::deck
