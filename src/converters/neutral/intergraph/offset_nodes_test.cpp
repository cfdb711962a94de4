/*
 * Writes a model of two beams and a truss to an INTERGRAPH file and checks that offset ends turn
 * into extra nodes there while the stored records stay as they were. The calls keep the order of a
 * real run: count, then nodes, then elements, which need the moved ends.
 */
#include "converters/neutral/intergraph/offset_nodes.h"

#include "converters/neutral/element_packets.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralOffsetNodes : public NeutralFiles {};

TEST_F(NeutralOffsetNodes, StandInTheFileAndNotInTheModel) {
  store({{"GNODE", {5, 10, 1, 6, 123456}},
         {"GNODE", {5, 20, 2, 6, 123456}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 4, 0, 0}},
         {"GECCEN", {5, 5, 0, 0.5, 0}},
         {"GUNIVEC", {5, 9, 0, 0, 1}},
         {"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},  // both ends share an offset
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 9}},
         {"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},  // as does one end of another beam
         {"GELREF1", {15, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, -1, 9, 0, 5}},
         {"GELMNT1", {7, 90, 3, 10, 0, 1, 2}},  // a truss keeps its nodes
         {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 0}}});
  WriteState WRITE = startWriting(intergraphFile);
  WRITE.NODEINIT = 1000;
  ASSERT_EQ(countOffsetEnds(WRITE), 0);
  // Two ends of beam 70 and the second of beam 80; sharing one GECCEN record does not merge them.
  EXPECT_EQ(WRITE.eccentricEnds, 3);
  ASSERT_EQ(PAPA01(WRITE), 0) << messages.text();
  EXPECT_EQ(WRITE.COUNTS[nodePacket], 3);
  EXPECT_TRUE(messages.has("Number of additional nodes created from eccentricities:      3"));
  ASSERT_EQ(PAPP02(WRITE), 0) << messages.text();
  const std::string cards = written();
  EXPECT_NE(cards.find(" 1    1002       0       2"), cards.npos) << cards;
  EXPECT_NE(cards.find("\n    1000    1001\n"), cards.npos) << cards;
  // Beam 80 keeps node 10 at its first end, whose offset number is 0, and gets 1002 at the other.
  EXPECT_NE(cards.find("\n      10    1002\n"), cards.npos) << cards;
  EXPECT_EQ(cards.find("       6       1       0"), cards.npos) << cards;  // no offsets

  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (Numbers{7, 70, 1, 15, 0, 1, 2}));
  // The model still has two nodes, since the new ones were added to the write state alone.
  EXPECT_TRUE(storedNumbers("GNODE", {3}).empty());
  WriteState again = startWriting(intergraphFile);  // the next WRITE finds them again
  ASSERT_EQ(countOffsetEnds(again), 0);
  EXPECT_EQ(again.eccentricEnds, 3);
  (void)written();
}

}  // namespace
}  // namespace quandel
