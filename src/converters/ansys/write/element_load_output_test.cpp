/*
 * Checks the exact sfbeam and sfe lines that ANPP06 and ANPP14 write for small models. Each test
 * stores geometry, elements and loads as records, calls fillStores when they are complete, and
 * only then has the loads written through beams or shells. Elements have two numbers: load records
 * go by the order in which the elements were added, from 1, while the expected lines and messages
 * show the number given to addBeam, addShell or addElement. So load(1, ...) after addBeam(7, ...)
 * comes out as sfbeam 7.
 */
#include "converters/ansys/write/element_load_output.h"

#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;
using Values = std::vector<float>;

// Beams along x with z upwards, and shells in that plane.
class AnsysElementLoads : public AnsysModel {
 protected:
  AnsysElementLoads() {
    // Some tests change these shared options, so each one starts from the defaults.
    ANSCOM.options = {};
    // Nodes 1 to 8 go round a square of side 2. Odd numbers are its corners and even ones the
    // middles of its sides, so {1, 3} is a beam of length 2 and {1, 3, 5, 7} a shell of the whole
    // square.
    const float places[][2] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}};
    int number = 0;
    for (const auto& [x, y] : places) addNode(++number, x, y, 0);
    EXPECT_TRUE(records.store(MISOSEL{1, 210000, 0.3F, 0, 0, 0}));
    EXPECT_TRUE(records.store(GELTH{1, 10}));
    // Section 1 of the beams; the pipe below is section 2. A beam of three nodes goes out as two
    // elements with section 1 and as one with the pipe, so a test picks the way of writing by the
    // section.
    EXPECT_TRUE(records.store(GBEAMG{1, {100, 1, 1, 1, 0, 1, 1, 1, 1, 1}}));
    EXPECT_TRUE(records.store(GPIPE{2, 80, 100, 10, 1, 1}));
    EXPECT_TRUE(records.store(GUNIVEC{1, {0, 0, 1}}));
  }
  void addBeam(int number, int type, std::vector<int> nodes, int section) {
    GELREF1 references{.material = 1, .section = {section}};
    // Refers to the upward vector stored as GUNIVEC 1. A beam along x then has its local y along
    // y, and a beam along y has it along -x.
    references.axes.common = 1;
    addElement(number, type, std::move(nodes), references);
  }
  void addShell(int number, int type, std::vector<int> nodes) {
    addElement(number, type, std::move(nodes), {.material = 1, .section = {1}});
  }
  // Values are x, y and z of the model for each node in turn, as force per length. fromEnd1 and
  // fromEnd2 are the lengths left free at the two ends: 0.49 and 1.49 on a beam of length 2 load
  // only the piece from 0.49 to 0.51.
  void load(int element, Values values, float fromEnd1 = 0, int type = 1, float fromEnd2 = 0) {
    BELOAD1 record;
    record.loadCase = 1;
    record.type = type;
    record.element = element;
    record.fromEnd1 = fromEnd1;
    record.fromEnd2 = fromEnd2;
    record.values = std::move(values);
    EXPECT_TRUE(records.store(record));
  }
  // Unlike load, this gives no distances: the values hold for the whole beam, three for each node,
  // a middle node included.
  void edgeLoad(int element, Values values) {
    BELLO2 record;
    record.loadCase = 1;
    record.element = element;
    record.values = std::move(values);
    EXPECT_TRUE(records.store(record));
  }
  void press(int element, int side, Values values, int type = 1) {
    BEUSLO record;
    record.loadCase = 1;
    record.type = type;
    record.element = element;
    record.side = side;
    record.values = std::move(values);
    EXPECT_TRUE(records.store(record));
  }
  Lines beams(int loadcase = 1) {
    return written([&](int unit, AnsysCounts& c) { return ANPP06(unit, loadcase, c); });
  }
  Lines shells(int loadcase = 1) {
    return written([&](int unit, AnsysCounts& c) { return ANPP14(unit, loadcase, c); });
  }
};

// The end of an sfbeam line for a load on the whole length: two fields left empty, then the
// distances from both ends.
const std::string noOffsets = ",,,0.000000E+00,0.000000E+00";

