// freedom_directions.h: which way a node's degrees of freedom point. GNODE has a digit for each: 1,
// 2, 3 along and 4, 5, 6 about x, y, z. A node of a frame in the x-z plane may have 3 and 135. All
// other records count a node's freedoms from 1; other programs want them by their directions.
#pragma once
#include <algorithm>
#include <vector>

#include "kiftool/model_records.h"

namespace quandel {

// The direction of each of a node's freedoms. Empty: they are 1, 2, 3 ... in their order, as in
// nearly all models, and also where the digits can't be understood, which `lost` tells (and a
// message).
std::vector<int> freedomDirections(const GNODE& node, bool& lost);

// The directions that such a node lacks: it is held there. None when `directions` is empty.
std::vector<int> missingDirections(const std::vector<int>& directions);

// Puts what a record tells of a node's freedoms where they point: x comes first, and the list then
// has six. What it tells of further freedoms than the node has stands behind those, unless it is 0.
template <class Value>
void placeByDirection(const std::vector<int>& directions, std::vector<Value>& values) {
  if (directions.empty() || values.empty()) return;
  std::vector<Value> placed(6);
  for (std::size_t i = 0; i < values.size(); ++i) {
    if (i < directions.size())
      placed[directions[i] - 1] = values[i];
    else if (values[i] != Value{})
      placed.push_back(values[i]);
  }
  values = std::move(placed);
}

}  // namespace quandel
