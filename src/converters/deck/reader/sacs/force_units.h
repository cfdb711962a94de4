// force_units.h: the units of force and moment in SACS decks: kN and kNm, kip and kip-in, or with
// ME on the options cards kg and kg-cm. All else of such a deck is as in one with MN.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

inline constexpr float kilogramForce = 9.80665F;  // N

inline bool isInKilograms(const DeckModel& model) { return model.INFORCEFAC == kilogramForce; }

// The length in the deck's moments, in mm.
inline float momentLength(const DeckModel& model) {
  const bool isInMetres = model.UNITSYS == "MN" && !isInKilograms(model);
  return (isInMetres ? 100.0F : 1.0F) * model.INLENFAC;
}

}  // namespace quandel::deck
