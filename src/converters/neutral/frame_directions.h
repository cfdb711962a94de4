// frame_directions.h: the directions that a coordinate frame has at a point, as a matrix whose
// columns are their global components: it turns a local vector into a global one.
#pragma once
#include <array>
#include <span>

#include "foundation/mathematics/space_vectors.h"

namespace quandel {

class ReadState;

using Directions = std::array<float, 9>;  // by columns
inline constexpr Directions globalDirections{1, 0, 0, 0, 1, 0, 0, 0, 1};
inline Directions byColumns(const SpaceVector<float>& a, const SpaceVector<float>& b,
                            const SpaceVector<float>& c) {
  return {a[0], a[1], a[2], b[0], b[1], b[2], c[0], c[1], c[2]};
}
// Makes a direction 1 long. False for one without length.
[[nodiscard]] bool normalise(SpaceVector<float>& direction);

// Where the frame has none, as on the axis of a cylindrical one, the global ones after a message,
// with status 0; they count as left out unless the frame lies along them. An unknown frame is
// reported and leaves DIRECTIONS as they are.
[[nodiscard]] int PAULDR(ReadState& READ, int FRAME, std::span<const float, 3> POINT,
                         Directions& DIRECTIONS);

}  // namespace quandel
