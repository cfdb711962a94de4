// usual_steel.h: what a material field of a card that counts as blank stands for.
#pragma once
#include <cmath>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// In t/mm3: that of the LDOPT card, else that of steel.
inline float usualDensity(const DeckModel& model) {
  return model.MEMBDENS > 0 ? model.MEMBDENS : model.units.steel.density;
}

// A density 0 counts like a blank one.
inline float densityOr(float typed, float usual) { return typed == 0 ? usual : std::abs(typed); }

// In StruCAD*3D decks a value below 0.1 counts as not given.
inline bool isAsBlank(float typed) { return std::trunc(10.0F * typed) == 0; }
inline float valueOr(float usual, float typed, float unit = 1) {
  return isAsBlank(typed) ? usual : typed * unit;
}

}  // namespace quandel::deck
