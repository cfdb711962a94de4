// line_loads.h: loads along beams. Other programs know them over a whole beam, or measure the parts
// of a beam from other places.
#pragma once
#include <array>

namespace quandel {

// A load that varies linearly along a part of a beam.
struct LineLoad {
  // Where it begins and ends; below 0: outside the beam, on a stiff end.
  float fromEnd1 = 0, fromEnd2 = 0;
  std::array<float, 6> values{};  // x, y, z where it begins, and where it ends
  bool isWhole() const { return fromEnd1 == 0 && fromEnd2 == 0; }
};

// The load's distances from other ends, which lie so far inside those that they were measured from.
// LENGTH: of the beam, below a millionth of which a distance is 0.
void measureFromEnds(const std::array<float, 2>& INSIDE, float LENGTH, LineLoad& load);

// Less than a thousandth of the beam without load is rounding.
bool isNearlyWhole(const LineLoad& load, float LENGTH);

// Replaces the load by one over the whole beam with the same force and moment. LENGTH: above 0.
void spreadOverLength(double LENGTH, LineLoad& load);

}  // namespace quandel
