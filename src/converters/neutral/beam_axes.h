// beam_axes.h: the local axes along which neutral files have the loads on beams.
#pragma once
#include <array>

#include "converters/line_loads.h"
#include "converters/neutral/frame_directions.h"

namespace quandel {

class NeutralTranslation;
struct GELREF1;

struct BeamAxes {
  // x, y, z of both, with their offsets; far from the origin counted from the first node.
  std::array<float, 6> ends{};
  float length = 0;
  FlexibleAxis flexible;   // as the nodes see it
  bool isDefined = false;  // also false for elements that are no beams
  Directions directions = globalDirections;
};
// Of an element by its internal number. A beam whose eccentricities the model does not have ends at
// its nodes; one whose unit vector it does not have has no axes. 0 or a reported status.
[[nodiscard]] int findBeamAxes(NeutralTranslation& state, int elementNumber, BeamAxes& axes);

// `areKnown`: whether the model has the eccentricities of a two-node beam, which need not have any.
[[nodiscard]] int checkEccentricities(NeutralTranslation& state, const GELREF1& references,
                                      bool& areKnown);

}  // namespace quandel
