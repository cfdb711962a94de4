#include "converters/neutral/intergraph/offset_nodes.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralExtraNodes : public NeutralFiles {};

TEST_F(NeutralExtraNodes, StandWhereOffsetEndsAre) {
  store({{"GNODE", {5, 10, 1, 6, 123456}},
         {"GNODE", {5, 20, 2, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 4, 0, 0}},
         {"GECCEN", {5, 5, 0, 0.5, 0}},
         {"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},  // both ends share an offset
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 0}},
         {"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},  // as does one end of another beam
         {"GELREF1", {15, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, -1, 0, 0, 5}},
         {"GELMNT1", {7, 90, 3, 10, 0, 1, 2}},  // a truss keeps its nodes
         {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 0}}});
  WriteState WRITE = startWriting(intergraphFile);
  WRITE.NODEINIT = 1000;
  ASSERT_EQ(PAPA01(WRITE), 0) << messages.text();
  EXPECT_EQ(WRITE.COUNTS[nodePacket], WRITE.eccentricEnds);
  EXPECT_TRUE(WRITE.hasChangedModel);  // a WRITE that fails later is given up
  const std::string cards = written();
  EXPECT_NE(cards.find(" 1    1002       0       2"), cards.npos) << cards;
  EXPECT_TRUE(messages.has("Number of additional nodes created from eccentricities:      3"));

  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (Numbers{7, 70, 1, 15, 0, 3, 4}));
  EXPECT_EQ(storedNumbers("GELMNT1", {2}), (Numbers{7, 80, 2, 15, 0, 1, 5}));
  EXPECT_EQ(storedNumbers("GELMNT1", {3}), (Numbers{7, 90, 3, 10, 0, 1, 2}));
  EXPECT_EQ(storedNumbers("GCOORD", {4}), (Numbers{5, 4, 4, 0.5, 0}));
  EXPECT_EQ(storedNumbers("GNODE", {5}), (Numbers{5, 1002, 5, 6, 123456}));
  EXPECT_EQ(storedNumbers("GECCEN", {5}), (Numbers{5, 5, 0, 0.5, 0}));

  // The next WRITE finds no offset ends.
  WriteState again = startWriting(intergraphFile);
  EXPECT_EQ(again.eccentricEnds, 0);
  again.NODEINIT = 1000;
  EXPECT_EQ(PAPA01(again), 0);
  EXPECT_EQ(written(), "");
}

TEST_F(NeutralExtraNodes, NumbersThatNoRecordHoldsAreRefusedBeforeAnythingChanges) {
  store({{"GNODE", {5, 10, 1, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GECCEN", {5, 5, 0, 0.5, 0}},
         {"GELMNT1", {7, 70, 1, 15, 0, 1, 1}},
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 0}}});
  WriteState WRITE = startWriting(intergraphFile);
  WRITE.NODEINIT = 16777216;
  EXPECT_EQ(PAPA01(WRITE), fatalInconsistency);
  EXPECT_FALSE(WRITE.hasChangedModel);
  EXPECT_EQ(written(), "");
  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (Numbers{7, 70, 1, 15, 0, 1, 1}));
}

}  // namespace
}  // namespace quandel
