/*
 * Checks the store of real-constant sets and beam sections through its public calls. Sets go in
 * with PRCREC or URCREC and are found again by number and kind with GRCREC or by their values with
 * FRCREC, while RCHEAD sums them up. The store is global, so the fixture empties it before each
 * test.
 */
#include "converters/ansys/real_constant_store.h"

#include <gtest/gtest.h>

#include "testing/captured_output.h"

namespace quandel {
namespace {

class AnsysRealConstants : public testing::Test {
 protected:
  CapturedOutput output;
  AnsysRealConstants() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    EXPECT_EQ(ALRCBD(0), 0);
  }
  // A failing ASSERT leaves only this function; the test itself goes on.
  static void append(int number, int kind, int code, std::vector<float> values,
                     Vector3 offsets = {}) {
    RealConstantSet set;
    set.number = number;
    set.kind = kind;
    set.code = code;
    set.values = std::move(values);
    set.offsets = offsets;
    ASSERT_EQ(PRCREC(std::move(set)), 0);
  }
};

TEST_F(AnsysRealConstants, ASetIsKnownByNumberAndKind) {
  append(7, 188, sectionPipe, {1, 2});
  append(7, thicknessKind, plainSet, {3});
  ASSERT_NE(GRCREC(7, thicknessKind), nullptr);
  EXPECT_EQ(GRCREC(7, thicknessKind)->value(1), 3);
  EXPECT_EQ(GRCREC(7, thicknessKind)->value(2), 0);
  EXPECT_EQ(GRCREC(7, pointMassKind), nullptr);
}

TEST_F(AnsysRealConstants, TheHeadTellsWhatTheFileNeeds) {
  append(12, 15, sectionPipe, std::vector<float>(9, 1.0F));
  EXPECT_EQ(GMXSCN(), 12);
  EXPECT_EQ(GMXRCN(), 0);
  EXPECT_EQ(RCHEAD.sections, 1);
  EXPECT_EQ(RCHEAD.mostValues, 0);
  // Three values count as six, the least for a set that is written as real constants; the nine of
  // the section before don't count.
  append(3, thicknessKind, plainSet, {1, 2, 3});
  EXPECT_EQ(RCHEAD.mostValues, 6);
  append(4, 15, beamProperties, std::vector<float>(9, 1.0F));
  EXPECT_EQ(RCHEAD.mostValues, 9);
  EXPECT_EQ(GMXRCN(), 4);
  EXPECT_EQ(RCHEAD.sections, 1);
}

TEST_F(AnsysRealConstants, AnUpdateChangesOnlyWhatItGives) {
  RealConstantSet section;
  section.number = 1;
  section.kind = readSection;
  section.code = sectionI;
  section.name = "W360 AND MORE";
  section.values = {1, 2, 3, 4};
  ASSERT_EQ(URCREC(section), 0);
  RealConstantSet change;
  change.number = 1;
  change.kind = readSection;
  change.offsets = {9, 9, 9};  // without a text they don't count
  ASSERT_EQ(URCREC(change), 0);
  // This reference is read again after the next update, so URCREC has to change the set in place.
  const RealConstantSet& stored = *GRCREC(1, readSection);
  EXPECT_EQ(stored.values.size(), 4U);
  EXPECT_EQ(stored.offsets, Vector3{});
  EXPECT_EQ(stored.name, "W360 AND M");
  EXPECT_EQ(stored.code, sectionI);
  change.values = {5, 6};
  change.offsetText = "USER";
  ASSERT_EQ(URCREC(change), 0);
  EXPECT_EQ(stored.values, (std::vector<float>{5, 6}));
  EXPECT_EQ(stored.offsets, (Vector3{9, 9, 9}));
  EXPECT_EQ(RCDATA.count(), 1);
}

TEST_F(AnsysRealConstants, SetsThatAgreeWithinTheToleranceAreOne) {
  const auto number = [](std::vector<float> values, int kind = thicknessKind,
                         Vector3 offsets = {}) {
    const int place = FRCREC(values, kind, plainSet, offsets);
    return place == 0 ? 0 : RCDATA[place].number;
  };
  EXPECT_EQ(number({12.5F}), 0);
  append(1, thicknessKind, plainSet, {12.5F});
  append(2, pointMassKind, plainSet, {12.5F});
  append(3, thicknessKind, plainSet, {1, 2});
  append(4, thicknessKind, plainSet, {1, 2}, {0, 0.5F, 0});
  append(5, thicknessKind, plainSet, {7.0e9F, 3});
  // The same values as set 1: the search has to answer the first of the two.
  append(6, thicknessKind, plainSet, {12.5F});
  EXPECT_EQ(number({12.500004F}), 1);
  EXPECT_EQ(number({12.50002F}), 0);
  EXPECT_EQ(number({12.5F}, pointMassKind), 2);
  // The same sum as set 3, so only the comparison value by value can refuse it.
  EXPECT_EQ(number({2, 1}), 0);
  EXPECT_EQ(number({1, 2}, thicknessKind, {0, 0.5F, 0}), 4);
  // In single precision a sum with 7.0e9 would lose the 3.
  EXPECT_EQ(number({7.0e9F, 3.000005F}), 5);
  // Moments of inertia in metres.
  append(7, thicknessKind, plainSet, {0.001F, 2.0e-6F});
  EXPECT_EQ(number({0.001F, 2.00001e-6F}), 7);
  // The difference of 2.0e-6 is below the tolerance of 1.0e-5, yet as large as the stored value
  // itself: small values are held to a part of themselves.
  EXPECT_EQ(number({0.001F, 4.0e-6F}), 0);
}

TEST_F(AnsysRealConstants, ManyValuesAreKeptWithAWarning) {
  append(1, readRealConstants, readSetCode, std::vector<float>(250, 1.5F));
  EXPECT_TRUE(output.has("More than       200 real constant values defined")) << output.text();
  EXPECT_EQ(GRCREC(1, readRealConstants)->value(250), 1.5F);
}

}  // namespace
}  // namespace quandel
