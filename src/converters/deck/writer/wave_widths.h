// wave_widths.h: what GRPOV and MEMOV cards say about the size and the weight of members.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The wave-load program knows one diameter for each member: that of the wider side.
void settleWaveDiameters(DeckModel& model);
// The weight of a member goes by the cross section that a card gives; its stiffness doesn't.
void settleWeights(DeckModel& model);

}  // namespace quandel::deck
