/*
 * Collects the polygons and lines of a drawing in HIDSTO, in the coordinates of a box 1000 units
 * wide, in a form suited to finding what hides what. HIDWIN must set the scale and offset first,
 * as both other entries convert their points with them. HIDPOL stores a polygon as a closed
 * outline with its plane and bounds, turned to face the viewer. HIDPNT works like a pen: it
 * remembers the last point and cuts each drawn line into pieces that lie in one grid cell each.
 * Full tables are reported through ERRREC with severity 2, so the run goes on without the surplus.
 */
#include "graphics/kernel/hidden_surfaces.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

#include "graphics/kernel/graphics_errors.h"

namespace quandel {

HiddenStore HIDSTO;

namespace {

constexpr float boxSize = 1000, cellSize = boxSize / HiddenStore::cells;

BoxPoint inBox(const HomogeneousPoint& point) {
  const auto& [sx, sy, sz] = HIDSTO.scale;
  const auto& [ox, oy, oz] = HIDSTO.offset;
  return {sx * point.x + ox, sy * point.y + oy, sz * point.z + oz};
}

// The outline without repeated corners, closed.
std::vector<BoxPoint> closedOutline(std::span<const HomogeneousPoint> points) {
  std::vector<BoxPoint> outline;
  for (const HomogeneousPoint& point : points) {
    const BoxPoint next = inBox(point);
    // Only neighbours are compared, and only in x and y: a corner that differs from the one before
    // in depth alone is dropped.
    if (!outline.empty() && next.x == outline.back().x && next.y == outline.back().y) continue;
    outline.push_back(next);
  }
  if (!outline.empty() && outline.front() != outline.back()) outline.push_back(outline.front());
  return outline;
}

float along(const BoxPoint& point, bool vertically) { return vertically ? point.y : point.x; }

// The cell of a coordinate; a point on a boundary belongs to the side that `inward` leads to.
int cellOf(float coordinate, float inward) {
  // Clamping puts whatever lies outside the box into the border cells.
  return std::clamp(static_cast<int>((coordinate + inward) / cellSize), 0, HiddenStore::cells - 1);
}

// Cuts a piece at the boundaries of the columns (or rows) and passes on the parts.
template <class Take>
void splitAtCells(BoxPoint from, BoxPoint to, bool vertically, const Take& take) {
  constexpr float margin = 0.001F;
  if (along(from, vertically) > along(to, vertically)) std::swap(from, to);
  const float start = along(from, vertically), end = along(to, vertically);
  // The margins pull both ends inwards, so a piece from cellSize to 2 x cellSize falls in cell 1
  // only. A piece of no length on that first boundary would get first 1 and last 0; max keeps it
  // in cell 1.
  const int first = cellOf(start, margin), last = std::max(cellOf(end, -margin), first);
  const auto at = [&](float coordinate) {
    const float t = end > start ? (coordinate - start) / (end - start) : 0;
    return BoxPoint{from.x + t * (to.x - from.x), from.y + t * (to.y - from.y),
                    from.z + t * (to.z - from.z)};
  };
  BoxPoint begin = from;
  for (int cell = first; cell <= last; ++cell) {
    // The last part takes the end point itself, so rounding leaves no gap there.
    const BoxPoint next = cell == last ? to : at(static_cast<float>(cell + 1) * cellSize);
    take(begin, next, cell);
    begin = next;
  }
}

void keepPiece(const HiddenPiece& piece, int row, int column) {
  constexpr std::size_t mostPieces = 25000;
  constexpr int tooManyLines = 962;
  // Reported once; after that further pieces are dropped silently.
  if (HIDSTO.overflowReported) return;
  if (HIDSTO.pieceCount == mostPieces) {
    HIDSTO.overflowReported = true;
    return ERRREC(tooManyLines, static_cast<int>(mostPieces));
  }
  // Counts pieces after cutting: a line through three cells counts as three.
  ++HIDSTO.pieceCount;
  HIDSTO.pieces[row * HiddenStore::cells + column].push_back(piece);
}

}  // namespace

void HIDWIN() {
  const ViewState& view = KRNSTA.view;
  for (std::size_t axis = 0; axis < 3; ++axis) {
    const std::size_t centre = 2 * axis + 1;
    // Each axis has an extent and then a centre. With viewport 0.5, 0.5 and window 10, 20 the
    // scale is 50 and the offset -500, so 20 lands on 500 and 30 on 1000. The window extent
    // divides and must not be zero.
    HIDSTO.scale[axis] = boxSize * view.viewport[2 * axis] / view.window[2 * axis];
    HIDSTO.offset[axis] =
        boxSize * view.viewport[centre] - HIDSTO.scale[axis] * view.window[centre];
  }
}

HiddenPlane PLNNRM(std::span<const BoxPoint> POINTS) {
  HiddenPlane plane;
  if (POINTS.empty()) return plane;
  // Newell's method: summing over all edges also suits corners that are not quite in one plane. A
  // square of side 10, counterclockwise in x and y, gives c = 0.2, which is 0.001 x twice its
  // area. The repeated closing corner adds nothing.
  for (std::size_t i = 0; i < POINTS.size(); ++i) {
    const BoxPoint &a = POINTS[i], &b = POINTS[(i + 1) % POINTS.size()];
    plane.a += 0.001F * (a.y - b.y) * (a.z + b.z);
    plane.b += 0.001F * (a.z - b.z) * (a.x + b.x);
    plane.c += 0.001F * (a.x - b.x) * (a.y + b.y);
  }
  // d is still zero here, so this makes the plane pass through the first corner.
  plane.d = -plane.at(POINTS.front());
  return plane;
}

void HIDPOL(std::span<const HomogeneousPoint> POINTS, int FILL) {
  constexpr std::size_t mostAreas = 25000, mostPoints = 275000, mostCorners = 100;
  constexpr int tooManyAreas = 912, tooManyPoints = 922, tooManyCorners = 932;
  constexpr float edgeOn = 0.001F, towardsViewer = 100;
  const int count = static_cast<int>(POINTS.size());
  if (HIDSTO.areas.size() >= mostAreas) return ERRREC(tooManyAreas, count);
  if (HIDSTO.pointCount + POINTS.size() > mostPoints) return ERRREC(tooManyPoints, count);
  if (POINTS.size() > mostCorners) return ERRREC(tooManyCorners, count);
  std::vector<BoxPoint> outline = closedOutline(POINTS);
  // A triangle has four points once closed; anything less encloses no area.
  if (outline.size() < 4) return;
  HiddenPlane plane = PLNNRM(outline);
  // Seen edge-on, the polygon covers less than 0.5 square units. The negated test drops NaN as
  // well.
  if (!(std::abs(plane.c) >= edgeOn)) return;
  const BoxPoint& first = outline.front();
  // A point moved towards the viewer must lie on the positive side. If not, this is a back face:
  // it is dropped, or its corners and plane are reversed together so that they still agree.
  if (plane.at({first.x, first.y, first.z + towardsViewer}) < 0) {
    if (HIDSTO.dropBackFaces) return;
    std::ranges::reverse(outline);
    plane = {-plane.a, -plane.b, -plane.c, -plane.d};
  }
  HiddenArea area{
      .points = std::move(outline), .plane = plane, .fill = FILL, .colour = KRNSTA.picture.colour};
  area.lowest = area.highest = area.points.front();
  for (const BoxPoint& p : area.points) {
    area.lowest = {std::min(area.lowest.x, p.x), std::min(area.lowest.y, p.y),
                   std::min(area.lowest.z, p.z)};
    area.highest = {std::max(area.highest.x, p.x), std::max(area.highest.y, p.y),
                    std::max(area.highest.z, p.z)};
  }
  // Counted before the move below, which may leave the area's points empty.
  HIDSTO.pointCount += area.points.size();
  HIDSTO.areas.push_back(std::move(area));
}

void HIDPNT(const HomogeneousPoint& POINT, bool DRAW) {
  const BoxPoint to = inBox(POINT);
  // The point is remembered even when nothing is drawn, so a call without DRAW starts a new line.
  const BoxPoint from = std::exchange(HIDSTO.last, to);
  if (!DRAW) return;
  const int lineMode = KRNSTA.primitive.lineMode, colour = KRNSTA.picture.colour;
  // Cut by columns first, then each part by rows, so that every piece belongs to one cell.
  splitAtCells(from, to, false, [&](const BoxPoint& a, const BoxPoint& b, int column) {
    splitAtCells(a, b, true, [&](const BoxPoint& c, const BoxPoint& d, int row) {
      keepPiece({c, d, lineMode, colour}, row, column);
    });
  });
}

}  // namespace quandel
