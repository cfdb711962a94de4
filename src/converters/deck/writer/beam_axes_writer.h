// beam_axes_writer.h: the orientation of the beam elements.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITUNIVS3D(const DeckModel& MODEL);  // StruCAD*3D: the local z axes
void WRITLOCAXES(const DeckModel& MODEL);  // SACS: the same; for wishbones all axes

}  // namespace quandel::deck
