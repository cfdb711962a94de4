/*
 * Checks which real constants, sections, offsets and messages beams and trusses end up with on
 * their way to ANSYS. A test stores records of sections, eccentricities and axes, adds elements
 * that refer to them by number, and then calls fillStores(). That call does the conversion, so
 * whatever an element needs has to be stored before it. The results are read back by element
 * number through setOf() and GEBREC(), the losses through messages and ANSCOM.notConverted.
 */
#include "converters/ansys/write/beam_properties.h"

#include "converters/ansys/element_types.h"
#include "foundation/sections/beam_sections.h"
#include "testing/ansys_model.h"

namespace quandel {
namespace {

using Values = std::vector<float>;

// From (0, 0, 0) to (1000, 0, 0), with the z axis upwards.
class AnsysBeams : public AnsysModel {
 protected:
  // Shared by the calls of storeBeam() within a test, so a property that a test changes stays
  // changed in the records stored after it.
  GBEAMG beam{.number = 1, .properties = {}};
  AnsysBeams() {
    ANSCOM.options = {};
    addNode(10, 0, 0, 0);
    addNode(20, 500, 0, 0);
    addNode(30, 1000, 0, 0);
    EXPECT_TRUE(records.store(MISOSEL{.number = 1, .youngsModulus = 210000}));
    EXPECT_TRUE(records.store(GUNIVEC{.number = 1, .vector = {0, 0, 1}}));
    // The expected values below follow from these: 400 / 20 = 20 and 300 / 10 = 30 are the
    // distances to the extreme fibres, of which BEAM4 wants the double, and 5000 / 2000 = 2.5 and
    // 5000 / 2500 = 2 are the shear factors.
    beam.properties = {5000, 100, 400, 300, 0, 1, 20, 10, 2000, 2500, 0, 0, 1, 1};
  }
  // With GBEAMG under every number that is used.
  void storeBeam(int geometry) {
    beam.number = geometry;
    EXPECT_TRUE(records.store(beam));
  }
  // Nodes go by their internal number, the order of addNode(): a straight beam runs from node 10
  // to node 30, a curved one also takes node 20 between them.
  void add(int number, int type, int geometry, GELREF1::Reference eccentricity = {}) {
    GELREF1 references{.material = 1, .section = {geometry}, .eccentricity = eccentricity};
    references.axes.common = 1;
    const bool isCurved = type == kavelCurvedBeam;
    addElement(number, type, isCurved ? std::vector{1, 2, 3} : std::vector{1, 3}, references);
  }
};

TEST_F(AnsysBeams, SectionsHaveTheDimensionsThatAnsysWants) {
  EXPECT_TRUE(records.store(GIORH{1, 400, 10, 200, 15, 300, 20, 1, 1}));
  EXPECT_TRUE(records.store(GLSEC{2, 100, 8, 60, 9, 1, 1, 0}));
  EXPECT_TRUE(records.store(GCHAN{3, 200, 7, 80, 11, 1, 1, 0}));
  EXPECT_TRUE(records.store(GPIPE{4, 80, 100, 10, 1, 1}));
  EXPECT_TRUE(records.store(GBOX{5, 300, 10, 12, 14, 200, 1, 1}));
  EXPECT_TRUE(records.store(GBARM{6, 10, 4, 6, 1, 1}));
  // The top flange is just 0.005 wider than the web of 20, so it is widened by 10%: 20.005 * 1.1 =
  // 22.0055. The bottom flange is exactly as wide as the web and keeps its 20 without a message.
  EXPECT_TRUE(records.store(GIORH{7, 400, 20, 20.005F, 15, 20, 20, 1, 1}));
  EXPECT_TRUE(records.storeName("TDSECT", 1, "GIRDER 400"));
  for (int geometry = 1; geometry <= 7; ++geometry) add(100 + geometry, kavelBeam, geometry);
  add(108, kavelBeam, 1);
  add(109, kavelCurvedBeam, 1);
  fillStores();
  // In the order of ANSYS, not of the records: section 1 has its bottom flange of 300 before the
  // top one of 200. Pipe diameters 80 and 100 become radii 40 and 50, and the bar becomes four
  // corners around its middle.
  const Values expected[] = {
      {300, 200, 400, 20, 15, 10},     {60, 100, 9, 8},
      {80, 80, 200, 11, 11, 7},        {40, 50},
      {200, 300, 10, 10, 12, 14},      {-3, -5, 3, -5, 2, 5, -2, 5},
      {20, 22.0055F, 400, 20, 15, 20},
  };
  for (int i = 0; i < 7; ++i) {
    const RealConstantSet& set = setOf(101 + i);
    EXPECT_EQ(set.number, i + 1);
    EXPECT_EQ(set.code, sectionI + i % 6);
    ASSERT_EQ(set.values.size(), expected[i].size());
    for (std::size_t k = 0; k < set.values.size(); ++k)
      EXPECT_FLOAT_EQ(set.values[k], expected[i][k]) << i;
    EXPECT_EQ(set.offsetText, "");
  }
  EXPECT_EQ(setOf(101).name, "GIRDER 400");
  EXPECT_TRUE(messages.has("WIDTH OF TOP FLANGE INCREASED WITH 10%.")) << messages.text();
  EXPECT_FALSE(messages.has("BOTTOM FLANGE"));
  EXPECT_EQ(GEBREC(108)->section, 1);
  EXPECT_EQ(GEBREC(108)->type, slotBeam188);
  EXPECT_EQ(GEBREC(109)->section, 8);  // of another element type
  EXPECT_EQ(GEBREC(109)->type, slotBeam189);
}

// Flange and web differ by 0.007 here, hardly more than the 0.005 that gets a flange widened in
// the test above, but that is nearly the whole web thickness of 0.008.
TEST_F(AnsysBeams, FlangesInMetresKeepTheirWidth) {
  EXPECT_TRUE(records.store(GIORH{1, 0.1F, 0.008F, 0.015F, 0.006F, 0.05F, 0.006F, 1, 1}));
  add(101, kavelBeam, 1);
  fillStores();
  EXPECT_EQ(setOf(101).value(2), 0.015F) << messages.text();
}

TEST_F(AnsysBeams, GeneralBeamsHaveRealConstants) {
  storeBeam(1);
  beam.properties[shearCentreZ] = 0.5F;
  storeBeam(2);
  // Takes back the shear centre of section 2 as well, so that section 3 differs from section 1 in
  // its missing section modulus.
  beam.properties[shearCentreZ] = beam.properties[sectionModulusY] = 0;
  storeBeam(3);
  add(101, kavelBeam, 1);
  add(102, kavelBeam, 1);
  add(103, kavelBeam, 2);
  add(104, kavelTruss, 1);
  add(105, kavelBeam, 9);  // nothing is known of it
  add(106, kavelBeam, 3);
  fillStores();
  EXPECT_EQ(setOf(101).values, (Values{5000, 300, 400, 40, 60, 0, 0, 100, 2.5F, 2}));
  EXPECT_EQ(GEBREC(101)->type, slotBeam4);
  EXPECT_EQ(GEBREC(102)->real, GEBREC(101)->real);
  const RealConstantSet& offset = setOf(103);
  EXPECT_EQ(offset.values.size(), 31U);
  EXPECT_EQ(offset.value(4), 20);  // from the centre
  EXPECT_EQ(offset.value(5), 30);
  EXPECT_EQ(offset.value(6), 100);
  EXPECT_EQ(offset.value(31), 0.5F);
  EXPECT_EQ(GEBREC(103)->type, slotBeam44);
  EXPECT_EQ(setOf(104).value(1), 5000);
  EXPECT_EQ(setOf(104).value(2), 0);  // no initial strain
  EXPECT_EQ(GEBREC(104)->type, slotLink8);
  EXPECT_EQ(setOf(106).value(4), 0) << "no false stresses";
  EXPECT_EQ(GEBREC(105)->real, -1);
  EXPECT_TRUE(messages.has("Missing geometric property for element no. :      105"))
      << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

// An eccentricity becomes the offset of a section that has a shape, with the opposite sign. With
// general properties alone it becomes the end offsets of a BEAM44, with its own sign.
TEST_F(AnsysBeams, EccentricitiesMoveTheSectionOrTheBeam) {
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, -100}}));
  EXPECT_TRUE(records.store(GECCEN{2, {0, 0, -50}}));
  EXPECT_TRUE(records.store(GECCEN{3, {7, 0, -50}}));
  // As a bar of 10 by 6 it has an area of 60, while its general record says 5000; that difference
  // is told below.
  EXPECT_TRUE(records.store(GBARM{1, 10, 6, 6, 1, 1}));  // its centroid is its origin
  storeBeam(1);
  storeBeam(2);
  add(101, kavelBeam, 1, {1});
  add(102, kavelBeam, 2, {1});
  add(103, kavelBeam, 1, {-1, {1, 2}});
  add(104, kavelBeam, 2, {3});
  fillStores();
  EXPECT_EQ(setOf(101).offsetText, "USER");
  EXPECT_EQ(setOf(101).offsets, (Vector3{0, 0, 100}));
  EXPECT_EQ(GEBREC(102)->type, slotBeam44);
  const RealConstantSet& beam44 = setOf(102);
  EXPECT_EQ((Vector3{beam44.value(13), beam44.value(14), beam44.value(15)}), (Vector3{0, 0, -100}));
  EXPECT_EQ((Vector3{beam44.value(16), beam44.value(17), beam44.value(18)}), (Vector3{0, 0, -100}));
  const RealConstantSet& along = setOf(104);  // x runs from the first node to the last one
  EXPECT_EQ((Vector3{along.value(13), along.value(14), along.value(15)}), (Vector3{7, 0, -50}));
  EXPECT_TRUE(messages.has("Eccentricities of element      103")) << messages.text();
  EXPECT_TRUE(messages.has("The general properties of section        1 differ from its shape:"));
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

