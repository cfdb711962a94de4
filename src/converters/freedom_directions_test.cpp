/*
 * Checks the reading of a node's digits, the directions that it lacks, and the placing of values
 * by direction. The tables hold the ordinary cases beside those at the edges, such as too few
 * digits, too many, and none.
 */
#include "converters/freedom_directions.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Numbers = std::vector<int>;

// Of the lost ones, 133 repeats a direction, 13 has two digits for three freedoms, 137 goes beyond
// 6, and -135 has a sign. 315 is accepted, because directions need not ascend.
TEST(FreedomDirections, FollowTheDigitsOfANode) {
  CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  const struct {
    int freedoms, digits;
    Numbers directions;
    bool isLost;
  } cases[] = {
      {6, 123456, {}, false},     {3, 123, {}, false}, {3, 123456, {}, false},
      {6, 0, {}, false},          {6, 123, {}, false}, {8, 12345678, {}, false},
      {3, 135, {1, 3, 5}, false}, {1, 3, {3}, false},  {3, 133, {}, true},
      {3, 13, {}, true},          {3, 137, {}, true},  {3, -135, {}, true},
      {3, 315, {3, 1, 5}, false},
  };
  for (const auto& one : cases) {
    bool isLost = false;
    const GNODE node{7, 1, one.freedoms, one.digits};
    EXPECT_EQ(freedomDirections(node, isLost), one.directions) << one.digits;
    EXPECT_EQ(isLost, one.isLost) << one.digits;
  }
  EXPECT_EQ(missingDirections({1, 3, 5}), (Numbers{2, 4, 6}));
  EXPECT_EQ(missingDirections({}), Numbers{});
}

// In the case with five values, the fourth is 0 and is dropped, while the 4 behind it goes to the
// seventh place, after the six directions.
TEST(FreedomDirections, ValuesStandWhereTheyPoint) {
  const struct {
    Numbers directions, values, placed;
  } cases[] = {
      {{}, {7, 8, 9}, {7, 8, 9}},
      {{1, 3, 5}, {7, 8, 9}, {7, 0, 8, 0, 9, 0}},
      {{1, 3, 5}, {7}, {7, 0, 0, 0, 0, 0}},
      {{1, 3, 5}, {7, 8, 9, 0, 4}, {7, 0, 8, 0, 9, 0, 4}},
      {{1, 3, 5}, {}, {}},
  };
  for (const auto& one : cases) {
    Numbers values = one.values;
    placeByDirection(one.directions, values);
    EXPECT_EQ(values, one.placed);
  }
}

}  // namespace
}  // namespace quandel
