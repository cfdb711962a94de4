#include "converters/line_loads.h"

#include <cmath>

#include "foundation/mathematics/space_vectors.h"

namespace quandel {

FlexibleAxis flexibleAxis(const std::array<float, 3>& BETWEENNODES,
                          const std::array<std::array<float, 3>, 2>& OFFSETS) {
  constexpr float rounding = 1.0E-6F;
  const std::array<float, 3> along = BETWEENNODES + OFFSETS[1] - OFFSETS[0];
  if (!(length(BETWEENNODES) > 0) || !(length(along) > 0)) return {};
  const std::array<float, 3> line = unit(BETWEENNODES);
  const float seenLength = dot(line, along) / length(along);
  if (!(seenLength > rounding)) return {};  // it runs the other way
  return {{dot(line, OFFSETS[0]), -dot(line, OFFSETS[1])},
          seenLength < 1 - rounding ? seenLength : 1.0F};
}

namespace {

void dropTraces(float length, LineLoad& load) {
  const float tolerance = 1.0E-6F * length;
  for (float* distance : {&load.fromEnd1, &load.fromEnd2})
    if (std::abs(*distance) <= tolerance) *distance = 0;
}

}  // namespace

void measureFromEnds(const FlexibleAxis& AXIS, float LENGTH, LineLoad& load) {
  load.fromEnd1 = (load.fromEnd1 - AXIS.inside[0]) / AXIS.seenLength;
  load.fromEnd2 = (load.fromEnd2 - AXIS.inside[1]) / AXIS.seenLength;
  for (float& value : load.values) value *= AXIS.seenLength;
  dropTraces(LENGTH, load);
}

void measureFromNodes(const FlexibleAxis& AXIS, float LENGTH, LineLoad& load) {
  load.fromEnd1 = AXIS.inside[0] + load.fromEnd1 * AXIS.seenLength;
  load.fromEnd2 = AXIS.inside[1] + load.fromEnd2 * AXIS.seenLength;
  for (float& value : load.values) value /= AXIS.seenLength;
  dropTraces(LENGTH, load);
}

bool isNearlyWhole(const LineLoad& load, float LENGTH) {
  return std::abs(load.fromEnd1) + std::abs(load.fromEnd2) < 0.001F * LENGTH;
}

void spreadOverLength(double LENGTH, LineLoad& load) {
  const double start = load.fromEnd1, loaded = LENGTH - start - load.fromEnd2;
  for (std::size_t i = 0; i < 3; ++i) {
    const double first = load.values[i], last = load.values[i + 3];
    const double force = loaded * (first + last) / 2;
    const double moment = loaded * (start + loaded / 2) * first +
                          loaded / 2 * (start + 2 * loaded / 3) * (last - first);
    const double atEnd1 = 4 * force / LENGTH - 6 * moment / (LENGTH * LENGTH);
    load.values[i] = atEnd1;
    load.values[i + 3] = 2 * force / LENGTH - atEnd1;
  }
  load.fromEnd1 = load.fromEnd2 = 0;
}

}  // namespace quandel
