#include "converters/neutral/patran/cubic_geometry.h"

#include <array>

#include "foundation/messages/message_library.h"

namespace quandel {
namespace {

// How much the two ends and the two slopes of a curve count at a point of it.
std::array<double, 4> weights(double t) {
  const double square = t * t, cube = square * t;
  return {1 - 3 * square + 2 * cube, 3 * square - 2 * cube, t - 2 * square + cube, cube - square};
}

}  // namespace

void EVALHG(int DIMENSION, std::span<const float> COEFFICIENTS, std::span<const float> POINT,
            int COMPONENTS, std::span<float> RESULTS) {
  if (DIMENSION < 2 || DIMENSION > 4 || COMPONENTS < 1 || COMPONENTS > 3) MSGSYSERR("EVALHG");

  // Of a parameter that the geometry has not, the first weight is 1 and the others are 0.
  std::array<std::array<double, 4>, 3> along{};
  std::size_t size = 1;
  for (std::size_t i = 0; i < along.size(); ++i) {
    const bool isUsed = i + 1 < static_cast<std::size_t>(DIMENSION);
    along[i] = isUsed ? weights(i < POINT.size() ? POINT[i] : 0) : std::array<double, 4>{1};
    if (isUsed) size *= 4;
  }
  for (std::size_t component = 0; component < static_cast<std::size_t>(COMPONENTS); ++component) {
    double sum = 0;
    for (std::size_t i = 0; i < size; ++i) {
      const std::size_t at = component * size + i;
      if (at >= COEFFICIENTS.size()) break;
      sum += along[0][i % 4] * along[1][i / 4 % 4] * along[2][i / 16] * COEFFICIENTS[at];
    }
    if (component < RESULTS.size()) RESULTS[component] = sum;
  }
}

}  // namespace quandel
