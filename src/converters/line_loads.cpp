/*
 * Converts loads between the line through a beam's nodes and the axis between its flexible ends,
 * and spreads a partial load over the whole beam. flexibleAxis works out the geometry once;
 * measureFromEnds and measureFromNodes then use it in opposite directions, changing the LineLoad
 * in place.
 */
#include "converters/line_loads.h"

#include <cmath>

#include "foundation/mathematics/space_vectors.h"

namespace quandel {

// For nodes 10 apart along x and offsets (1, 0, 0) and (-1, 0, 6), the axis is (8, 0, 6) with
// length 10. Its ends lie 1 inside each node, and seenLength is 8 / 10 = 0.8. Without a usable
// length or direction the default comes back, which shifts and scales nothing.
FlexibleAxis flexibleAxis(const std::array<float, 3>& betweenNodes,
                          const std::array<std::array<float, 3>, 2>& offsets) {
  constexpr float rounding = 1.0E-6F;
  const std::array<float, 3> along = betweenNodes + offsets[1] - offsets[0];
  if (!(length(betweenNodes) > 0) || !(length(along) > 0)) return {};
  const std::array<float, 3> line = unit(betweenNodes);
  const float seenLength = dot(line, along) / length(along);
  if (!(seenLength > rounding)) return {};  // it runs the other way
  return {{dot(line, offsets[0]), -dot(line, offsets[1])},
          seenLength < 1 - rounding ? seenLength : 1.0F};
}

namespace {

// LineLoad::isWhole compares with exactly 0, so what rounding leaves of a distance has to go.
void dropTraces(float length, LineLoad& load) {
  const float tolerance = 1.0E-6F * length;
  for (float* distance : {&load.fromEnd1, &load.fromEnd2})
    if (std::abs(*distance) <= tolerance) *distance = 0;
}

}  // namespace

void measureFromEnds(const FlexibleAxis& axis, float length, LineLoad& load) {
  // With inside 1 and seenLength 0.8, a start 3 from the node lies (3 - 1) / 0.8 = 2.5 from the
  // flexible end. A load of 5 becomes 4, since the same force is spread over a longer axis.
  load.fromEnd1 = (load.fromEnd1 - axis.inside[0]) / axis.seenLength;
  load.fromEnd2 = (load.fromEnd2 - axis.inside[1]) / axis.seenLength;
  for (float& value : load.values) value *= axis.seenLength;
  dropTraces(length, load);
}

void measureFromNodes(const FlexibleAxis& axis, float length, LineLoad& load) {
  load.fromEnd1 = axis.inside[0] + load.fromEnd1 * axis.seenLength;
  load.fromEnd2 = axis.inside[1] + load.fromEnd2 * axis.seenLength;
  for (float& value : load.values) value /= axis.seenLength;
  dropTraces(length, load);
}

bool isNearlyWhole(const LineLoad& load, float length) {
  // Without the absolute values, a gap at one end and an overhang at the other would cancel out.
  return std::abs(load.fromEnd1) + std::abs(load.fromEnd2) < 0.001F * length;
}

void spreadOverLength(double length, LineLoad& load) {
  const double start = load.fromEnd1, loaded = length - start - load.fromEnd2;
  for (std::size_t i = 0; i < 3; ++i) {
    const double first = load.values[i], last = load.values[i + 3];
    const double force = loaded * (first + last) / 2;
    // The moment about end 1: a uniform load of the first value acting at the middle of the loaded
    // part, and a triangle for the rest acting at two thirds of it.
    const double moment = loaded * (start + loaded / 2) * first +
                          loaded / 2 * (start + 2 * loaded / 3) * (last - first);
    // Solves force and moment for the two end values. A load of 2 on the first half of a length of
    // 10 has force 10 and moment 25, which gives 4 - 1.5 = 2.5 at end 1 and 2 - 2.5 = -0.5 at end
    // 2.
    const double atEnd1 = 4 * force / length - 6 * moment / (length * length);
    load.values[i] = atEnd1;
    load.values[i + 3] = 2 * force / length - atEnd1;
  }
  load.fromEnd1 = load.fromEnd2 = 0;
}

}  // namespace quandel
