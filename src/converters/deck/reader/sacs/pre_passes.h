// pre_passes.h: what is counted before a SACS deck is sorted, and completed after its members are
// segmented.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills NLCEST, NLDEST and LCNAMES; -1 beyond a limit, after its message.
[[nodiscard]] int COUNTLOADS(DeckModel& MODEL);
int COUNTGRUP();  // the number of GRUP cards without their head line, at least 0

void DEADOPTCNT(DeckModel& MODEL);  // NDEADRA and NDEADM
void DEADBMLCNT(DeckModel& MODEL);  // NDEADBML and NDEADOTH

// Copies the directional coefficients of the groups to their members; -1 for a broken chain.
[[nodiscard]] int GRPOVTOMEM(DeckModel& MODEL);
void PRIDIAM(DeckModel& MODEL);  // a diameter for members with a prismatic section

}  // namespace quandel::deck
