/*
 * Checks how ANPROP turns real constant sets and sections into property records for shells, beams
 * and point masses. A test fills the stores with addConstants or addSection, ANPROP gives a
 * property number through its last argument, and storedNumbers reads the record back by its place
 * within its datatype. Property numbers run on across datatypes while places begin at 1 in each,
 * so the order of calls in a test decides the numbers it expects. A record starts with its own
 * length and its property number. What a record can't hold is counted in ANSCOM.notConverted and
 * told in messages.
 */
#include "converters/ansys/read/property_records.h"

#include <gtest/gtest.h>

#include <map>

#include "testing/ansys_stores.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Records of sections, materials and masses are stored one behind the other: the places below are
// theirs in that order.
class AnsysPropertyRecords : public AnsysStores {
 protected:
  // The property of an element of this type with set or section 3.
  int property(std::string_view datatype, int type, int status = 0) {
    // No test wants -5, so a call that leaves the result unset is noticed.
    int result = -5;
    EXPECT_EQ(
        ANPROP(datatype, AnsysElement{.type = type, .real = 3, .section = 3, .number = 9}, result),
        status)
        << messages.text();
    return result;
  }
  // ASSERT_EQ returns from the function it stands in, which must therefore be void. It ends only
  // this comparison, not the test, and keeps the loop from reading past a shorter record.
  static void expectNear(const Numbers& actual, const Numbers& wanted) {
    ASSERT_EQ(actual.size(), wanted.size());
    for (std::size_t i = 0; i < wanted.size(); ++i) {
      // The tolerance grows with the wanted number: 1e-6 at 0, about 1e-4 at 100.
      EXPECT_NEAR(actual[i], wanted[i], 1e-6 * (1 + std::abs(wanted[i]))) << "number " << i + 1;
    }
  }
};

TEST_F(AnsysPropertyRecords, ASetBecomesOneRecordForEachUse) {
  addConstants(3, {0.25F});
  EXPECT_EQ(property("GELTH", shell63), 1);
  // Another shell type with the same set gets the same record, so no number is used up.
  EXPECT_EQ(property("GELTH", shell93), 1);
  EXPECT_EQ(storedNumbers("GELTH", {1}), (Numbers{3, 1, 0.25}));
  // The same set as a truss area has a record of its own.
  EXPECT_EQ(property("GBEAMG", link8), 2);
  // Number 2 goes on from the shell's 1, yet this is the first GBEAMG record. The area is its
  // fourth number.
  EXPECT_EQ(storedNumbers("GBEAMG", {1}),
            (Numbers{17, 2, 0, 0.25, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}));
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysPropertyRecords, Beam4HasTheThicknessOfItsWholeSection) {
  // A, Iz, Iy, tz, ty, theta, initial strain, Ix, and shear factors z and y.
  addConstants(3, {100, 30, 20, 5, 8, 0, 0, 7, 4, 2});
  EXPECT_EQ(property("GBEAMG", beam4), 1);
  // Section moduli 2 x 20 / 5 and 2 x 30 / 8; shear areas y 100 / 4 and z 100 / 2:
  // SHEARZ belongs to IZZ.
  expectNear(storedNumbers("GBEAMG", {1}),
             {17, 1, 0, 100, 7, 20, 30, 0, 0, 8, 7.5, 25, 50, 0, 0, 0, 0});
}

