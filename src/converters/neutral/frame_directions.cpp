/*
 * Finds the directions of a coordinate frame at a point. A rectangular frame has the same matrix
 * everywhere; for the round ones, PAULDR builds a radius, a tangent and a third direction from the
 * frame's axis and the point. Where these can't be formed, the global directions take their place.
 */
#include "converters/neutral/frame_directions.h"

#include "converters/neutral/read_state.h"
#include "database/results/result_status.h"
#include "foundation/mathematics/vectors_and_matrices.h"
#include "foundation/messages/message_library.h"

namespace quandel {

bool normalise(SpaceVector<float>& direction) {
  constexpr float shortest = 1.0E-6F;
  // Written as a negation so that a length that is not a number is refused, too. A refused
  // direction stays as it was.
  if (!(VLENGT(3, direction) > shortest)) return false;
  VNORML(direction, 3, direction);
  return true;
}

namespace {

using Vector = SpaceVector<float>;

Vector difference(std::span<const float, 3> to, std::span<const float, 3> from) {
  Vector result{};
  VSUB(to, from, 3, result);
  return result;
}

// From a cylindrical frame's axis to a point, square to the axis. False when the frame's matrix has
// no inverse.
bool findRadius(const CoordinateFrame& frame, std::span<const float, 3> point, Vector& radius) {
  std::array<float, 9> inverse{};
  std::array<float, 15> work{};
  std::array<int, 3> order{};
  if (MINVRS(frame.matrix, 3, inverse, work, order) != 0) return false;
  // Turned into the frame, the way loses its part along the axis and is turned back. With an
  // identity matrix and the origin (1, 0, 0), the point (2, 0, 5) gives (1, 0, 5), then (1, 0, 0).
  const Vector fromOrigin = difference(point, frame.origin);
  Vector local{};
  MMULT(inverse, fromOrigin, local, 3, 3, 1);
  local[2] = 0;
  MMULT(frame.matrix, local, radius, 3, 3, 1);
  return true;
}

void tellNoDirections(bool isCylindrical) {
  if (isCylindrical) {
    say(asHarmless, {"Direction of the load vector at a point on the z-axis of",
                     "a CYLINDRICAL coordinate system can not be computed"});
  } else {
    say(asHarmless, {"Direction of the load vector at the origin of",
                     "a SPHERICAL coordinate system can not be computed"});
  }
  say(asText, "Load is applied in GLOBAL coordinates");
}

}  // namespace

int PAULDR(ReadState& READ, int FRAME, std::span<const float, 3> POINT, Directions& DIRECTIONS) {
  const auto place = READ.frames.find(FRAME);
  if (place == READ.frames.end()) {
    say(asError, "Transformation number $$$$$$ does not exist", FRAME);
    return READ.report(recordNotEstablished, "GRES73", "UNEUB05");
  }
  const CoordinateFrame& frame = place->second;
  if (frame.type == rectangular) {
    DIRECTIONS = frame.matrix;
    return 0;
  }

  const bool isCylindrical = frame.type == cylindrical;
  Vector axis = difference(frame.onAxis, frame.origin);
  Vector radius = difference(POINT, frame.origin);
  if (isCylindrical && !findRadius(frame, POINT, radius)) {
    say(asError, "Error inverting transformation matrix");
    return READ.inconsistent("MINVRS", "UNEUB05");
  }
  bool isDefined = normalise(axis) && normalise(radius);
  Vector tangent = cross(axis, radius);
  // Fails where the radius runs along the axis, as for a spherical frame at a point on its axis
  // away from the origin.
  isDefined = isDefined && normalise(tangent);
  if (!isDefined) {
    tellNoDirections(isCylindrical);
    // The message comes in either case, but nothing is lost if the frame's own matrix equals the
    // global one exactly.
    if (frame.matrix != globalDirections) READ.leaveOut("directions at the axis of a frame");
    DIRECTIONS = globalDirections;
    return 0;
  }
  DIRECTIONS = byColumns(radius, tangent, isCylindrical ? axis : cross(radius, tangent));
  return 0;
}

}  // namespace quandel
