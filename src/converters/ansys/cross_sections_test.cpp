#include "converters/ansys/cross_sections.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(AnsysCrossSections, TheirCentroidIsSeenFromTheOriginThatAnsysHas) {
  const struct {
    int code;
    std::vector<float> values;
    double y, z;
  } cases[] = {
      // A web of 10 x 80 between flanges of 60 x 10 at the bottom and 40 x 10 at the top.
      {sectionI, {60, 40, 100, 10, 10, 10}, 0, 81000.0 / 1800},
      // Legs of 50 x 10 along y and 90 x 10 up; the origin is where their middle lines meet.
      {sectionL, {50, 100, 10, 10}, 500 * 20.0 / 1400, 900 * 50.0 / 1400},
      {sectionT, {50, 100, 10, 10}, 0, 900 * 50.0 / 1400},
      {sectionChannel, {50, 50, 100, 10, 10, 10}, (1000 * 25 + 800 * 5) / 1800.0, 50},
      {sectionBox, {0.1F, 0.2F, 0.01F, 0.01F, 0.01F, 0.01F}, 0.05, 0.1},
      // Walls of 10 and 20 between a bottom of 10 and a top of 20.
      {sectionBox, {100, 80, 10, 20, 10, 20}, 242500.0 / 4500, 197500.0 / 4500},
      {sectionBar, {-3, -5, 3, -5, 2, 5, -2, 5}, 0, -5.0 / 15},
      {sectionRectangle, {20, 50}, 0, 0},
      {sectionPipe, {40, 50}, 0, 0},
      {sectionI, {}, 0, 0},
  };
  for (const auto& section : cases) {
    const Vector3 centroid = ANCCRS(section.code, section.values);
    EXPECT_NEAR(centroid[1], section.y, 1e-5) << section.code;
    EXPECT_NEAR(centroid[2], section.z, 1e-5) << section.code;
  }
}

TEST(AnsysCrossSections, AnInnerDiameterThatIsNotGivenFollowsFromTheWall) {
  const auto radii = [](GPIPE pipe) { return sectionDataOf(pipe).values; };
  EXPECT_EQ(radii({.innerDiameter = 0, .outerDiameter = 1, .thickness = 0.125F}),
            (std::vector{0.375F, 0.5F}));
  EXPECT_EQ(radii({.innerDiameter = 0.75F, .outerDiameter = 1, .thickness = 0}),
            (std::vector{0.375F, 0.5F}));
  EXPECT_EQ(radii({.innerDiameter = 0, .outerDiameter = 1, .thickness = 0.5F}),
            (std::vector{0.0F, 0.5F}));
  const GPIPE withoutWall{.innerDiameter = 0.75F, .outerDiameter = 1, .thickness = 0};
  EXPECT_NEAR(sectionDataOf(withoutWall).properties[sectionArea], 0.34361, 1e-5);
}

}  // namespace
}  // namespace quandel