// The given z axis (3, 0, 4) leans along the beam. Made square to x it is (0, 0, 1), so the offset
// keeps its full -100; along the oblique axis it would come out as -100 * 0.8 = -80.
TEST_F(AnsysBeams, EccentricitiesGoAlongTheAxesOfAnsysAlsoWhenTheZAxisIsOblique) {
  EXPECT_TRUE(records.store(GUNIVEC{.number = 2, .vector = {3, 0, 4}}));
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, -100}}));
  storeBeam(2);
  GELREF1 references{.material = 1, .section = {2}, .eccentricity = {1}};
  references.axes.common = 2;
  addElement(101, kavelBeam, {1, 3}, references);
  fillStores();
  EXPECT_FLOAT_EQ(setOf(101).value(13), 0);
  EXPECT_FLOAT_EQ(setOf(101).value(15), -100);
}

// A girder under a deck: its nodes are at the origin of its section, which is no section without
// offset.
TEST_F(AnsysBeams, AnEccentricityMayPutTheNodesAtTheOrigin) {
  // The centroid of this symmetric girder lies at half its height, 200 above the origin, and the
  // eccentricity is the same 200. The difference is an offset of 0, which still has to be written
  // as USER.
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, 200}}));
  EXPECT_TRUE(records.store(GIORH{1, 400, 10, 200, 20, 200, 20}));
  add(101, kavelBeam, 1);
  add(102, kavelBeam, 1, {1});
  add(103, kavelBeam, 1, {1});
  fillStores();
  EXPECT_EQ(setOf(101).offsetText, "");
  EXPECT_EQ(setOf(102).offsetText, "USER");
  EXPECT_EQ(setOf(102).offsets, Vector3{});
  EXPECT_EQ(GEBREC(103)->section, GEBREC(102)->section);
}