TEST_F(AnsysElementLoads, LineLoadsTurnToTheAxesOfTheBeam) {
  addBeam(7, kavelBeam, {1, 3}, 1);
  addBeam(8, kavelBeam, {3, 5}, 1);
  // With the next load the z parts add up to -10 at both ends: -6 - 4 and -10 + 0. Face 1 takes a
  // load along -z as positive, so it gets 10 twice, and the 4 along x goes to face 3.
  load(1, {0, 0, -6, 0, 0, -10});
  load(1, {4, 0, -4, 4, 0, 0});
  load(2, {4, 0, 0, 4, 0, 0}, 0.5F);  // along its -y
  fillStores();
  EXPECT_EQ(beams(),
            (Lines{"sfbeam,     7, 1,PRES,0.100000E+02,0.100000E+02" + noOffsets,
                   "sfbeam,     7, 3,PRES,0.400000E+01,0.400000E+01" + noOffsets,
                   "sfbeam,     8, 2,PRES,0.400000E+01,0.400000E+01,,,0.500000E+00,0.000000E+00"}));
  // Beams with loads are counted, not lines: two beams gave three lines.
  EXPECT_EQ(counts[lineLoadPacket], 2);
  EXPECT_EQ(beams(2), Lines{});
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysElementLoads, BeamsWithThreeNodesTakeTheMiddleIntoAccount) {
  addBeam(7, kavelCurvedBeam, {1, 2, 3}, 2);
  addBeam(8, kavelCurvedBeam, {1, 2, 3}, 1);  // goes out as two
  for (const int element : {1, 2}) edgeLoad(element, {0, 0, 2, 0, 0, 4, 0, 0, 2});
  fillStores();
  // The load is straight between nodes, so 2, 4, 2 has the force 3 + 3 = 6 on length 2, even about
  // the middle. The pipe, one element, therefore gets 3 at both ends, while the two halves of beam
  // 8 keep the nodal values and meet at 4. Upward loads are negative on face 1.
  EXPECT_EQ(beams(), (Lines{"sfbeam,     7, 1,PRES,-.300000E+01,-.300000E+01" + noOffsets,
                            "sfbeam,     8, 1,PRES,-.200000E+01,-.400000E+01" + noOffsets,
                            "sfbeam,    16, 1,PRES,-.400000E+01,-.200000E+01" + noOffsets}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

// ANSYS has the z axis square to the beam, wherever the orientation node stands.
TEST_F(AnsysElementLoads, ObliqueAxesKeepTheLoad) {
  // Not square to a beam along x. Made square it becomes 0, 0, 1, so the -10 arrives whole as 10
  // on face 1. Along the stored axis it would mix with the 2 along x: 0.6 * 2 - 0.8 * 10 = -6.8.
  EXPECT_TRUE(records.store(GUNIVEC{2, {3, 0, 4}}));
  GELREF1 references{.material = 1, .section = {1}};
  references.axes.common = 2;
  addElement(7, kavelBeam, {1, 3}, references);
  load(1, {2, 0, -10, 2, 0, -10});
  fillStores();
  EXPECT_EQ(beams(), (Lines{"sfbeam,     7, 1,PRES,0.100000E+02,0.100000E+02" + noOffsets,
                            "sfbeam,     7, 3,PRES,0.200000E+01,0.200000E+01" + noOffsets}));
}

// 100 at 0.5, 60 at 1.5, and 10 along the second half and 20 along the whole beam of length 2: a
// force of 210, with 195 about the first node.
TEST_F(AnsysElementLoads, AllLoadsOnABeamCount) {
  addBeam(7, kavelBeam, {1, 3}, 1);
  addBeam(8, kavelCurvedBeam, {1, 2, 3}, 1);  // goes out as two
  constexpr int concentrated = 2;
  for (const int element : {1, 2}) {
    // A load on a piece of 0.02 around 0.5 has the force 5000 * 0.02 = 100. The next one has 3000
    // * 0.02 = 60 around 1.5.
    load(element, {0, 0, -5000, 0, 0, -5000}, 0.49F, concentrated, 1.49F);
    load(element, {0, 0, -3000, 0, 0, -3000}, 1.49F, concentrated, 0.49F);
    // This is the only load along y, so on beam 7 that part keeps its place by an offset of 1. Its
    // part along z has to join the other loads.
    load(element, {0, 3, -10, 0, 3, -10}, 1);
    edgeLoad(element, {0, 0, -20, 0, 0, -20});
  }
  fillStores();
  // Pressures p and q at the ends of length 2 have the force p + q and the moment (2p + 4q) / 3
  // about the first node: 127.5 + 82.5 = 210 and (255 + 330) / 3 = 195. Beam 8 has the same
  // straight line, cut in the middle at 105. Its load along y is evened out as well: -0.75 and
  // 3.75 give the force 3 and the moment 4.5, with signs turned on face 2.
  EXPECT_EQ(beams(),
            (Lines{"sfbeam,     7, 1,PRES,0.127500E+03,0.825000E+02" + noOffsets,
                   "sfbeam,     7, 2,PRES,-.300000E+01,-.300000E+01,,,0.100000E+01,0.000000E+00",
                   "sfbeam,     8, 1,PRES,0.127500E+03,0.105000E+03" + noOffsets,
                   "sfbeam,     8, 2,PRES,0.750000E+00,-.150000E+01" + noOffsets,
                   "sfbeam,    16, 1,PRES,0.105000E+03,0.825000E+02" + noOffsets,
                   "sfbeam,    16, 2,PRES,-.150000E+01,-.375000E+01" + noOffsets}));
  EXPECT_TRUE(messages.has("Loads on parts of element        7 are evened out"));
  EXPECT_TRUE(messages.has("Loads on parts of element        8 are evened out"));
  // One for each beam, though beam 8 has loads evened out in two directions.
  EXPECT_EQ(ANSCOM.notConverted, 2) << messages.text();
}

// One load in each direction, two of which stand on the same part.
TEST_F(AnsysElementLoads, ALoneLoadOnAPartOfABeamStaysThere) {
  addBeam(7, kavelBeam, {1, 3}, 2);
  addBeam(8, kavelCurvedBeam, {1, 2, 3}, 2);
  constexpr int concentrated = 2;
  for (const int element : {1, 2}) {
    load(element, {0, 0, -500, 0, 0, -500}, 0.49F, concentrated, 1.49F);
    // Equal parts can be added without evening out: 500 + 500 = 1000, with both offsets kept.
    load(element, {0, 0, -500, 0, 0, -500}, 0.49F, concentrated, 1.49F);
    load(element, {0, -8, 0, 0, -8, 0}, 0.0005F);  // the whole beam but for rounding
  }
  fillStores();
  const Lines lines = beams();
  ASSERT_EQ(lines.size(), 4U);
  EXPECT_EQ(lines[0],
            "sfbeam,     7, 1,PRES,0.100000E+04,0.100000E+04,,,0.490000E+00,0.149000E+01");
  // The beam of three nodes gets no offsets, even for a lone load on a part. That load is spread
  // over the whole length, which is told and counted.
  for (const std::size_t ofCurved : {2, 3}) {
    EXPECT_TRUE(lines[ofCurved].ends_with(noOffsets)) << lines[ofCurved];
  }
  EXPECT_FALSE(messages.has("element        7")) << messages.text();
  EXPECT_TRUE(messages.has("Loads on parts of element        8 are evened out"));
  EXPECT_EQ(ANSCOM.notConverted, 1) << messages.text();
}

// 100 along the whole beam of length 2, and 500 along its second half: a force of 700, with 950
// about the first node.
TEST_F(AnsysElementLoads, ALoadOnAPartJoinsOneOnTheWholeBeam) {
  addBeam(7, kavelBeam, {1, 3}, 2);
  load(1, {0, 0, -500, 0, 0, -500}, 1);
  edgeLoad(1, {0, 0, -100, 0, 0, -100});
  fillStores();
  // -25 + 725 = 700 and (-50 + 2900) / 3 = 950. The first end must be negative, because the force
  // acts at 950 / 700 = 1.36, beyond the 1.33 that a straight load without a change of sign can
  // reach on length 2.
  EXPECT_EQ(beams(), Lines{"sfbeam,     7, 1,PRES,-.250000E+02,0.725000E+03" + noOffsets});
  EXPECT_EQ(ANSCOM.notConverted, 1) << "the place of the part";
}

// The flexible part of the beam runs from 0.5 to 2. As a BEAM188 it runs from node to node.
TEST_F(AnsysElementLoads, DistancesAreMeasuredWhereAnsysBegins) {
  EXPECT_TRUE(records.store(GECCEN{1, {0.5F, 0, 0}}));
  for (const int section : {1, 2}) {
    GELREF1 references{.material = 1, .section = {section}};
    // The list has an entry for each node: eccentricity 1 at the first, none at the second.
    references.eccentricity = {-1, {1, 0}};
    references.axes.common = 1;
    addElement(6 + section, kavelBeam, {1, 3}, references);
    // The beams are added in the order of their sections, so section is also the element number in
    // the load records.
    load(section, {0, 0, -4, 0, 0, -4});
    // Here the distance counts from the node. On beam 7, which begins at 0.5, it becomes 1 - 0.5 =
    // 0.5. On beam 8 it stays 1, and there the load on the flexible part needs the offset 0.5
    // instead.
    BELOAD1 fromNode{.loadCase = 1, .isBetweenNodes = 1, .element = section};
    fromNode.fromEnd1 = 1;
    fromNode.values = {0, 3, 0, 0, 3, 0};
    EXPECT_TRUE(records.store(fromNode));
  }
  fillStores();
  EXPECT_EQ(beams(),
            (Lines{"sfbeam,     7, 1,PRES,0.400000E+01,0.400000E+01" + noOffsets,
                   "sfbeam,     7, 2,PRES,-.300000E+01,-.300000E+01,,,0.500000E+00,0.000000E+00",
                   "sfbeam,     8, 1,PRES,0.400000E+01,0.400000E+01,,,0.500000E+00,0.000000E+00",
                   "sfbeam,     8, 2,PRES,-.300000E+01,-.300000E+01,,,0.100000E+01,0.000000E+00"}));
}

// The beam of 2 m rises by 1.5 m: its own length is 2.5 m. As a BEAM188 it has the length between
// its nodes. All loads have the force and the moment of the model.
TEST_F(AnsysElementLoads, EccentricitiesThatDifferMakeABeamLonger) {
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, 1.5F}}));
  for (const int section : {1, 2}) {
    GELREF1 references{.material = 1, .section = {section}};
    references.eccentricity = {-1, {0, 1}};
    references.axes.common = 1;
    addElement(6 + section, kavelBeam, {1, 3}, references);
    load(section, {0, 0, -4, 0, 0, -4});
    EXPECT_TRUE(records.store(BELOAD1{
        .loadCase = 1, .isBetweenNodes = 1, .element = section, .values = {0, 5, 0, 0, 5, 0}}));
  }
  fillStores();
  // The first load is 4 * 2.5 = 10 along the beam itself, the second 5 * 2 = 10 between the nodes.
  // Divided by the length of the written element, 2.5 for beam 7 and 2 for beam 8, both become 4
  // or 5.
  EXPECT_EQ(beams(), (Lines{"sfbeam,     7, 1,PRES,0.400000E+01,0.400000E+01" + noOffsets,
                            "sfbeam,     7, 2,PRES,-.400000E+01,-.400000E+01" + noOffsets,
                            "sfbeam,     8, 1,PRES,0.500000E+01,0.500000E+01" + noOffsets,
                            "sfbeam,     8, 2,PRES,-.500000E+01,-.500000E+01" + noOffsets}));
  EXPECT_FALSE(messages.has("evened out")) << messages.text();
}

