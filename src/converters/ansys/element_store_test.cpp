// The node store and the element store, which marks the nodes.
#include "converters/ansys/element_store.h"

#include <gtest/gtest.h>

#include "converters/ansys/node_store.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

// Both stores and the table of type slots are globals, so the constructor empties the stores and
// declares the written types anew before each test; nothing that one test adds or changes there
// reaches the next.
class AnsysNodesAndElements : public testing::Test {
 protected:
  CapturedOutput output;
  AnsysNodesAndElements() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    EXPECT_EQ(ALNBDT(0), 0);
    EXPECT_EQ(ALEBDT(0), 0);
    declareWrittenTypes();
  }
  static void addNodes(std::initializer_list<int> numbers) {
    for (const int number : numbers) {
      AnsysNode node;
      node.number = number;
      ASSERT_EQ(PNBREC(node), 0);
    }
  }
  // nodeCount takes the full length of the list, while at most 8 nodes are copied, which is all
  // that the array holds.
  static AnsysElement element(int number, int slot, std::initializer_list<int> nodes) {
    AnsysElement element;
    element.number = number;
    element.type = slot;
    element.nodeCount = static_cast<int>(nodes.size());
    std::copy_n(nodes.begin(), std::min<std::size_t>(nodes.size(), 8), element.nodes.begin());
    return element;
  }
  static void add(int number, int slot, std::initializer_list<int> nodes) {
    ASSERT_EQ(PEBREC(element(number, slot, nodes)), 0);
  }
  // 0 stands for an element without counterpart. The element itself must be in the store, as the
  // pointer is used unchecked.
  static int typeOf(int number) {
    const AnsysCounterpart* const counterpart = GEBREC(number)->counterpart;
    return counterpart == nullptr ? 0 : counterpart->kavelType;
  }
  static int mark(int node) { return GNBREC(node)->mark; }
};

TEST_F(AnsysNodesAndElements, AnUpdatedNodeKeepsItsMark) {
  addNodes({500});
  EXPECT_TRUE(MRKNOD(500, ordinaryNode));
  // The weaker mark is accepted, but it does not replace the ordinary one. The update below
  // carries a new place and must not reset the mark either.
  EXPECT_TRUE(MRKNOD(500, guidingNode));
  AnsysNode node;
  node.number = 500;
  node.place = {1, 2, 3};
  ASSERT_EQ(UNBREC(node), 0);
  EXPECT_EQ(NODDAT.count(), 1);
  EXPECT_EQ(mark(500), ordinaryNode);
  EXPECT_EQ(GNBREC(500)->place, (Vector3{1, 2, 3}));
  EXPECT_FALSE(MRKNOD(501, ordinaryNode));
  EXPECT_EQ(GMXNOD(), 500);
}

TEST_F(AnsysNodesAndElements, NodesMayComeBehindTheirElements) {
  // Three nodes are as many as the beam's counterpart has for ANSYS, so 90 is an orientation node.
  // Nothing is looked up yet, as the nodes are added only after the elements.
  add(12, slotBeam188, {10, 11, 90});
  add(13, slotShell63, {10, 11, 91, 91});
  // Node 91 is the orientation node here and a corner of element 13; the ordinary mark must win.
  add(14, slotBeam4, {11, 10, 91});
  addNodes({10, 11, 90, 91, 92});
  EXPECT_EQ(checkElements(), 0) << output.text();
  EXPECT_EQ(typeOf(12), kavelBeam);
  EXPECT_EQ(typeOf(13), kavelTriangle);
  EXPECT_EQ(typeOf(14), kavelBeam);
  EXPECT_TRUE(GEBREC(12)->hasOrientationNode());
  EXPECT_EQ(mark(10), ordinaryNode);
  EXPECT_EQ(mark(90), guidingNode);
  EXPECT_EQ(mark(91), ordinaryNode);  // a corner of the triangle, too
  EXPECT_EQ(mark(92), unusedNode);
}

TEST_F(AnsysNodesAndElements, EachElementThatCannotBeConvertedIsTold) {
  addNodes({1, 2, 3, 4, 5, 6, 7, 8});
  // Type 185 has no row in the table of types, so slot 8 is declared but cannot be converted.
  ANSYSTYPES.type[slotLink8] = 185;
  // Slot 30 is above the highest declared slot, 8, so no type is found.
  add(21, 30, {1, 2});
  add(22, slotLink8, {1, 2, 3, 4, 5, 6, 7, 8});
  AnsysElement solid = element(23, slotLink8, {1, 2, 3, 4});
  solid.shape = 4;
  ASSERT_EQ(PEBREC(solid), 0);
  // A fourth node other than the third makes this a quadrilateral, which needs 8 nodes here, not
  // 4.
  add(24, slotShell93, {1, 2, 3, 4});
  add(25, slotShell63, {1, 2, 3, 99});
  add(26, slotBeam189, {1, 3, 2});
  // Elements 21 to 25 are left out. 26 is converted although its orientation node is absent.
  EXPECT_EQ(checkElements(), 5);
  for (const char* const text : {
           "Type of element       21 not found",
           "Ansys element type 185 is not converted: 1 element(s).",
           "for element number       23 with",
           "SHAPE/NODES/TYPE as     4/ 4/185",
           "for element number       24",
           "Could not mark ordianry node       99",
           "for element number       25",
       }) {
    EXPECT_TRUE(output.has(text)) << text << "\n" << output.text();
  }
  EXPECT_EQ(typeOf(26), kavelCurvedBeam);
  // Node 4 belongs only to elements that are left out, and these must not mark it.
  EXPECT_EQ(mark(4), unusedNode);
}

TEST_F(AnsysNodesAndElements, AnElementIsCompletedLineByLine) {
  add(7, slotShell93, {1, 2, 3, 4, 5, 6, 7, 8});
  // The four zeros keep nodes 1 to 4, while 15 to 18 replace the last four.
  AnsysElement more = element(7, slotShell93, {0, 0, 0, 0, 15, 16, 17, 18});
  more.material = 3;
  ASSERT_EQ(UEBREC(more), 0);
  EXPECT_EQ(GEBREC(7)->nodes, (std::array{1, 2, 3, 4, 15, 16, 17, 18}));
  EXPECT_EQ(GEBREC(7)->material, 3);
  EXPECT_EQ(GLSTEL(), 7);
  EXPECT_EQ(ELMDAT.count(), 1);

  // Both ways in refuse 20 nodes, and the stored element keeps its 8.
  more.nodeCount = 20;
  EXPECT_EQ(UEBREC(more), elementTooLarge);
  EXPECT_EQ(PEBREC(more), elementTooLarge);
  EXPECT_TRUE(output.has("Cannot handle element with more than 8 nodes!!"));
  EXPECT_EQ(GEBREC(7)->nodeCount, 8);
}

TEST_F(AnsysNodesAndElements, AttributesHaveTheOrderOfTheFile) {
  AnsysElement element;
  element.setAttributes(std::array{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
  EXPECT_EQ(element.attributes(), (std::array{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}));
  // The round trip would also pass if both methods shared one wrong order, so two members are
  // checked by name.
  EXPECT_EQ(element.section, 4);
  EXPECT_EQ(element.number, 11);
}

}  // namespace
}  // namespace quandel
