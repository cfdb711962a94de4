// member_offsets.h: the card behind that of a member, with the offsets of its ends.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

bool isOffsetsCard(std::string_view CARD);  // "OFFSETS" in columns 7-14

// Takes the card of a member whose own card announces one, in mm. A number without a point has
// DECIMALS. When the card of another member stands there, this one has no offsets, and the user is
// told. 0, or -1 after message 64.
[[nodiscard]] int takeOffsets(const DeckModel& MODEL, std::string_view MEMBERCARD, int DECIMALS,
                              std::span<const std::string>& CARDS, Member& MEMBER);

}  // namespace quandel::deck
