// member_letters.h: letters on GRUP and MEMBER cards.
#pragma once
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

// Column 46 of a MEMBER card: 1 flooded, 0 not; -1: as its group.
inline int floodingOfMember(std::string_view column) {
  const std::string letter = upperCase(column);
  return letter == "F" ? 1 : letter == "N" ? 0 : -1;
}

// Column 70 of a GRUP card, which holds for members without a letter of their own. Without the "G"
// in front it would be that of an override, which holds over theirs.
inline Name<3> floodingOfGroup(std::string_view column) {
  return column.empty() ? Name<3>() : Name<3>("G" + upperCase(column));
}

}  // namespace quandel::deck
