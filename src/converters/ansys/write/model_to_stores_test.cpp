/*
 * Checks what reaches the node, element and material stores from a small model. The fixture stores
 * shared nodes, materials and sections, a test adds its own elements, and fillStores then runs the
 * conversion. Results are looked up by the number of the model through GEBREC and GNBREC, or by
 * place in ELMDAT and MATDATA. Losses are checked twice, by the text of the messages and by
 * ANSCOM.notConverted.
 */
#include "converters/ansys/write/model_to_stores.h"

#include "converters/ansys/material_store.h"
#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Numbers = std::vector<int>;

// A square of 1000 with nodes between its corners, and one above the first.
class AnsysModelToStores : public AnsysModel {
 protected:
  AnsysModelToStores() {
    // The options are shared and outlast a test, so they start afresh here; the test for older
    // releases changes them.
    ANSCOM.options = {};
    const float places[][2] = {{0, 0},       {500, 0},    {1000, 0}, {1000, 500},
                               {1000, 1000}, {500, 1000}, {0, 1000}, {0, 500}};
    int number = 0;
    // Internal number i gets the number 10 * i. Elements below are given internal numbers, such as
    // {1, 3}, and the stores are expected to hold 10 and 30.
    for (const auto& [x, y] : places) addNode(number += 10, x, y, 0);
    addNode(90, 0, 0, 1000);
    EXPECT_TRUE(records.store(MISOSEL{5, 210000, 0.3F, 7.85e-9F, 0, 1.2e-5F}));
    // A Poisson's ratio of -1 makes the divisor of the shear modulus 0.
    EXPECT_TRUE(records.store(MISOSEL{2, 70000, -1, 2.7e-9F, 0, 0}));
    EXPECT_TRUE(records.store(GELTH{1, 12.5F}));
    EXPECT_TRUE(records.store(GBEAMG{1, {5000, 100, 400, 300, 0, 1, 20, 10, 2000, 2500}}));
    EXPECT_TRUE(records.store(GPIPE{2, 80, 100, 10, 1, 1}));
    // The vector has length 2 on purpose of the check further down: the orientation node stands 5
    // away from the beam, whatever the length given here.
    EXPECT_TRUE(records.store(GUNIVEC{1, {0, 2, 0}}));
  }
  static GELREF1 references(int section, int material = 5, int axes = 0) {
    GELREF1 result{.material = material, .section = {section}};
    result.axes.common = axes;
    return result;
  }
  // Takes the number of the model, not the internal one. The element must be stored, as the
  // pointer is used without a check.
  static Numbers nodesOf(int element) {
    const auto nodes = GEBREC(element)->nodeList();
    return {nodes.begin(), nodes.end()};
  }
};

TEST_F(AnsysModelToStores, MaterialsAreNumberedInTheirOrder) {
  fillStores();
  ASSERT_EQ(MATDATA.count(), 2);
  // Record 5 was stored first and so becomes material 1; record 2 becomes material 2.
  EXPECT_EQ(ANFMAT(5), 1);
  EXPECT_EQ(MATDATA[1].slotCount, 6);
  EXPECT_FLOAT_EQ(MATDATA[1].value(6), 80769.23F);  // the shear modulus
  EXPECT_EQ(MATDATA[2].slotCount, 5);               // not with this Poisson's ratio
}

