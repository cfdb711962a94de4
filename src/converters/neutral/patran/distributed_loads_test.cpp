#include "converters/neutral/patran/distributed_loads.h"

#include "converters/neutral/beam_loads.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class NeutralBeamLoads : public NeutralFiles {
 protected:
  // Beam 70 along y, 4 long. Its unit vector leans by 45 degrees: the local z axis is global x.
  void storeBeam() {
    store({{"GNODE", {5, 10, 1, 6, 123456}},
           {"GNODE", {5, 20, 2, 6, 123456}},
           {"GCOORD", {5, 1, 0, 0, 0}},
           {"GCOORD", {5, 2, 0, 4, 0}},
           {"GELMNT1", {7, 70, 1, 15, 0, 1, 2}},
           {"GELREF1", {13, 1, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 9}},
           {"GUNIVEC", {5, 9, 1, 1, 0}}});
  }
  std::string write(int status = 0) {
    WriteState WRITE = startWriting(patranFile);
    EXPECT_EQ(PAPP06(WRITE), status) << messages.text();
    leftOut = WRITE.leftOut();
    return written();
  }
  std::map<std::string, int, std::less<>> leftOut;
};

TEST_F(NeutralBeamLoads, StandAlongTheLocalAxes) {
  storeBeam();
  // x, y, z are local z, x and -y ... of a beam whose y axis is z cross x = global z.
  store({{"BELOAD1", {16, 3, 1, 0, 0, 1, 0, 0, 6, 0, 1, 2, 3, 4, 5, 6}}});
  EXPECT_EQ(write(), " 6" + numbers({70, 3, 3, 0, 0, 0, 0, 0}) + "\n00111100011000000 0\n" +
                         realCard({2, 3, 1, 5, 6}) + realCard({4}));
  EXPECT_TRUE(leftOut.empty());
}

TEST_F(NeutralBeamLoads, OnAPartOfABeamKeepForceAndMoment) {
  storeBeam();
  // 6 over the middle half: 3 over the whole length.
  store({{"BELOAD1", {16, 3, 1, 0, 0, 1, 1, 1, 6, 0, 0, 6, 0, 0, 6, 0}}});
  EXPECT_NE(write().find(realCard({3, 0, 0, 3, 0}) + realCard({0})), std::string::npos);
  EXPECT_EQ(leftOut["places of loads on parts of beams"], 1);

  // From 2 at node 1 to 0 half way: force 2, moment 4/3 about node 1. The full load a + (b - a) x/4
  // has force 2 (a + b) and moment 8/3 a + 16/3 b ... so a = 1.5 and b = -0.5.
  const std::array<float, 6> ends{0, 0, 0, 0, 4, 0};
  std::array<float, 6> values{2, 0, 0, 0, 0, 0};
  ASSERT_EQ(PAULOA(0, 2, ends, 70, values), 0);
  EXPECT_NEAR(values[0], 1.5, 1e-6);
  EXPECT_NEAR(values[3], -0.5, 1e-6);
  EXPECT_EQ(PAULOA(0, 2, std::array<float, 6>{}, 70, values), -1);
  EXPECT_TRUE(messages.has("Line load is given, but element      70 has no lenght"));
}

TEST_F(NeutralBeamLoads, OnAllButAThousandthOfABeamAreWhole) {
  storeBeam();
  store({{"BELOAD1", {16, 3, 1, 0, 0, 1, 0.001, 0.002, 6, 0, 0, 6, 0, 0, 6, 0}}});
  EXPECT_NE(write(), "");
  EXPECT_TRUE(leftOut.empty());
}

