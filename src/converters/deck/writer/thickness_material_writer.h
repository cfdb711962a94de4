// thickness_material_writer.h: plate thicknesses and materials.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITPLTHK(const DeckModel& MODEL);  // a GELTH record for each plate group
void WRITMATER(const DeckModel& MODEL);  // also the material file

}  // namespace quandel::deck
