/*
 * Writes stored loads as packets and compares the text, then gives packets to PAGP07 and compares
 * the records and the losses told. In the reading tests nodes 10 and 20 have the internal numbers
 * 1 and 2. Load set 4 leads to two slots, so one packet yields a record for each of two load
 * cases. Steps within a test build on each other, as records and known displacements stay.
 */
#include "converters/neutral/node_loads.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralNodeLoads : public NeutralFiles {
 protected:
  // Each call starts a new WriteState, so leftOut has the losses of the last packet type only.
  std::string write(int packet) {
    WriteState WRITE = startWriting(patranFile);
    EXPECT_EQ(PAPP07(WRITE, packet), 0) << messages.text();
    leftOut = WRITE.leftOut();
    return written();
  }
  std::map<std::string, int, std::less<>> leftOut;
};

TEST_F(NeutralNodeLoads, WriteTheValuesThatAreSet) {
  // Each record begins with its own length: 13 is seven leading numbers and six values, 10 is
  // seven and three.
  store({{"GNODE", {5, 10, 1, 6, 123456}},
         {"GNODE", {5, 20, 2, 3, 123}},
         {"GCOORD", {5, 1, 0, 0, 0}},
         {"GCOORD", {5, 2, 0, 0, 0}},
         {"BNBCD", {9, 1, 6, 2, 0, 2, 1, 0, 0}},
         {"BNTRCOS", {11, 8, 1, 0, 0, 0, 1, 0, 0, 0, 1}},
         {"BNDOF", {5, 1, 8, 8, 0}},
         {"BNLOAD", {13, 4, 1, 0, 0, 1, 6, 1, 2, 3, 4, 5, 6}},
         {"BNLOAD", {10, 4, 1, 0, 0, 2, 3, 0, 0, 0}},
         {"BNLOAD", {13, 5, 1, 1, 0, 2, 3, 0, 7, 0, 1, 1, 1}},  // complex
         {"BNDISPL", {13, 4, 1, 0, 0, 1, 6, 0.5, 9, 0, 9, 9, 9}},
         {"BNDISPL", {13, 5, 2, 0, 0, 1, 6, 1, 1, 1, 1, 1, 1}},  // accelerations
         {"BNDISPL", {10, 5, 1, 0, 0, 2, 3, 1, 1, 1}}});         // nothing is prescribed there
  // The 3 in the first header counts one card of flags and two of values. Of the complex load only
  // the real 7 goes out, as the second freedom of node 20.
  EXPECT_EQ(write(7), " 7" + numbers({10, 4, 3, 0, 0, 0, 0, 0}) + "\n       0111111\n" +
                          realCard({1, 2, 3, 4, 5}) + realCard({6}) + " 7" +
                          numbers({20, 4, 1, 0, 0, 0, 0, 0}) + "\n       0000\n\n 7" +
                          numbers({20, 5, 2, 0, 0, 0, 0, 0}) + "\n       0010\n" + realCard({7}));
  EXPECT_EQ(leftOut.count("imaginary parts of loads"), 1U);
  // Frame 8 stands directly before the flags 101000: only freedoms 1 and 3 have code 2. The value
  // 0 is written as well, because it is prescribed.
  EXPECT_EQ(write(8),
            " 8" + numbers({10, 4, 2, 0, 0, 0, 0, 0}) + "\n       8101000\n" + realCard({0.5, 0}));
  EXPECT_TRUE(messages.has("neglected since no boundary conditions found on node."));
  EXPECT_EQ(leftOut.count("prescribed accelerations"), 1U);
}

// --- reading

class NeutralNodeLoadReading : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralNodeLoadReading() {
    READ.addNode(10, {10, 6, {0, 2, 0}});
    READ.addNode(20, {20, 3, {0, 0, 0}});
    READ.frames[7] = {2, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
    // Slot 4 is for load case 1 and leads on to slot 1001 for load case 2, where the chain ends.
    LCSLOTS[4] = {1, normalLoads};
    LCSLOTS[4].next = 1001;
    LCSLOTS[1001] = {2, componentLoads};
  }
  // The packet is for load set 4. Its header tells one card if there are no values, otherwise two.
  int read(int packet, int node, const std::string& flags, const std::string& values) {
    return readPacket(READ,
                      integerColumns(packet, 2) + numbers({node, 4, values.empty() ? 1 : 2}) +
                          "\n" + flags + "\n" + values,
                      PAGP07);
  }
};

