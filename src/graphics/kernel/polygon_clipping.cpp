#include "graphics/kernel/polygon_clipping.h"

#include <algorithm>
#include <cstddef>
#include <utility>

#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/primitives.h"

namespace quandel {
namespace {

struct PolygonClipper {
  std::vector<HomogeneousPoint> corners;  // of the polygon that is being given
};
PolygonClipper clipper;

float coordinate(const HomogeneousPoint& point, std::size_t axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}
float& coordinate(HomogeneousPoint& point, std::size_t axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}

// Planes count from 0 in the order of the window's bounds: x lower, x upper, y lower ... A point on
// a plane is inside; one that is not a number is outside.
bool isInside(const HomogeneousPoint& point, std::size_t plane) {
  const float bound = point.w * KRNSTA.view.bounds[plane];
  const float value = coordinate(point, plane / 2);
  return plane % 2 == 0 ? value >= bound : value <= bound;
}

// Where the edge from a to b crosses a plane.
HomogeneousPoint crossing(const HomogeneousPoint& a, const HomogeneousPoint& b, std::size_t plane) {
  const float bound = KRNSTA.view.bounds[plane];
  const float fromA = bound * a.w - coordinate(a, plane / 2);
  const float fromB = bound * b.w - coordinate(b, plane / 2);
  const float t = fromB / (fromB - fromA);
  HomogeneousPoint point = {b.x + t * (a.x - b.x), b.y + t * (a.y - b.y), b.z + t * (a.z - b.z),
                            b.w + t * (a.w - b.w)};
  coordinate(point, plane / 2) = bound * point.w;
  return point;
}

std::vector<HomogeneousPoint> clippedAt(const std::vector<HomogeneousPoint>& corners,
                                        std::size_t plane) {
  std::vector<HomogeneousPoint> kept;
  const std::size_t count = corners.size();
  const auto addCrossing = [&](const HomogeneousPoint& from, const HomogeneousPoint& to) {
    if (isInside(from, plane) != isInside(to, plane)) kept.push_back(crossing(from, to, plane));
  };
  for (std::size_t i = 0; i < count; ++i) {
    if (i > 0) addCrossing(corners[i - 1], corners[i]);
    if (isInside(corners[i], plane)) kept.push_back(corners[i]);
  }
  if (count > 0) addCrossing(corners.back(), corners.front());
  return kept;
}

void sendOutline(const std::vector<HomogeneousPoint>& outline) {
  sendLineMode(1);
  for (std::size_t i = 0; i < outline.size(); ++i) {
    sendPosition(i == 0 ? moveOrder : drawOrder, outline[i]);
  }
}

}  // namespace

void POLCLP(PolygonStep STEP, bool send, std::vector<HomogeneousPoint>* collected) {
  if (STEP != PolygonStep::close) {
    if (STEP == PolygonStep::first) clipper.corners.clear();
    clipper.corners.push_back(KRNSTA.primitive.point);
    return;
  }
  std::vector<HomogeneousPoint> outline = std::exchange(clipper.corners, {});
  const std::size_t planes = KRNSTA.view.dimensions == 2 ? 4 : 6;
  for (std::size_t plane = planes; plane-- > 0;) outline = clippedAt(outline, plane);
  if (outline.empty()) return;
  std::ranges::transform(outline, outline.begin(), dividedByW);
  outline.push_back(outline.front());
  if (send) sendOutline(outline);
  if (collected) collected->insert(collected->end(), outline.begin(), outline.end());
}

}  // namespace quandel
