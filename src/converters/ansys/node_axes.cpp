/*
 * Decides whether something given along a node's own axes means the same along the global ones,
 * and collects the nodes that have such axes. readTurnedNodes reads the systems of BNTRCOS first
 * and looks them up for each BNDOF, so the order of its two passes matters.
 */
#include "converters/ansys/node_axes.h"

#include <cmath>

#include "converters/ansys/shared_state.h"
#include "kiftool/model_records.h"
#include "kiftool/record_reader.h"

namespace quandel {

namespace {

constexpr float rounding = 1.0E-5F;

}  // namespace

// Directions with the same value may turn among themselves.
bool isSameInGlobalAxes(const NodeAxes& axes, const SpaceVector<float>& inEachDirection) {
  // Supports {1, 1, 0} on axes turned about z pass: x and y mix, but their values are equal.
  // Tilting z towards x fails, as 0 and 1 then mix.
  for (std::size_t own = 0; own < 3; ++own) {
    for (std::size_t global = 0; global < 3; ++global) {
      const bool isOther = inEachDirection[own] != inEachDirection[global];
      if (isOther && std::abs(axes[own][global]) > rounding) return false;
    }
  }
  return true;
}

bool isSameVectorInGlobalAxes(const NodeAxes& axes, const SpaceVector<float>& vector) {
  const SpaceVector<float> global = axes[0] * vector[0] + axes[1] * vector[1] + axes[2] * vector[2];
  return length(global - vector) <= rounding * length(vector);
}

int readTurnedNodes(std::string_view step, TurnedNodes& nodes) {
  constexpr NodeAxes globalAxes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
  // With ones everywhere unequal values fail, and a vector {1, 1, 1} would become {3, 3, 3}, so
  // only a zero vector passes.
  constexpr NodeAxes anyAxes{{{1, 1, 1}, {1, 1, 1}, {1, 1, 1}}};  // of those that are missing
  std::unordered_map<int, NodeAxes> systems{{0, globalAxes}};
  int status = forEachRecord<BNTRCOS>([&](const BNTRCOS& system) {
    const std::array<float, 9>& c = system.cosines;
    // The record has the x components of the three axes first, so an axis takes every third
    // number.
    systems[system.number] = {{{c[0], c[3], c[6]}, {c[1], c[4], c[7]}, {c[2], c[5], c[8]}}};
  });
  if (status != 0) return reportFailedStep(step, "GREC73", BNTRCOS::datatype, status);
  const auto axesOf = [&](int system) {
    const auto found = systems.find(system);
    return found == systems.end() ? anyAxes : found->second;
  };
  status = forEachRecord<BNDOF>([&](const BNDOF& node) {
    if (node.translationAxes == 0 && node.rotationAxes == 0) return;
    nodes[node.node] = {axesOf(node.translationAxes), axesOf(node.rotationAxes)};
  });
  return status == 0 ? 0 : reportFailedStep(step, "GREC73", BNDOF::datatype, status);
}

}  // namespace quandel
