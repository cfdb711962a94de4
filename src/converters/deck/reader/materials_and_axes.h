// materials_and_axes.h: the distinct materials, and the local axes and lengths of the members.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills MATTABLE from the member and plate groups; -1 after message 99 when it is full.
[[nodiscard]] int SORTMATER(DeckModel& MODEL);
// Fills MEMGEOM; local offsets become global, chord angles radians. -1 when a joint is missing.
[[nodiscard]] int CALCLOCAXES(DeckModel& MODEL);

// Sets the lengths (not the axes) of a member between the joints a and b; its global offsets reach
// from them to the member's ends.
void measureMember(const Vector& a, const Vector& b, const Member& member,
                   MemberGeometry& geometry);

}  // namespace quandel::deck
