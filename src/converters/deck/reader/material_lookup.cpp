#include "converters/deck/reader/material_lookup.h"

#include <cmath>

namespace quandel::deck {

int FINDMATER(const DeckModel& MODEL, float MODULUS, float YIELD, float DENSITY) {
  for (int k = 1; k <= MODEL.MATTABLE.size(); ++k) {
    const Material& material = MODEL.MATTABLE(k);
    if (std::abs(MODULUS - material.youngsModulus) < 1.0F &&
        std::abs(YIELD - material.yieldStress) < 0.1F &&
        std::abs(DENSITY - material.density) * 1.0E16F < 0.1F) {
      return k;
    }
  }
  return 0;
}

}  // namespace quandel::deck
