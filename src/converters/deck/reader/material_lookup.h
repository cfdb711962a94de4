// material_lookup.h: the number of a material.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// The first row with this modulus, yield stress, density and Poisson's ratio (within 1, 0.1, 1E-17
// and 0.001); 0: none.
int FINDMATER(const DeckModel& MODEL, const Material& MATERIAL);

Material materialOf(const PlateGroup& group);

}  // namespace quandel::deck
