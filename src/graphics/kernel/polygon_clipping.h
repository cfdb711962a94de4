// polygon_clipping.h: clips an area against the window so that it stays closed.
#pragma once
#include <vector>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

enum class PolygonStep { first, next, close };
// Takes the current point of KRNSTA.primitive, transformed, as the next corner. The clipped outline
// goes to the device when `send`, and to `collected` (window coordinates, w = 1) when that is
// given.
void POLCLP(PolygonStep STEP, bool send, std::vector<HomogeneousPoint>* collected);

}  // namespace quandel
