/*
 * Checks frames on their way out and back, the refusal of broken ones, and the Cartesian
 * transformations that PAGMTR and PAGCTR make at the end of reading. Several tests fill
 * READ.frames by hand instead of reading packets, so they have to set highestFrame themselves.
 * Expected cosines are worked out for points on the y axis of a cylindrical frame along z.
 */
#include "converters/neutral/frame_packets.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

class NeutralFramePackets : public NeutralFiles {
 protected:
  // Builds a packet of type 5 with the origin at zero, a point on z, a point on x and the given
  // matrix.
  static std::string frame(int number, int type, std::array<int, 9> matrix) {
    std::string cards = " 5" + integerColumns(number, 8) + integerColumns(type, 8) +
                        "       4       0       0       0       0       0\n";
    const std::array<int, 9> points{0, 0, 0, 0, 0, 1, 1, 0, 0};
    for (int i = 0; i < 18; ++i) {
      // The index starts again at 0 for the matrix, after the nine values of the points.
      const auto at = static_cast<std::size_t>(i % 9);
      cards += exponentColumns(i < 9 ? points[at] : matrix[at], 16, 9);
      // Ends a card after every fifth value and after the last one: 18 values make the 4 cards
      // that the header names.
      if (i % 5 == 4 || i == 17) cards += '\n';
    }
    return cards;
  }
};

TEST_F(NeutralFramePackets, RotationGoesOutAndComesBack) {
  store({{"BNTRCOS", {11, 4, 0, 1, 0, -1, 0, 0, 0, 0, 1}}});
  WriteState WRITE = startWriting(patranFile);
  ASSERT_EQ(PAPP05(WRITE), 0);
  const std::string cards = written();
  EXPECT_EQ(cards.substr(0, 26), " 5       4       1       4");
  files.open(2, "NEW");
  ReadState READ(patranFile, unit);
  ASSERT_EQ(readPacket(READ, cards, PAGP05), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BNTRCOS", {4}),
            (std::vector<double>{11, 4, 0, 1, 0, -1, 0, 0, 0, 0, 1}));
  EXPECT_EQ(READ.highestFrame, 4);
  // READ.frames keeps the matrix as the file has it, which is the transpose of the stored cosines.
  EXPECT_EQ(READ.frames.at(4).matrix, (std::array<float, 9>{0, -1, 0, 1, 0, 0, 0, 0, 1}));
}

TEST_F(NeutralFramePackets, RefusesWhatIsNoFrame) {
  const std::array<int, 9> identity{1, 0, 0, 0, 1, 0, 0, 0, 1};
  ReadState READ(patranFile, unit);
  EXPECT_EQ(readPacket(READ, frame(1, 4, identity), PAGP05), fatalInconsistency);
  EXPECT_TRUE(messages.has("Type number    4 is unknown"));
  // The type is known here, but a matrix of zeros can't be inverted for the record.
  EXPECT_EQ(readPacket(READ, frame(2, 1, {}), PAGP05), fatalInconsistency);
  EXPECT_EQ(readPacket(READ, frame(3, 2, identity), PAGP05), 0);
  // The same number a second time; a cylindrical frame is kept in READ.frames, which is enough to
  // notice it, though no BNTRCOS is stored.
  EXPECT_EQ(readPacket(READ, frame(3, 2, identity), PAGP05), 7307);
  EXPECT_TRUE(storedNumbers("BNTRCOS", {3}).empty());

  store({{"BNTRCOS", {11, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0}}});
  WriteState WRITE = startWriting(patranFile);
  EXPECT_EQ(PAPP05(WRITE), fatalInconsistency);
}

