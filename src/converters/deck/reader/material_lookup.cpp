/*
 * Finds the number of a material, its row in MATTABLE from 1 up, by comparing four values within
 * tolerances, and builds the material of a plate group in the form that the rows have.
 */
#include "converters/deck/reader/material_lookup.h"

#include <cmath>

namespace quandel::deck {

int FINDMATER(const DeckModel& MODEL, const Material& MATERIAL) {
  for (int k = 1; k <= MODEL.MATTABLE.size(); ++k) {
    const Material& row = MODEL.MATTABLE(k);
    // Floats near 7.85E-9 lie about 9E-16 apart, so two densities of that size match only when
    // they are equal.
    if (std::abs(MATERIAL.youngsModulus - row.youngsModulus) < 1.0F &&
        std::abs(MATERIAL.yieldStress - row.yieldStress) < 0.1F &&
        std::abs(MATERIAL.density - row.density) * 1.0E16F < 0.1F &&
        std::abs(MATERIAL.poissonsRatio - row.poissonsRatio) < 0.001F) {
      return k;
    }
  }
  return 0;
}

Material materialOf(const PlateGroup& group) {
  Material material{group.youngsModulus, group.yieldStress, std::abs(group.density)};
  // A ratio of 0 or less counts as not given and leaves the default of Material.
  if (group.poissonsRatio > 0) material.poissonsRatio = group.poissonsRatio;
  return material;
}

}  // namespace quandel::deck
