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

// The axis between the flexible ends of an eccentric beam, as it is seen from the line between the
// nodes: with eccentricities that differ it is longer.
struct FlexibleAxis {
  std::array<float, 2> inside{};  // how far its ends lie inside the nodes; below 0: outside
  float seenLength = 1;           // of each unit of its length
};
// `betweenNodes`: from the first node to the last; `offsets`: from the nodes to the flexible ends.
FlexibleAxis flexibleAxis(const std::array<float, 3>& betweenNodes,
                          const std::array<std::array<float, 3>, 2>& offsets);

// A load along the line between the nodes as one along the flexible axis, and the other way round:
// with the same force, at the same places seen along that line. `length`: of the one that it is
// wanted for, below a millionth of which a distance is 0.
void measureFromEnds(const FlexibleAxis& axis, float length, LineLoad& load);
void measureFromNodes(const FlexibleAxis& axis, float length, LineLoad& load);

// Less than a thousandth of the beam without load is rounding.
bool isNearlyWhole(const LineLoad& load, float length);

// Replaces the load by one over the whole beam with the same force and moment. `length`: above 0.
void spreadOverLength(double length, LineLoad& load);

}  // namespace quandel
