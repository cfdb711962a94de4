// geometry_directions.h: the directions of the patch or hyperpatch on which an element lies.
#pragma once
#include <array>
#include <span>

#include "converters/neutral/element_shapes.h"
#include "converters/neutral/frame_directions.h"

namespace quandel {

class ReadState;

// The geometry that an element lies on: its kind (GeometryKind), its coefficients, and the
// parameters of the element's nodes, three for each place in GELMNT1. 1: there is none; negative:
// its data are missing. Both are reported.
struct ElementOnGeometry {
  int kind = 0;
  std::span<const float> coefficients;
  std::array<std::array<float, 3>, 20> parameters{};
};
[[nodiscard]] int NEUBHX(const ReadState& READ, int ELEMENT, const NodeOrder& ORDER,
                         ElementOnGeometry& GEOMETRY);
// Directions of a patch or hyperpatch at a parametric point. 1: it has none there; the global ones
// after a message.
[[nodiscard]] int NEUBHT(std::span<const float, 3> PARAMETERS, int KIND,
                         std::span<const float> COEFFICIENTS, Directions& DIRECTIONS);

}  // namespace quandel
