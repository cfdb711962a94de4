// cubic_geometry.h: points on the parametric lines, patches and hyperpatches of a neutral file.
#pragma once
#include <span>

namespace quandel {

// DIMENSION: 2 line, 3 patch, 4 hyperpatch; POINT: DIMENSION - 1 parameters. One result for each of
// the 1 to 3 COMPONENTS; missing coefficients count as 0.
void EVALHG(int DIMENSION, std::span<const float> COEFFICIENTS, std::span<const float> POINT,
            int COMPONENTS, std::span<float> RESULTS);

}  // namespace quandel
