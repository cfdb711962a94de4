// position_readout.h: model coordinates of positions that were marked in the picture window.
//
// The lines are handed on as if they had been typed: numbers in fields of 20 columns, nothing else.
// A position is taken as deep in the model as the middle of what its viewport shows.
#pragma once
#include <span>
#include <string>
#include <vector>

#include "graphics/picwin/views.h"

namespace quandel {

// How many points there are, their coordinates, and those of the point in their middle. Answers 0,
// outsideViewports, differentViewports, or wrongPointCount unless there are 3 to 20.
inline constexpr int wrongPointCount = -3;
[[nodiscard]] int CRDTXT(std::span<const float> X, std::span<const float> Y,
                         std::vector<std::string>& LINES);
// The coordinates of two positions, their differences, and their distance. Answers like CRDTXT.
[[nodiscard]] int DISTXT(const std::array<PicturePosition, 2>& POSITIONS,
                         std::vector<std::string>& LINES);

}  // namespace quandel