// Thicknesses count from the centre here, so the section moduli are 20 / 5 = 4 and 30 / 8 = 3.75,
// without the factor 2 of BEAM4. The record has the shear centre as y, then z, the reverse of the
// set. Only one shear factor is given, so the other shear area stays 0.
TEST_F(AnsysPropertyRecords, Beam44HasThicknessesFromItsCentre) {
  std::vector<float> values(32, 0.0F);
  std::ranges::copy(std::vector<float>{100, 30, 20, 5, 8, 7}, values.begin());
  values[18] = 4;    // shear factor z
  values[30] = 0.5;  // shear centre z
  values[31] = 0.25;
  addConstants(3, values);
  EXPECT_EQ(property("GBEAMG", beam44), 1);
  expectNear(storedNumbers("GBEAMG", {1}),
             {17, 1, 0, 100, 7, 20, 30, 0, 0, 4, 3.75, 25, 0, 0.25, 0.5, 0, 0});
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysPropertyRecords, WhatASetLacksOrHasTooMuchIsTold) {
  // Torsion falls back to the sum of both moments of inertia, 20 + 30 = 50, and the modulus that
  // would divide by the thickness 0 stays 0. This is told but not counted as lost.
  addConstants(3, {100, 30, 20, 0, 8, 0});  // no thickness, no torsion
  EXPECT_EQ(property("GBEAMG", beam4), 1);
  expectNear(storedNumbers("GBEAMG", {1}),
             {17, 1, 0, 100, 50, 20, 30, 0, 0, 0, 7.5, 0, 0, 0, 0, 0, 0});
  EXPECT_TRUE(messages.has("Torsional moment of inertia about shear center of element"));
  EXPECT_EQ(ANSCOM.notConverted, 0);

  // The stored set is changed in place, so numbering goes on. Four values are too few for BEAM44:
  // it gets property 0 and uses up no number, which is why the shell below gets 2.
  RCDATA.find(pairKey(3, readRealConstants))->values = {100, 30, 20, 5};
  EXPECT_EQ(property("GBEAMG", beam44), 0);
  EXPECT_EQ(property("GBEAMG", beam44), 0);
  EXPECT_TRUE(messages.has("was not properly defined."));
  EXPECT_EQ(ANSCOM.notConverted, 1) << "told once";

  // One of four corner thicknesses differs from the first, so one value is reported while the
  // element still gets a property.
  RCDATA.find(pairKey(3, readRealConstants))->values = {5, 5, 7, 5};  // thicker at one corner
  EXPECT_EQ(property("GELTH", shell63), 2);
  EXPECT_EQ(ANSCOM.notConverted, 2);
  EXPECT_TRUE(messages.has("Real constant set      3:   1 of its values are not converted."));

  addConstants(4, {});
  // The helper asks for set 3 only, so ANPROP is called directly for set 4. This variable hides
  // the helper until the end of the test.
  int property = 0;
  EXPECT_EQ(ANPROP("GELTH", AnsysElement{.type = shell63, .real = 4, .number = 9}, property), 0);
  EXPECT_TRUE(messages.has("Zero thickness used")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 3) << "a shell without stiffness";
}

TEST_F(AnsysPropertyRecords, AMissingSetIsToldOnceAndGivesNoProperty) {
  // BEAM188 looks for a section, so a real constant set of the same number must not be taken in
  // its place.
  addConstants(3, {1});  // there is no section 3
  EXPECT_EQ(property("GBEAMG", beam188), 0);
  // A second beam type that asks for the same missing section adds no count.
  EXPECT_EQ(property("GBEAMG", beam189), 0);
  EXPECT_TRUE(messages.has("Real constant record      3 was not found"));
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysPropertyRecords, AShell181HasTheThicknessOfItsSection) {
  addConstants(3, {0.25F});  // of beams, perhaps
  // The constant shell63 is a place in the type table. Putting 181 there changes what the same
  // element is taken for.
  ANSYSTYPES.type[shell63] = 181;
  EXPECT_EQ(property("GELTH", shell63), 1) << "it has no section";
  // Each layer has four values, the first its thickness and the second its material. The
  // thicknesses add up to 0.5 + 0.75 = 1.25, and material 8 is common to both layers.
  addSection(3, sectionOfShell, {0.5F, 8, 0, 3, 0.75F, 8, 0, 3});
  EXPECT_EQ(property("GELTH", shell63), 2);
  EXPECT_EQ(storedNumbers("GELTH", {2}), (std::vector<double>{3, 2, 1.25}));
  const AnsysElement shell{.type = shell63, .section = 3};
  EXPECT_EQ(materialOfLayers(shell), 8);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // As a SHELL63 again the element ignores the section: it gets back record 1 of the set, and no
  // material of layers.
  ANSYSTYPES.type[shell63] = 63;
  EXPECT_EQ(property("GELTH", shell63), 1);
  EXPECT_EQ(materialOfLayers(shell), 0);
}

TEST_F(AnsysPropertyRecords, LayersThatAShellCantHaveAreTold) {
  ANSYSTYPES.type[shell63] = 181;
  // The layers differ in material, 8 and 9, and in their third value, 0 and 45. With the offset
  // text below that makes three losses, and the second call adds none.
  addSection(3, sectionOfShell, {0.5F, 8, 0, 3, 0.75F, 9, 45, 3});
  RCDATA[1].offsetText = "TOP";
  EXPECT_EQ(property("GELTH", shell63), 1);
  EXPECT_EQ(property("GELTH", shell63), 1);
  EXPECT_EQ(ANSCOM.notConverted, 3) << messages.text();
}

// The record holds the size 6 and then the upper triangle of the matrix row by row: 6 + 5 + 4 + 3
// + 2 + 1 = 21 numbers, with the length, number and size 24. The first three diagonal terms are
// therefore at indices 3, 9 and 14.
TEST_F(AnsysPropertyRecords, PointMassesHaveTheirDiagonal) {
  addConstants(3, {5, 6, 7});
  EXPECT_EQ(property("MGMASS", mass21), 1);
  expectNear(storedNumbers("MGMASS", {1}),
             {24, 1, 6, 5, 0, 0, 0, 0, 0, 6, 0, 0, 0, 0, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0});
}

