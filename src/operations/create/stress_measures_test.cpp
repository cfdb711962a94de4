/*
 * Checks the stress measures against values worked out by hand. Most cases go through the helper
 * maximum, which builds the map from the codes, wraps the values in a record and calls VMSMAX or
 * PSTMAX. The tests of principal directions and of solids call the functions directly, since the
 * helper reaches neither PRNSTR nor the spatial variant. The point is passed by reference
 * throughout, so a test that searches all points can also check which one came back.
 */
#include "operations/create/stress_measures.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>

namespace quandel {
namespace {

// The result record of an element: five numbers, then the points.
std::vector<float> resultRecord(std::vector<float> values) {
  // The five leading numbers put the first value at index 5, where pointValues starts reading.
  std::vector<float> record = {0, 1, 1, 1, 1};
  record.insert(record.end(), values.begin(), values.end());
  record[0] = static_cast<float>(record.size());
  return record;
}

struct Component {
  // The defaults describe one real point with xx, yy and xy, so a plain list of three values is
  // enough.
  std::vector<int> codes = {1, 2, 4};
  int complexFlag = 0, points = 1, offset = 0;
};
enum class Measure { Equivalent, Principal };

StressMaximum maximum(Measure measure, const std::vector<float>& values, int& point,
                      const Component& use) {
  int used = 0;
  std::vector<int> map;
  EXPECT_EQ(STRMAP(use.codes, used, map), 0);
  StressMaximum found;
  const auto record = resultRecord(values);
  const int components = use.codes.size();
  if (measure == Measure::Equivalent) {
    VMSMAX(record, point, use.points, components, used, map, use.complexFlag, use.offset, found);
  } else {
    // SPATIAL keeps its default, so principal stresses are in-plane ones here.
    PSTMAX(record, point, use.points, components, used, map, use.complexFlag, use.offset, found);
  }
  return found;
}

TEST(StressMeasures, RealStressesAtOnePoint) {
  const struct {
    std::string_view what;
    std::vector<float> stress;  // xx, yy, xy
    float equivalent, principal;
  } cases[] = {
      {"tension", {100, 0, 0}, 100, 100},
      {"compression keeps its sign", {-100, 0, 0}, 100, -100},
      {"shear: sqrt 3 times", {0, 0, 50}, 86.602540F, 50},
      // radius 50, mean 50; 80^2 - 80 20 + 20^2 + 3 40^2 = 10000
      {"all of them", {80, 20, 40}, 100, 100},
      {"as much in two directions", {10, 10, 0}, 10, 10},
  };
  for (const auto& one : cases) {
    int point = 1;
    // The point is 1 and not negative, so the second call below looks at the same point.
    EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, one.stress, point, {}).VRE, one.equivalent)
        << one.what;
    const StressMaximum principal = maximum(Measure::Principal, one.stress, point, {});
    EXPECT_FLOAT_EQ(principal.VRE, one.principal) << one.what;
    EXPECT_EQ(principal.VIM, 0) << one.what;
    EXPECT_EQ(principal.xy, one.stress[2]) << one.what;
  }
}

TEST(StressMeasures, PrincipalDirectionsAndExtremeStresses) {
  std::vector<float> p(3), d(9);
  // The shear stands at index 3. The 7 in zz must not appear in the result, as the flag is false.
  PRNSTR(std::vector<float>{0, 0, 7, 50, 0, 0}, p, d, false);
  EXPECT_EQ(p, (std::vector<float>{50, -50, 0}));
  EXPECT_FLOAT_EQ(d[0], std::sqrt(0.5F));  // 45 degrees
  EXPECT_FLOAT_EQ(d[3], -std::sqrt(0.5F));
  EXPECT_EQ(d[8], 1);
  // Equal direct stresses without shear have no preferred direction, so the axes are expected
  // exactly.
  PRNSTR(std::vector<float>{100, 100, 7, 0, 0, 0}, p, d, true);
  EXPECT_EQ(p, (std::vector<float>{100, 100, 7}));
  EXPECT_EQ(d, (std::vector<float>{1, 0, 0, 0, 1, 0, 0, 0, 1}));
  // Squared, these leave the normal range of float: 1e-44 is below it and 1e44 above it.
  for (const float size : {1e-22F, 1e22F}) {
    PRNSTR(std::vector<float>{0, 0, 0, size, 0, 0}, p, d, false);
    EXPECT_FLOAT_EQ(p[0], size);
    EXPECT_FLOAT_EQ(p[1], -size);
  }
}

TEST(StressMeasures, EveryComponentOfTheTensorCountsWhereverItStands) {
  // sig-zz and tau-yz behind a component that is none: sqrt(30^2 + 3 40^2)
  int point = 1;
  // Codes 9 and 16 get no slot. Were either 1e6 counted, it would swamp the 30 and the 40.
  const Component use{{9, 3, 16, 6}};
  EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, {1e6, 30, 1e6, 40}, point, use).VRE,
                  std::sqrt(5700.0F));
  int used = 0;
  std::vector<int> map;
  // The codes are out of order on purpose: 26 goes to slot 2 and 25 to slot 5.
  EXPECT_EQ(STRMAP(std::vector{24, 26, 3, 25}, used, map), 0);
  EXPECT_EQ(map, (std::vector{1, 2, 3, 5}));
  EXPECT_EQ(used, 4);
}

