/*
 * Works out letter size, direction and slant from three corners of a text. The vectors from start
 * to end and from start to top span a parallelogram, whose area gives the height across the base
 * line. Texts without extent, or too small to be written as a number, give nothing.
 */
#include "graphics/drivers/contract/plotter_label.h"

#include <algorithm>
#include <cmath>

namespace quandel {
std::optional<PlotterLabel> plotterLabel(DevicePoint start, DevicePoint end, DevicePoint top,
                                         std::size_t characters, float widthFactor,
                                         float heightFactor) {
  constexpr float unitsOfCentimetre = 400, longest = 127;
  const DevicePoint base = {end.x - start.x, end.y - start.y};
  const DevicePoint up = {top.x - start.x, top.y - start.y};
  const float length = std::hypot(base.x, base.y), area = base.x * up.y - base.y * up.x;
  const auto isSize = [](float value) { return std::isfinite(value) && value != 0; };
  if (characters == 0 || length < 1 || !isSize(area)) return std::nullopt;

  PlotterLabel label;
  // 10 characters on 4000 units with a factor of 0.5 are 200 units wide each, which is 0.5 cm.
  label.width = widthFactor * length / static_cast<float>(characters) / unitsOfCentimetre;
  label.height = std::abs(area / length) * heightFactor / unitsOfCentimetre;
  // A size that would be written as 0 makes a plotter refuse the command.
  const auto isWritten = [](float value) {
    constexpr float smallest = 0.0005F;
    return std::isfinite(value) && std::abs(value) >= smallest;
  };
  if (!isWritten(label.width) || !isWritten(label.height)) return std::nullopt;
  // A base of (254, 100) becomes (127, 50). One with no part above 127 keeps its length, as the
  // scale is then 1.
  const float scale = longest / std::max({std::abs(base.x), std::abs(base.y), longest});
  label.run = base.x * scale;
  label.rise = base.y * scale;
  // The shift along the base for each unit of height: base (100, 0) and up (10, 40) give 1000 /
  // 4000 = 0.25.
  label.slant = (base.x * up.x + base.y * up.y) / area;
  return label;
}

}  // namespace quandel
