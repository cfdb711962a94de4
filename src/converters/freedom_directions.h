// freedom_directions.h: which way a node's degrees of freedom point. GNODE has a digit for each: 1,
// 2, 3 along and 4, 5, 6 about x, y, z. A node of a frame in the x-z plane may have 3 and 135. All
// other records count a node's freedoms from 1; other programs want them by their directions.
#pragma once
#include <algorithm>
#include <vector>

#include "kiftool/model_records.h"

namespace quandel {

// The direction of each of a node's freedoms. Empty: they are 1, 2, 3 ... in their order, as in
// nearly all models, and also where the digits can't be understood, which LOST tells (and a
// message).
std::vector<int> freedomDirections(const GNODE& NODE, bool& LOST);

// The directions that such a node lacks: it is held there. None when DIRECTIONS is empty.
std::vector<int> missingDirections(const std::vector<int>& DIRECTIONS);

// Puts what a record tells of a node's freedoms where they point: x comes first, and the list then
// has six. What it tells of further freedoms than the node has stands behind those, unless it is 0.
template <class Value>
void placeByDirection(const std::vector<int>& DIRECTIONS, std::vector<Value>& VALUES) {
  if (DIRECTIONS.empty() || VALUES.empty()) return;
  std::vector<Value> placed(6);
  for (std::size_t i = 0; i < VALUES.size(); ++i) {
    if (i < DIRECTIONS.size())
      placed[DIRECTIONS[i] - 1] = VALUES[i];
    else if (VALUES[i] != Value{})
      placed.push_back(VALUES[i]);
  }
  VALUES = std::move(placed);
}

}  // namespace quandel