TEST_F(NeutralNodeLoadReading, ForcesBecomeGlobalInEachLoadCase) {
  // At node 10 the radius is y and the tangent is -x.
  ASSERT_EQ(read(7, 10, "       7110111", realCard({1, 2, 4, 5, 3})), 0) << messages.text();
  for (const int loadCase : {1, 2}) {
    const Numbers stored = storedNumbers("BNLOAD", {loadCase, 1});
    ASSERT_EQ(stored.size(), 13U);
    // Translations (1, 2, 0) are 1 along y and 2 along -x, hence -2 1 0. Rotations (4, 5, 3)
    // become -5 4 3 in the same way.
    EXPECT_EQ(Numbers(stored.begin() + 7, stored.end()), (Numbers{-2, 1, 0, -5, 4, 3}));
  }
  // A moment on a node without rotations is lost, and told.
  ASSERT_EQ(read(7, 20, "       0100010", realCard({5, 6})), 0);
  // The 5 is kept on freedom 1, while the 6 belongs to freedom 5, which a node with three freedoms
  // has not.
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}), (Numbers{10, 1, 1, 0, 0, 2, 3, 5, 0, 0}));
  EXPECT_EQ(READ.leftOut().size(), 1U);
  // Two packets so far, each counted once in this slot.
  EXPECT_EQ(LCSLOTS[1001].counts[nodeForces], 2);
  // Nodes of a plane model turn, too.
  READ.addNode(30, {30, 2, {0, 2, 0}});
  ASSERT_EQ(read(7, 30, "       7110000", realCard({1, 2})), 0);
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 3}), (Numbers{9, 1, 1, 0, 0, 3, 2, -2, 1}));
}

// Some writers have an empty card behind flags that are all 0, others go on with the next packet.
TEST_F(NeutralNodeLoadReading, AnEmptyLoadHasAnEmptyCardOrNone) {
  for (const std::string rest : {"\n", ""}) {
    READ.HEADER = {};
    ASSERT_EQ(read(7, 20, "       0000000", rest), 0);
  }
  // Both forms store a load of zeros: two records of 10 numbers for this node in load case 1.
  EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}).size(), 20U);
}

// Those on elements come with every load case of an INTERGRAPH file.
TEST_F(NeutralNodeLoadReading, LoadCasesNotSelectedAreToldWhereOtherLoadsCome) {
  // The fixture sets up no slot for load set 5, so the node is never looked up and the load is not
  // stored.
  const std::string load = " 7" + numbers({10, 5, 2}) + "\n       0100000\n" + realCard({1});
  ReadState intergraph{intergraphFile, unit};
  ASSERT_EQ(readPacket(intergraph, load, PAGP07), 0);
  EXPECT_EQ(intergraph.leftOut().size(), 1U);
  ASSERT_EQ(readPacket(READ, load, PAGP07), 0);
  EXPECT_TRUE(READ.leftOut().empty());
  const std::string support = " 8" + numbers({10, 5, 2}) + "\n       0110000\n" + realCard({0, 0});
  ASSERT_EQ(readPacket(READ, support, PAGP07), 0);
  // Both flagged freedoms count, although their values are 0.
  EXPECT_EQ(READ.supportsNotChosen, 2);
}

