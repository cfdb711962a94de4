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
  if (std::abs(chord.x) < 1 && std::abs(chord.y) < 1) chord = {};
  const DevicePoint radius = {noticeable(centre.x - start.x), noticeable(centre.y - start.y)};
  if (radius == DevicePoint{}) return std::nullopt;

  // The chord and the tangent at the start enclose half the sweep.
  const float dot = chord.x * radius.x + chord.y * radius.y;
  const float cross = chord.x * radius.y - chord.y * radius.x;
  const float angle = dot == 0 ? -90 : std::atan2(cross, dot) * degrees;
  float sweep = 2 * (90 - angle);
  if (clockwise && sweep != fullCircle) sweep -= fullCircle;
  return PlotterArc{sweep, std::min(5.0F, 8000 / std::hypot(radius.x, radius.y))};
}

}  // namespace quandel
