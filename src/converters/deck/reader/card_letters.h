// card_letters.h: single letters on cards, and what they mean.
#pragma once
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// As a capital; blank behind the end of the card.
inline char letterAt(const CardFields& card, int column) {
  return card.isBlank(column, column) ? ' ' : upperCase(card.text(column, column))[0];
}

// Of GRUP and MEMBER cards: 1 N, 2 T, 3 C, 4 F; 0: no GAP member.
inline int gapTypeAt(const CardFields& card, int column) {
  const auto place = std::string_view("NTCF").find(letterAt(card, column));
  return place == std::string_view::npos ? 0 : place + 1;
}

// Column 6 of a LOAD card: 1 X, 2 Y, 3 Z or blank; 0: something else.
inline int directionOfLoad(const CardFields& card) {
  const char letter = letterAt(card, 6);
  return letter == ' ' ? 3 : std::string_view("XYZ").find(letter) + 1;  // npos + 1 is 0
}

// Column 46 of a MEMBER card: 1 flooded, 0 not; -1: as its group.
inline int floodingOfMember(const CardFields& card) {
  const char letter = letterAt(card, 46);
  return letter == 'F' ? 1 : letter == 'N' ? 0 : -1;
}

// Column 70 of a GRUP card, which holds for members without a letter of their own. Without the "G"
// in front it would be that of an override, which holds over theirs.
inline Name<3> floodingOfGroup(const CardFields& card) {
  const char letter = letterAt(card, 70);
  return letter == ' ' ? Name<3>() : Name<3>(std::string("G") + letter);
}

}  // namespace quandel::deck