TEST_F(AnsysModelToStores, ElementsTakeTheNodeOrderOfAnsys) {
  addElement(101, kavelQuadrilateral, {1, 3, 5, 7}, references(1));
  addElement(102, kavelTriangle, {1, 3, 5}, references(1, 2));
  addElement(103, kavelQuadrilateral8, {1, 2, 3, 4, 5, 6, 7, 8}, references(1));
  addElement(104, kavelTriangle6, {1, 3, 7, 2, 6, 8}, references(1));
  addElement(105, kavelTruss, {1, 3}, references(1));
  fillStores();
  EXPECT_EQ(nodesOf(101), (Numbers{10, 30, 50, 70}));
  // A triangle is a quadrilateral whose last corner is repeated.
  EXPECT_EQ(nodesOf(102), (Numbers{10, 30, 50, 50}));
  // The model goes around the edge, corner and middle by turns, while ANSYS wants the four corners
  // first and then the nodes between them.
  EXPECT_EQ(nodesOf(103), (Numbers{10, 30, 50, 70, 20, 40, 60, 80}));
  // The third corner, 70, is repeated as the fourth. It also stands for the middle of the side
  // between them, which has no length.
  EXPECT_EQ(nodesOf(104), (Numbers{10, 30, 70, 70, 20, 60, 70, 80}));
  EXPECT_EQ(nodesOf(105), (Numbers{10, 30}));
  const Numbers types = {slotShell63, slotShell63, slotShell93, slotShell93, slotLink8};
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(ELMDAT[i + 1].type, types[i]);
    EXPECT_EQ(ELMDAT[i + 1].section, -1);
    // Only the second element refers to material 2; the others use material 5, which was numbered
    // 1.
    EXPECT_EQ(ELMDAT[i + 1].material, i == 1 ? 2 : 1);
  }
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysModelToStores, BeamsHaveANodeWhereTheirZAxisPoints) {
  addElement(101, kavelBeam, {3, 1}, references(1, 5, 1));
  addElement(102, kavelBeam, {1, 3}, references(2));  // no axis is given
  addElement(103, kavelCurvedBeam, {1, 2, 3}, references(2, 5, 1));
  addElement(104, kavelCurvedBeam, {1, 2, 3}, references(1, 5, 1));  // in two halves
  fillStores();
  EXPECT_EQ(nodesOf(101), (Numbers{30, 10, 91}));
  // The beam starts at node 30, at (1000, 0, 0), and its z axis points along y, so the added node
  // is 5 further in y. Its number follows 90, the highest of the model.
  EXPECT_EQ(GNBREC(91)->place, (Vector3{1000, 5, 0}));
  EXPECT_EQ(GEBREC(101)->type, slotBeam4);
  EXPECT_EQ(GEBREC(101)->real, 1);
  // Without axes, a beam along x from node 10 gets a z axis that points up.
  EXPECT_EQ(GNBREC(92)->place, (Vector3{0, 0, 5}));
  EXPECT_EQ(GEBREC(102)->type, slotBeam188);
  EXPECT_EQ(GEBREC(102)->real, -1);
  EXPECT_EQ(GEBREC(102)->section, 1);  // beside the real constants of the same number
  // A curved beam that keeps its section goes out whole: both ends, then the middle node, then the
  // one for orientation.
  EXPECT_EQ(nodesOf(103), (Numbers{10, 30, 20, 93}));
  EXPECT_EQ(nodesOf(104), (Numbers{10, 20, 94}));
  EXPECT_EQ(secondHalfOf(103), 0);
  // 104 is the highest element number, so the second half is 104 + 104 = 208. It starts at the
  // middle node and has an orientation node of its own.
  ASSERT_EQ(secondHalfOf(104), 208);
  EXPECT_EQ(nodesOf(208), (Numbers{20, 30, 95}));
  EXPECT_EQ(GEBREC(208)->real, GEBREC(104)->real);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysModelToStores, ListsOfAllNodesMayTellTheSameOrNot) {
  EXPECT_TRUE(records.store(GUNIVEC{2, {0, 0, 1}}));
  GELREF1 turning = references(2), equal = references(2);
  // A common value of -1 goes with a list per node. The axes 1 and 2 differ between the ends,
  // whereas the lists of the other beam hold the same number twice and count as one value.
  turning.axes = {-1, {1, 2}};
  equal.section = {-1, {2, 2}};
  equal.axes = {-1, {2, 2}};
  addElement(101, kavelBeam, {1, 3}, turning);
  addElement(102, kavelBeam, {1, 3}, equal);
  fillStores();
  EXPECT_EQ(GEBREC(102)->section, 1);
  EXPECT_TRUE(messages.has("The local z axis of element      101 turns")) << messages.text();
  // The beam whose lists agree loses nothing, so the turning one alone is counted.
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysModelToStores, OlderReleasesHaveNoBeamSections) {
  ANSCOM.options.olderRelease = true;
  EXPECT_TRUE(records.store(GBEAMG{2, {2827, 1, 1, 1, 0, 1, 1, 1, 1, 1}}));
  addElement(101, kavelCurvedBeam, {1, 2, 3}, references(2, 5, 1));
  fillStores();
  // The same pipe section gives a slotBeam188 in the test above. Here the beam falls back on real
  // constants, and having no section it is split: 101 + 101 = 202.
  EXPECT_EQ(GEBREC(101)->type, slotBeam4);
  EXPECT_EQ(secondHalfOf(101), 202);
}

TEST_F(AnsysModelToStores, AnElementWithoutReferencesHasNothingOfItsNeighbour) {
  addElement(101, kavelTriangle, {1, 3, 5}, references(1));
  // Stored directly, since addElement would add references as well. The neighbour before it has
  // material 5 and section 1, which must not carry over.
  EXPECT_TRUE(records.store(
      GELMNT1{.number = 102, .internal = 2, .type = kavelTriangle, .nodes = {1, 3, 5}}));
  fillStores();
  EXPECT_EQ(GEBREC(101)->material, 1);
  EXPECT_EQ(GEBREC(102)->material, 0);
  EXPECT_EQ(GEBREC(102)->real, -1);
  EXPECT_TRUE(messages.has("Missing material reference for element :      102"));
}

