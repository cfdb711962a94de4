/*
 * Checks the type table against its own lookups, then the answers for types and slots that have
 * nothing to offer, and last how the corners follow from the node list. The tests that use slots
 * declare the written types first, as the slots are global.
 */
#include "converters/ansys/element_types.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(AnsysElementTypes, EveryWrittenTypeComesBackAsItself) {
  declareWrittenTypes();
  for (const AnsysElementType& type : ansysElementTypes()) {
    for (const AnsysCounterpart& shape : type.shapes) {
      if (shape.kavelType == 0 || type.slot == 0) continue;
      EXPECT_EQ(ANATYP(type.slot), type.number);
      EXPECT_EQ(ANKELT(shape.corners, type.number), &shape) << type.name;
      // Only the order is compared: for beam188, ELBANS answers with the equal entry of beam4,
      // which comes first.
      EXPECT_EQ(ELBANS(shape.kavelType)->order, shape.order) << type.name;
      const int beamSlot = ANTSLT(kavelBeam, 0);
      EXPECT_EQ(ANTSLT(shape.kavelType, 0), isBeam(shape.kavelType) ? beamSlot : type.slot);
    }
  }
  EXPECT_EQ(ANATYP(ANTSLT(kavelBeam, 0)), 4);
  EXPECT_EQ(ANATYP(ANTSLT(kavelCurvedBeam, -1)), 44);
}

TEST(AnsysElementTypes, TypesWithoutCounterpart) {
  EXPECT_EQ(ELBANS(0), nullptr);
  // 61 is the highest type of the suite; 12 below is within the range but has no counterpart.
  EXPECT_EQ(ELBANS(62), nullptr);
  ASSERT_NE(ELBANS(12), nullptr);
  EXPECT_EQ(ELBANS(12)->kavelType, 0);
  EXPECT_EQ(ANTSLT(12, 0), 0);
  EXPECT_EQ(ANKELT(0, 0), nullptr);
  EXPECT_EQ(ANKELT(4, 185), nullptr);
  declareWrittenTypes();
  EXPECT_EQ(ANATYP(0), -1);
  EXPECT_EQ(ANATYP(9), -1);
  // The count now spans slots that nothing declared, such as 15.
  ANSYSTYPES.count = 20;  // a file declared type 20 alone
  EXPECT_EQ(ANATYP(15), -1);
}

TEST(AnsysElementTypes, AShellThatRepeatsItsThirdNodeIsATriangle) {
  const struct {
    int type;
    std::vector<int> nodes;
    int corners;
  } cases[] = {
      {63, {1, 2, 3, 3}, 3},
      {63, {1, 2, 3}, 3},
      {63, {1, 2, 3, 4}, 4},
      {93, {1, 2, 3, 3, 4, 5, 3, 6}, 3},
      {93, {1, 2, 3, 4, 5, 6, 7, 8}, 4},
      {4, {1, 2, 3}, 2},
      {21, {1}, 1},
      {185, {1, 2, 3, 4, 5, 6, 7, 8}, 0},
  };
  for (const auto& shape : cases) {
    EXPECT_EQ(ELSHAP(shape.type, shape.nodes), shape.corners) << shape.type;
  }
}

}  // namespace
}  // namespace quandel
