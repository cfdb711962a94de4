// end_release_writer.h: releases and offsets of the member ends.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITFIXSACS(const DeckModel& MODEL);  // BELFIX of RELCODELIST
void WRITFIXS3D(const DeckModel& MODEL);   // BELFIX 2i - 1 and 2i of member i
void WRITECCEN(const DeckModel& MODEL);    // GECCEN 2i - 1 and 2i of member i

// Whether an end (0 or 1) is released in any way. A member that is released altogether at both ends
// is an error of the deck (message 49): its ends count as held.
bool isReleasedAltogether(const Member& member);
bool isEndReleased(const Member& member, int end);
// Whether an end lies more than 0.1 mm from its joint: then both have an eccentricity.
bool hasOffsets(const Member& member);

// The releases of both ends as numbers such as 10011, 1 for a released degree of freedom.
std::array<int, 2> RELFIXCODE(const Member& MEMBER);

}  // namespace quandel::deck
