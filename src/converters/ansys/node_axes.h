// node_axes.h: nodes with axes of their own. The files that WRITE makes know the global ones alone,
// and so do the models that READ makes: supports, displacements and masses along the axes of a node
// come over when they are the same along both.
#pragma once
#include <array>
#include <string_view>
#include <unordered_map>

#include "foundation/mathematics/space_vectors.h"

namespace quandel {

// The directions of x, y and z.
using NodeAxes = std::array<SpaceVector<float>, 3>;

// `inEachDirection`: masses, or 1 where a node is held and 0 where it is free.
bool isSameInGlobalAxes(const NodeAxes& axes, const SpaceVector<float>& inEachDirection);
bool isSameVectorInGlobalAxes(const NodeAxes& axes, const SpaceVector<float>& vector);

// WRITE: the nodes that have a BNDOF, by their internal numbers.
struct TurnedNode {
  NodeAxes ofTranslations, ofRotations;
};
using TurnedNodes = std::unordered_map<int, TurnedNode>;
// 0, or the status of the data base, which is told in the name of the step.
[[nodiscard]] int readTurnedNodes(std::string_view step, TurnedNodes& nodes);

}  // namespace quandel
