#include "converters/neutral/patran/element_sides.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {

bool operator==(const LoadedNode& a, const LoadedNode& b) {
  return a.node == b.node && a.group1 == b.group1 && a.group2 == b.group2;
}
void PrintTo(const LoadedNode& node, std::ostream* out) {
  *out << node.node << " from " << node.group1 << "," << node.group2;
}

namespace {

using Flags = std::array<std::int8_t, 8>;
using Nodes = std::vector<LoadedNode>;

class NeutralElementSides : public testing::Test {
 protected:
  CapturedOutput output;
  NeutralElementSides() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
  int number = 0;
  Nodes nodes;
};

TEST_F(NeutralElementSides, FlagsOfCornersNameAFace) {
  // A solid of 8 nodes: the face of nodes 1, 2, 6 and 5 is its second of six.
  EXPECT_EQ(PAUSID(21, Flags{1, 1, 0, 0, 1, 1, 0, 0}, number, nodes), 0);
  EXPECT_EQ(number, 10000);
  EXPECT_EQ(nodes, (Nodes{{1, 1}, {2, 2}, {6, 4}, {5, 3}}));
  // Of 20 nodes: corners 1 to 4 are nodes 1, 3, 5 and 7. Those between take the mean.
  EXPECT_EQ(PAUSID(20, Flags{1, 1, 1, 1, 0, 0, 0, 0}, number, nodes), 0);
  EXPECT_EQ(number, 10);
  EXPECT_EQ(nodes,
            (Nodes{{7, 4}, {6, 3, 4}, {5, 3}, {4, 2, 3}, {3, 2}, {2, 1, 2}, {1, 1}, {8, 4, 1}}));
  // Of 10 nodes: corners 2, 3 and 4 are nodes 3, 5 and 10.
  EXPECT_EQ(PAUSID(31, Flags{0, 1, 1, 1}, number, nodes), 0);
  EXPECT_EQ(nodes, (Nodes{{3, 1}, {4, 1, 2}, {5, 2}, {9, 2, 3}, {10, 3}, {8, 1, 3}}));
  EXPECT_EQ(PAUSID(25, Flags{1, 1, 1, 0, 0, 0, 0, 0}, number, nodes), 0);
  EXPECT_EQ(nodes, (Nodes{{1, 1}, {2, 2}, {3, 3}}));
}

TEST_F(NeutralElementSides, FlagsOfCornersNameAnEdge) {
  // A shell of 8 nodes has its corners at 1, 3, 5 and 7.
  EXPECT_EQ(NEUBLI(28, Flags{1, 1, 0, 0, 0, 0, 0, 0}, number, nodes), 0);
  EXPECT_EQ(nodes, (Nodes{{1, 1}, {2, 1, 2}, {3, 2}}));
  EXPECT_EQ(NEUBLI(24, Flags{0, 1, 1, 0, 0, 0, 0, 0}, number, nodes), 0);
  EXPECT_EQ(nodes, (Nodes{{2, 1}, {3, 2}}));
}

TEST_F(NeutralElementSides, OtherFlagsNameNothing) {
  EXPECT_EQ(PAUSID(21, Flags{1, 1, 0, 0, 1, 0, 0, 0}, number, nodes), -1);
  EXPECT_EQ(PAUSID(21, Flags{}, number, nodes), -1);
  // No corner at all: there are lines between nodes that are none.
  EXPECT_EQ(NEUBLI(20, Flags{}, number, nodes), -1);
  EXPECT_EQ(PAUSID(15, Flags{1, 1, 0, 0, 0, 0, 0, 0}, number, nodes), -1);
  EXPECT_TRUE(output.has("KAVEL element type     15 has no sides"));
  EXPECT_EQ(NEUBLI(18, Flags{1}, number, nodes), -1);
  EXPECT_TRUE(output.has("KAVEL element type     18 has no lines"));
}

}  // namespace
}  // namespace quandel
