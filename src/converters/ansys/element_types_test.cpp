#include "converters/ansys/element_types.h"

#include <gtest/gtest.h>

namespace quandel {
namespace {

TEST(AnsysElementTypes, EveryWrittenTypeComesBackAsItself) {
  declareWrittenTypes();
  for (const int type : {kavelTruss, kavelPointMass, kavelBeam, kavelCurvedBeam, kavelQuadrilateral,
                         kavelTriangle, kavelTriangle6, kavelQuadrilateral8}) {
    const AnsysCounterpart& there = *ELBANS(type);
    const AnsysCounterpart* const back = ANKELT(there.corners, there.ansysType);
    ASSERT_NE(back, nullptr) << type;
    EXPECT_EQ(back->kavelType, type);
    const int slot =
        isBeam(type) ? (type == kavelBeam ? slotBeam188 : slotBeam189) : ANTSLT(type, 0);
    EXPECT_EQ(ANATYP(slot), there.ansysType) << type;
  }
  EXPECT_EQ(ANATYP(ANTSLT(kavelBeam, 0)), 4);
  EXPECT_EQ(ANATYP(ANTSLT(kavelBeam, -1)), 44);
}

TEST(AnsysElementTypes, TypesWithoutCounterpart) {
  EXPECT_EQ(ELBANS(0), nullptr);
  EXPECT_EQ(ELBANS(62), nullptr);
  ASSERT_NE(ELBANS(12), nullptr);
  EXPECT_EQ(ELBANS(12)->ansysType, 0);
  EXPECT_EQ(ANTSLT(12, 0), 0);
  EXPECT_EQ(ANKELT(0, 0), nullptr);
  EXPECT_EQ(ANKELT(4, 185), nullptr);
  declareWrittenTypes();
  EXPECT_EQ(ANATYP(0), -1);
  EXPECT_EQ(ANATYP(9), -1);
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
