/*
 * Builds a small model in memory, hands kept loads to NEUBLE and checks the numbers of the stored
 * records, the messages and the counts of what was left out. A test first calls `mean` to say how
 * load set slot 4 reads its loads, then `convert` to put one load on one element and run the
 * conversion. Stored records and left-out counts add up within a test, so later expectations
 * include the results of earlier calls. Expected records begin with their own length.
 */
#include "converters/neutral/patran/element_loads.h"

#include "foundation/elements/element_types.h"
#include "testing/neutral_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Elements 70 to 73: a shell of 4 nodes in the plane z = 0, a solid of 8 nodes, a beam along y and
// a beam of three nodes.
class NeutralElementLoads : public NeutralFiles {
 protected:
  ReadState READ{patranFile, unit};
  NeutralElementLoads() {
    const std::array<std::array<float, 3>, 8> places{
        {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}};
    // The file's node numbers are 10 to 80, while the stored records count nodes from 1 to 8, so a
    // mix-up of the two numberings shows.
    for (int i = 0; i < 8; ++i) READ.addNode(10 * (i + 1), {10 * (i + 1), 6, places[i]});
    for (double i = 1; i <= 8; ++i) {
      const auto& [x, y, z] = places[i - 1];
      store({{"GCOORD", {5, i, x, y, z}}});
    }
    // After the length come the file's number of the element, its internal number, its type, a
    // zero and its nodes. The last number of GELREF1 names the GUNIVEC record with the beam's
    // local z axis: 3 is global x here.
    store({{"GELMNT1", {9, 70, 1, 24, 0, 1, 2, 3, 4}},
           {"GELMNT1", {13, 71, 2, 21, 0, 1, 2, 3, 4, 5, 6, 7, 8}},
           {"GELMNT1", {7, 72, 3, 15, 0, 1, 4}},
           {"GELREF1", {13, 3, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 3}},
           {"GUNIVEC", {5, 3, 1, 0, 0}},
           {"GELMNT1", {8, 73, 4, 23, 0, 1, 2, 4}},
           {"GELREF1", {13, 4, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 3}},
           {"GELMNT1", {7, 74, 5, 15, 0, 1, 4}},  // without axes
           {"GELREF1", {13, 5, 3, 0, 0, 0, 0, 0, 0, 4, 0, 0, 0}}});
    for (const auto& [number, type] : {std::pair{70, 24}, {71, 21}, {72, 15}, {73, 23}, {74, 15}})
      READ.addElement(number, {number, type});
    // Slot 4 is the one that `convert` puts into its loads, so its load case is the first key of
    // the records read back.
    LCSLOTS[4].loadCase = 1;
  }
  void mean(int interpretation, std::array<float, 3> components = {1, 1, 1}, int coordinates = 0) {
    LCSLOTS[4].interpretation = interpretation;
    LCSLOTS[4].components = components;
    LCSLOTS[4].coordinates = coordinates;
  }
  // COMPONENT: 1 to 3. Without flags the one value is for the whole element.
  void convert(int element, int kind, int component, std::array<std::int8_t, 8> nodes,
               std::vector<float> values, int face = 0) {
    // `element` is the internal number, 1 for element 70. The last two numbers tell a value for
    // the whole element from values at the flagged nodes, and the size must be read before
    // `values` is moved from.
    KeptLoad load{4, element, kind, values.size() == 1 ? 1 : 0, values.size() == 1 ? 0 : 1};
    load.components[component - 1] = 1;
    load.nodes = nodes;
    load.face = face;
    load.values = std::move(values);
    // Replaces the previous load, so that NEUBLE doesn't convert it a second time.
    READ.keptLoads = {load};
    EXPECT_EQ(NEUBLE(READ), 0) << messages.text();
  }
  // Sums over all kinds of loss, so a test also notices one that it did not expect.
  int leftOut() const {
    int count = 0;
    for (const auto& [kind, number] : READ.leftOut()) count += number;
    return count;
  }
  static constexpr std::array<std::int8_t, 8> shell{1, 1, 1, 1};
};

TEST_F(NeutralElementLoads, PressureOnAShellKeepsItsSign) {
  mean(normalLoads);
  convert(1, 1, 3, shell, {1, -2, 3, 4});
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}), (Numbers{13, 1, 1, 0, 0, 1, 4, 0, 2, 1, -2, 3, 4}));
  EXPECT_EQ(leftOut(), 0);
  convert(1, 1, 3, {}, {9});  // the whole element has only one face
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}).size(), 26U);
  EXPECT_EQ(leftOut(), 0);
  // A value for the element, and others at its nodes.
  READ.keptLoads[0].values = {9, 9, 9, 9, 8};
  // The kept load is still there after the first run and is converted again: the value of the
  // element is stored, those at the nodes are counted as left out.
  EXPECT_EQ(NEUBLE(READ), 0);
  EXPECT_EQ(READ.leftOut().at("values of distributed loads at nodes"), 1);
  convert(1, 1, 1, shell, {5});  // along the surface
  EXPECT_TRUE(messages.has("Non-zero tractional load is found for NORMAL/HYDRO load"));
  // Three records of 13 numbers; the load along the surface added none.
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}).size(), 39U);
  EXPECT_EQ(leftOut(), 2);
}

