// plotter_arc.h: an arc for the HP-GL and HP-GL/2 command "AA", or as short lines.
#pragma once
#include <optional>
#include <vector>

#include "graphics/drivers/contract/position_mapping.h"

namespace quandel {

struct PlotterArc {
  float sweep = 0;  // degrees, positive anticlockwise; 360 for a full circle
  float chord = 5;  // degrees of each straight piece
};

// From start to end (equal: a full circle) round the centre; all in plotter units. None when the
// centre lies on the start: nothing is drawn, the pen only moves to the end.
std::optional<PlotterArc> plotterArc(DevicePoint start, DevicePoint end, DevicePoint centre,
                                     bool clockwise);

// The same arc as points, the start first; the start alone when there is nothing to draw. For
// devices that know no arcs.
std::vector<DevicePoint> arcPoints(DevicePoint start, DevicePoint end, DevicePoint centre,
                                   bool clockwise);

}  // namespace quandel
