// deck_units.h: the three unit systems of StruCAD*3D decks: "ME" (kg, m and cm), "SI" (kN, m and
// cm, sections in mm) and "US" (kip, ft and in).
#pragma once
#include <cmath>
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Factors to N, mm and t/mm3, and the values that stand for blank fields.
struct StrucadUnits {
  explicit StrucadUnits(const DeckModel& model)
      : isSi(model.UNITSYS == "SI"),
        isUs(model.UNITSYS == "US"),
        length(model.INLENFAC),
        coarse((isUs ? 12.0F : 100.0F) * length),
        force(model.INFORCEFAC),
        stress(isSi ? 1.0F : force / (length * length)),
        modulus((isSi || isUs ? 1000.0F : 1.0E6F) * stress),
        density(model.INDENSFAC),
        size(isSi ? 1.0F : length),
        usualYoungs(isUs   ? 29.0F
                    : isSi ? 210.0F
                           : 2.1F),
        usualShear(isUs   ? 11.6F
                   : isSi ? 80.0F
                          : 0.8F),
        usualYield(isUs   ? 36.0F
                   : isSi ? 230.0F
                          : 2300.0F),
        stressName(isUs   ? "ksi"
                   : isSi ? "N/mm2"
                          : "kg/cm2") {}

  bool isSi, isUs;
  float length;  // cm or in
  float coarse;  // m or ft
  float force, stress, modulus, density;
  float size;  // dimensions of sections and thicknesses
  float usualYoungs, usualShear, usualYield;
  std::string_view stressName;
};

// A value below 0.1 counts as not given.
inline float valueOr(float value, float usual) {
  return std::trunc(10.0F * value) == 0 ? usual : value;
}

}  // namespace quandel::deck
