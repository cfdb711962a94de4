/*
 * Stores elements with known nodes and checks what is read back: corners in front, zeros behind
 * them, and types that are read as another. The nodes count up from 11, so a result shows the
 * stored place: 15 came from place 5.
 */
#include "operations/transform/element_node_order.h"

#include "database/results/delete_records.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using Numbers = std::vector<int>;

// Each read deletes the earlier record first, so one test can try several types as element 1.
class ElementNodeOrder : public ToolkitData {
 protected:
  // Element 1 of this type, with the nodes 11, 12 and on.
  ElementNodes read(int type, int nodeCount, int option = 1) {
    // Five numbers stand in front of the nodes, the first of them the length: 8 nodes make it 13.
    std::vector<double> numbers = {5.0 + nodeCount, 901, 1, static_cast<double>(type), 0};
    for (int i = 1; i <= nodeCount; ++i) numbers.push_back(10 + i);
    (void)DTAB73("GELMNT1");
    EXPECT_EQ(storeNumbers("GELMNT1", numbers), 0);
    ElementNodes nodes;
    EXPECT_EQ(GELNOD(1, option, nodes), 0) << type;
    return nodes;
  }
};

TEST_F(ElementNodeOrder, CornersComeFirstAndAlone) {
  const ElementNodes shell = read(28, 8);
  EXPECT_EQ(shell.IEXT, 901);
  EXPECT_EQ(shell.NKEEP, 4);
  EXPECT_EQ(shell.NODES1, (Numbers{11, 12, 13, 14, 15, 16, 17, 18}));
  EXPECT_EQ(shell.NODES2, (Numbers{11, 13, 15, 17, 0, 0, 0, 0}));
  EXPECT_EQ(read(28, 8, 2).NODES1, (Numbers{11, 13, 15, 17, 12, 14, 16, 18}));

  // Type 36 has its corners at places 1, 9, 4, 6, 12, 15 and 17. Type 15 has a corner count of 0,
  // so both of its nodes are cleared.
  const struct {
    int type, nodes;
    Numbers corners;
  } cases[] = {{31, 10, {11, 13, 15, 20, 0, 0, 0, 0, 0, 0}},
               {36, 18, {11, 19, 14, 16, 22, 25, 27, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
               {37, 15, {11, 17, 21, 14, 19, 24, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
               {23, 3, {11, 13, 0}},
               {8, 8, {11, 12, 13, 14, 0, 0, 0, 0}},  // stored with the corners first
               {15, 2, {0, 0}},
               {60, 4, {11, 12, 13, 14}}};
  for (const auto& one : cases)
    EXPECT_EQ(read(one.type, one.nodes).NODES2, one.corners) << one.type;
}

TEST_F(ElementNodeOrder, ElementsWithNodesInTheirMiddleAreReadWithoutThese) {
  // Only the first 20 of the 23 nodes are kept. Eight corners lead, hence the 0 at the ninth
  // place.
  const ElementNodes solid = read(107, 23);
  EXPECT_EQ(solid.ITYP0, 107);
  EXPECT_EQ(solid.ITYPE, 20);
  EXPECT_EQ(solid.NODES1.size(), 20U);
  EXPECT_EQ((Numbers{solid.NODES2.begin(), solid.NODES2.begin() + 9}),
            (Numbers{11, 13, 15, 17, 23, 25, 27, 29, 0}));
  // Node 19, the ninth, is left out.
  const ElementNodes shell = read(61, 9);
  EXPECT_EQ(shell.ITYPE, 28);
  EXPECT_EQ(shell.NODES1.size(), 8U);
}

TEST_F(ElementNodeOrder, WhatIsNoElementIsTold) {
  ElementNodes nodes;
  EXPECT_GT(GELNOD(3, 1, nodes), 0) << "there is none";
  EXPECT_EQ(SEQCLS(22), -2);
  EXPECT_TRUE(messages.has("WARNING: ILLEGAL ELEMENT TYPE DETECTED :     22")) << messages.text();
  messages.clear();
  // Type 40 has no class either, but the table lists it as none and not as illegal, so nothing is
  // said.
  EXPECT_EQ(SEQCLS(40), -2);
  EXPECT_EQ(messages.text(), "");
  // Solids have orders for 20, 15 and 10 nodes, so five fit none.
  Numbers five(5);
  EXPECT_EQ(EL3DIM(1, five), 1);
}

}  // namespace
}  // namespace quandel
