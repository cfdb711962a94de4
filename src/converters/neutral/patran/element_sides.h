// element_sides.h: which face or edge line of an element the node flags of a distributed load name.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace quandel {

// A node of the face or line and the groups of the packet's values that it takes: the first one, or
// the mean of both when `group2` is not 0.
struct LoadedNode {
  int node = 0;  // place in GELMNT1, from 1
  int group1 = 0, group2 = 0;
};

// The face; SIDE has a decimal digit for each face, 1 for the one found. -1: there is none.
[[nodiscard]] int PAUSID(int TYPE, std::span<const std::int8_t, 8> FLAGS, int& SIDE,
                         std::vector<LoadedNode>& NODES);
// The edge line and its number. -1: there is none.
[[nodiscard]] int NEUBLI(int TYPE, std::span<const std::int8_t, 8> FLAGS, int& LINE,
                         std::vector<LoadedNode>& NODES);

}  // namespace quandel
