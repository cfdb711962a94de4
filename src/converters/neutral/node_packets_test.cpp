/*
 * Checks packet 1 in both directions: PAPP01 turns stored node records into cards, PAGP01 turns
 * cards into records. The writing tests store rows first, then start a WriteState and compare the
 * text and the counts of what was left out. The reading tests feed one packet at a time to a
 * ReadState, so nodes and settings from earlier packets still hold for the later ones. The last
 * test follows coordinates that need more than single precision.
 */
#include "converters/neutral/node_packets.h"

#include "database/results/exact_numbers.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralNodePackets : public NeutralFiles {
 protected:
  // The number stands at the right of a field of eight columns: "70" gets six spaces before it. It
  // may have at most eight digits, since the subtraction is unsigned and would wrap.
  static std::string header(const std::string& number) {
    return " 1" + std::string(8 - number.size(), ' ') + number +
           "       0       2       0       0       0       0       0\n";
  }
};

TEST_F(NeutralNodePackets, WritesWhatAFileCanTellOfANode) {
  store({{"GNODE", {5, 70, 1, 6, 123456}},
         {"GCOORD", {5, 1, 0.3, -2, 0}},
         {"GNODE", {5, 8, 2, 3, 123}},
         {"GCOORD", {5, 2, 1, 2, 3}},
         {"BNBCD", {9, 1, 6, 0, 1, 2, 3, 4, 0}},
         {"BNBCD", {9, 2, 6, 1, 9, 0, 0, 1, 0}},  // no such code, and no fifth freedom
         {"BNTRCOS", {11, 12, 1, 0, 0, 0, 1, 0, 0, 0, 1}},
         {"BNDOF", {5, 1, 12, 12, 0}},
         {"BNDOF", {5, 2, 13, 0, 0}}});  // there is no such frame
  WriteState WRITE = startWriting(patranFile);
  ASSERT_EQ(PAPP01(WRITE), 0);
  // The conditions 0, 1, 2, 3, 4, 0 of node 70 become the flags 011110: codes 1 to 4 alike come
  // out as held. The 0.3 is printed as the nearest number in single precision.
  EXPECT_EQ(written(), header("70") + " 0.300000012E+00-0.200000000E+01 0.000000000E+00\n" +
                           "0G       6       0      12  011110\n" + header("8") +
                           " 0.100000000E+01 0.200000000E+01 0.300000000E+01\n" +
                           "0G       3       0       0  100000\n");
  EXPECT_TRUE(messages.has("Node       70 has prescribed displacement in dof  3"));
  EXPECT_TRUE(messages.has("Node       70 is fixed. Linear dependency neglected"));
  EXPECT_TRUE(messages.has("Node        8 refers to transformation       13, which does not"));
  EXPECT_EQ(WRITE.leftOut().find("boundary conditions")->second, 2);
  EXPECT_EQ(WRITE.leftOut().find("retained degrees of freedom")->second, 1);
  EXPECT_EQ(WRITE.leftOut().size(), 4U);
  EXPECT_EQ(WRITE.COUNTS[1], 2);
}

