// polygon_clipping.h: clips an area against the window so that it stays closed.
#pragma once
#include <array>
#include <cstddef>
#include <vector>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

enum class PolygonStep { first, next, close };
// Takes the current point of KRNSTA.primitive, transformed, as the next corner. The clipped outline
// goes to the device when `send`, and to `collected` (window coordinates, w = 1) when that is
// given.
void POLCLP(PolygonStep STEP, bool send, std::vector<HomogeneousPoint>* collected);

// The part of an area within the first planes of these bounds: x lower, x upper, y lower ...
std::vector<HomogeneousPoint> clippedAtPlanes(std::vector<HomogeneousPoint> corners,
                                              const std::array<float, 6>& bounds,
                                              std::size_t planes);

}  // namespace quandel
