/*
 * Checks how selections fill the global slot table, how load set numbers are accepted or refused,
 * and what the final table prints. The fixture empties that table before each test, and its
 * SlotUse carries the load case numbering from one selection to the next, so the expected numbers
 * depend on the order of the calls.
 */
#include "converters/neutral/load_cases.h"

#include <gtest/gtest.h>

#include "converters/neutral/read_state.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

class NeutralLoadCases : public testing::Test {
 protected:
  CapturedOutput output;
  SlotUse use;
  NeutralLoadCases() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    clearLoadCases();
  }
  bool select(int first, int last, int step, int interpretation) {
    LoadSelection selection{first, last, step, {}};
    selection.meaning.interpretation = interpretation;
    return selectLoadSets(selection, use);
  }
};

TEST_F(NeutralLoadCases, OneLoadSetCanBecomeSeveralLoadCases) {
  ASSERT_TRUE(select(5, 5, 1, normalLoads));
  ASSERT_TRUE(select(5, 5, 1, gravityLoads));
  EXPECT_TRUE(output.has("PATRAN loadcase number      5 already referred     1 times"));
  // Set 9 becomes load case 3, set 7 load case 4, and set 5 load case 5 in its third slot, 1002.
  // The next one is then 6.
  ASSERT_TRUE(select(9, 5, -2, componentLoads));  // 9, 7, 5
  EXPECT_EQ(use.nextLoadCase, 6);
  EXPECT_EQ(LCSLOTS[5].loadCase, 1);
  EXPECT_EQ(LCSLOTS[5].next, 1001);
  EXPECT_EQ(LCSLOTS[1001].interpretation, gravityLoads);
  EXPECT_EQ(LCSLOTS[1001].next, 1002);
  EXPECT_EQ(LCSLOTS[1002].loadCase, 5);
  EXPECT_EQ(LCSLOTS[9].loadCase, 3);

  output.clear();
  // Set 5 has three uses by now, so the omission is turned down and takes no load case number.
  ASSERT_TRUE(select(5, 5, 1, omittedLoads));  // too late
  EXPECT_EQ(LCSLOTS[5].interpretation, normalLoads);
  EXPECT_TRUE(output.has("Option OMITTED neglected"));
  // Set 7 has one use, so its slot is overwritten. The omission takes number 6, which moves the
  // next one to 7.
  ASSERT_TRUE(select(7, 7, 1, omittedLoads));
  EXPECT_EQ(LCSLOTS[7].interpretation, omittedLoads);
  EXPECT_EQ(use.nextLoadCase, 7);
}

TEST_F(NeutralLoadCases, RefusesWhatHasNoSlot) {
  EXPECT_TRUE(select(8, 3, 1, normalLoads));  // an empty range
  EXPECT_EQ(use.nextLoadCase, 1);
  // Set 1000 still gets load case 1 before 1001 ends the selection. The huge upper end would
  // overflow a count made in int.
  EXPECT_FALSE(select(1000, 2147483647, 1, normalLoads));
  EXPECT_TRUE(output.has("Loadcase number   1001 out of range")) << output.text();
  EXPECT_EQ(LCSLOTS[1000].loadCase, 1);
  EXPECT_FALSE(select(0, 0, 1, normalLoads));
}

TEST_F(NeutralLoadCases, AllAreThoseOfTheFileHoweverHighTheirNumbers) {
  const LoadSets there{{3, 1}, {1001, 1}, {1200, 1}, {5000000, 1}};
  clearLoadCases(there);
  // Built anew after the limit rose to 5000000, so that further slots start at 5000001.
  use = {};
  LoadCaseSlot meaning{.interpretation = normalLoads};
  ASSERT_TRUE(selectAllLoadSets(meaning, there, use));
  meaning.interpretation = temperatureLoads;
  // The second round starts at load case 5000001, hence the distance of 5000000 checked below.
  ASSERT_TRUE(selectAllLoadSets(meaning, there, use));
  for (const int set : {1, 3, 1000, 1001, 1200, 5000000}) {
    EXPECT_EQ(LCSLOTS[set].loadCase, set);
    EXPECT_EQ(LCSLOTS[LCSLOTS[set].next].loadCase, 5000000 + set);
  }
  // Slots exist for 1003 sets, twice each, which makes 2006: the gaps up to 5000000 take none.
  EXPECT_LT(LCSLOTS.size(), 2100U);
  ReadState READ(patranFile, 41);
  READ.HEADER.IV = 5000000;
  EXPECT_EQ(checkLoadSet(READ, "BEISTE"), 0);
  countLoad(1200, nodeForces);
  output.clear();
  tellOtherLoadSets(there);
  // Most chosen sets are absent from the file, but with 1000 or more chosen they are not listed.
  EXPECT_EQ(output.text(), "");
  printLoadCaseTable(0);
  EXPECT_TRUE(output.has("1200 1200     0    0    0    1")) << output.text();
}

TEST_F(NeutralLoadCases, TableShowsEachLoadCase) {
  ASSERT_TRUE(select(5, 5, 1, normalLoads));
  LoadSelection gravity{5, 5, 1, {}};
  gravity.meaning = {0, gravityLoads, globalCoordinates, 0, {0, 0, -9.81F}, 0, {}};
  ASSERT_TRUE(selectLoadSets(gravity, use));
  countLoad(5, nodeForces);
  countLoad(12, surfaceLoads);  // nobody chose it, but the file has loads for it
  // Above the limit and in no chain, so the table does not reach this slot.
  countLoad(2001, surfaceLoads);
  output.clear();
  printLoadCaseTable(0);
  EXPECT_TRUE(output.has("   1    5     0    0    0    1    0    0  NORM        0.00  0.00  0.00"))
      << output.text();
  EXPECT_TRUE(output.has("   2    5     0    0    0    0    0    0  GRAV GLOBA  0.00  0.00 -9.81"));
  EXPECT_TRUE(output.has("   0   12     0    0    1    0    0    0  OMIT"));
}

TEST_F(NeutralLoadCases, LoadSetOfAPacketIsChecked) {
  ReadState READ(patranFile, 41);
  READ.HEADER.IT = elementTemperaturePacket;
  for (const int good : {1, 1000}) {
    READ.HEADER.IV = good;
    EXPECT_EQ(checkLoadSet(READ, "BEISTE"), 0);
  }
  READ.HEADER.IV = 1001;
  EXPECT_EQ(checkLoadSet(READ, "BEISTE", neutralReadError), neutralReadError);
  EXPECT_TRUE(output.has("Loadcase number   1001 is greater than limit of   1000"));
  READ.HEADER.IV = 0;
  // The status is left to its default here, which ties the literal 4 in the declaration to
  // fatalInconsistency.
  EXPECT_EQ(checkLoadSet(READ, "BEISTE"), fatalInconsistency);
  EXPECT_TRUE(output.has("Loadcase number      0 is negative"));
}

}  // namespace
}  // namespace quandel
