// usual_steel.h: what a blank material field of a deck stands for; values for SACS decks.
#pragma once
#include <cmath>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

inline constexpr float ksi = 4448.22F / (25.4F * 25.4F);  // N/mm2
inline constexpr float usualYoungsModulus = 29000 * ksi;
inline constexpr float usualShearModulus = 11200 * ksi;
inline constexpr float usualYieldStress = 36 * ksi;

// That of the LDOPT card, else 490 lb/ft3. In t/mm3.
inline float usualDensity(const DeckModel& model) {
  const float steel = model.UNITSYS == "MN" ? 7.84905F : 490.0F;
  return model.MEMBDENS > 0 ? model.MEMBDENS : steel * model.INDENSFAC;
}

// A density 0 counts like a blank one.
inline float densityOr(float typed, float usual) { return typed == 0 ? usual : std::abs(typed); }

}  // namespace quandel::deck