TEST_F(NeutralFramePackets, MaterialsGetTheAxesWhereTheyAre) {
  ReadState READ(patranFile, unit);
  EXPECT_EQ(PAGMTR(READ), 0);  // no orientations at all
  // The type alone will do, since a rectangular frame keeps its number and its other values aren't
  // needed.
  READ.frames[5].type = 1;
  READ.frames[7] = {2, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
  READ.highestFrame = 7;
  READ.addNode(10, {10, 3, {1, 2, 0}});
  READ.addNode(20, {20, 3, {-1, 4, 9}});  // the middle of both lies on the y axis
  // Element 1 refers to the rectangular frame 5, element 2 to frame 6, which is missing, and
  // element 3 to the cylindrical frame 7.
  for (const double element : {1, 2, 3}) {
    store({{"GELMNT1", {7, 70 + element, element, 21, 0, 1, 2}}});
    store({{"MTRSOL", {3, element, 4 + element}}});  // frames 5, 6 and 7
  }
  EXPECT_EQ(PAGMTR(READ), 0) << messages.text();
  EXPECT_EQ(storedNumbers("MTRSOL", {1}), (std::vector<double>{3, 1, 5}));
  EXPECT_EQ(storedNumbers("MTRSOL", {2}), (std::vector<double>{3, 2, 0}));
  EXPECT_TRUE(messages.has("from element       72, but does not exist"));
  EXPECT_EQ(READ.leftOut().at("missing transformations of materials"), 1);
  // The first number after highestFrame, 7. The middle of the nodes is (0, 3, 4.5), so the radius
  // points along y and the tangent against x.
  EXPECT_EQ(storedNumbers("MTRSOL", {3}), (std::vector<double>{3, 3, 8}));
  EXPECT_EQ(storedNumbers("BNTRCOS", {8}),
            (std::vector<double>{11, 8, 0, -1, 0, 1, 0, 0, 0, 0, 1}));
}

TEST_F(NeutralFramePackets, NodesInRoundFramesGetTheirOwn) {
  ReadState READ(patranFile, unit);
  READ.addNode(70, {70, 6, {0, 2, 0}});
  READ.addNode(71, {71, 3, {1, 0, 5}});
  READ.addNode(72, {72, 6, {1, 0, 0}});
  READ.frames[4].type = 1;
  READ.frames[7] = {2, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
  READ.highestFrame = 7;
  // Node 1 has frame 7 for translations and rotations, node 2 for translations only, and node 3
  // has the rectangular frame 4.
  store({{"BNDOF", {5, 1, 7, 7, 0}}, {"BNDOF", {5, 2, 7, 0, 0}}, {"BNDOF", {5, 3, 4, 4, 0}}});
  ASSERT_EQ(PAGCTR(READ), 0) << messages.text();
  EXPECT_EQ(storedNumbers("BNDOF", {1}), (std::vector<double>{5, 1, 8, 8, 0}));
  // The rotations had no frame and must not take over the new number 9.
  EXPECT_EQ(storedNumbers("BNDOF", {2}), (std::vector<double>{5, 2, 9, 0, 0}));
  EXPECT_EQ(storedNumbers("BNDOF", {3}), (std::vector<double>{5, 3, 4, 4, 0}));
  // The radius points along y, the tangent against x.
  EXPECT_EQ(storedNumbers("BNTRCOS", {8}),
            (std::vector<double>{11, 8, 0, -1, 0, 1, 0, 0, 0, 0, 1}));
  // Two nodes in the round frame, two new transformations: 8 and 9.
  EXPECT_EQ(READ.highestFrame, 9);
}

TEST_F(NeutralFramePackets, SpringsGetAxesWhereTheyAre) {
  ReadState READ(patranFile, unit);
  READ.addNode(10, {10, 6, {0, 2, 0}});
  READ.addNode(20, {20, 6, {0, 4, 9}});
  // PAGCTR picks elements by the types listed here and fetches the records stored below, so both
  // have to name the same types.
  for (const int type : {18, 40, 18}) READ.addElement(70 + READ.nextElement(), {70, type});
  READ.frames[7] = {2, {0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0, 0, 0, 1, 0, 0, 0, 1}};
  READ.highestFrame = 7;
  // The last number of each GELREF1 is the frame. Node 1 refers to the missing frame 6; nodes are
  // completed first, but a missing frame uses up no number, so the first element still gets 8.
  store({{"GELMNT1", {6, 71, 1, 18, 0, 1}},  // to ground
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7}},
         {"GELMNT1", {7, 72, 2, 40, 0, 1, 2}},  // between two nodes
         {"GELREF1", {13, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7}},
         {"GELMNT1", {6, 73, 3, 18, 0, 1}},
         {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 6}},  // the file has no such frame
         {"BNDOF", {5, 1, 6, 6, 0}}});
  ASSERT_EQ(PAGCTR(READ), 0) << messages.text();
  EXPECT_EQ(storedNumbers("GELREF1", {1}).back(), 8);
  // Taken at (0, 3, 4.5), halfway between the two nodes.
  EXPECT_EQ(storedNumbers("GELREF1", {2}).back(), 9);
  EXPECT_EQ(storedNumbers("GELREF1", {3}).back(), 0);
  EXPECT_EQ(storedNumbers("BNDOF", {1}), (std::vector<double>{5, 1, 0, 0, 0}));
  // The radius points along y.
  EXPECT_EQ(storedNumbers("BNTRCOS", {9}),
            (std::vector<double>{11, 9, 0, -1, 0, 1, 0, 0, 0, 0, 1}));
  EXPECT_EQ(READ.leftOut().at("missing transformations of elements"), 1);
  EXPECT_EQ(READ.leftOut().at("missing transformations of nodes"), 1);
}

}  // namespace
}  // namespace quandel
