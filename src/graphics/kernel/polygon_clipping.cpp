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

// Planes count from 0 in the order of a window's bounds.
struct Plane {
  std::size_t number;
  float bound;
  std::size_t axis() const { return number / 2; }
};

// A point on a plane is inside; one that is not a number is outside.
bool isInside(const HomogeneousPoint& point, const Plane& plane) {
  const float bound = point.w * plane.bound;
  const float value = coordinate(point, plane.axis());
  return plane.number % 2 == 0 ? value >= bound : value <= bound;
}

// Where the edge from a to b crosses a plane.
HomogeneousPoint crossing(const HomogeneousPoint& a, const HomogeneousPoint& b,
                          const Plane& plane) {
  const float fromA = plane.bound * a.w - coordinate(a, plane.axis());
  const float fromB = plane.bound * b.w - coordinate(b, plane.axis());
  const float t = fromB / (fromB - fromA);
  HomogeneousPoint point = {b.x + t * (a.x - b.x), b.y + t * (a.y - b.y), b.z + t * (a.z - b.z),
                            b.w + t * (a.w - b.w)};
  coordinate(point, plane.axis()) = plane.bound * point.w;
  return point;
}

std::vector<HomogeneousPoint> clippedAt(const std::vector<HomogeneousPoint>& corners,
                                        const Plane& plane) {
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
    sendPosition(i == 0 ? Order::move : Order::draw, outline[i]);
  }
}

}  // namespace

std::vector<HomogeneousPoint> clippedAtPlanes(std::vector<HomogeneousPoint> corners,
                                              const std::array<float, 6>& bounds,
                                              std::size_t planes) {
  for (std::size_t plane = planes; plane-- > 0;) {
    corners = clippedAt(corners, {plane, bounds[plane]});
  }
  return corners;
}

void POLCLP(PolygonStep STEP, bool send, std::vector<HomogeneousPoint>* collected) {
  if (STEP != PolygonStep::close) {
    if (STEP == PolygonStep::first) clipper.corners.clear();
    clipper.corners.push_back(KRNSTA.primitive.point);
    return;
  }
  const std::size_t planes = KRNSTA.view.dimensions == 2 ? 4 : 6;
  std::vector<HomogeneousPoint> outline =
      clippedAtPlanes(std::exchange(clipper.corners, {}), KRNSTA.view.bounds, planes);
  if (outline.empty()) return;
  std::ranges::transform(outline, outline.begin(), dividedByW);
  outline.push_back(outline.front());
  if (send) sendOutline(outline);
  if (collected) collected->insert(collected->end(), outline.begin(), outline.end());
}

}  // namespace quandel
