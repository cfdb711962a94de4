/*
 * Sends temperature loads through the packet writer and readers and compares cards, messages and
 * BEISTE records. Whole-element loads are written, then read back at once. Node values are only
 * gathered while packets are read; PAGTEM turns them into element records afterwards, so nodes,
 * elements and load slots have to be known before it runs.
 */
#include "converters/neutral/temperatures.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

std::string packet(int type, int number, int loadSet, double temperature) {
  return integerColumns(type, 2) + integerColumns(number, 8) + integerColumns(loadSet, 8) +
         "       1       1       0       0       0       0\n" +
         exponentColumns(temperature, 16, 9) + "\n";
}

class NeutralTemperatures : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralTemperatures() {
    // Load set 4 of the cards is stored as load case 2, so BEISTE records read from it begin with
    // 2 behind their length. Set 3 does not take temperatures.
    LCSLOTS[3] = {1, normalLoads};
    LCSLOTS[4] = {2, temperatureLoads};
  }
};

TEST_F(NeutralTemperatures, OfWholeElementsGoOutAndComeBack) {
  // The first BEISTE has one value for the whole element and becomes a card; the second has three
  // different ones and is refused with a message.
  store({{"GNODE", {5, 10, 1, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GELMNT1", {8, 70, 1, 25, 0, 1, 1, 1}},
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0}},
         {"BEISTE", {9, 4, 1, 0, 1, 1, 3, 0, 25.5}},
         {"BEISTE", {11, 5, 1, 0, 2, 1, 3, 0, 1, 2, 3}}});
  WriteState WRITE = startWriting(patranFile);
  ASSERT_EQ(PAPP11(WRITE), 0);
  const std::string cards = written();
  EXPECT_EQ(cards, packet(11, 70, 4, 25.5));
  EXPECT_TRUE(messages.has("Element      70 has varying temperature load. Not translated."));
  EXPECT_EQ(WRITE.leftOut().size(), 1U);

  files.open(2, "NEW");
  READ.addElement(70, {70, 25});
  ASSERT_EQ(readPacket(READ, cards, PAGP11), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BEISTE", {2, 1}), (Numbers{9, 2, 1, 0, 1, 1, 3, 0, 25.5}));
  EXPECT_EQ(readPacket(READ, packet(11, 70, 3, 1), PAGP11), 0);
  EXPECT_TRUE(messages.has("Element temperature loads neglected for loadcase      3"));
  EXPECT_EQ(READ.leftOut().size(), 1U);
  // A set number of 1001 and one of 0 fail with different statuses, whereas set 3 above is merely
  // left out.
  EXPECT_EQ(readPacket(READ, packet(11, 70, 1001, 1), PAGP11), neutralReadError);
  EXPECT_EQ(readPacket(READ, packet(11, 70, 0, 1), PAGP11), fatalInconsistency);
}

TEST_F(NeutralTemperatures, OfNodesBecomeThoseOfTheElementsThere) {
  // External numbers 10 to 50 stand for internal 1 to 5, which is what the GELMNT1 records refer
  // to.
  for (int i = 1; i <= 5; ++i) READ.addNode(10 * i, {10 * i, 6, {}});
  store({{"GELMNT1", {9, 70, 1, 24, 0, 1, 2, 3, 4}},
         {"GELMNT1", {6, 80, 2, 18, 0, 1}},        // a spring
         {"GELMNT1", {8, 90, 3, 25, 0, 5, 5, 5}},  // nothing is known there
         {"GELMNT1", {8, 91, 4, 25, 0, 1, 3, 5}}});
  READ.addElement(70, {70, 24});
  READ.addElement(80, {80, 18});
  READ.addElement(90, {90, 25});
  READ.addElement(91, {91, 25});
  ASSERT_EQ(readPacket(READ, packet(11, 91, 4, 30), PAGP11), 0);  // it has its own
  for (const auto& [node, value] : {std::pair{10, 5.0}, {30, 7.0}})
    ASSERT_EQ(readPacket(READ, packet(10, node, 4, value), PAGP10), 0) << messages.text();
  LCSLOTS[5] = {3, temperatureLoads};
  ASSERT_EQ(readPacket(READ, packet(10, 30, 5, 8), PAGP10), 0);
  EXPECT_EQ(readPacket(READ, packet(10, 10, 3, 9), PAGP10), 0);
  EXPECT_EQ(readPacket(READ, packet(10, 99, 4, 9), PAGP10), fatalInconsistency);
  ASSERT_EQ(PAGTEM(READ), 0);
  // Nodes 1 and 3 have 5 and 7; nodes 2 and 4 got no value and count as 0.
  EXPECT_EQ(storedNumbers("BEISTE", {2, 1}), (Numbers{12, 2, 1, 0, 2, 1, 4, 0, 5, 0, 7, 0}));
  EXPECT_EQ(storedNumbers("BEISTE", {2, 4}), (Numbers{9, 2, 1, 0, 1, 4, 3, 0, 30}));
  EXPECT_EQ(READ.leftOut().at("temperatures at nodes of elements that have their own"), 1);
  EXPECT_EQ(storedNumbers("BEISTE", {3, 1}), (Numbers{12, 3, 1, 0, 2, 1, 4, 0, 0, 0, 8, 0}));
  EXPECT_TRUE(messages.has("Processing        3 node temperature loads"));
  // These are element 70 in load cases 2 and 3 and element 91 in case 3, where it has no
  // temperature of its own.
  EXPECT_TRUE(messages.has("Number of element temperature loads created       3"));
  EXPECT_EQ(LCSLOTS[4].counts[elementTemperatures], 2);
}

}  // namespace
}  // namespace quandel