TEST_F(AnsysModelToStores, AMaterialThatIsMissingIsNamed) {
  addElement(101, kavelTriangle, {1, 3, 5}, references(1, 78));
  addElement(102, kavelTriangle, {1, 3, 5}, references(1, 78));
  fillStores();
  EXPECT_TRUE(messages.has("The model does not have material       78")) << messages.text();
  // Two elements refer to material 78, but the loss is counted once, for the material.
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysModelToStores, WhatIsLostIsNamedAndCounted) {
  EXPECT_TRUE(records.store(BELFIX{.number = 1, .values = {1, 1, 1, 1, 0, 0}}));
  EXPECT_TRUE(records.store(BELFIX{.number = 2, .values = {1, 1, 1, 1, 1, 1}}));
  EXPECT_TRUE(records.store(MGMASS{{50, 3, {5, 0, 0, 5, 0, 5}}}));
  EXPECT_TRUE(records.store(MORSSOL{.number = 77}));
  GELREF1 hinged = references(2, 5, 1), fixed = hinged, moved = references(1),
          mass = references(0, 50);
  // The first end has no fixation and the second has record 1, whose last two values are 0. The
  // beam with record 2 is held in all six values, so nothing is lost and no message may name it.
  hinged.fixation = {-1, {0, 1}};
  fixed.fixation = {2};
  moved.eccentricity = {1};
  mass.eccentricity = {1};
  addElement(101, kavelBeam, {1, 3}, hinged);
  addElement(102, kavelBeam, {1, 3}, fixed);
  addElement(103, kavelQuadrilateral, {1, 3, 5, 7}, moved);
  addElement(104, kavelPointMass, {9}, mass);
  addElement(105, 18, {1}, references(0, 3));  // a spring
  addElement(106, kavelQuadrilateral, {1, 3, 5, 7}, references(1, 77));
  addElement(107, kavelTriangle, {1, 3, 5}, references(1, 77));
  // Section 0 never reaches PTHIRC, so this shell is reported for its missing property and ends
  // with real -1.
  addElement(108, kavelQuadrilateral, {1, 3, 5, 7}, references(0));
  // There is no node with internal number 44.
  addElement(109, kavelQuadrilateral, {1, 3, 5, 44}, references(1));
  // ANPINI has to clear this entry, or a count from an earlier file would get into this one.
  ANSCOM.largeElements[1] = 5;  // of a file that was read before
  fillStores();
  for (const std::string_view text :
       {"End releases of element      101 are not converted.",
        "Eccentricities of element      103 are not converted.",
        "1-NODED MASS ELEMENT      104 HAS ECCENTRICITIES.",
        "Material       77 is not isotropic and is not converted.",
        "Missing geometric property for element no. :      108",
        "Element      109 refers to a node that the model does not have.",
        "Element type GSPR is not converted: 1 element(s).",
        "Number of elements not converted:        2"}) {
    EXPECT_TRUE(messages.has(text)) << text << "\n" << messages.text();
  }
  EXPECT_FALSE(messages.has("element      102")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 7);
  EXPECT_EQ(GEBREC(104)->material, 0);
  // The spring is kept in the store with type 0, which is how the writer knows to leave it out.
  EXPECT_EQ(GEBREC(105)->type, 0);
  EXPECT_EQ(GEBREC(108)->real, -1);
}

TEST_F(AnsysModelToStores, BoundaryConditionsAreChecked) {
  EXPECT_TRUE(records.store(BNBCD{.node = 1, .codes = {1, 1, 2, 0, 0, 3}}));
  fillStores();
  EXPECT_TRUE(messages.has("Node       10 is free where it depends on others")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
  EXPECT_TRUE(records.store(BNBCD{.node = 2, .codes = {1, 1, 7, 0, 0, 0, 0, 1}}));
  EXPECT_TRUE(records.store(BNBCD{.node = 3, .codes = {1, 1, 1}}));
  // ANPP01 runs a second time by itself, without ANPINI to reset the count. It reads node 1 again,
  // so that loss is part of the 3 below.
  ANSCOM.notConverted = {};
  ASSERT_EQ(ANPP01(), 0);
  EXPECT_TRUE(messages.has("has unknown boundary condition. FIX( 3 ) =     7")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 3) << "the 7, what is said of an 8th freedom, and node 1";
}

}  // namespace
}  // namespace quandel
