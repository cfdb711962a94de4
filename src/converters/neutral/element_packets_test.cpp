/*
 * Checks how elements go out to neutral files and come back. The writing tests store model
 * records, run PAPP02 or PAPM02 and compare the whole text, card by card; the reading tests hand
 * card text to PAGP02 and compare the stored records. Both sides use the same nodes in a row along
 * x and the same helper for the first cards, so one beam can be followed in both directions.
 * Losses are checked through the counts of what was left out, since the status stays 0 for them.
 */
#include "converters/neutral/element_packets.h"

#include "testing/neutral_files.h"

namespace quandel {
namespace {

// The header, and the first data card behind its node count.
std::string element(std::initializer_list<int> header, std::initializer_list<int> card,
                    std::initializer_list<double> orientation = {0, 0, 0}) {
  // The third header number is the count of data cards and the fourth that of the values behind
  // the nodes. {70, 2, 4, 6, ...} is thus element 70 with four cards: this one, the nodes, and two
  // for six values.
  return " 2" + numbers(header) + "\n" + numbers(card) + reals(orientation) + "\n";
}

class NeutralElementPackets : public NeutralFiles {
 protected:
  // Nodes 10, 20 ... along x, one unit apart.
  void storeNodes(int count) {
    // A double, because the records are braced lists of double, into which an int variable would
    // not go without a cast. Node i gets the external number 10 i and x = i - 1.
    for (double i = 1; i <= count; ++i)
      store({{"GNODE", {5, 10 * i, i, 6, 123456}}, {"GCOORD", {5, i, i - 1, 0, 0}}});
  }
  // The counterpart of storeNodes for reading: the nodes go into the state, not into records.
  static void addNodes(ReadState& state, int count) {
    for (int i = 1; i <= count; ++i)
      state.addNode(10 * i, {10 * i, 6, {static_cast<float>(i - 1), 0, 0}});
  }
  std::string write(int fileType, int status = 0) {
    WriteState WRITE = startWriting(fileType);
    EXPECT_EQ(PAPP02(WRITE), status) << messages.text();
    // Copied out, as the state ends with this function and the tests look at the counts
    // afterwards.
    leftOut = WRITE.leftOut();
    return written();
  }
  std::map<std::string, int, std::less<>> leftOut;
};

// The -1 in GELREF1 sends the reader to a list with one number for each end, behind the fixed part
// of the record.
TEST_F(NeutralElementPackets, BeamTellsItsAxesReleasesAndOffsets) {
  storeNodes(2);
  store({{"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},
         // Fixations 1 and none, no offset and number 5.
         {"GELREF1", {17, 1, 3, 0, 0, 0, 0, 0, 0, 4, -1, -1, 9, 1, 0, 0, 5}},
         {"GUNIVEC", {5, 9, 0, 0, 1}},
         {"GECCEN", {5, 5, 0, 0.5, 0}},
         {"BELFIX", {11, 1, 1, 0, 0, 1, 1, 1, 1, 0, 0}}});
  // The end moved to (1, 0.5, 0): the orientation point is (-1, -0.5, 0) x (0, 0, 1).
  const std::string offsets = reals({0, 0, 0, 1, 0.5}) + "\n" + reals({0}) + "\n";
  // The six values are the places of both ends, not the offsets: (0, 0, 0) and (1, 0.5, 0), of
  // which five fit on the first card. The release 11 stands for 000011: the last two of the six
  // fixation values are 0, so freedoms 5 and 6 are free.
  EXPECT_EQ(write(patranFile), element({70, 2, 4, 6, 0, 0, 0, 0}, {2, 1, 1, 0}, {-0.5, 1, 0}) +
                                   numbers({10, 20, 11, 0}) + "\n" + offsets);
  EXPECT_TRUE(leftOut.empty());
  // This dialect differs by the 1 in the header, the 0 behind the node count and one more field
  // between the nodes and the releases.
  EXPECT_EQ(write(intergraphFile), element({70, 2, 4, 6, 1, 0, 0, 0}, {2, 0, 1, 0}, {-0.5, 1, 0}) +
                                       numbers({10, 20, 0, 11, 0}) + "\n" + offsets);
}

// Here the fixation number stands in the fixed part of GELREF1 in place of -1, so 2 holds for both
// ends. Of its values -1, -1, -1, 0, 500, -1 the fourth and fifth are not rigid, which gives
// 000110, written as 110.
TEST_F(NeutralElementPackets, OneFixationHoldsForBothEnds) {
  storeNodes(2);
  store({{"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 2, 0, 0}},
         {"BELFIX", {11, 2, 2, 0, 0, -1, -1, -1, 0, 500, -1}}});
  // Without axes the beam goes out with its first end as orientation point.
  EXPECT_EQ(write(patranFile),
            element({70, 2, 2, 0, 0, 0, 0, 0}, {2, 1, 1, 0}) + numbers({10, 20, 110, 110}) + "\n");
  EXPECT_TRUE(messages.has("Local coordinate system is undefined"));
  EXPECT_TRUE(leftOut.empty());
  (void)write(intergraphFile);  // which has no place for the stiffness 500
  EXPECT_EQ(leftOut.count("partly fixed ends of beams"), 1U);
}

// Element 70 names a fixation, an eccentricity and a unit vector that are not stored, and element
// 80 has no GELREF1 at all. Both must still go out with their nodes.
TEST_F(NeutralElementPackets, WhatTheModelDoesNotHaveIsLeftOut) {
  storeNodes(2);
  store({{"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},
         {"GELREF1", {15, 1, 3, 0, 0, 0, 0, 0, 0, 4, -1, 5, 9, 6, 0}},
         {"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},  // which refers to nothing
         {"MISOSEL", {6, 3, 2.1e11, 0.3, 7850, 0}}});
  const std::string cards =
      element({70, 2, 2, 0, 0, 0, 0, 0}, {2, 1, 1, 0}) + numbers({10, 20, 0, 0}) + "\n" +
      element({80, 2, 2, 0, 0, 0, 0, 0}, {2, 1, 0, 0}) + numbers({10, 20}) + "\n";
  // Both elements have two data cards and no values behind the nodes, as the offset of the first
  // could not be found.
  EXPECT_EQ(write(patranFile), cards) << messages.text();
  EXPECT_EQ(leftOut,
            (std::map<std::string, int, std::less<>>{{"eccentricities", 1},
                                                     {"end releases", 1},
                                                     {"local coordinate systems of beams", 1},
                                                     {"properties of elements", 1}}));
}

TEST_F(NeutralElementPackets, AxesThatTurnAlongABeamAreCounted) {
  storeNodes(2);
  store({{"GUNIVEC", {5, 1, 0, 0, 1}},
         {"GUNIVEC", {5, 2, 0, 1, 1}},
         {"GUNIVEC", {5, 3, 0.5, 0, 1}}});  // oblique, but in the same plane
  // Makes elements 72 and 73, each with unit vector 1 at its first end and vector 2 or 3 at its
  // second.
  for (const double last : {2, 3}) {
    store({{"GELMNT1", {7, 70 + last, last - 1, 15, 0, 1, 2}},
           {"GELREF1", {15, last - 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, -1, 1, last}}});
  }
  (void)write(patranFile);
  // Only element 72 counts: (0, 1, 1) is turned by 45 degrees about the beam. For element 73,
  // (0.5, 0, 1) x (1, 0, 0) is (0, 1, 0), the same y axis as with (0, 0, 1).
  EXPECT_EQ(leftOut.at("local coordinate systems that turn along beams"), 1) << messages.text();
}

TEST_F(NeutralElementPackets, OtherTypesHaveTheirOwnCards) {
  storeNodes(3);
  store({{"BNTRCOS", {11, 7, 1, 0, 0, 0, 1, 0, 0, 0, 1}},
         {"GELMNT1", {6, 1, 1, 18, 0, 2}},  // spring to ground with axes 7
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7}},
         {"GELMNT1", {8, 2, 2, 25, 0, 1, 2, 3}},  // shell with an offset
         {"GELREF1", {13, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, 5, 0}},
         {"GELMNT1", {9, 3, 3, 27, 0, 1, 2, 3, 1}},  // no counterpart
         {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0}}});
  // The spring to ground repeats its only node, as a bar needs two, and has its axes 7 in the last
  // field. The element without counterpart keeps its number, with shape 0, no nodes and an empty
  // node card, so that the two promised cards are there.
  EXPECT_EQ(write(patranFile),
            element({1, 2, 2, 0, 0, 0, 0, 0}, {2, 11, 2, 7}) + numbers({20, 20}) + "\n" +
                element({2, 3, 2, 0, 0, 0, 0, 0}, {3, 1, 1, 0}) + numbers({10, 20, 30}) + "\n" +
                element({3, 0, 2, 0, 0, 0, 0, 0}, {0, 0, 0, 0}) + "\n");
  EXPECT_EQ(leftOut.count("eccentricities"), 1U);
  EXPECT_EQ(leftOut.count("elements without counterpart"), 1U);
  (void)write(intergraphFile);
  EXPECT_TRUE(messages.has("       1 elements of type GSPR stand in the file"));
}

TEST_F(NeutralElementPackets, NodeMassesFollowAsElements) {
  storeNodes(2);
  store({{"BNMASS", {6, 1, 3, 5, 5, 5}}, {"BNMASS", {6, 2, 3, 6, 6, 6}}});
  WriteState WRITE = startWriting(patranFile);
  // Elements go on from 500 and properties from 4, so the two masses become 501 and 502 with
  // properties 5 and 6.
  WRITE.ELEMINIT = 500;
  WRITE.properties.count = 4;
  ASSERT_EQ(PAPM02(WRITE), 0);
  EXPECT_EQ(written(), element({501, 2, 2, 0, 0, 0, 0, 0}, {2, 13, 5, 0}) + numbers({10, 10}) +
                           "\n" + element({502, 2, 2, 0, 0, 0, 0, 0}, {2, 13, 6, 0}) +
                           numbers({20, 20}) + "\n");
  EXPECT_TRUE(messages.has("Number of point masses converted to elements :        2"));
}

// --- reading

TEST_F(NeutralElementPackets, BeamsOfBothDialectsAreStoredAlike) {
  for (const int FILETYPE : {patranFile, intergraphFile}) {
    // A file of its own for each dialect, so that the element and what it refers to have the
    // number 1 in both rounds.
    files.open(FILETYPE + 1, "NEW");
    ReadState READ(FILETYPE, unit);
    addNodes(READ, 2);
    const bool isPatran = FILETYPE == patranFile;
    // Only the Intergraph cards have a blank field of eight columns between the nodes and the
    // releases. A reader that did not skip it would give the releases to the wrong end.
    const std::string cards =
        element({70, 2, 4, 6, 0, 0, 0, 0}, {2, isPatran ? 1 : 0, 8, 0}, {-0.5, 1, 0}) +
        numbers({10, 20}) + (isPatran ? "" : "        ") + numbers({11, 0}) + "\n" +
        reals({0, 0, 0, 1, 0.5}) + "\n" + reals({0}) + "\n";
    ASSERT_EQ(readPacket(READ, cards, PAGP02), 0) << messages.text();
    EXPECT_EQ(storedNumbers("GELMNT1", {1}), (std::vector<double>{7, 70, 1, 15, 0, 1, 2}));
    // The first end has no offset, the second one no releases.
    EXPECT_EQ(storedNumbers("GELREF1", {1}),
              (std::vector<double>{17, 1, 0, 0, 0, 0, 0, 0, 0, 8, -1, -1, 1, 1, 0, 0, 1}));
    // The beam runs along (1, 0.5, 0), and its cross product with the orientation (-0.5, 1, 0) is
    // (0, 0, 1.25), stored with length 1.
    EXPECT_EQ(storedNumbers("GUNIVEC", {1}), (std::vector<double>{5, 1, 0, 0, 1}));
    // The release 11 comes back as 1, 1, 1, 1, 0, 0: fixed in the first four freedoms, free in the
    // last two.
    EXPECT_EQ(storedNumbers("BELFIX", {1}),
              (std::vector<double>{11, 1, 1, 0, 0, 1, 1, 1, 1, 0, 0}));
    // The end at (1, 0.5, 0) less its node at (1, 0, 0).
    EXPECT_EQ(storedNumbers("GECCEN", {1}), (std::vector<double>{5, 1, 0, 0.5, 0}));
    EXPECT_EQ(READ.elementsBySection.of(8), std::vector<int>{1});
  }
}

TEST_F(NeutralElementPackets, ACardinalPointBesideTheMiddleIsCounted) {
  ReadState READ(intergraphFile, unit);
  addNodes(READ, 2);
  // The order matters: each round first checks that nothing has been counted so far, so 8, the
  // only point that counts, has to be last.
  for (const int point : {0, 5, 10, 8}) {
    EXPECT_TRUE(READ.leftOut().empty()) << messages.text();
    const std::string cards = element({70 + point, 2, 2, 0, 0, 0, 0, 0}, {2, 0, 8, 0}, {0, 1, 0}) +
                              numbers({10, 20, 0, 0, 0, 0, 0, 0, point, 0}) + "\n";
    ASSERT_EQ(readPacket(READ, cards, PAGP02), 0) << messages.text();
  }
  EXPECT_EQ(READ.leftOut().at("attributes of line elements"), 1);
}

// Node 10 has all six freedoms and node 20 only 1, 3 and 5. Both carry a spring to ground, and
// only the second one counts.
TEST_F(NeutralElementPackets, MatricesOfNodesWithOtherFreedomsAreCounted) {
  storeNodes(1);
  store({{"GNODE", {5, 20, 2, 3, 135}},
         {"GCOORD", {5, 2, 1, 0, 0}},
         {"GELMNT1", {6, 1, 1, 18, 0, 1}},
         {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}},
         {"GELMNT1", {6, 2, 2, 18, 0, 2}},
         {"GELREF1", {13, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}}});
  (void)write(patranFile);
  EXPECT_EQ(leftOut.at("directions of springs, dampers and masses"), 1);
}

TEST_F(NeutralElementPackets, AxesOfABeamAreThoseBetweenItsOffsetEnds) {
  ReadState READ(patranFile, unit);
  addNodes(READ, 2);
  // From (0, 0, 1) to (1, 0, 1): towards (0, 1, 2) its y axis rises by 45 degrees.
  const std::string cards = element({70, 2, 4, 6, 0, 0, 0, 0}, {2, 1, 8, 0}, {0, 1, 2}) +
                            numbers({10, 20}) + "\n" + reals({0, 0, 1, 1, 0}) + "\n" + reals({1}) +
                            "\n";
  // The direction counts from the offset end: (0, 1, 2) - (0, 0, 1) = (0, 1, 1), and z = (1, 0, 0)
  // x (0, 1, 1) = (0, -1, 1) before normalising. Counted from the node, z would be near (0, -0.89,
  // 0.45).
  ASSERT_EQ(readPacket(READ, cards, PAGP02), 0) << messages.text();
  const std::vector<double> z = storedNumbers("GUNIVEC", {1});
  // An assertion, because the next lines index into it, and a record that is not there comes back
  // empty.
  ASSERT_EQ(z.size(), 5U);
  EXPECT_NEAR(z[3], -std::sqrt(0.5), 1.0E-6);
  EXPECT_NEAR(z[4], std::sqrt(0.5), 1.0E-6);
}

TEST_F(NeutralElementPackets, BeamOfThreeNodesHasItsEndsAtTheFirstAndTheThird) {
  ReadState READ(patranFile, unit);
  addNodes(READ, 3);
  // The card has the two ends first and the middle node last: 10, 30, 20.
  const std::string cards = element({5, 2, 4, 6, 0, 0, 0, 0}, {3, 1, 8, 0}, {0, 1, 0}) +
                            numbers({10, 30, 20, 0, 1}) + "\n" + reals({0, 0, 1, 2, 0}) + "\n" +
                            reals({1}) + "\n";
  ASSERT_EQ(readPacket(READ, cards, PAGP02), 0);
  // The model has the nodes in their order along the beam, so the last two change places.
  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (std::vector<double>{8, 5, 1, 23, 0, 1, 2, 3}));
  // The lists behind the fixed part have a number for each node, with 0 for the middle one:
  // fixations 0, 0, 1 and eccentricities 1, 0, 2. Both ends are moved by (0, 0, 1), yet each has
  // its own GECCEN.
  EXPECT_EQ(storedNumbers("GELREF1", {1}),
            (std::vector<double>{19, 1, 0, 0, 0, 0, 0, 0, 0, 8, -1, -1, 1, 0, 0, 1, 1, 0, 2}));
}

TEST_F(NeutralElementPackets, MassesAndSpringsOfOneNode) {
  ReadState READ(patranFile, unit);
  addNodes(READ, 1);
  ASSERT_EQ(
      readPacket(READ, element({1, 2, 2, 0, 0, 0, 0, 0}, {2, 13, 8, 0}) + numbers({10, 10}) + "\n",
                 PAGP02),
      0);
  // The card names node 10 twice, but the stored mass has it once.
  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (std::vector<double>{6, 1, 1, 11, 0, 1}));
  // The property number 8 of a mass goes to the third place of GELREF1; that of the spring below,
  // 9, goes to the tenth, where beams have theirs.
  EXPECT_EQ(storedNumbers("GELREF1", {1}),
            (std::vector<double>{13, 1, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  ASSERT_EQ(
      readPacket(READ, element({2, 2, 2, 0, 0, 0, 0, 0}, {2, 11, 9, 6}) + numbers({10}) + "\n",
                 PAGP02),
      0);
  // The card promises two nodes but gives one. The empty second place means the ground, so a
  // spring to ground is stored.
  EXPECT_EQ(storedNumbers("GELMNT1", {2}), (std::vector<double>{6, 2, 2, 18, 0, 1}));
  EXPECT_EQ(storedNumbers("GELREF1", {2}),
            (std::vector<double>{13, 2, 0, 0, 0, 0, 0, 0, 0, 9, 0, 0, 6}));
}

TEST_F(NeutralElementPackets, WhatHasNoCounterpartIsNamedAndPassed) {
  ReadState READ(patranFile, unit);
  addNodes(READ, 9);
  const std::string nine = numbers({10, 20, 30, 40, 50, 60, 70, 80, 90}) + "\n";
  // Nine nodes on a QUAD: the status is 0, so the packets behind it can still be read.
  ASSERT_EQ(readPacket(READ, element({1, 4, 2, 0, 0, 0, 0, 0}, {9, 0, 8, 0}) + nine, PAGP02), 0);
  EXPECT_TRUE(messages.has("SHAPE/NODES/CONFIG as QUAD / 9/ 1"));
  EXPECT_TRUE(messages.has("Element number        1 ignored"));
  // As written for an element that PATRAN does not have.
  ASSERT_EQ(readPacket(READ, element({2, 0, 1, 0, 0, 0, 0, 0}, {0, 0, 0, 0}) + "\n", PAGP02), 0);
  EXPECT_EQ(READ.leftOut().at("elements"), 2);
  // A strange configuration becomes the usual one; its number is the first in the model.
  ASSERT_EQ(
      readPacket(READ, element({3, 2, 2, 0, 0, 0, 0, 0}, {2, 5, 8, 0}) + numbers({10, 20}) + "\n",
                 PAGP02),
      0);
  EXPECT_EQ(storedNumbers("GELMNT1", {1}), (std::vector<double>{7, 3, 1, 15, 0, 1, 2}));
  EXPECT_TRUE(messages.has("Local coordinate system is undefined"));
  // The orientation point (0, 0, 0) is the first end itself and gives no direction, so no unit
  // vector is stored.
  EXPECT_EQ(storedNumbers("GUNIVEC", {1}), std::vector<double>{});
  // One value behind the nodes is no place of an end.
  ASSERT_EQ(readPacket(READ,
                       element({4, 2, 3, 1, 0, 0, 0, 0}, {2, 1, 8, 0}, {0, 0, 5}) +
                           numbers({10, 20}) + "\n" + reals({0.5}) + "\n",
                       PAGP02),
            0);
  EXPECT_TRUE(messages.has("Element eccentricities are neglected"));
  // Two ends need six values. With one, the offsets are dropped and counted, but the element is
  // read.
  EXPECT_EQ(READ.leftOut().at("eccentricities"), 1);
}

TEST_F(NeutralElementPackets, RefusesWhatCannotBeMeant) {
  ReadState READ(patranFile, unit);
  addNodes(READ, 2);
  const std::string card = element({1, 3, 2, 0, 0, 0, 0, 0}, {3, 0, 8, 0});
  // Node 30 was not added. An element without counterpart is passed over, but one that names an
  // unknown node ends the reading.
  EXPECT_EQ(readPacket(READ, card + numbers({10, 20, 30}) + "\n", PAGP02), fatalInconsistency);
  EXPECT_TRUE(messages.has("External node number       30 not found"));
  // Node counts that no element can have, below and far above the range; the larger one fills
  // eight columns.
  for (const int count : {-1, 99999999}) {
    EXPECT_EQ(readPacket(READ, element({1, 3, 2, 0, 0, 0, 0, 0}, {count, 0, 8, 0}) + "\n", PAGP02),
              fatalInconsistency);
  }
  // The header promises two data cards, but the text ends after the first, before the nodes.
  EXPECT_EQ(readPacket(READ, card, PAGP02), endOfNeutralFile);
}

}  // namespace
}  // namespace quandel
