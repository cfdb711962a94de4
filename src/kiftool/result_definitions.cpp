#include "kiftool/result_definitions.h"

#include <algorithm>

namespace quandel {

LayerSelection LAYERSELECTION;

int KIFLAY(int NLAY, std::span<const int> LAYLST) {
  LAYERSELECTION = {};
  if (NLAY == -1) return 0;
  const auto layers =
      LAYLST.first(std::min(LAYLST.size(), static_cast<std::size_t>(std::max(NLAY, 0))));
  int previous = 0;
  for (const int layer : layers) {
    if (layer < 1) return -1;
    if (layer <= previous) return -2;
    previous = layer;
  }
  LAYERSELECTION = {false, {layers.begin(), layers.end()}};
  return 0;
}

}  // namespace quandel
