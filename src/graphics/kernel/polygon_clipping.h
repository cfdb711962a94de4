// polygon_clipping.h: clips an area against the window so that it stays closed.
#pragma once
#include <array>
#include <cstddef>
#include <vector>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

// The corners of an area; the last one is joined to the first.
using Outline = std::vector<HomogeneousPoint>;

// The part of an area that lies in the window, in window coordinates with w = 1: an outline for
// each piece. Pieces may cross or lie in each other: what an even number of them covers is outside.
// CORNERS are transformed already.
std::vector<Outline> POLCLP(const Outline& CORNERS);

// The same for the part within the first planes of these bounds: x lower, x upper, y lower ...
std::vector<Outline> clippedAtPlanes(std::vector<Outline> area, const std::array<float, 6>& bounds,
                                     std::size_t planes);

}  // namespace quandel