TEST_F(AnsysElementLoads, OtherLoadsOnBeamsAreTold) {
  addBeam(7, kavelBeam, {1, 3}, 1);
  addShell(8, kavelQuadrilateral, {1, 3, 5, 7});
  load(1, {0, 0, 1}, 0, 3);
  load(1, {0, 0, 1, 0, 0, 1}, 0, -1);
  load(1, {0, 0, 1, 0, 0, 1});
  // Leaving 1.5 and 0.5 free on a length of 2 leaves nothing to load.
  load(1, {0, 0, 1, 0, 0, 1}, 1.5F, 1, 0.5F);
  // Twelve values would be those of four nodes.
  load(1, Values(12, 1));
  load(2, {0, 0, 1, 0, 0, 1});
  fillStores();
  // Only the third load gets through; the other five are each counted as not converted.
  EXPECT_EQ(beams(), Lines{"sfbeam,     7, 1,PRES,-.100000E+01,-.100000E+01" + noOffsets});
  for (const char* text :
       {"Cannot translate moment on element        7",
        "Cannot translate non-conservative loads        7", "ends before it begins",
        "has more values than the element has nodes", "Element        8 is not a beam,"}) {
    EXPECT_TRUE(messages.has(text)) << text << "\n" << messages.text();
  }
  EXPECT_EQ(ANSCOM.notConverted, 5);
}

