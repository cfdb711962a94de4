// plotter_label.h: a text as HP-GL and HP-GL/2 write it: its size, direction, slant and letters.
#pragma once
#include <cstddef>
#include <optional>

#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

inline constexpr char endOfLabel = '\a';  // as the start commands set it with "DT"

struct PlotterLabel {
  float width = 0, height = 0;  // of a letter, in cm
  float run = 0, rise = 0;      // the direction, its longer part at most 127
  float slant = 0;
};

// The text goes from start to end, and top is the upper corner of its first letter's cell; all in
// plotter units. The factors tell which part of its cell a letter takes. None when there is nothing
// to see.
std::optional<PlotterLabel> plotterLabel(DevicePoint start, DevicePoint end, DevicePoint top,
                                         std::size_t characters, float widthFactor,
                                         float heightFactor);

}  // namespace quandel
