/*
 * Checks the matrix routines and the coordinate conversions against values worked out by hand. The
 * arithmetic tests pass their matrices directly, while the others write window, viewport and
 * matrix into the shared KRNSTA.view and then call the routines that read them. Exact comparison
 * is used where the numbers allow it, a tolerance where rounding enters.
 */
#include "graphics/kernel/transformations.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>

#include "graphics/plov.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Rows as they are read, to a matrix as it is stored.
TransformMatrix rows(const std::array<std::array<float, 4>, 4>& rows) {
  TransformMatrix matrix;
  for (std::size_t row = 0; row < 4; ++row)
    for (std::size_t column = 0; column < 4; ++column) matrix[column * 4 + row] = rows[row][column];
  return matrix;
}

// Exchanges x and y with very unequal scales, so that the inverse needs both the pivot search and
// the scaling.
const TransformMatrix mixed = rows({{{0, 3, 0, 1}, {200, 0, 0, 2}, {0, 0, 0.5F, 3}, {0, 0, 0, 1}}});

void expectNear(const TransformMatrix& matrix, const TransformMatrix& expected) {
  for (std::size_t i = 0; i < 16; ++i) EXPECT_NEAR(matrix[i], expected[i], 1e-5) << i;
}

class GraphicsTransformations : public TemporaryFolder {
 protected:
  GraphicsTransformations() { PLOV(); }
};

TEST_F(GraphicsTransformations, PointsAndProducts) {
  // x = 3 * 2 + 1, y = 200 * 1 + 2 and z = 0.5 * 4 + 3.
  const HomogeneousPoint point = VECMAT({1, 2, 4, 1}, mixed);
  EXPECT_EQ(point.x, 7);
  EXPECT_EQ(point.y, 202);
  EXPECT_EQ(point.z, 5);
  EXPECT_EQ(VECMAT({1, 2, 4, 0}, mixed).x, 6) << "a direction is not moved";
  EXPECT_EQ(MATPRD(mixed, identityMatrix), mixed);
  EXPECT_EQ(MATPRD(identityMatrix, mixed), mixed);
  TransformMatrix endless = mixed;
  // Element 8 is row 0 of column 2, the factor of z in x.
  endless[8] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(VECMAT({1, 2, 0, 1}, endless).x, 7) << "a zero component adds nothing";
}

