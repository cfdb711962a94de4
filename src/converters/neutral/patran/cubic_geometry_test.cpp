#include "converters/neutral/patran/cubic_geometry.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <vector>

namespace quandel {
namespace {

// Coefficients 1, 2, 3 ...: a result tells which one it is made of.
std::vector<float> evaluate(int dimension, std::vector<float> point, int components = 1) {
  std::array<float, 192> coefficients;
  std::iota(coefficients.begin(), coefficients.end(), 1.0F);
  std::vector<float> results(static_cast<std::size_t>(components));
  EVALHG(dimension, coefficients, point, components, results);
  return results;
}

TEST(CubicGeometry, PointsOnLinesPatchesAndHyperpatches) {
  using Results = std::vector<float>;
  EXPECT_EQ(evaluate(2, {0}), Results{1});
  EXPECT_EQ(evaluate(2, {1}), Results{2});
  // At the middle: both ends by a half, the slopes by 1/8 and -1/8.
  EXPECT_EQ(evaluate(2, {0.5}), Results{1.5F + 3 / 8.0F - 4 / 8.0F});
  EXPECT_EQ(evaluate(3, {0, 0}), Results{1});
  EXPECT_EQ(evaluate(3, {1, 0}), Results{2});
  EXPECT_EQ(evaluate(3, {0, 1}), Results{5});
  EXPECT_EQ(evaluate(4, {1, 1, 1}, 3), (Results{22, 86, 150}));
}

}  // namespace
}  // namespace quandel
