#include "converters/ansys/section_centroid.h"

#include <gtest/gtest.h>

#include <vector>

#include "converters/ansys/real_constant_store.h"

namespace quandel {
namespace {

TEST(AnsysSectionCentroid, OfEachShape) {
  struct Case {
    int code;
    std::vector<float> fields;
    float area;
    Vector3 centroid;
  };
  const Case cases[] = {
      // A web of 10 x 80 between flanges of 40 x 10 at the top and 60 x 10 at the bottom.
      {sectionI, {100, 10, 40, 10, 60, 10, 1, 1}, 1800, {0, 0, 81000.0F / 1800}},
      // Legs of 10: 90 up and 50 along y; the reference point is where their middle lines meet.
      {sectionL, {100, 10, 50, 10, 1, 1, 0}, 1400, {0, 7.142857F, 32.142857F}},
      {sectionL, {100, 10, 50, 10, 1, 1, 1}, 1400, {0, -7.142857F, 32.142857F}},
      {sectionChannel, {100, 10, 50, 10, 1, 1, 0, 0}, 1800, {0, 11.111111F, 50}},
      {sectionChannel, {100, 10, 50, 10, 1, 1, 0, 1}, 1800, {0, -11.111111F, 50}},
      {sectionBox, {100, 5, 10, 10, 60, 1, 1}, 2000, {0, -30, 50}},
      {sectionPipe, {80, 100, 10, 1, 1}, 2827, {}},
      {sectionI, {100, 10, 40, 10, 60, 10, 1, 1}, 0, {}},
  };
  for (const Case& c : cases) {
    const Vector3 centroid = ANCCRS(c.code, c.fields, c.area);
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(centroid[i], c.centroid[i], 1e-4) << c.code;
  }
}

}  // namespace
}  // namespace quandel
