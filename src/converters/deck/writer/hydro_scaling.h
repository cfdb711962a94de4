// hydro_scaling.h: the coefficients that override cards give, completed by those of the CDM table.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The row of the CDM table for a diameter with its growth, between two rows of the deck.
DragInertiaRow::Set coefficientsAt(const std::vector<DragInertiaRow>& table, float diameter,
                                   bool isFouled);

// The coefficients of the members, and those by wave direction.
void HYDCOEFMEM(DeckModel& MODEL);   // the members' own
void SCALEHYDCOF(DeckModel& MODEL);  // those by direction
// Marine growth at a member; -1 when an end joint is missing.
[[nodiscard]] int MGTHICK(const DeckModel& MODEL, int MEMBER, float& THICKNESS);

}  // namespace quandel::deck
