/*
 * Checks the translation of element types in both directions: chosen shapes against fixed type
 * numbers, then a round trip of all types through ELBPAT() and PATELB(), and last the node order
 * of one solid written out in full.
 */
#include "converters/neutral/element_shapes.h"

#include <gtest/gtest.h>

#include "foundation/elements/element_types.h"

namespace quandel {
namespace {

TEST(NeutralElementShapes, FindsTheTypeOfAShape) {
  // Type 0 stands for a combination without counterpart, for which status -1 is expected. The
  // first case covers two rules at once: configuration 0 becomes 1, and a quadrilateral with 6
  // nodes counts as a triangle.
  const struct {
    int shape, nodes, configuration, type;
  } cases[] = {
      {quadShape, 6, 0, 26}, {hexShape, 15, 1, 30}, {hexShape, 6, 1, 32},  {quadShape, 3, 3, 59},
      {barShape, 2, 3, 10},  {barShape, 2, 2, 10},  {barShape, 2, 13, 11}, {barShape, 2, 35, 11},
      {barShape, 2, 5, 0},   {barShape, 3, 1, 23},  {triaShape, 3, 2, 3},  {triaShape, 3, 1, 25},
      {quadShape, 9, 1, 0},  {noShape, 0, 1, 0},    {6, 5, 1, 0},
  };
  for (const auto& wanted : cases) {
    int configuration = wanted.configuration, type = -1;
    NodeOrder order{};
    const int status = PATELB(wanted.shape, wanted.nodes, configuration, type, order);
    EXPECT_EQ(type, wanted.type) << wanted.shape << ' ' << wanted.nodes;
    EXPECT_EQ(status, wanted.type == 0 ? -1 : 0);
    EXPECT_EQ(configuration, wanted.configuration == 0 ? 1 : wanted.configuration);
  }
}

TEST(NeutralElementShapes, EveryTypeComesBackWithItsNodes) {
  int counterparts = 0;
  for (int type = 1; type <= 61; ++type) {
    int shape = -1, configuration = -1, nodes = -1, found = 0;
    NodeOrder order{}, orderBack{};
    ASSERT_EQ(ELBPAT(type, shape, configuration, nodes, order), 0);
    if (shape == noShape) {
      EXPECT_EQ(nodes, 0) << type;
      continue;
    }
    ++counterparts;
    ASSERT_EQ(PATELB(shape, nodes, configuration, found, orderBack), 0) << type;
    EXPECT_EQ(found, type);
    // Whole arrays can be compared because both start with zeros and entries behind the node count
    // are not touched.
    EXPECT_EQ(order, orderBack);
    // Every node of the element has its place; corners come first.
    std::array<bool, 21> isUsed{};
    for (int j = 0; j < nodes; ++j) isUsed[order[j]] = true;
    for (int j = 1; j <= nodes; ++j) EXPECT_TRUE(isUsed[j]) << type;
  }
  // Has to be changed along with the table when a type gains or loses its counterpart.
  EXPECT_EQ(counterparts, 27);
  // Starting from 1 shows that a failing call sets the results to 0 itself.
  int shape = 1, configuration = 1, nodes = 1;
  NodeOrder order{};
  for (const int unknown : {0, 62, -5}) {
    EXPECT_EQ(ELBPAT(unknown, shape, configuration, nodes, order), -1);
    EXPECT_EQ(shape + configuration + nodes, 0);
  }
}

TEST(NeutralElementShapes, SolidsHaveTheirCornersFirst) {
  int shape = 0, configuration = 0, nodes = 0;
  NodeOrder order{};
  ASSERT_EQ(ELBPAT(20, shape, configuration, nodes, order), 0);
  EXPECT_EQ(order,
            (NodeOrder{1, 3, 5, 7, 13, 15, 17, 19, 2, 4, 6, 8, 9, 10, 11, 12, 14, 16, 18, 20}));
  EXPECT_EQ(shapeName(hexShape), "HEX");
  EXPECT_EQ(shapeName(12), "12");
}

}  // namespace
}  // namespace quandel
