/*
 * Checks PAULDR at points where round frames have directions and where they have none. The
 * fixture's frames 1, 2 and 3 carry their type as number (rectangular, cylindrical, spherical) and
 * share origin and axis, so that results differ by type and point alone.
 */
#include "converters/neutral/frame_directions.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Point = std::array<float, 3>;

class NeutralFrameDirections : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralFrameDirections() {
    // Along global z, with their origin at (1, 0, 0).
    for (const int type : {1, 2, 3})
      READ.frames[type] = {type, {1, 0, 0}, {1, 0, 1}, {2, 0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
  }
  static void expectNear(const Directions& found, const Directions& expected) {
    for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-5) << i;
  }
};

TEST_F(NeutralFrameDirections, OfFrames) {
  // A rectangular frame that is turned: its matrix has to come back unchanged, wherever the point
  // lies.
  READ.frames[7] = {1, {}, {}, {}, {0, 1, 0, -1, 0, 0, 0, 0, 1}};
  // In the last case the way from the origin (1, 0, 0) to (4, 0, 4) is (3, 0, 4) and 5 long, which
  // gives the radius (0.6, 0, 0.8).
  const struct {
    int frame;
    Point point;
    Directions expected;
  } cases[] = {
      {7, {5, 6, 7}, {0, 1, 0, -1, 0, 0, 0, 0, 1}},
      {2, {2, 0, 5}, {1, 0, 0, 0, 1, 0, 0, 0, 1}},
      {2, {1, 2, 0}, {0, 1, 0, -1, 0, 0, 0, 0, 1}},
      {3, {1, 2, 0}, {0, 1, 0, -1, 0, 0, 0, 0, 1}},  // radius, tangent, and their cross product
      {3, {4, 0, 4}, {0.6F, 0, 0.8F, 0, 1, 0, -0.8F, 0, 0.6F}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.frame);
    Directions found = globalDirections;
    EXPECT_EQ(PAULDR(READ, one.frame, one.point, found), 0);
    expectNear(found, one.expected);
  }
}

TEST_F(NeutralFrameDirections, WhereFramesHaveNoneTheGlobalOnesHold) {
  Directions found{};
  EXPECT_EQ(PAULDR(READ, 2, Point{1, 0, 9}, found), 0);
  EXPECT_EQ(found, globalDirections);
  EXPECT_TRUE(messages.has("a CYLINDRICAL coordinate system can not be computed"));
  EXPECT_EQ(PAULDR(READ, 3, Point{1, 0, 0}, found), 0);
  EXPECT_TRUE(messages.has("a SPHERICAL coordinate system can not be computed"));
  EXPECT_TRUE(READ.leftOut().empty());
  // Same point, but the frame no longer lies along the global axes, so using these now counts as a
  // loss.
  READ.frames[2].matrix = {0, 1, 0, -1, 0, 0, 0, 0, 1};
  EXPECT_EQ(PAULDR(READ, 2, Point{1, 0, 9}, found), 0);
  EXPECT_EQ(READ.leftOut().size(), 1U);
  found = {};
  EXPECT_EQ(PAULDR(READ, 99, Point{}, found), 7306);
  EXPECT_TRUE(messages.has("Transformation number     99 does not exist"));
  EXPECT_EQ(found, Directions{});
  // A matrix of zeros has no inverse, which stops the search for the radius.
  READ.frames[2].matrix = {};
  EXPECT_EQ(PAULDR(READ, 2, Point{1, 2, 0}, found), fatalInconsistency);
}

}  // namespace
}  // namespace quandel