TEST_F(GraphicsTransformations, Inverses) {
  const auto inverse = MATINV(mixed);
  ASSERT_TRUE(inverse);
  expectNear(MATPRD(mixed, *inverse), identityMatrix);
  // x' = 3y + 1, y' = 200x + 2, z' = z/2 + 3
  expectNear(
      *inverse,
      rows({{{0, 0.005F, 0, -0.01F}, {1.0F / 3, 0, 0, -1.0F / 3}, {0, 0, 2, -6}, {0, 0, 0, 1}}}));
  // The second row is twice the first, so there is no inverse.
  EXPECT_FALSE(MATINV(rows({{{1, 2, 0, 0}, {2, 4, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}})));
  EXPECT_FALSE(MATINV({}));
}

TEST_F(GraphicsTransformations, PlaneRotationLaysTheNormalOnZ) {
  EXPECT_EQ(PLNROT(0, 1, 0), rows({{{1, 0, 0, 0}, {0, 0, -1, 0}, {0, 1, 0, 0}, {0, 0, 0, 1}}}));
  const HomogeneousPoint up = VECMAT({2, 0, 0, 0}, PLNROT(2, 0, 0));
  EXPECT_EQ(up.x, 0);
  EXPECT_EQ(up.y, 0);
  EXPECT_EQ(up.z, 2);
}

// Writes the state without the checks of WINDW; the caller has to give extents and centres that
// agree with the bounds.
void setView(std::array<float, 6> bounds, ExtentsAndCentres window, ExtentsAndCentres viewport) {
  KRNSTA.view.dimensions = 2;
  KRNSTA.view.bounds = bounds;
  KRNSTA.view.window = window;
  KRNSTA.view.viewport = viewport;
}

TEST_F(GraphicsTransformations, PointsGoFromUserToDeviceCoordinatesAndBack) {
  float x = 0, y = 0, z = 0;
  USRWIN(0.25F, 0.5F, 0, x, y, z);
  EXPECT_EQ((std::array{x, y, z}), (std::array{0.25F, 0.5F, 0.0F}));
  setView({0, 10, 0, 5, 0, 1}, {10, 5, 5, 2.5F, 1, 0.5F}, {0.5F, 0.25F, 0.5F, 0.25F, 1, 0.5F});
  WINNDC(10, 5, 0, x, y, z);
  EXPECT_EQ((std::array{x, y}), (std::array{0.5F, 0.5F}));
  WINNDC(0, 0, 0, x, y, z);
  EXPECT_EQ((std::array{x, y}), (std::array{0.0F, 0.0F}));

  KRNSTA.view.matrix = rows({{{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 2, 0}, {0, 0, 0, 1}}});
  // Without this USRWIN would pass the point through and ignore the matrix.
  KRNSTA.view.matrixActive = true;
  USRWIN(1, 2, 3, x, y, z);
  EXPECT_EQ((std::array{x, y, z}), (std::array{2.0F, 4.0F, 6.0F}));
  WINUSR(1, 2, 4, 6, x, y, z);
  EXPECT_EQ((std::array{x, y, z}), (std::array{1.0F, 2.0F, 3.0F}));
  // With 0 the inverse from the call before is used: 4 / 2 = 2.
  WINUSR(0, 4, 4, 6, x, y, z);
  EXPECT_EQ(x, 2);
}

TEST_F(GraphicsTransformations, OutcodesAndCuts) {
  setView({0, 10, 0, 5, 0, 1}, {10, 5, 5, 2.5F, 1, 0.5F}, unitBox);
  EXPECT_EQ(WINOUT({10, 0, 99, 1}), 0) << "on the edge, and z does not count";
  EXPECT_EQ(WINOUT({-1, -1, 0, 1}), 1 + 4);
  EXPECT_EQ(WINOUT({11, 6, 0, 1}), 2 + 8);
  KRNSTA.view.dimensions = 3;
  EXPECT_EQ(WINOUT({1, 1, -1, 1}), 16);
  EXPECT_EQ(WINOUT({1, 1, 2, 1}), 32);

  HomogeneousPoint outside = {-2, -1, 0, 1};
  // The higher bit, 4, names the lower edge. The cut there also brings x to 0, so the left edge
  // needs no second cut.
  WINCUT(outside, {2, 1, 4, 1}, 1 + 4);  // at the lower edge first
  EXPECT_EQ((std::array{outside.x, outside.y, outside.z}), (std::array{0.0F, 0.0F, 2.0F}));
}

TEST_F(GraphicsTransformations, WindowToRasterUsesTheStepsOfTheDevice) {
  setDeviceOption(1, std::string_view("/dev/null"));
  NITDEV(0);  // steps of 0.00001
  setView({0, 10, 0, 10, 0, 1}, {10, 5, 10, 5, 1, 0.5F}, unitBox);
  const TransformMatrix matrix = DEVMAT();
  // The step makes 100000 points, spread over a window of 10.
  EXPECT_NEAR(matrix[0], 10000, 1);
  EXPECT_NEAR(matrix[5], 10000, 1);
  EXPECT_NEAR(matrix[12], 0, 1);
  setDeviceOption(1, std::string_view("plot"));
  NITDEV(13);  // steps of 1/16000, which are a little more as they are stored
  // 1 / step falls just short of 16000; cut off without the small addition in DEVMAT it would be
  // 15999, and the result not exactly 16000 / 10.
  EXPECT_EQ(DEVMAT()[0], 1600);
}

}  // namespace
}  // namespace quandel
