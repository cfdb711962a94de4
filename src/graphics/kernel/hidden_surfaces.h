// hidden_surfaces.h: collects areas and lines for drawings without hidden lines.
//
// While HIDSTO.collecting is set, what is drawn is also kept here, in a box of 1000 units: areas
// turned to the viewer with the plane they lie in, lines cut at the cells of a grid. Nothing in the
// library sets it or removes what is hidden.
#pragma once
#include <array>
#include <span>
#include <vector>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

struct BoxPoint {
  float x = 0, y = 0, z = 0;
  friend bool operator==(const BoxPoint&, const BoxPoint&) = default;
};

struct HiddenPlane {  // a x + b y + c z + d = 0
  float a = 0, b = 0, c = 0, d = 0;
  float at(const BoxPoint& p) const { return a * p.x + b * p.y + c * p.z + d; }
};

struct HiddenArea {
  std::vector<BoxPoint> points;  // the first one comes again as the last
  HiddenPlane plane;
  BoxPoint lowest, highest;
  int fill = 1;  // the mode given to POLY
  int colour = 1;
};

struct HiddenPiece {
  BoxPoint from, to;
  int lineMode = 1, colour = 1;
};

struct HiddenStore {
  static constexpr int cells = 8;  // in x and in y
  bool collecting = false;
  bool dropBackFaces = false;  // areas that face away are left out
  bool overflowReported = false;
  std::array<float, 3> scale = {1000, 1000, 1000}, offset{};
  std::vector<HiddenArea> areas;
  std::size_t pointCount = 0;
  BoxPoint last;  // where the next piece begins
  std::size_t pieceCount = 0;
  std::array<std::vector<HiddenPiece>, cells * cells> pieces;  // by row, then column
};
extern HiddenStore HIDSTO;

void HIDWIN();  // takes window and viewport as they are now
// An area and a line point in window coordinates; DRAW false only moves.
void HIDPOL(std::span<const HomogeneousPoint> POINTS, int FILL);
void HIDPNT(const HomogeneousPoint& POINT, bool DRAW);
HiddenPlane PLNNRM(std::span<const BoxPoint> POINTS);  // the plane through an area

}  // namespace quandel