TEST_F(AnsysElementLoads, PressuresAreUniformOrAtTheCorners) {
  addShell(501, kavelQuadrilateral, {1, 3, 5, 7});
  addShell(502, kavelTriangle, {1, 3, 5});
  addShell(503, kavelQuadrilateral8, {1, 2, 3, 4, 5, 6, 7, 8});
  addShell(504, kavelQuadrilateral, {1, 3, 5, 5});
  addShell(505, kavelQuadrilateral, {1, 3, 5, 7});
  // Sides 1 and 2 add up on face 1, here 1 + 1 = 2, and side 3 goes to face 2 with its sign
  // turned. Equal corners are written as one value.
  press(1, 1, {1, 1, 1, 1});
  press(1, 2, {1, 1, 1, 1});
  press(1, 3, {5, 5, 5, 5});
  // A triangle repeats its third value for the fourth corner, which gives the same line as the
  // double node of shell 504.
  press(2, 1, {1, 2, 3});
  // Values follow the order of the nodes, so the corners have the first, third, fifth and seventh.
  // Those of the middles are dropped, which is told and counted.
  press(3, 1, {1, 2, 3, 4, 5, 6, 7, 8});
  press(4, 1, {1, 2, 3, 3});
  press(5, 1, {1, 1, 1, 1});
  // Cancels the pressure on side 1, and a face whose sum is zero gets no line.
  press(5, 2, {-1, -1, -1, -1});
  press(5, 3, {0, 0, 0, 2});
  fillStores();
  const std::string one = ",0.100000E+01", two = ",0.200000E+01", three = ",0.300000E+01",
                    zero = ",0.000000E+00";
  EXPECT_EQ(shells(), (Lines{"sfe,   501, 1,PRES,0" + two, "sfe,   501, 2,PRES,0,-.500000E+01",
                             "sfe,   502, 1,PRES,0" + one + two + three + three,
                             "sfe,   503, 1,PRES,0" + one + three + ",0.500000E+01,0.700000E+01",
                             "sfe,   504, 1,PRES,0" + one + two + three + three,
                             "sfe,   505, 2,PRES,0" + zero + zero + zero + ",-.200000E+01"}));
  // Shell 501 has two lines but counts once.
  EXPECT_EQ(counts[surfaceLoadPacket], 5);
  EXPECT_TRUE(messages.has("Correction for midnode in element      503 not done!!"));
  EXPECT_EQ(ANSCOM.notConverted, 1) << messages.text();
}

