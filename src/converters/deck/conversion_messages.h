// conversion_messages.h: all numbered messages of the SACS and StruCAD*3D conversion.
#pragma once
#include <string_view>

#include "platform/card_fields.h"

namespace quandel::deck {

// Writes message NUMBER: 1 to 161 and 201 to 206. IVALUE and TEXT fill its "$" fields.
void SACSMSG(int NUMBER, int IVALUE = 0, std::string_view TEXT = " ");

// Says with message NUMBER ("Reading ... from scratch file") that a card can't be read, and where:
// the first bad field of the card, or a card that should follow it. Answers -1.
int unreadableCard(int NUMBER, std::string_view card, const CardFields& fields);
int missingCard(int NUMBER, std::string_view cardBefore);

}  // namespace quandel::deck
