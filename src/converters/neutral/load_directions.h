// load_directions.h: local directions at a point, as a matrix whose columns are their global
// components: it turns a local vector into a global one.
#pragma once
#include <array>
#include <span>

#include "converters/neutral/element_shapes.h"

namespace quandel {

class ReadState;

using Directions = std::array<float, 9>;  // by columns
inline constexpr Directions globalDirections{1, 0, 0, 0, 1, 0, 0, 0, 1};

// Of a frame at a point. Where it has none, as on the axis of a cylindrical frame, the global ones
// after a message, with status 0. An unknown frame is reported and leaves DIRECTIONS as they are.
[[nodiscard]] int PAULDR(const ReadState& READ, int FRAME, std::span<const float, 3> POINT,
                         Directions& DIRECTIONS);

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