TEST_F(AnsysBeams, ABeamWithoutTorsionalStiffnessHasNextToNone) {
  beam.properties[torsionalConstant] = 0;  // for which ANSYS would take Iy + Iz
  storeBeam(1);
  add(101, kavelBeam, 1);
  fillStores();
  const float torsion = setOf(101).value(8);
  EXPECT_GT(torsion, 0);
  EXPECT_LT(torsion, 0.001F);
}

TEST_F(AnsysBeams, SectionsWithoutGeneralPropertiesHaveThoseOfTheirShape) {
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, -100}}));
  // The inner diameter is left out and follows from the thickness: the radii are 50 - 10 = 40 and
  // 50, and the area of the truss is pi * (2500 - 1600) = 2827.43.
  EXPECT_TRUE(records.store(GPIPE{.number = 1, .outerDiameter = 100, .thickness = 10}));
  EXPECT_TRUE(records.store(GUSYI{2, 400, 10, 200, 90, 20, 300, 140, 15}));
  add(101, kavelBeam, 1, {1});
  add(102, kavelTruss, 1);
  add(103, kavelBeam, 2);
  fillStores();
  EXPECT_EQ(setOf(101).values, (Values{40, 50}));
  EXPECT_EQ(setOf(101).offsets, (Vector3{0, 0, 100}));
  EXPECT_NEAR(setOf(102).value(1), 2827.43, 0.01);
  EXPECT_EQ(setOf(103).value(1), 200 * 20 + 300 * 15 + 365 * 10);
  EXPECT_FALSE(messages.has("No error message")) << messages.text();
}