TEST_F(NeutralNodePackets, FreedomsStandWhereTheyPoint) {
  // Along x and z, and about y: the others are held. The second node has its freedoms in order.
  store({{"GNODE", {5, 70, 1, 3, 135}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GNODE", {5, 8, 2, 3, 0}},
         {"GCOORD", {5, 2, 0, 0, 0}},
         {"BNBCD", {6, 1, 3, 0, 1, 0}},
         {"BNBCD", {6, 2, 3, 0, 1, 0}}});
  WriteState WRITE = startWriting(patranFile);
  ASSERT_EQ(PAPP01(WRITE), 0);
  const std::string text = written();
  // Code 135 puts the conditions 0, 1, 0 on freedoms 1, 3 and 5. Freedom 3 is held by its
  // condition, and 2, 4 and 6 because the node lacks them, so the card has six freedoms and
  // 011101.
  EXPECT_NE(text.find("0G       6       0       0  011101\n"), std::string::npos) << text;
  EXPECT_NE(text.find("0G       3       0       0  010000\n"), std::string::npos) << text;
  EXPECT_TRUE(WRITE.leftOut().empty());
}

TEST_F(NeutralNodePackets, StoresNodesAsTheUserChose) {
  const std::string place = " 0.100000000E+01 0.200000000E+01 0.300000000E+01\n";
  ReadState READ(patranFile, unit);
  ASSERT_EQ(readPacket(READ, header("70") + place + "1G       3       0       5  100000\n", PAGP01),
            0);
  EXPECT_EQ(storedNumbers("GNODE", {1}), (std::vector<double>{5, 70, 1, 3, 123}));
  EXPECT_EQ(storedNumbers("GCOORD", {1}), (std::vector<double>{5, 1, 1, 2, 3}));
  // The same flag 1 on a card is stored as condition 4 here, and as 1 once isSuperelementAnalysis
  // is false.
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (std::vector<double>{6, 1, 3, 4, 0, 0}));
  EXPECT_EQ(storedNumbers("BNDOF", {1}), (std::vector<double>{5, 1, 5, 0, 0}));

  READ.isSuperelementAnalysis = false;
  ASSERT_EQ(readPacket(READ, header("8") + place + "1G       8       0       0  100001\n", PAGP01),
            0);
  // The card has flags for six freedoms; the seventh and eighth of this node get condition 0.
  EXPECT_EQ(storedNumbers("BNBCD", {2}), (std::vector<double>{11, 2, 8, 1, 0, 0, 0, 0, 1, 0, 0}));
  EXPECT_TRUE(storedNumbers("BNDOF", {2}).empty());

  // Rotations have the same axes.
  ASSERT_EQ(readPacket(READ, header("12") + place + "1G       6       0       5\n", PAGP01), 0);
  EXPECT_EQ(storedNumbers("BNDOF", {3}), (std::vector<double>{5, 3, 5, 5, 0}));

  READ.DOFCHOICE = 1;
  ASSERT_EQ(readPacket(READ, header("9") + place + "1G       6       0       0\n", PAGP01), 0);
  // With DOFCHOICE 1 the six freedoms of the card are cut down to three.
  EXPECT_EQ(storedNumbers("GNODE", {4}), (std::vector<double>{5, 9, 4, 3, 123}));
  int internal = 0;
  EXPECT_EQ(READ.findNode(9, "GNODE", internal), 0);
  // Internal numbers follow the order of storing: external node 9 is the fourth one here.
  EXPECT_EQ(internal, 4);

  READ.DOFCHOICE = 3;
  for (const char* freedoms : {"      -1", "99999999"}) {
    EXPECT_EQ(
        readPacket(READ, header("10") + place + "1G" + freedoms + "       0       0\n", PAGP01),
        fatalInconsistency);
  }
  // Numbers that a record cannot hold exactly are refused, not changed.
  EXPECT_EQ(readPacket(READ, header("16777217") + place + "1G       6\n", PAGP01),
            fatalInconsistency);
  EXPECT_EQ(readPacket(READ, header("11") + " 0.1.2\n1G\n", PAGP01), neutralReadError);
  EXPECT_TRUE(messages.has("Line 2, columns 1 to 16: \"0.1.2\" is no number"));
}

// Records have it in single precision: READ compares the lengths of the elements with these places.
TEST_F(NeutralNodePackets, PlacesFarFromTheOriginAreHandedOnWithAllDigits) {
  FarNodes far;
  EXACTNUMBERS.coordinates = &far;
  ReadState READ(patranFile, unit);
  const std::string rest = " 0.000000000E+00 0.000000000E+00\n1G       6\n";
  EXPECT_EQ(readPacket(READ, header("70") + " 6.500000010E+06" + rest, PAGP01), 0);
  EXPECT_EQ(readPacket(READ, header("80") + " 6.500000260E+06" + rest, PAGP01), 0);
  // The global pointer must not outlive the local object. The two reads above use EXPECT, as a
  // failing ASSERT would leave the test before this line.
  EXACTNUMBERS.coordinates = nullptr;
  ASSERT_EQ(far.nodes().size(), 2U);
  // Near 6.5 million, single precision has steps of 0.5: the two places would become 6500000.0 and
  // 6500000.5, and their distance of 0.25 would double.
  EXPECT_EQ(far.nodes()[0].place[0], 6500000.01);
  EXPECT_EQ(far.nodes()[1].node, 2);
  EXPECT_EQ(far.nodes()[1].place[0], 6500000.26);
}

}  // namespace
}  // namespace quandel
