// member_cards.h: what the cards of a member have in both formats.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// The joints, group, releases, orientation and flooding of a MEMBER card. An angle without a point
// has `decimals`.
Member memberOf(const DeckModel& model, CardFields& card, int decimals = 0);

// Takes the card with the offsets of a member whose own card announces one, in mm. A number without
// a point has `decimals`. When the card of another member stands there, this one has no offsets,
// and the user is told. 0, or -1 after message 64.
[[nodiscard]] int takeOffsets(const DeckModel& model, std::string_view memberCard, int decimals,
                              std::span<const std::string>& cards, Member& member);

}  // namespace quandel::deck