TEST_F(AnsysBeams, WhatSectionsOfAnsysLackIsToldOnce) {
  EXPECT_TRUE(records.store(GLSEC{1, 100, 8, 60, 9, 1, 1, 1}));
  EXPECT_TRUE(records.store(GPIPE{2, 80, 100, 10, 0.5F, 1}));
  beam.properties[productOfInertia] = 5;
  storeBeam(3);
  // Two elements for each section, so that a loss told by element would count 6 instead of 3.
  for (int geometry = 1; geometry <= 3; ++geometry) {
    add(100 + geometry, kavelBeam, geometry);
    add(200 + geometry, kavelBeam, geometry);
  }
  fillStores();
  for (const char* text : {"Section        1 is mirrored", "Shear factors of section        2",
                           "Product of inertia of section        3"}) {
    EXPECT_TRUE(messages.has(text)) << text << "\n" << messages.text();
  }
  EXPECT_EQ(ANSCOM.notConverted, 3);
}

TEST_F(AnsysBeams, GroupedNumbersStartWhereTheUserWantsThem) {
  ANSCOM.options.groupedNaming = ANSCOM.options.olderRelease = true;
  EXPECT_TRUE(records.store(GECCEN{1, {0, 0, -100}}));
  EXPECT_TRUE(records.store(GPIPE{1, 80, 100, 10, 1, 1}));
  storeBeam(1);
  beam.properties[sectionArea] = 1;
  storeBeam(2);
  add(101, kavelBeam, 1);
  add(102, kavelBeam, 1, {1});
  add(103, kavelBeam, 2);
  // One too many: the set gets 999999, and the message names the 1000000 that was asked for.
  ANSCOM.options.eccentricBeamStart = 1000000;
  fillStores();
  EXPECT_EQ(GEBREC(101)->real, 700);
  EXPECT_EQ(GEBREC(103)->real, 701);
  EXPECT_EQ(GEBREC(102)->real, 999999);
  EXPECT_TRUE(messages.has("Too large real constant id:  1000000!")) << messages.text();
}

}  // namespace
}  // namespace quandel
