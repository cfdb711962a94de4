// material_lookup.h: the number of a material.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The first row with this modulus, yield stress and density (within 1, 0.1 and 1E-17); 0: none.
int FINDMATER(const DeckModel& MODEL, float MODULUS, float YIELD, float DENSITY);

}  // namespace quandel::deck
