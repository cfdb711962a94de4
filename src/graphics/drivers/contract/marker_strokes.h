// marker_strokes.h: markers as strokes on a grid of 5 x 5 points, 0 to 4, with the marker at (2,
// 2).
#pragma once
#include <span>

namespace quandel {

struct MarkerStroke {
  int x, y;
  bool draw;  // else the pen moves there
};

// 0 small square, 1 triangle, 2 triangle on its point, 3 plus, 4 cross, 5 square, 6 diamond,
// 7 octagon, 8 plus and cross. Any other number gives 0.
std::span<const MarkerStroke> markerStrokes(int marker);

}  // namespace quandel
