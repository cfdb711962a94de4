// polygon_fill.h: fills areas with hatches or patterns, by the device where it can.
#pragma once
#include <vector>

#include "graphics/kernel/polygon_clipping.h"

namespace quandel {

// AREA: its outlines in user coordinates, each of which ends where it begins. What an even number
// of them covers is outside. INDEX: the mode given to POLY, 3 to 127.
void HATFIL(std::vector<Outline> AREA, int INDEX);  // fill mode 1, lines
void PATFIL(std::vector<Outline> AREA, int INDEX);  // fill mode 2, patterns

void PENFIL(std::vector<Outline> AREA);  // solid, by the strokes of a pen

// The corners of an area that the device fills, in window coordinates.
void sendOutlines(const std::vector<Outline>& outlines);

}  // namespace quandel
