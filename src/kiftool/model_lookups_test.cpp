/*
 * Stores a few records through the ToolkitData fixture, then compares what the lookups return with
 * values worked out by hand. Records are written with their length first, so number 2 is the first
 * field behind it. Failures are checked by status or by the message they leave.
 */
#include "kiftool/model_lookups.h"

#include <gtest/gtest.h>

#include "database/results/result_status.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

using ModelLookups = ToolkitData;

TEST_F(ModelLookups, ABeamHasItsLengthBetweenItsEccentricEnds) {
  store({{"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 3, 0, 0}},
         {"GECCEN", {5, 7, 0, 0, 1}},
         {"GECCEN", {5, 8, 0, 4, 1}},
         {"GELMNT1", {7, 101, 1, 15, 0, 1, 2}},
         {"GELMNT1", {9, 102, 2, 24, 0, 1, 2, 1, 2}},
         {"GELMNT1", {7, 103, 3, 15, 0, 1, 2}},
         {"GELMNT1", {7, 104, 4, 15, 0, 1, 2}},
         // Sections and axes for each node, too: the eccentricities stand behind them.
         {"GELREF1", {19, 1, 1, 0, 0, 0, 0, 0, 0, -1, -1, -1, 1, 1, 5, 5, 6, 7, 8}},
         {"GELREF1", {13, 3, 1, 0, 0, 0, 0, 0, 0, 5, 0, 0, 0}},
         {"GELREF1", {13, 4, 1, 0, 0, 0, 0, 0, 0, 5, 0, 9, 0}}});
  float length = -1;
  std::array<float, 6> ends{};
  // Node 1 at 0, 0, 0 with eccentricity 7 gives 0, 0, 1; node 2 at 3, 0, 0 with 8 gives 3, 4, 1.
  // The length is the root of 9 + 16.
  EXPECT_EQ(KIFELG(1, length, ends), 0);
  EXPECT_EQ(ends, (std::array<float, 6>{0, 0, 1, 3, 4, 1}));
  EXPECT_EQ(length, 5);
  EXPECT_EQ(KIFELG(3, length, ends), 0);
  EXPECT_EQ(length, 3);

  // Not a beam, yet status 0: the length falls back from 3 to 0, and the message has the user's
  // number 102, not the internal 2.
  EXPECT_EQ(KIFELG(2, length, ends), 0);
  EXPECT_EQ(length, 0);
  EXPECT_TRUE(messages.has("Element number      102 has no length since it is not a beam"))
      << messages.text();
  // Its GELREF1 names eccentricity 9, which isn't stored.
  EXPECT_NE(KIFELG(4, length, ends), 0);
  EXPECT_TRUE(messages.has("when processing datatype GECCEN")) << messages.text();
}

TEST_F(ModelLookups, ASectionIsFoundByItsShapeFirst) {
  store({{"GBEAMG", {5, 3, 0, 1, 2}},
         {"GBEAMG", {5, 4, 0, 1, 2}},
         {"GPIPE", {6, 3, 0.5, 0.6, 0.1, 1}}});
  std::string name;
  int length = 0;
  Record record;
  // Both GBEAMG and GPIPE have a section 3; the shape wins, though the general beam was stored
  // first.
  KIFSEC("SECTION", 3, name, length, record);
  EXPECT_EQ(name, "GPIPE");
  EXPECT_EQ(record.number(4), 0.6F);
  KIFSEC("GBEAMG", 3, name, length, record);
  EXPECT_EQ(name, "GBEAMG");
  EXPECT_EQ(length, 5);
  KIFSEC("SECTION", 4, name, length, record);
  EXPECT_EQ(name, "GBEAMG");
  for (const int missing : {0, 9}) {
    KIFSEC("SECTION", missing, name, length, record);
    EXPECT_EQ(name, "");
    EXPECT_EQ(length, 0);
  }
  KIFSEC("SHAPE", 3, name, length, record);
  EXPECT_TRUE(messages.has("KIFSEC called with illegal value of OPTION:")) << messages.text();
}

TEST_F(ModelLookups, TheFirstRecordThatFits) {
  store({{"BNBCD", {5, 1, 6, 0, 1}}, {"BNBCD", {5, 2, 6, 1, 1}}, {"BNBCD", {5, 3, 6, 1, 1}}});
  int length = 0;
  Record record;
  // Records 2 and 3 both have 1, 1 at numbers 4 and 5; the earlier one is the answer.
  EXPECT_EQ(KIFFND("BNBCD", length, std::array{4, 5}, std::array{1, 1}, record), 0);
  EXPECT_EQ(record.integer(2), 2);
  EXPECT_EQ(KIFFND("BNBCD", length, {}, {}, record), 0);
  EXPECT_EQ(record.integer(2), 1);
  EXPECT_EQ(KIFFND("BNBCD", length, std::array{4}, std::array{7}, record), endOfDataGroup);
  EXPECT_EQ(KIFFND("BNDOF", length, {}, {}, record), noPointerTable);
}

TEST_F(ModelLookups, TheHighestLoadCase) {
  int highest = -1;
  EXPECT_EQ(KIFMXL(highest), 0);
  EXPECT_EQ(highest, 0);
  // Node 99 is higher than either load case, so taking the wrong key would show.
  store({{"BNLOAD", {7, 12, 1, 0, 0, 99, 1}}, {"BGRAV", {7, 15, 0, 0, 0, 0, -9.81}}});
  EXPECT_EQ(KIFMXL(highest), 0);
  EXPECT_EQ(highest, 15);
}

}  // namespace
}  // namespace quandel
