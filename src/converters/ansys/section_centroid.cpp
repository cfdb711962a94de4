/*
 * Finds the centroid of a beam's cross section from the fields of its record. The shapes handled
 * here are taken apart into rectangles, whose moments about the reference point are summed and
 * divided by the given area. Fields behind the end of a record count as 0.
 */
#include "converters/ansys/section_centroid.h"

#include <cmath>

#include "converters/ansys/real_constant_store.h"
#include "database/results/record.h"

namespace quandel {

Vector3 ANCCRS(int CODE, std::span<const float> SECTION, float AREA) {
  const auto f = [&](std::size_t field) {  // from 1
    return field <= SECTION.size() ? SECTION[field - 1] : 0.0F;
  };
  // Written with a negation so that an area that is not a number ends here too.
  if (!(std::abs(AREA) > ANSCOM.smallValue)) return {};
  const auto mirrored = [&](std::size_t field, float y) {
    return nearestInteger(f(field)) != 0 ? -y : y;
  };
  switch (CODE) {
    case sectionI:
    case sectionT: {
      const float web = f(1) - f(4) - f(6);
      // With the fields 100, 10, 40, 10, 60, 10: 38000 + 40000 + 3000 = 81000, which over an area
      // of 1800 gives 45.
      const float moment =
          f(4) * f(3) * (f(1) - f(4) / 2) + f(2) * web * (web / 2 + f(6)) + f(6) * f(5) * f(6) / 2;
      return {0, 0, moment / AREA};
    }
    case sectionL: {
      const float web = f(1) - f(4);
      const float y = (f(2) * f(2) * web + f(3) * f(3) * f(4)) / (2 * AREA) - f(2) / 2;
      const float moment = f(2) * web * (web / 2 + f(4)) + f(4) * f(3) * f(4) / 2;
      return {0, mirrored(7, y), moment / AREA - f(4) / 2};
    }
    case sectionChannel: {
      const float web = f(1) - 2 * f(4);
      const float y = (2 * f(4) * f(3) * f(3) + web * f(2) * f(2)) / (2 * AREA) - f(2) / 2;
      return {0, mirrored(8, y), f(1) / 2};
    }
    case sectionBox: {
      const float web = f(1) - f(4) - f(3);
      const float moment =
          f(5) * (f(4) * (f(1) - f(4) / 2) + f(3) * f(3) / 2) + 2 * f(2) * web * (web / 2 + f(3));
      return {0, -f(5) / 2, moment / AREA};
    }
    default:
      return {};
  }
}

}  // namespace quandel
