/*
 * Checks the vector, matrix, transformation and line routines on inputs small enough to work out
 * by hand. Real results go through expectNear with a tolerance, while status codes are compared
 * exactly. Matrices are flat lists, column after column, so a 3 x 4 transformation holds nine
 * rotation numbers and then three of translation. Beside the plain results, the tests pin down
 * what callers rely on in degenerate cases: the status returned and whether the output is kept or
 * overwritten.
 */
#include "foundation/mathematics/vectors_and_matrices.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <vector>

namespace quandel {
namespace {

using Point = std::array<float, 3>;

// The size check guards the indexing below, but a failed ASSERT leaves only this helper and the
// calling test goes on. Further components of a longer result are not compared, so a 3 x 3
// rotation may be checked in an array of twelve.
void expectNear(InVector actual, const std::vector<float>& expected, float tolerance = 1e-5f) {
  ASSERT_GE(actual.size(), expected.size());
  for (std::size_t i = 0; i < expected.size(); ++i) {
    EXPECT_NEAR(actual[i], expected[i], tolerance) << "component " << i + 1;
  }
}

TEST(Vectors, Arithmetic) {
  const Point a{1, 2, 2}, b{3, -1, 4}, zero{};
  Point y;
  VADD(a, b, 3, y);
  expectNear(y, {4, 1, 6});
  VSUB(a, b, 3, y);
  expectNear(y, {-2, 3, -2});
  VSCALE(a, -2, 3, y);
  expectNear(y, {-2, -4, -4});
  VNORML(a, 3, y);
  expectNear(y, {1 / 3.f, 2 / 3.f, 2 / 3.f});
  VNORML(zero, 3, y);
  expectNear(y, {0, 0, 0}, 0);
  float s = -1;
  VDOT(a, b, 3, s);
  EXPECT_EQ(s, 9);
  // With N = 0 the sum is empty, and s must be set to 0 instead of keeping the 9 from before.
  VDOTN(0, a, b, s);
  EXPECT_EQ(s, 0);
  EXPECT_EQ(VLENGT(3, a), 3);
  EXPECT_EQ(VLENGT(0, a), 0);
  // Only the first two components count: (1,2) to (4,6) gives 3 and 4, hence 5, and the 99 must
  // not matter.
  EXPECT_EQ(PDIST(2, a, Point{4, 6, 99}), 5);
  y = a;
  VCROSS(y, b, y);  // (2*4 - 2*-1, 2*3 - 1*4, 1*-1 - 2*3), also in place
  expectNear(y, {10, 2, -7});
}

TEST(Matrices, StoredByColumns) {
  const std::vector<float> a{1, 2, 3, 4, 5, 6};   // 2 x 3: 1 3 5 / 2 4 6
  const std::vector<float> b{1, 0, -1, 2, 1, 0};  // 3 x 2: 1 2 / 0 1 / -1 0
  std::vector<float> y(4), identity(6);
  // The first column of Y is (1-5, 2-6) = (-4,-4), the second (2+3, 4+4) = (5,8). Transposing then
  // exchanges the two middle numbers.
  MMULT(a, b, y, 2, 3, 2);
  expectNear(y, {-4, -4, 5, 8});
  MTRANS(y, 2);
  expectNear(y, {-4, 5, -4, 8});
  MIDENT(identity, 2, 3);
  expectNear(identity, {1, 0, 0, 1, 0, 0});
}

// The zero in the upper left corner cannot serve as a divisor, so elimination works only after
// rows are exchanged. WORK has 3 (3 + 2) = 15 places.
TEST(Matrices, InverseNeedsRowExchanges) {
  // Rows 0 2 1 / 4 0 0 / 1 1 1; its inverse is 0 1/4 0 / 1 1/4 -1 / -1 -1/2 2.
  const std::vector<float> a{0, 4, 1, 2, 0, 1, 1, 0, 1};
  std::vector<float> inverse(9), work(15);
  std::array<int, 3> order{};
  ASSERT_EQ(MINVRS(a, 3, inverse, work, order), 0);
  expectNear(inverse, {0, 1, -1, .25f, .25f, -.5f, 0, -1, 2});

  // The second column is twice the first. A failed inversion must leave the result array as it
  // was.
  const std::vector<float> singular{1, 2, 3, 2, 4, 6, 1, 0, 1};
  std::vector<float> untouched(9, 7.f);
  EXPECT_EQ(MINVRS(singular, 3, untouched, work, order), -2);
  EXPECT_EQ(untouched, std::vector<float>(9, 7.f));
  EXPECT_EQ(MINVRS(a, 0, inverse, work, order), -1);
}

TEST(Transformations, LocalSystemAndItsInverse) {
  std::array<float, 12> t{}, back{};
  ASSERT_EQ(LOCSYS(Point{0, 0, 0}, Point{1, 0, 0}, Point{0, 1, 0}, 1e-6f, t), 0);
  expectNear(t, {1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0});
  // Local x along global y, local y along global z, so local z along global x.
  ASSERT_EQ(LOCSYS(Point{1, 2, 3}, Point{1, 7, 3}, Point{1, 4, 9}, 1e-6f, t), 0);
  // The translation is minus the rotated origin: P1 = (1,2,3) has the local coordinates (2,3,1),
  // hence -2, -3, -1. The inverse below carries P1 itself.
  expectNear(t, {0, 0, 1, 1, 0, 0, 0, 1, 0, -2, -3, -1});
  TRINV(t, back);
  expectNear(back, {0, 1, 0, 0, 0, 1, 1, 0, 0, 1, 2, 3});

  const std::array<float, 12> before = t;
  EXPECT_EQ(LOCSYS(Point{0, 0, 0}, Point{1, 1, 0}, Point{3, 3, 0}, 1e-6f, t), -1);
  EXPECT_EQ(LOCSYS(Point{0, 0, 0}, Point{1, 0, 0}, Point{0, 5, 0}, 1.0f, t), -1);
  EXPECT_EQ(t, before);
}

TEST(Transformations, RotationAboutAnAxis) {
  std::array<float, 12> t{};
  ASSERT_EQ(ROTMAT(t, 3, 3, Point{0, 0, 0}, Point{0, 0, 1}, 0, 90), 0);
  expectNear(t, {0, 1, 0, -1, 0, 0, 0, 0, 1});  // (1,0,0) to (0,1,0)
  // The axis passes through x = 1, so a translation is needed to keep it fixed: (1,0,0) minus its
  // rotated image (0,1,0) gives (1,-1,0).
  ASSERT_EQ(ROTMAT(t, 3, 4, Point{1, 0, 0}, Point{1, 0, 2}, 0, 90), 0);
  expectNear(t, {0, 1, 0, -1, 0, 0, 0, 0, 1, 1, -1, 0});
  // A third of a turn about the space diagonal moves x to y, y to z, z to x.
  ASSERT_EQ(ROTMAT(t, 3, 3, Point{0, 0, 0}, Point{1, 1, 1}, 0, 120), 0);
  expectNear(t, {0, 1, 0, 0, 0, 1, 1, 0, 0});
  // Two equal points give no axis. Here the output becomes the unit matrix, whereas LOCSYS keeps
  // the old one on failure.
  EXPECT_EQ(ROTMAT(t, 3, 3, Point{1, 1, 1}, Point{1, 1, 1}, 0, 90), -2);
  expectNear(t, {1, 0, 0, 0, 1, 0, 0, 0, 1}, 0);
  EXPECT_EQ(ROTMAT(t, 2, 2, Point{0, 0, 0}, Point{1, 1, 1}, 0, 90), -1);
}

TEST(Lines, ProjectionOfAPoint) {
  const Point a{1, 0, 0}, b{3, 0, 0};
  // Mode 1 lets the foot lie beyond B, at x = 7. Mode 3 holds it within the segment and tells by 1
  // or 2 whether it stopped at A or at B.
  struct {
    int mode;
    Point point;
    int status;
    std::vector<float> foot;
  } cases[] = {{1, {7, 2, 0}, 0, {7, 0, 0}},
               {3, {7, 2, 0}, 2, {3, 0, 0}},
               {3, {0, 2, 0}, 1, {1, 0, 0}},
               {3, {2, 2, 1}, 0, {2, 0, 0}},
               {2, {-5, 0, 4}, 0, {-5, 0, 0}}};
  Point foot;
  for (const auto& c : cases) {
    EXPECT_EQ(PRJSEG(c.mode, 3, c.point, a, b, foot), c.status);
    expectNear(foot, c.foot);
  }
  EXPECT_EQ(PRJSEG(1, 3, b, a, a, foot), -1);
  float distance, parameter;
  PNTLIN(Point{2, 3, 4}, a, b, 3, foot, distance, parameter);
  expectNear(foot, {2, 0, 0});
  EXPECT_FLOAT_EQ(distance, 5);
  EXPECT_FLOAT_EQ(parameter, .5f);
  // PNTLIN accepts a line without length, where PRJSEG answers -1: the foot is A, so the distance
  // is 5 and the place 0.
  PNTLIN(Point{1, 3, 4}, a, a, 3, foot, distance, parameter);
  EXPECT_FLOAT_EQ(distance, 5);
  EXPECT_EQ(parameter, 0);
}

TEST(Lines, ClosestApproachOfTwoLines) {
  float s = 9, t = 9;
  // Along x at z = 0; along (1,1,0) at z = 5, above it at x = 3.
  const Point p1{1, 0, 0}, p2{5, 0, 0}, q1{1, -2, 5}, q2{2, -1, 5};
  // The lines have no ends: s = 0.5 gives x = 1 + 0.5 * 4 = 3, and t = 2 reaches the same x beyond
  // Q2.
  ASSERT_EQ(LINANG(p1, p2, q1, q2, 3, 1e-3f, s, t), 0);
  EXPECT_NEAR(s, .5, 1e-6);
  EXPECT_NEAR(t, 2, 1e-6);
  EXPECT_EQ(LINAN2(p1, p2, q1, Point{0, -2, 5}, 3, 0, 1e-3f, s, t), -1);  // opposite directions
  EXPECT_EQ(LINAN2(p1, p1, q1, q2, 3, 0, 1e-3f, s, t), -2);
  EXPECT_EQ(LINAN2(p1, p2, q1, q1, 3, 0, 1e-3f, s, t), -3);
  EXPECT_EQ(LINAN2(p1, p2, q1, q2, 3, 10, 1e-3f, s, t), -4);
  int status;
  // ANGTOL is in radians, unlike the degrees of ROTMAT. The lines meet at pi/4, about 0.785398,
  // which lies between the two limits.
  EXPECT_TRUE(LINCOS(p1, p2, q1, q2, 3, 0, .7854f, status));  // just over 45 degrees
  EXPECT_FALSE(LINCOS(p1, p2, q1, q2, 3, 0, .7853f, status));
  EXPECT_EQ(status, 0);
}

}  // namespace
}  // namespace quandel
