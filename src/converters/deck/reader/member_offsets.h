// member_offsets.h: the card behind that of a member, with the offsets of its ends.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

bool isOffsetsCard(std::string_view card);  // "OFFSETS" in columns 7-14

// Takes the card of a member whose own card announces one, in mm. A number without a point has
// `decimals`. When the card of another member stands there, this one has no offsets, and the user
// is told. 0, or -1 after message 64.
[[nodiscard]] int takeOffsets(const DeckModel& model, std::string_view memberCard, int decimals,
                              std::span<const std::string>& cards, Member& member);

}  // namespace quandel::deck