TEST_F(AnsysElementLoads, OtherPressuresAreTold) {
  addShell(501, kavelQuadrilateral, {1, 3, 5, 7});
  addBeam(7, kavelBeam, {1, 3}, 1);
  addElement(9, 20, {1, 2, 3, 4, 5, 6, 7, 8}, {.material = 1});  // a solid
  press(1, 1, Values(12, 1), 2);
  press(1, 1, Values(4, 1), 3);
  press(1, 0, Values(4, 1));
  press(1, 7, Values(4, 1));
  press(1, 1, Values(30, 1));
  // One value alone is taken as uniform, so this is the one pressure that gets written.
  press(1, 1, {3});
  press(2, 1, {1, 1});
  press(3, 1, Values(4, 1));
  fillStores();
  // Read after fillStores, so that whatever that call counted stays out of the difference.
  const int before = ANSCOM.notConverted;
  EXPECT_EQ(shells(), Lines{"sfe,   501, 1,PRES,0,0.300000E+01"});
  for (const char* text : {"load given in component form", "dummy hydro pressure",
                           "is on no side of a shell.", "has not one value for each node.",
                           "Element        7 is not a shell,", "the element is not."}) {
    EXPECT_TRUE(messages.has(text)) << text << "\n" << messages.text();
  }
  EXPECT_EQ(ANSCOM.notConverted - before, 7);
}

