// plotter_points.h: points in the whole units of HP-GL and HP-GL/2.
#pragma once
#include <algorithm>
#include <cmath>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

struct PlotterPoint {
  int x = 0, y = 0;
  friend bool operator==(const PlotterPoint&, const PlotterPoint&) = default;
};

// A point may lie so far out that its numbers, and those of the step to any other, have eight
// digits.
inline constexpr int farthestOut = eightDigits / 2;

// What is not a number becomes 0.
inline DevicePoint heldToEightDigits(DevicePoint point) {
  const auto held = [](float value) {
    constexpr float most = farthestOut;
    return std::isnan(value) ? 0 : std::clamp(value, -most, most);
  };
  return {held(point.x), held(point.y)};
}

inline PlotterPoint wholeUnits(DevicePoint point) {
  const auto whole = [](float value) {
    constexpr float usual = 1000000;  // these need no care
    return std::abs(value) < usual ? static_cast<int>(value) : wholePart(value, farthestOut);
  };
  return {whole(point.x), whole(point.y)};
}

}  // namespace quandel
