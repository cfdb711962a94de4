/*
 * Turns an arc of large radius into a chain of straight pieces sent as draw orders; for other arcs
 * it answers false and sends nothing. Radius and angles are measured after scaling by viewport
 * over window, so the choice rests on the size that is shown. Each computed point is divided by
 * the same scales again before it is sent.
 */
#include "graphics/kernel/wide_arcs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "graphics/kernel/primitives.h"

namespace quandel {

bool drawWideArc(Order order, int direction) {
  // In unit squares: from this radius on centres and angles are too coarse in the files of devices.
  constexpr double leastRadius = 20, deviation = 0.0001, samePoint = 0.0001;
  constexpr int mostPieces = 100000;
  PrimitiveState& primitive = KRNSTA.primitive;
  if ((order != Order::arc && order != Order::arcToo) || primitive.placeIsUnknown) return false;

  const auto scale = [&](std::size_t axis) {
    return static_cast<double>(primitive.viewportSent[axis]) / primitive.windowSent[axis];
  };
  const double xScale = scale(0), yScale = scale(1);
  const HomogeneousPoint start = dividedByW(primitive.last), end = primitive.arcEnd,
                         centre = primitive.arcCentre;
  const auto fromCentre = [&](const HomogeneousPoint& point) {
    return std::array{(static_cast<double>(point.x) - centre.x) * xScale,
                      (static_cast<double>(point.y) - centre.y) * yScale};
  };
  const auto [startX, startY] = fromCentre(start);
  const auto [endX, endY] = fromCentre(end);
  const double radius = std::hypot(startX, startY);
  // Written as a negation so that a radius that is not a number also goes to the device.
  if (!(radius > leastRadius)) return false;

  constexpr double circle = 2 * std::numbers::pi;
  const double turn = direction == 1 ? -1 : 1, from = std::atan2(startY, startX);
  double sweep = turn * (std::atan2(endY, endX) - from);
  // The two angles differ by less than two circles, so one addition brings the sweep into range.
  if (sweep < 0) sweep += circle;
  // Where start and end coincide, rounding could give a sweep near 0 or near a circle; it is taken
  // as the full circle.
  if (std::hypot(endX - startX, endY - startY) < samePoint) sweep = circle;
  // A chord over the angle s leaves its arc by about radius * s * s / 8, and this solves for s. At
  // radius 20 the step is 0.00632, so a full circle takes 994 pieces.
  const double step = std::sqrt(8 * deviation / radius);
  const int pieces = std::clamp(static_cast<int>(std::min(sweep / step, 1e9)) + 1, 1, mostPieces);

  if (!goToWhereOrderBegins(Order::draw)) return true;
  for (int i = 1; i < pieces; ++i) {
    const double angle = from + turn * sweep * i / pieces;
    sendPosition(Order::draw,
                 {static_cast<float>(centre.x + radius * std::cos(angle) / xScale),
                  static_cast<float>(centre.y + radius * std::sin(angle) / yScale), start.z, 1});
  }
  // The last point is sent as given, not computed, so that following lines join without a rounding
  // gap.
  sendPosition(Order::draw, end);
  primitive.last = end;
  primitive.movePending = false;
  return true;
}

}  // namespace quandel