// The beam is 3 long behind an offset of 1 along it. 10 from 1 to 3 from the first node is 20.
TEST_F(NeutralBeamLoads, MeasuredFromTheNodesKeepTheirForce) {
  storeBeam();
  store({{"GECCEN", {5, 6, 0, 1, 0}},
         {"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},
         {"GELREF1", {15, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, -1, 9, 6, 0}},
         {"BELOAD1", {16, 3, 1, 0, 1, 2, 1, 1, 6, 0, 0, 0, 10, 0, 0, 10}}});
  const std::string cards = write();
  const std::size_t values = cards.find('\n', cards.find("0011110001")) + 1;
  const auto value = [&](std::size_t i) { return std::stod(cards.substr(values + i, 16)); };
  // Along local y (global z), at both ends: their mean times 3, and the moment about the first.
  const double first = value(16), last = std::stod(cards.substr(values + 64, 16));
  EXPECT_NEAR(3 * (first + last) / 2, 20, 1e-4) << cards;
  EXPECT_NEAR(9 * (first / 6 + last / 3), 20, 1e-4);
  EXPECT_EQ(leftOut["places of loads on parts of beams"], 1);
}

TEST_F(NeutralBeamLoads, OtherLoadsAreToldAndCounted) {
  storeBeam();
  store({{"GELMNT1", {7, 80, 2, 15, 0, 1, 2}},  // without axes
         {"GELREF1", {13, 2, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0}},
         {"GELMNT1", {8, 90, 3, 25, 0, 1, 2, 1}},
         {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 5, 0, 0, 0}}});
  const auto load = [](double type, double element, double from, double to) {
    return Row{"BELOAD1", {16, 1, type, 0, 0, element, from, to, 6, 0, 1, 1, 1, 1, 1, 1}};
  };
  store({load(2, 1, 0, 0), load(3, 1, 0, 0), load(-1, 1, 0, 0), load(1, 1, 3, 2), load(1, 2, 0, 0),
         load(1, 3, 0, 0)});
  EXPECT_EQ(write(), "");
  EXPECT_TRUE(messages.has("Cannot translate point load on element       70"));
  EXPECT_TRUE(messages.has("Element       90 is not a beam,"));
  EXPECT_EQ(leftOut["loads on beams"], 5);
  EXPECT_EQ(leftOut["loads on other elements than beams"], 1);
}

// --- reading

class NeutralKeptLoads : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralKeptLoads() { READ.addElement(70, {70, 24}); }
  int read(int element, int loadSet, const std::string& card, const std::string& values) {
    return readPacket(READ, " 6" + numbers({element, loadSet, 2}) + "\n" + card + "\n" + values,
                      PAGP06);
  }
};

TEST_F(NeutralKeptLoads, OnlyWhatSomeLoadCaseWants) {
  LCSLOTS[5].next = 1001;
  LCSLOTS[1001].interpretation = normalLoads;
  ASSERT_EQ(read(70, 5, "101001000111100000 0", realCard({1, 2, 3, 4})), 0) << messages.text();
  ASSERT_EQ(READ.keptLoads.size(), 1U);
  EXPECT_EQ(READ.keptLoads[0].values, (std::vector<float>{1, 2, 3, 4}));
  EXPECT_EQ(LCSLOTS[5].counts[surfaceLoads], 1);  // omitted
  EXPECT_EQ(LCSLOTS[1001].counts[surfaceLoads], 0);
  ASSERT_EQ(read(99, 6, "010111000000000000 0", realCard({1, 2, 3})), 0);  // nobody wants it
  EXPECT_EQ(READ.keptLoads.size(), 1U);
  EXPECT_EQ(LCSLOTS[6].counts[lineLoads], 1);

  READ.leaveOutElement(80);
  EXPECT_EQ(read(80, 5, "110001000000000000 0", realCard({1})), 0);
  EXPECT_EQ(read(99, 5, "110001000000000000 0", realCard({1})), fatalInconsistency);
  EXPECT_EQ(read(70, 1001, "110001000000000000 0", realCard({1})), fatalInconsistency);
  EXPECT_EQ(read(70, 0, "110001000000000000 0", realCard({1})), fatalInconsistency);
  EXPECT_TRUE(messages.has("Loadcase number      0 is negative"));
  EXPECT_EQ(READ.keptLoads.size(), 1U);
}

}  // namespace
}  // namespace quandel
