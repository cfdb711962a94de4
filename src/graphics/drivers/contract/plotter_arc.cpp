/*
 * Turns an arc given by three points into a signed sweep and a chord angle, and for arcPoints into
 * points, by turning the radius round the centre in equal steps. arcPoints takes its sweep from
 * plotterArc, so both agree on direction, full circles and arcs that are not drawn.
 */
#include "graphics/drivers/contract/plotter_arc.h"

#include <algorithm>
#include <cmath>

namespace quandel {

std::optional<PlotterArc> plotterArc(DevicePoint start, DevicePoint end, DevicePoint centre,
                                     bool clockwise) {
  constexpr float degrees = 57.29578F, fullCircle = 360;
  const auto noticeable = [](float difference) {
    return std::abs(difference) < 1 ? 0.0F : difference;
  };
  DevicePoint chord = {end.x - start.x, end.y - start.y};
  // Ends less than a unit apart in x and y count as equal, which makes a full circle and not a
  // tiny arc.
  if (std::abs(chord.x) < 1 && std::abs(chord.y) < 1) chord = {};
  const DevicePoint radius = {noticeable(centre.x - start.x), noticeable(centre.y - start.y)};
  if (radius == DevicePoint{}) return std::nullopt;

  // The chord and the tangent at the start enclose half the sweep.
  const float dot = chord.x * radius.x + chord.y * radius.y;
  const float cross = chord.x * radius.y - chord.y * radius.x;
  // From (100,0) to (0,100) round (0,0) dot and cross are both 10000, so the angle is 45 and the
  // sweep 90, or -270 clockwise. An empty chord has dot 0, and -90 then gives 360.
  const float angle = dot == 0 ? -90 : std::atan2(cross, dot) * degrees;
  float sweep = 2 * (90 - angle);
  if (clockwise && sweep != fullCircle) sweep -= fullCircle;
  // Up to a radius of 1600 a piece has 5 degrees, beyond it fewer: 1 degree at 8000. That keeps
  // pieces near 140 units long.
  return PlotterArc{sweep, std::min(5.0F, 8000 / std::hypot(radius.x, radius.y))};
}

std::vector<DevicePoint> arcPoints(DevicePoint start, DevicePoint end, DevicePoint centre,
                                   bool clockwise) {
  constexpr float degree = 0.0174533F;
  std::vector<DevicePoint> points = {start};
  const std::optional<PlotterArc> arc = plotterArc(start, end, centre, clockwise);
  if (!arc) return points;
  const DevicePoint radius = {start.x - centre.x, start.y - centre.y};
  // Rounded up, so that no piece turns further than the chord allows.
  const int pieces = static_cast<int>(std::ceil(std::abs(arc->sweep) / arc->chord));
  for (int i = 1; i <= pieces; ++i) {
    const float angle = arc->sweep * degree * static_cast<float>(i) / static_cast<float>(pieces);
    const float sine = std::sin(angle), cosine = std::cos(angle);
    points.push_back({centre.x + radius.x * cosine - radius.y * sine,
                      centre.y + radius.x * sine + radius.y * cosine});
  }
  return points;
}

}  // namespace quandel
