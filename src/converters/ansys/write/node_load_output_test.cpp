/*
 * Checks the command lines, counts and losses of the acceleration, force and support writers on
 * small models. A test stores records, calls fillStores to carry them into the ANSYS stores, and
 * then runs ANPP17 or ANPP07, whose lines it compares. After changing records it must call
 * fillStores again. Counts and losses add up over the calls within a test unless it resets them.
 */
#include "converters/ansys/write/node_load_output.h"

#include <cmath>

#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

// The two nodes have the internal numbers 1 and 2. Records name them so, while the expected lines
// show 1012 and 1234567.
class AnsysNodeLoads : public AnsysModel {
 protected:
  AnsysNodeLoads() {
    // The options are global, so a test that sets independentOfNumbers would otherwise change the
    // next one.
    ANSCOM.options = {};
    addNode(1012, 1, 2, 3);
    addNode(1234567, 4, 5, 6);
  }
  BNLOAD load(int loadCase, int node, std::vector<float> values,
              std::vector<float> imaginary = {}) {
    BNLOAD result;
    result.loadCase = loadCase;
    result.type = 0;
    result.node = node;
    // Giving imaginary values is what makes the load complex.
    result.isComplex = imaginary.empty() ? 0 : 1;
    result.values = std::move(values);
    result.imaginary = std::move(imaginary);
    return result;
  }
  Lines accelerations(int loadcase) {
    return written([&](int unit, AnsysCounts& c) { return ANPP17(unit, loadcase, c); });
  }
  Lines commands(int identifier, int loadcase) {
    return written([&](int unit, AnsysCounts& c) { return ANPP07(unit, identifier, loadcase, c); });
  }
};

TEST_F(AnsysNodeLoads, GravityIsAnAccelerationTheOtherWay) {
  // Load case 1 has gravity alone, 2 motion alone, 3 both and 4 neither.
  EXPECT_TRUE(records.store(BGRAV{1, 0, {0, 0, -9.81F}}));
  EXPECT_TRUE(records.store("BRIGAC", {0, 2, 0, 0, 0, 1, 2, 3, 0, 4, 5, 6}));  // no angular part
  EXPECT_TRUE(records.store(BGRAV{3, 0, {1, 0, 0}}));
  EXPECT_TRUE(records.store(BRIGAC{3, {}, {3, 0, 0}, {0, 0.5F, 0}}));
  fillStores();
  const std::string zero = "    0.000000E+00", none = zero + "," + zero + "," + zero;
  EXPECT_EQ(accelerations(1), (Lines{"acel," + zero + "," + zero + ",    0.981000E+01",
                                     "domega," + none, "cgloc," + none}));
  EXPECT_EQ(accelerations(2),
            (Lines{"acel,    0.400000E+01,    0.500000E+01,    0.600000E+01", "domega," + none,
                   "cgloc,    0.100000E+01,    0.200000E+01,    0.300000E+01"}));
  // Motion 3 less gravity 1 along x. The centre is the origin, so the angular part adds nothing.
  EXPECT_EQ(accelerations(3)[0], "acel,    0.200000E+01," + zero + "," + zero);
  EXPECT_EQ(accelerations(4), Lines{});
  // Three commands for each of the three load cases that have a record.
  EXPECT_EQ(counts[accelerationPacket], 9);
}