TEST(StressMeasures, PrincipalStressesOfSolidsNeedTheWholeTensor) {
  const struct {
    std::string_view what;
    std::vector<float> stress;  // xx, yy, zz, xy, xz, yz
    float principal, ofPlane;
  } cases[] = {
      {"one direction, across the plane", {0, 0, -70, 0, 0, 0}, -70, 0},
      {"shear across the plane", {0, 0, 0, 0, 0, 40}, 40, 0},
      // 50 in the direction (1, 1, 1), and as much less across it
      {"in no plane of the axes", {0, 0, 0, 50, 50, 50}, 100, 50},
      {"two equal ones", {30, 30, -5, 0, 0, 0}, 30, 30},
      {"pressure", {-8, -8, -8, 0, 0, 0}, -8, -8},
      // 4 in direction (3, 0, 4)/5, 300 along y, -25 across both
      {"all different", {-14.56F, 300, -6.44F, 0, 13.92F, 0}, 300, 300},
      {"the same, y less", {-14.56F, -3, -6.44F, 0, 13.92F, 0}, -25, -14.56F},
  };
  for (const auto& one : cases) {
    const auto record = resultRecord(one.stress);
    StressMaximum found;
    int point = 1;
    // The values are already in slot order, so each component maps to its own place.
    const std::array map = {1, 2, 3, 4, 5, 6};
    PSTMAX(record, point, 1, 6, 6, map, 0, 0, found, true);
    EXPECT_FLOAT_EQ(found.VRE, one.principal) << one.what;
    // The same record without zz, xz and yz: three shears of 50 drop from 100 to 50, since xy
    // alone is left.
    PSTMAX(record, point, 1, 6, 6, map, 0, 0, found);
    EXPECT_FLOAT_EQ(found.VRE, one.ofPlane) << one.what;
  }
}

TEST(StressMeasures, ComplexStressIsTakenAtThePhaseOfItsMaximum) {
  // Real and imaginary part of xx, yy, xy.
  int point = 1;
  Component use;
  use.complexFlag = 1;
  // The amplitude is -100i, so the stress peaks at 90 degrees with xx = 100. At 270 degrees it is
  // equally large, but the first maximum stays.
  StressMaximum found = maximum(Measure::Equivalent, {0, -100, 0, 0, 0, 0}, point, use);
  EXPECT_NEAR(found.VRE, 0, 1e-4);
  EXPECT_FLOAT_EQ(found.VIM, -100);
  EXPECT_FLOAT_EQ(found.xx, 100);

  // 3 + 4i has its largest real part 5 at -53.13 degrees, found as 307; the amplitude comes back.
  found = maximum(Measure::Principal, {30, 40, 0, 0, 0, 0}, point, use);
  EXPECT_NEAR(found.VRE, 30, 0.2);
  EXPECT_NEAR(found.VIM, 40, 0.2);
  EXPECT_NEAR(std::hypot(found.VRE, found.VIM), 50, 1e-3);
  EXPECT_NEAR(found.phase, 307 * std::acos(-1.0) / 180, 1e-5);
}

TEST(StressMeasures, LargestOfAllPoints) {
  constexpr int all = -1;
  Component use;
  use.points = 3;
  int point = all;
  // The magnitudes are 10, 30 and 30; point 3 equals point 2 but does not exceed it.
  EXPECT_EQ(maximum(Measure::Principal, {10, 0, 0, -30, 0, 0, 30, 0, 0}, point, use).VRE, -30);
  EXPECT_EQ(point, 2) << "of equal magnitudes the first";
  point = all;
  EXPECT_EQ(maximum(Measure::Equivalent, std::vector<float>(9, 0.0F), point, use).VRE, 0);
  EXPECT_EQ(point, all);
  // The point is still negative after the call above, so this searches all points again. Here a
  // stress of 0 does count, and point 1 comes back.
  EXPECT_EQ(maximum(Measure::Principal, std::vector<float>(9, 0.0F), point, use).VRE, 0);
  EXPECT_EQ(point, 1);
}

TEST(StressMeasures, MidplaneAndSurfaceFromTwoLayers) {
  // Four points, two to a layer; xx alone.
  const std::vector<float> values = {100, 1, 20, 3};
  // The offset of -2 means two points in a layer and the midplane: points 1 and 3 average to 60, 2
  // and 4 to 2.
  Component use{{1}, 0, 4, -2};
  int point = 1;
  EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, values, point, use).VRE, 60);
  // Point 3 pairs back to point 1, and the mean does not depend on which of the two is asked for.
  point = 3;
  EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, values, point, use).VRE, 60);
  for (const int ofOtherPair : {2, 4}) {
    point = ofOtherPair;
    EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, values, point, use).VRE, 2) << point;
  }
  use.offset = 2;
  point = 1;  // 60 + 80 sqrt(3)/2
  EXPECT_FLOAT_EQ(maximum(Measure::Equivalent, values, point, use).VRE, 129.28203F);
  point = 3;
  // From the other layer it is 60 - 80 sqrt(3)/2. The principal stress is used because the
  // equivalent one would lose the sign.
  EXPECT_FLOAT_EQ(maximum(Measure::Principal, values, point, use).VRE, -9.282032F);
}

}  // namespace
}  // namespace quandel
