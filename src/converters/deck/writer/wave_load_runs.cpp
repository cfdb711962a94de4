#include "converters/deck/writer/wave_load_runs.h"

#include "platform/number_editing.h"

namespace quandel::deck {

std::string elementColumns(int first, int last, bool withPoint) {
  constexpr int width = 10;
  const auto column = [&](int number) {
    return withPoint ? fixedColumns(number, width, 0) : integerColumns(number, width);
  };
  if (first == last) return column(first) + std::string(2 * width, ' ');
  return column(first) + column(last) + column(1);
}

std::array<float, 6> inCardOrder(const HydroCoefficients& c) {
  return {c.normalDrag1,    c.axialDrag,    c.normalDrag2,
          c.normalInertia1, c.axialInertia, c.normalInertia2};
}

}  // namespace quandel::deck