// The same gravity record is written twice. It loses something only once the model has a GECCEN
// record.
TEST_F(AnsysNodeLoads, TheWeightOfStiffEndsIsNamed) {
  EXPECT_TRUE(records.store(BGRAV{1, 1, {0, 0, -9.81F}}));
  fillStores();
  (void)accelerations(1);
  EXPECT_EQ(ANSCOM.notConverted, 0) << "the model has none";
  EXPECT_TRUE(records.store(GECCEN{1, {1, 0, 0}}));
  fillStores();
  (void)accelerations(1);
  EXPECT_TRUE(messages.has("Only flexible part translated.")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysNodeLoads, ForcesOfANodeAddUp) {
  EXPECT_TRUE(records.store(load(2, 1, {0, 0, -5, 0, 0, 0})));
  EXPECT_TRUE(records.store(load(2, 1, {0, 0, -3, 0, 0, 0})));
  // Only FX has an imaginary part, yet the MY line must show one too, because the node is complex
  // as a whole.
  EXPECT_TRUE(records.store(load(2, 2, {0, 0, 0, 0, 1, 0}, {2, 0, 0, 0, 0, 0})));
  EXPECT_TRUE(records.store(load(3, 1, {1, 0, 0, 0, 0, 0})));
  fillStores();
  EXPECT_EQ(commands(nodeForcePacket, 2), (Lines{"allsel,,node", "f,  1012,FZ,-.800000E+01",
                                                 "f,1234567,FX,    0.000000,0.200000E+01",
                                                 "f,1234567,MY,    1.000000,0.000000E+00"}));
  // Two nodes, though three f lines were written.
  EXPECT_EQ(counts[nodeForcePacket], 2);
  ANSCOM.options.independentOfNumbers = true;
  EXPECT_EQ(commands(nodeForcePacket, 3),
            (Lines{"allsel,,node",
                   "f, node(    0.100000E+01,    0.200000E+01,    0.300000E+01),FX,0.100000E+01"}));
  EXPECT_EQ(commands(nodeForcePacket, 1), Lines{});
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

// ANSYS finds the node with the lowest number at a place.
TEST_F(AnsysNodeLoads, OthersAtThePlaceOfANodeGoByTheirNumbers) {
  // Shares its place exactly with 1012, while the next node differs from 1234567 only beyond the
  // digits that are written.
  addNode(1013, 1, 2, 3);
  addNode(7, 4, 5, 6.000001F);  // the same in 6 digits
  for (const int node : {1, 2, 3, 4}) {
    EXPECT_TRUE(records.store(load(1, node, {1, 0, 0, 0, 0, 0})));
  }
  fillStores();
  ANSCOM.options.independentOfNumbers = true;
  // The lines follow the internal numbers 1 to 4. Of 1012 and 1013, only the lower may go by its
  // place.
  EXPECT_EQ(
      commands(nodeForcePacket, 1),
      (Lines{"allsel,,node",
             "f, node(    0.100000E+01,    0.200000E+01,    0.300000E+01),FX,0.100000E+01",
             "f,1234567,FX,0.100000E+01", "f,  1013,FX,0.100000E+01", "f,     7,FX,0.100000E+01"}));
  EXPECT_TRUE(messages.has("supports of node     1013 go by its number")) << messages.text();
}

TEST_F(AnsysNodeLoads, SupportsHaveTheDisplacementsOfTheLoadCase) {
  // Code 1 holds a freedom, 2 prescribes it and 0 leaves it free.
  EXPECT_TRUE(records.store(BNBCD{1, {1, 1, 2, 0, 0, 2}}));
  EXPECT_TRUE(records.store(BNBCD{2, {0, 0, 0, 0, 0, 1}}));
  BNDISPL displacement;
  displacement.loadCase = 1;
  displacement.node = 1;
  // The 9 belongs to a freedom with code 1 and must not appear in any line.
  displacement.values = {9, 0, 0.25F, 0, 0, 250000};
  EXPECT_TRUE(records.store(displacement));
  displacement.loadCase = 3;
  displacement.type = 3;
  EXPECT_TRUE(records.store(displacement));
  fillStores();
  const Lines atRest = {"d,  1012,UX  ", "d,  1012,UY  ", "d,  1012,UZ  ", "d,  1012,ROTZ",
                        "d,1234567,ROTZ"};
  // Load case 2 has no displacement record, so the prescribed freedoms are held without a value.
  EXPECT_EQ(commands(displacementPacket, 2), atRest);
  // 250000.000000 takes 13 characters and the field has 12, so it appears with an exponent.
  EXPECT_EQ(commands(displacementPacket, 1),
            (Lines{atRest[0], atRest[1], "d,  1012,UZ  ,    0.250000", "d,  1012,ROTZ,0.250000E+06",
                   atRest[4]}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // With type 3 both prescribed freedoms of node 1 are dropped, which makes the two losses below.
  EXPECT_EQ(commands(displacementPacket, 3), (Lines{atRest[0], atRest[1], atRest[4]}));
  EXPECT_TRUE(messages.has("BNDISPL with specified acceleration.")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

// The third node is one of a frame in the x-z plane.
TEST_F(AnsysNodeLoads, FreedomsPointWhereTheirNodeSays) {
  // Three freedoms, in directions 1, 3 and 5: along x, along z and about y.
  addNode(5, 7, 8, 9, 3, 135);
  EXPECT_TRUE(records.store(BNBCD{3, {0, 2, 1}}));
  BNDISPL displacement;
  displacement.loadCase = 1;
  displacement.node = 3;
  displacement.values = {0, 0.25F, 0};
  EXPECT_TRUE(records.store(displacement));
  EXPECT_TRUE(records.store(load(1, 1, {1, 2, 0})));
  EXPECT_TRUE(records.store(load(1, 3, {1, 2, 4})));
  // The six values are one triangle of a 3 x 3 matrix with the diagonal 10, 20, 30, which is what
  // the sets below hold.
  EXPECT_TRUE(records.store(MGMASS{50, 3, {10, 0, 0, 20, 0, 30}}));
  addElement(1, kavelPointMass, {3}, {.material = 50});
  addElement(2, kavelPointMass, {1}, {.material = 50});
  fillStores();
  // The support comes first, as UZ and ROTY. Then the directions 2, 4 and 6 that the node lacks
  // are held.
  EXPECT_EQ(commands(displacementPacket, 1),
            (Lines{"d,     5,UZ  ,    0.250000", "d,     5,ROTY", "d,     5,UY  ", "d,     5,ROTX",
                   "d,     5,ROTZ"}));
  EXPECT_EQ(
      commands(nodeForcePacket, 1),
      (Lines{"allsel,,node", "f,  1012,FX,0.100000E+01", "f,  1012,FY,0.200000E+01",
             "f,     5,FX,0.100000E+01", "f,     5,FZ,0.200000E+01", "f,     5,MY,0.400000E+01"}));
  // The same masses are spread over the directions of node 3 but stay as they are for node 1,
  // which has no directions of its own.
  EXPECT_EQ(setOf(1).values, (std::vector<float>{10, 0, 20, 0, 30, 0}));
  EXPECT_EQ(setOf(2).values, (std::vector<float>{10, 20, 30}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

// Forces are global, supports and displacements go along the axes of their node. Those of node 1
// are turned by 30 degrees about z.
TEST_F(AnsysNodeLoads, AxesOfNodesTurnTheirSupportsAlone) {
  // A case loses something if its supports or displacements mean something else in global axes.
  // Holding x and y together survives a turn about z, holding x alone does not. Three prescribed
  // freedoms without a displacement are simply held, but 0.25 along y would point elsewhere.
  const struct {
    std::vector<int> codes;
    std::vector<float> displacement;
    int lost;
  } cases[] = {
      {{0, 0, 0, 1, 1, 1}, {}, 0},           {{0, 0, 1, 0, 0, 0}, {}, 0},
      {{1, 1, 0, 0, 0, 0}, {}, 0},           {{0, 0, 2, 0, 0, 0}, {0, 0, 0.25F, 0, 0, 0}, 0},
      {{2, 2, 2, 0, 0, 0}, {}, 0},           {{1, 0, 0, 0, 0, 0}, {}, 1},
      {{0, 0, 0, 0, 1, 1}, {}, 1},           {{2, 2, 2, 0, 0, 0}, {0, 0.25F, 0, 0, 0, 0}, 1},
      {{0, 0, 0, 0, 0, 0}, {0, 1, 0, 0}, 0}, {{2, 0, 0, 0, 0, 0}, {}, 1},
  };
  // The cosine of 30 degrees is the root of 0.75, its sine 0.5.
  const float cosine = std::sqrt(0.75F);
  EXPECT_TRUE(records.store(BNTRCOS{5, {cosine, -0.5F, 0, 0.5F, cosine, 0, 0, 0, 1}}));
  EXPECT_TRUE(records.store(BNDOF{1, 5, 5}));
  EXPECT_TRUE(records.store(load(1, 1, {1, 0, 0, 0, 0, 0})));
  // Only a start: the loop rewrites this record for each case.
  EXPECT_TRUE(records.store(BNBCD{1, {0, 0, 0, 0, 0, 0}}));
  // The case number is also the load case, so a displacement stored for one case is not found by
  // the next.
  for (int loadCase = 1; const auto& [codes, displacement, lost] : cases) {
    EXPECT_TRUE(records.rewrite({1}, BNBCD{1, codes}));
    if (!displacement.empty()) {
      BNDISPL record;
      record.loadCase = loadCase;
      record.node = 1;
      record.values = displacement;
      EXPECT_TRUE(records.store(record));
    }
    fillStores();
    (void)commands(nodeForcePacket, 1);
    (void)commands(displacementPacket, loadCase);
    EXPECT_EQ(ANSCOM.notConverted, lost) << "case " << loadCase << "\n" << messages.text();
    // Reset, so that the next case compares its own losses only.
    ANSCOM.notConverted = {};
    ++loadCase;
  }
}

TEST_F(AnsysNodeLoads, WhatNodesCannotHaveIsTold) {
  EXPECT_TRUE(records.store(BNBCD{1, {1, 0, 0, 0, 0, 0}}));
  EXPECT_TRUE(records.store(BNDOF{1, 5, 0}));
  EXPECT_TRUE(records.store(load(1, 2, {0, 0, 0, 0, 0, 0, 7})));
  // Internal node 3 does not exist. Its load gives neither a line nor a loss here.
  EXPECT_TRUE(records.store(load(1, 3, {1, 0, 0, 0, 0, 0})));
  fillStores();
  // The support is written although the axes of its node are turned; the difference is only told.
  EXPECT_EQ(commands(displacementPacket, 1), Lines{"d,  1012,UX  "});
  EXPECT_TRUE(messages.has("to card of type BNDOF")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
  // The six values that can be written are zero and the seventh is lost, so allsel stands alone.
  EXPECT_EQ(commands(nodeForcePacket, 1), Lines{"allsel,,node"});
  EXPECT_TRUE(messages.has("more than 6 degrees of freedom")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

}  // namespace
}  // namespace quandel
