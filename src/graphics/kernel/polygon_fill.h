// polygon_fill.h: fills areas with hatches or patterns, by the device where it can.
#pragma once
#include <span>

#include "graphics/kernel/kernel_state.h"

namespace quandel {

// INDEX: the mode given to POLY, 3 to 127. Corners in user coordinates.
void HATFIL(std::span<const HomogeneousPoint> CORNERS, int INDEX);  // fill mode 1, lines
void PATFIL(std::span<const HomogeneousPoint> CORNERS, int INDEX);  // fill mode 2, patterns

void PENFIL(std::span<const HomogeneousPoint> CORNERS);  // solid, by the strokes of a pen

}  // namespace quandel