TEST_F(NeutralNodeLoadReading, DisplacementsPrescribeTheirFreedoms) {
  // Codes before reading: freedom 1 of node 10 is free, 2 is fixed and 3 is prescribed already.
  // All three end as 2. Node 20 has a retained freedom, code 4.
  store({{"BNBCD", {9, 1, 6, 0, 1, 2, 0, 0, 0}}, {"BNBCD", {6, 2, 3, 0, 4, 0}}});
  ASSERT_EQ(read(8, 10, "       0111000", realCard({0.5, 0, -1})), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BNBCD", {1}), (Numbers{9, 1, 6, 2, 2, 2, 0, 0, 0}));
  EXPECT_EQ(storedNumbers("BNDISPL", {2, 1}), (Numbers{13, 2, 1, 0, 0, 1, 6, 0.5, 0, -1, 0, 0, 0}));
  EXPECT_TRUE(messages.has("Node       10 dof  1 is specified as FREE, but changed into"));

  // All translations can be given along other axes: at node 10 the radius is y, the tangent -x.
  store({{"BNDOF", {5, 1, 7, 7, 0}}});
  // Other load cases, so that the next packet starts new records and is not merged with the
  // displacements stored above.
  LCSLOTS[4].loadCase = 3;
  LCSLOTS[1001].loadCase = 4;
  ASSERT_EQ(read(8, 10, "       0111000", realCard({0.5, 2, -1})), 0);
  const Numbers turned = storedNumbers("BNDISPL", {3, 1});
  // The packet is global and the node has frame 7: the 2 along y is the radius, and the 0.5 along
  // x is -0.5 along the tangent.
  EXPECT_EQ(Numbers(turned.end() - 6, turned.end()), (Numbers{2, -0.5, -1, 0, 0, 0}));
  ASSERT_EQ(read(8, 10, "       0000111", realCard({0.5, 0, 0})), 0);
  EXPECT_TRUE(READ.supportsOfSets.isMoved(1, 5)) << "the freedom that moves along the node's axes";
  EXPECT_FALSE(READ.supportsOfSets.isMoved(1, 4));
  EXPECT_TRUE(READ.leftOut().empty());
  ASSERT_EQ(read(8, 10, "       0100000", realCard({0.5})), 0);  // one alone can't
  // Told once although two load cases get the displacement, since the node is prepared once for a
  // packet.
  EXPECT_EQ(READ.leftOut().at("directions of prescribed displacements"), 1);

  // A retained freedom drops the whole packet; no code has changed.
  ASSERT_EQ(read(8, 20, "       0110000", realCard({1, 1})), 0);
  // Freedom 1 was free and could have been changed, but freedom 2 is retained, so the changed copy
  // is not stored.
  EXPECT_EQ(storedNumbers("BNBCD", {2}), (Numbers{6, 2, 3, 0, 4, 0}));
  EXPECT_TRUE(storedNumbers("BNDISPL", {1, 2}).empty());
  EXPECT_EQ(READ.leftOut().count("prescribed displacements"), 1U);
}

TEST_F(NeutralNodeLoadReading, SeveralPacketsTellTheDisplacementsOfANode) {
  store({{"BNBCD", {9, 1, 6, 0, 0, 0, 0, 0, 0}}});
  ASSERT_EQ(read(8, 10, "       0100000", realCard({0.5})), 0) << messages.text();
  ASSERT_EQ(read(8, 10, "       0110000", realCard({0.5, 0})), 0);
  ASSERT_EQ(read(8, 10, "       0001000", realCard({-1})), 0);
  const Numbers all{13, 2, 1, 0, 0, 1, 6, 0.5, 0, -1, 0, 0, 0};
  // The packets agree on 0.5 for freedom 1, and the later ones add freedoms 2 and 3 to the same
  // record.
  EXPECT_EQ(storedNumbers("BNDISPL", {2, 1}), all);
  EXPECT_TRUE(READ.leftOut().empty());
  // 0.25 contradicts the 0 of freedom 2, while -1 agrees with what freedom 3 has.
  ASSERT_EQ(read(8, 10, "       0011000", realCard({0.25, -1})), 0);
  EXPECT_EQ(storedNumbers("BNDISPL", {2, 1}), all) << "the first one holds";
  EXPECT_TRUE(messages.has("Node       10 is displaced twice in load set    4"));
  EXPECT_EQ(READ.leftOut().at("second displacements of nodes"), 2) << "in two load cases";
}

}  // namespace
}  // namespace quandel