TEST_F(NeutralElementLoads, VectorsAndComponentsAreScaledAndTurned) {
  mean(vectorLoads, {0, 0, -1}, globalCoordinates);
  convert(1, 1, 3, shell, {5});
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}),
            (Numbers{21, 1, 2, 0, 0, 1, 12, 0, 2, 0, 0, -5, 0, 0, -5, 0, 0, -5, 0, 0, -5}));
  // The vector alone gives the direction: 5 and -5 both end as -5 along z, and the lost sign is
  // counted.
  convert(1, 1, 3, shell, {-5});
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}).back(), -5);
  EXPECT_EQ(READ.leftOut().at("signs of loads along a vector"), 1);
  // Frame 9 has its first axis along global y.
  READ.frames[9] = {1, {}, {}, {}, {0, 1, 0, -1, 0, 0, 0, 0, 1}};
  mean(componentLoads, {2, 2, 2}, 9);
  convert(1, 0, 1, {0, 1, 1}, {3, 4});  // on the edge between nodes 2 and 3
  // Component 1 runs along global y in frame 9, and the scale of 2 makes 6 and 8 of the values 3
  // and 4.
  EXPECT_EQ(storedNumbers("BELLO2", {1, 1}),
            (Numbers{16, 1, 0, 0, 0, 1, 6, 0, 2, 0, 0, 6, 0, 0, 8, 0}));
  mean(componentLoads, {1, 1, 1}, 99);
  convert(1, 0, 1, {1, 1}, {3, 4});
  EXPECT_TRUE(messages.has("Load transformation problems for element       70"));
  EXPECT_EQ(leftOut(), 2);
}

TEST_F(NeutralElementLoads, FacesOfSolidsHaveTheirNormal) {
  mean(normalLoads);
  // The face of nodes 1, 2, 6 and 5 is the second one here; the file calls it 4: component 2, -1.
  convert(2, 1, 2, {1, 1, 0, 0, 1, 1}, {7}, 4);
  // The second of six faces has four digits behind its 1, hence 10000. The load of 7 points along
  // positive y, into the block at y = 0, so outwards it is -7.
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 2}),
            (Numbers{13, 1, 1, 0, 0, 2, 4, 0, 10000, -7, -7, -7, -7}));
  // Three loads that must be refused: one along the face instead of across it, a face number out
  // of range, and flags of three corners, which name no face.
  convert(2, 1, 1, {1, 1, 0, 0, 1, 1}, {7}, 4);
  convert(2, 1, 2, {1, 1, 0, 0, 1, 1}, {7}, 7);
  EXPECT_TRUE(messages.has("Illegal face number      7 ( must be in range 1 to 6)"));
  convert(2, 1, 2, {1, 1, 0, 0, 1, 0}, {7}, 4);
  EXPECT_TRUE(messages.has("Non-consistent side information"));
  EXPECT_EQ(leftOut(), 3);
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 2}).size(), 13U);
}

// The value on a face points along an axis of the element. What arrives points outwards.
TEST_F(NeutralElementLoads, PressuresOnASolidKeepTheirResultant) {
  // In the order of the file's face numbers: for each axis the face at 1, then the one at 0.
  // Values along an axis simply add up, to 0, 11 and -2 for normal loads.
  const struct {
    int component;
    std::array<std::int8_t, 8> corners;
    float value;
  } faces[] = {{1, {0, 1, 1, 0, 0, 1, 1, 0}, -5}, {1, {1, 0, 0, 1, 1, 0, 0, 1}, 5},
               {2, {0, 0, 1, 1, 0, 0, 1, 1}, 7},  {2, {1, 1, 0, 0, 1, 1, 0, 0}, 4},
               {3, {0, 0, 0, 0, 1, 1, 1, 1}, -3}, {3, {1, 1, 1, 1, 0, 0, 0, 0}, 1}};
  for (const int interpretation : {normalLoads, hydroLoads}) {
    // Gives each interpretation a load case of its own, so the records of the first pass are not
    // read in the second.
    LCSLOTS[4].loadCase = interpretation;
    mean(interpretation);
    const bool isWater = interpretation == hydroLoads;
    std::array<float, 3> expected{}, resultant{};
    for (int face = 1; const auto& [component, corners, value] : faces) {
      // Water pressure takes only +1 or -1, so just the sign of the value is used.
      const float given = isWater ? std::copysign(1.0F, value) : value;
      convert(2, 1, component, corners, {given}, face++);
      expected[component - 1] += given;
    }
    Numbers all = storedNumbers("BEUSLO", {interpretation, 2});
    // The first number of a record is its length, which leads to the next record.
    for (auto record = all.begin(); record != all.end(); record += std::ptrdiff_t(*record)) {
      // The side has a digit for each face; its middle lies outside the block's centre.
      const int side = static_cast<int>(record[8]);
      // The number of digits gives the face back: 10000 has five, so it is face 2.
      const int number = 6 - static_cast<int>(std::to_string(side).size()) + 1;
      std::vector<int> nodes;
      ASSERT_EQ(ELTFAC(21, number, nodes), 0);
      for (std::size_t i = 0; i < 3; ++i) {
        float middle = 0;
        for (const int node : nodes) middle += READ.nodes[node - 1].position[i] / 4;
        // Turns the middle into the outward normal: 1 becomes 1, 0 becomes -1, and 0.5 along the
        // other two axes becomes 0. All corners have the same value, so the first one is enough.
        resultant[i] += (2 * middle - 1) * static_cast<float>(record[9]);
      }
    }
    EXPECT_EQ(resultant, expected);
  }
  EXPECT_EQ(leftOut(), 0);
}