TEST_F(AnsysPropertyRecords, ThePointMassOfOneValueActsInAllDirections) {
  ANSYSTYPES.keyOption3[mass21] = 2;
  addConstants(3, {5});
  EXPECT_EQ(property("MGMASS", mass21), 1);
  expectNear(storedNumbers("MGMASS", {1}),
             {24, 1, 6, 5, 0, 0, 0, 0, 0, 5, 0, 0, 0, 0, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  ANSYSTYPES.keyOption3[mass21] = 0;  // another type with the same set
  // The set is unchanged, but the key option gives it another meaning, so record 1 can't be used
  // again.
  EXPECT_EQ(property("MGMASS", mass21), 2);
  // Index 9 is the second diagonal term: the single value now acts along the first axis only.
  EXPECT_EQ(storedNumbers("MGMASS", {2})[9], 0);
}

// The first value is the mass along both axes of the plane. The second goes to the last diagonal
// term, index 23, and the third direction stays without mass.
TEST_F(AnsysPropertyRecords, APlanePointMassTurnsAboutZ) {
  ANSYSTYPES.keyOption3[mass21] = 3;
  addConstants(3, {5, 7});
  EXPECT_EQ(property("MGMASS", mass21), 1);
  expectNear(storedNumbers("MGMASS", {1}),
             {24, 1, 6, 5, 0, 0, 0, 0, 0, 5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7});
}

TEST_F(AnsysPropertyRecords, MassesAlongTheAxesOfTheirNodeAreToldWhenTheyDiffer) {
  // The node is turned by 90 degrees, so masses of 5 and 7 along its own axes are not the same
  // along the global ones.
  ASSERT_EQ(PNBREC(AnsysNode{.number = 1, .angles = {90, 0, 0}}), 0);
  const AnsysElement element{.type = mass21, .real = 3, .number = 9, .nodeCount = 1, .nodes = {1}};
  addConstants(3, {5, 7, 7});
  int result = 0;
  EXPECT_EQ(ANPROP("MGMASS", element, result), 0);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // With this key option the masses follow the axes of the node. Before it they were global, and
  // the turned node did no harm.
  ANSYSTYPES.keyOption2[mass21] = 1;
  EXPECT_EQ(ANPROP("MGMASS", element, result), 0);
  EXPECT_TRUE(messages.has("Masses of element        9 differ")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
  // Equal masses are the same along any axes, so only the differing moments of inertia 1, 2, 2 can
  // cause this count.
  addConstants(4, {5, 5, 5, 1, 2, 2});
  EXPECT_EQ(ANPROP("MGMASS", {.type = mass21, .real = 4, .nodeCount = 1, .nodes = {1}}, result), 0);
  EXPECT_EQ(ANSCOM.notConverted, 2) << "moments of inertia";
}

TEST_F(AnsysPropertyRecords, SectionsBecomeCrossSections) {
  const struct {
    int code;
    std::vector<float> values;
    std::string_view datatype;
    // The 1 in second place is only a filler: the loop puts the property number there.
    Numbers record;
    double area;
  } cases[] = {
      {sectionI,
       {300, 200, 400, 20, 15, 10},
       "GIORH",
       {10, 1, 400, 10, 200, 15, 300, 20, 1, 1},
       200 * 15 + 300 * 20 + 365 * 10},
      {sectionL, {80, 100, 8, 10}, "GLSEC", {9, 1, 100, 10, 80, 8, 1, 1, 0}, 80 * 8 + 92 * 10},
      {sectionChannel,
       {60, 60, 200, 12, 12, 9},
       "GCHAN",
       {10, 1, 200, 9, 60, 12, 1, 1, 0, 0},
       2 * 60 * 12 + 176 * 9},
      {sectionPipe, {40, 50}, "GPIPE", {7, 1, 80, 100, 10, 1, 1}, 3.14159265 * 900},
      {sectionOfPipe, {100, 10}, "GPIPE", {7, 1, 80, 100, 10, 1, 1}, 3.14159265 * 900},
      {sectionBox,
       {100, 200, 5, 5, 6, 7},
       "GBOX",
       {9, 1, 200, 5, 6, 7, 100, 1, 1},
       100 * 13 + 2 * 187 * 5},
      {sectionBar, {-3, -5, 3, -5, 2, 5, -2, 5}, "GBARM", {7, 1, 10, 4, 6, 1, 1}, 50},
      // From the upper right corner, clockwise, with numbers of cells behind the corners.
      {sectionBar, {12, 15, 13, 5, 7, 5, 8, 15, 2, 4}, "GBARM", {7, 1, 10, 4, 6, 1, 1}, 50},
      {sectionBar, {7, 5, 8, 15, 12, 15, 13, 5}, "GBARM", {7, 1, 10, 4, 6, 1, 1}, 50},
      {sectionBar, {0, 6, 0, 0, 4, 0, 4, 6}, "GBARM", {7, 1, 6, 4, 4, 1, 1}, 24},
      {sectionBar, {0, 0, 0, 0, 2, 6, 4, 0}, "GBARM", {7, 1, 6, 0, 4, 1, 1}, 12},  // a triangle
      // Symmetric but for its rounded corners.
      {sectionBar,
       {0, 0, 333, 0, 250, 500, 83.3F, 500},
       "GBARM",
       {7, 1, 500, 166.7, 333, 1, 1},
       500 * 249.85},
      {sectionT,
       {100, 200, 10, 8},
       "GIORH",
       {10, 1, 200, 8, 8.8, 8, 100, 10, 1, 1},
       8.8 * 8 + 100 * 10 + 182 * 8},
      {sectionRectangle, {20, 50}, "GBARM", {7, 1, 50, 20, 20, 1, 1}, 1000},
  };
  int number = 0;
  // Several cases share a datatype, so the place of a record is counted for each one apart. The T
  // is section 13 but only the second GIORH.
  std::map<std::string_view, int> places;
  for (const auto& section : cases) {
    SCOPED_TRACE(section.code);
    addSection(++number, section.code, section.values);
    int made = 0;
    // A failure ends the test, since the numbers expected of later cases would no longer fit.
    ASSERT_EQ(ANPROP("GBEAMG", AnsysElement{.type = beam188, .section = number}, made), 0);
    EXPECT_EQ(made, number);
    Numbers record = section.record;
    record[1] = number;
    expectNear(storedNumbers(section.datatype, {++places[section.datatype]}), record);
    EXPECT_NEAR(storedNumbers("GBEAMG", {number})[3], section.area, 1e-5 * section.area);
  }
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
}

TEST_F(AnsysPropertyRecords, OtherQuadrilateralsBecomeARectangleOfTheirArea) {
  const struct {
    std::vector<float> corners;
    double area, inertiaY, inertiaZ;
  } cases[] = {
      {{0, -1, 1, 0, 0, 1, -1, 0}, 2, 1.0 / 3, 1.0 / 3},           // a square on its corner
      {{0, 0, 6, 0, 8, 4, 2, 4}, 24, 32, 80},                      // oblique
      {{-5, 3, -5, -3, 5, -2, 5, 2}, 50, 50 * 13.0 / 6, 411.111},  // on its side
  };
  // The first section is 3, so number - 2 is the count of losses wanted after each case.
  int number = 2;
  for (const auto& [corners, area, inertiaY, inertiaZ] : cases) {
    addSection(++number, sectionBar, corners);
    int made = 0;
    ASSERT_EQ(ANPROP("GBEAMG", AnsysElement{.type = beam188, .section = number}, made), 0);
    const Numbers beam = storedNumbers("GBEAMG", {made});
    EXPECT_NEAR(beam[3], area, 1e-5 * area);
    // A rectangle of area A has inertias whose product is A^4 / 144. For the oblique shape that is
    // 24^4 / 144 = 2304 against 32 x 80 = 2560, so both can't be met exactly: sharing the error
    // evenly leaves about 5 percent in each.
    EXPECT_NEAR(beam[5], inertiaY, 0.06 * inertiaY);
    EXPECT_NEAR(beam[6], inertiaZ, 0.06 * inertiaZ);
    EXPECT_EQ(ANSCOM.notConverted, number - 2) << messages.text();
  }
  EXPECT_TRUE(messages.has("Section      3: its corners are not those of")) << messages.text();
  addSection(9, sectionBar, {0, 0, 4, 6, 4, 0, 0, 6});  // its sides cross
  int made = 0;
  // The status stays 0 although the section is unusable: such losses are told, not answered as a
  // failure.
  ASSERT_EQ(ANPROP("GBEAMG", AnsysElement{.type = beam188, .section = 9}, made), 0);
  EXPECT_TRUE(messages.has("Section      9: its dimensions are missing")) << messages.text();
}

TEST_F(AnsysPropertyRecords, ASectionThatTheSuiteHasNotIsTold) {
  addSection(3, plainSet, {1, 2, 3});
  EXPECT_EQ(property("GBEAMG", beam188), 0);
  EXPECT_TRUE(messages.has("Not able to compute derived properties for"));
  // The shape is known here but has no values, which leads to another message than the unknown
  // shape above. Each of the two counts once.
  addSection(4, sectionRectangle, {});
  int made = 0;
  EXPECT_EQ(ANPROP("GBEAMG", AnsysElement{.type = beam188, .section = 4}, made), 0);
  EXPECT_TRUE(messages.has("Section      4: its dimensions are missing")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

}  // namespace
}  // namespace quandel
