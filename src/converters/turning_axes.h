// turning_axes.h: beams whose local axes are told for each node. Other programs know one direction
// for a whole beam.
#pragma once
#include <array>

#include "foundation/mathematics/vectors_and_matrices.h"

namespace quandel {

// Whether two directions in the x-z plane differ about the beam, by more than about a degree: those
// of a curved beam turn with its axis, which is no difference. `along`: from one end to the other.
inline bool turnsAbout(const std::array<float, 3>& along, const std::array<float, 3>& first,
                       const std::array<float, 3>& other) {
  constexpr float aboutOneDegree = 0.9998F;
  std::array<float, 3> y{}, otherY{};
  float product = 0;
  VCROSS(first, along, y);
  VCROSS(other, along, otherY);
  VDOT(y, otherY, 3, product);
  return product < aboutOneDegree * VLENGT(3, y) * VLENGT(3, otherY);
}

}  // namespace quandel
