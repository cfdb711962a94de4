// point_axes.h: the axes of a cartesian, cylindrical or spherical system at each stress point.
#pragma once
#include <array>
#include <span>
#include <vector>

#include "database/results/record.h"

namespace quandel {

void LOCAXS(int IELEM, int KIND, int NSP, int& NLOC, std::span<const float> P1, std::span<const float> P2,
            std::span<const float> P3, Record& REC, int& NNEW, std::vector<std::array<float, 9>>& TMAT);

}  // namespace quandel