TEST_F(NeutralElementLoads, MomentsAreToldAndCounted) {
  mean(componentLoads);
  convert(3, 0, 5, {1, 1}, {3, 4});
  EXPECT_TRUE(messages.has("Distributed moments on element       72 are not translated"));
  EXPECT_EQ(READ.leftOut().at("distributed moments"), 1);
  EXPECT_TRUE(storedNumbers("BELOAD1", {1, 3}).empty());
}

TEST_F(NeutralElementLoads, NodesBetweenCornersTakeTheMean) {
  store({{"GELMNT1", {13, 75, 6, 28, 0, 1, 2, 3, 4, 5, 6, 7, 8}}});  // a shell of 8 nodes
  READ.addElement(75, {75, 28});
  mean(normalLoads);
  // The corners are nodes 1, 3, 5 and 7. Node 8 lies between the last and the first, so it takes
  // (8 + 1) / 2 = 4.5.
  convert(6, 1, 3, shell, {1, 2, 4, 8});
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 6}),
            (Numbers{17, 1, 1, 0, 0, 6, 8, 0, 2, 1, 1.5, 2, 3, 4, 6, 8, 4.5}));
}

TEST_F(NeutralElementLoads, WaterPressureHasADirectionOnly) {
  mean(hydroLoads);
  convert(1, 1, 3, shell, {-1});
  // One value stands for the whole face, not one for each node, so the record has 10 numbers.
  EXPECT_EQ(storedNumbers("BEUSLO", {1, 1}), (Numbers{10, 1, 3, 0, 0, 1, 1, 0, 2, -1}));
  convert(1, 1, 3, shell, {0.5});
  EXPECT_TRUE(messages.has("HYDRO pressure direction information must be +1 or -1 only"));
  EXPECT_EQ(leftOut(), 1);
}

TEST_F(NeutralElementLoads, BeamsHaveTheirOwnAxesAndNoScale) {
  mean(componentLoads, {2, 2, 2});
  // Along global y with z along global x: its local y axis is global z.
  convert(3, 0, 2, {1, 1}, {3, 4});
  // Component 2 arrives along global z as 3 and 4, not 6 and 8: the scale of the slot is not used
  // for beams.
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 3}),
            (Numbers{16, 1, 1, 0, 0, 3, 0, 0, 6, 0, 0, 0, 3, 0, 0, 4}));
  convert(4, 0, 1, {1, 1}, {3, 4});  // the middle takes the mean
  EXPECT_EQ(storedNumbers("BELOAD1", {1, 4}),
            (Numbers{19, 1, 1, 0, 0, 4, 0, 0, 9, 0, 0, 3, 0, 0, 3.5, 0, 0, 4, 0}));
  EXPECT_EQ(LCSLOTS[4].counts[beamLoads], 2);
  convert(5, 0, 1, {1, 1}, {3, 4});
  EXPECT_TRUE(messages.has("Element transformation is missing"));
  // A load on a face can't go on a beam, which has none.
  convert(3, 1, 3, {1, 1}, {3, 4});
  EXPECT_TRUE(messages.has("Element type not implemented"));
  EXPECT_EQ(leftOut(), 2);
}

TEST_F(NeutralElementLoads, OtherLoadCasesHaveNone) {
  mean(gravityLoads);
  convert(1, 1, 3, shell, {1});
  EXPECT_TRUE(messages.has("No element loads must exist for the GRAVITY     loadcase"));
  EXPECT_EQ(leftOut(), 1);
  // `next` links a second slot to the same load set. Its load case 2 gets the record, and the load
  // no longer counts as left out.
  LCSLOTS[4].next = 1001;  // unless another one of the load set takes them
  LCSLOTS[1001] = {2, normalLoads};
  convert(1, 1, 3, shell, {1});
  EXPECT_EQ(leftOut(), 1);
  EXPECT_EQ(storedNumbers("BEUSLO", {2, 1}).size(), 13U);
  mean(componentLoads, {1, 1, 1}, geometryCoordinates);
  // Built by hand, since `convert` expects NEUBLE to return 0.
  KeptLoad load{4, 1, 1, 1, 0};
  load.nodes = shell;
  load.components[2] = 1;
  READ.keptLoads = {load, load};
  EXPECT_EQ(NEUBLE(READ), 1);  // nothing is known of the geometry
  EXPECT_TRUE(messages.has("Not all of the        2 instances in packet 6"));
}

}  // namespace
}  // namespace quandel
