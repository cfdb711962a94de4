// beam_axes_writer.h: the orientation of the beam elements.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITUNIVS3D(const DeckModel& MODEL);
void WRITLOCAXES(const DeckModel& MODEL);

}  // namespace quandel::deck