TEST_F(AnsysElementLoads, ElementsAreFoundByTheirCorners) {
  ANSCOM.options.independentOfNumbers = true;
  addBeam(7, kavelBeam, {1, 3}, 1);
  addShell(8, kavelTriangle, {1, 3, 5});
  load(1, {0, 0, -1, 0, 0, -1});
  press(2, 1, {1, 1, 1});
  fillStores();
  const std::string zero = "    0.000000E+00", two = "    0.200000E+01";
  // The command node(x, y, z) finds a node by its place, so the lines hold even if the nodes have
  // other numbers in ANSYS.
  const std::string n1 = "n1 = node(" + zero + "," + zero + "," + zero + ")",
                    n2 = "n2 = node(" + two + "," + zero + "," + zero + ")",
                    n3 = "n3 = node(" + two + "," + two + "," + zero + ")";
  // The beam types and their nodes are first kept as components. For each element the corner nodes
  // are then selected, esln takes the elements that have all their corners among them, and cmsel,r
  // leaves only the beams of these.
  EXPECT_EQ(beams(),
            (Lines{"esel,s,ename,,beam4", "esel,a,ename,,beam44", "esel,a,ename,,beam189",
                   "esel,a,ename,,beam188", "cm,E_SEL,elem", "nsle,s", "cm,N_SEL,node", " ",
                   "cmsel,s,N_SEL", n1, n2, "nsel,s,node,,n1", "nsel,a,node,,n2", "esln,s,1,corner",
                   "cmsel,r,E_SEL", "sfbeam,all, 1,PRES,0.100000E+01,0.100000E+01" + noOffsets, " ",
                   "allsel,,elem"}));
  EXPECT_EQ(shells(),
            (Lines{"esel,s,ename,,shell63", "esel,a,ename,,shell93", "cm,E_SEL,elem", "nsle,s",
                   "cm,N_SEL,nodes", " ", "cmsel,s,N_SEL", n1, n2, n3, "nsel,s,node,,n1",
                   "nsel,a,node,,n2", "nsel,a,node,,n3", "esln,s,1,corner", "cmsel,r,E_SEL",
                   "sfe,all, 1,PRES,0,0.100000E+01", " ", "allsel,,elem"}));
}

TEST_F(AnsysElementLoads, ElementsBetweenTheSameCornersGoByTheirNumbers) {
  ANSCOM.options.independentOfNumbers = true;
  addBeam(7, kavelBeam, {1, 3}, 1);
  // Has the corners of beam 7 in the other order. A search by corners would load both beams, so
  // the load is written by number, without any selection.
  addBeam(8, kavelBeam, {3, 1}, 1);
  addShell(9, kavelTriangle, {1, 3, 5});
  load(1, {0, 0, -1, 0, 0, -1});
  press(3, 1, {1, 1, 1});
  fillStores();
  EXPECT_EQ(beams(), Lines{"sfbeam,     7, 1,PRES,0.100000E+01,0.100000E+01" + noOffsets});
  EXPECT_TRUE(messages.has("Loads of element        7 go by its number")) << messages.text();
  // Both beams have all their corners among those of the triangle, but only shell types stay
  // selected, so the search by corners still finds one element.
  EXPECT_EQ(std::ranges::count(shells(), "sfe,all, 1,PRES,0,0.100000E+01"), 1)
      << "the beams on its edge don't matter";
}

}  // namespace
}  // namespace quandel
