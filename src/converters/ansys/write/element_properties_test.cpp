/*
 * Tests how properties become numbered real-constant sets. A test stores property records, asks
 * PTHIRC or PMASRC for the place of their set and compares the number, values and messages; the
 * last test asks for numbers alone. The sets and the fixture's KnownProperties build up through a
 * test, so its calls depend on their order: a number given early is taken later.
 */
#include "converters/ansys/write/element_properties.h"

#include "testing/ansys_model.h"

namespace quandel {
namespace {

class AnsysElementProperties : public AnsysModel {
 protected:
  KnownProperties known;
  int next = 0;
  AnsysElementProperties() {
    ANSCOM.options = {};
    EXPECT_EQ(ALRCBD(0), 0);
  }
  // Stores a new thickness record at each call, so the geometry number is never known already and
  // a shared set can come from equal values alone. -1 stands for no set.
  int numberOfThickness(float thickness) {
    EXPECT_TRUE(records.store(GELTH{.number = ++next, .thickness = thickness}));
    int place = 0;
    EXPECT_EQ(PTHIRC(next, known, place), 0);
    return place == 0 ? -1 : RCDATA[place].number;
  }
};

TEST_F(AnsysElementProperties, EqualThicknessesShareASet) {
  EXPECT_EQ(numberOfThickness(12.5F), 1);
  // As floats the two differ by about 3 parts in 10 million and still agree; 12.50002, about 16
  // parts in 10 million away, gets a set of its own.
  EXPECT_EQ(numberOfThickness(12.500004F), 1);
  EXPECT_EQ(numberOfThickness(12.50002F), 2);
  // This is the fourth call, hence the 4 in the message.
  EXPECT_EQ(numberOfThickness(-3), 7000);
  EXPECT_TRUE(messages.has("ELEMENT        4 HAS ZERO THICKNESS")) << messages.text();
  EXPECT_EQ(numberOfThickness(8), 3);  // 7000 is no highest number
  int place = 0;
  EXPECT_EQ(PTHIRC(99, known, place), 0);  // no such record
  EXPECT_EQ(place, 0);
}

TEST_F(AnsysElementProperties, GroupedNumbersTellTheThickness) {
  struct Case {
    int lower, upper;
    float thickness;
    int number;
  };
  // The cases share one store: the last finds 125 taken because the first ran before it.
  const Case cases[] = {
      {0, 600, 12.5F, 125},   {0, 600, 0.012F, 7001},  {0, 600, 75, 7675},
      {100, 600, 2.5F, 7250}, {0, 600, 1234.4F, 7723}, {0, 600, 98765, 7698},
      {0, 600, 12.52F, 126},  // 125 is taken
  };
  ANSCOM.options.groupedNaming = true;
  for (const Case& c : cases) {
    ANSCOM.options.thicknessLower = c.lower;
    ANSCOM.options.thicknessUpper = c.upper;
    EXPECT_EQ(numberOfThickness(c.thickness), c.number) << c.thickness;
  }
}

TEST_F(AnsysElementProperties, MassesHaveTheDiagonalOfTheirMatrix) {
  MGMASS mass;
  mass.number = 50;
  mass.freedoms = 3;
  // The upper triangle by rows, 5 0 0, 6 0 and 7, so the diagonal stands at the first, fourth and
  // sixth value.
  mass.matrix = {5, 0, 0, 6, 0, 7};
  ASSERT_TRUE(records.store(mass));
  mass.number = 51;
  mass.matrix = {5, 0, 0, 6, 0.5F, 8};
  ASSERT_TRUE(records.store(mass));
  ANSCOM.options.groupedNaming = true;
  int place = 0;
  ASSERT_EQ(PMASRC(50, kavelPointMass, {}, known, place), 0);
  EXPECT_EQ(RCDATA[place].number, 2001);
  EXPECT_EQ(RCDATA[place].values, (std::vector<float>{5, 6, 7}));
  EXPECT_FALSE(messages.has("OFFDIAGONAL"));
  ASSERT_EQ(PMASRC(51, kavelPointMass, {}, known, place), 0);
  EXPECT_EQ(RCDATA[place].number, 2002);
  EXPECT_TRUE(messages.has("MASS MATRIX       51 HAS OFFDIAGONAL ELEMENTS.")) << messages.text();
  ASSERT_EQ(PMASRC(52, kavelPointMass, {}, known, place), 0);
  EXPECT_EQ(place, 0);
  EXPECT_TRUE(messages.has("MASS MATRIX       52 NOT FOUND ON FEM FILE.")) << messages.text();
}

TEST_F(AnsysElementProperties, NoNumberIsGivenTwice) {
  EXPECT_EQ(freeRealConstant(10), 10);
  EXPECT_EQ(freeRealConstant(12), 12);
  EXPECT_EQ(freeRealConstant(10), 11);
  // 10 to 12 are taken by now, so the search ends at 13.
  EXPECT_EQ(freeRealConstant(10), 13);
  EXPECT_EQ(freeRealConstant(11), 14);
  EXPECT_EQ(freeRealConstant(9), 9);
  EXPECT_EQ(freeRealConstant(9), 15);
}

}  // namespace
}  // namespace quandel
