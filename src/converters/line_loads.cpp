#include "converters/line_loads.h"

#include <cmath>

namespace quandel {

void measureFromEnds(const std::array<float, 2>& INSIDE, float LENGTH, LineLoad& load) {
  const float tolerance = 1.0E-6F * LENGTH;
  load.fromEnd1 -= INSIDE[0];
  load.fromEnd2 -= INSIDE[1];
  for (float* distance : {&load.fromEnd1, &load.fromEnd2})
    if (std::abs(*distance) <= tolerance) *distance = 0;
}

bool isNearlyWhole(const LineLoad& load, float LENGTH) {
  return std::abs(load.fromEnd1) + std::abs(load.fromEnd2) < 0.001F * LENGTH;
}

void spreadOverLength(double LENGTH, LineLoad& load) {
  const double start = load.fromEnd1, loaded = LENGTH - start - load.fromEnd2;
  for (std::size_t i = 0; i < 3; ++i) {
    const double first = load.values[i], last = load.values[i + 3];
    const double force = loaded * (first + last) / 2;
    const double moment = loaded * (start + loaded / 2) * first +
                          loaded / 2 * (start + 2 * loaded / 3) * (last - first);
    const double atEnd1 = 4 * force / LENGTH - 6 * moment / (LENGTH * LENGTH);
    load.values[i] = atEnd1;
    load.values[i + 3] = 2 * force / LENGTH - atEnd1;
  }
  load.fromEnd1 = load.fromEnd2 = 0;
}

}  // namespace quandel
