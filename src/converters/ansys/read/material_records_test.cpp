/*
 * Checks the material records against small hand-worked cases: materials go into the store by
 * UMATRC, ELMMAT or ANWMAT runs, and the records, names, messages and the count of losses in
 * ANSCOM are compared. The made numbers depend on which materials are in the store already, so the
 * order of the calls within a test matters.
 */
#include "converters/ansys/read/material_records.h"

#include <gtest/gtest.h>

#include <map>

#include "converters/ansys/material_store.h"
#include "converters/ansys/read/load_stores.h"
#include "database/results/text_groups.h"
#include "testing/ansys_stores.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;  // records of materials have places, from 1

// Puts materials in and asks for what comes out; the stores and messages come from AnsysStores.
class AnsysMaterialRecords : public AnsysStores {
 protected:
  static void addMaterial(int number, const std::map<int, float>& values) {
    for (const auto& [slot, value] : values) {
      // Slots count from 1 and the labels from 0. The value is the first of six, the rest are 0. A
      // slot listed with 0 still counts as given, which the tests of Poisson's ratio need.
      ASSERT_EQ(UMATRC(number, materialLabels[static_cast<std::size_t>(slot) - 1],
                       {value, 0, 0, 0, 0, 0}, slot),
                0);
    }
  }
  // The material that an element then refers to.
  int materialOf(int kavelType, int material, int system = 0) {
    const AnsysElement element{.system = system, .number = 9, .counterpart = ELBANS(kavelType)};
    AnsysElementReferences references{.material = material};
    // EXPECT, not ASSERT: a fatal assertion can't stand in a function that returns a value.
    EXPECT_EQ(ELMMAT(element, references), 0) << messages.text();
    return references.material;
  }
  static std::string nameOf(int material) {
    std::string name;
    std::vector<std::string> lines;
    int nameLength = 0, lineCount = 0;
    EXPECT_EQ(GTXT73("TDMATER", std::array{material}, 1, name, nameLength, 0, lines, lineCount), 0);
    return name;
  }
};

TEST_F(AnsysMaterialRecords, IsotropicOnesKeepTheirNumbers) {
  addMaterial(3, {{slotEX, 200000}, {slotGXY, 80000}, {slotDENS, 8}, {slotDAMP, 1}, {slotALPX, 2}});
  addMaterial(12, {{slotEX, 1000}, {slotPRXY, 0.3F}});
  ASSERT_EQ(ANWMAT(), 0);
  // The first number is the record's length. No ratio was given, so 0.25 comes from the moduli:
  // 200000 / (2 x 80000) - 1.
  EXPECT_EQ(storedNumbers("MISOSEL", {1}), (Numbers{7, 3, 200000, 0.25, 8, 1, 2}));
  EXPECT_EQ(storedNumbers("MISOSEL", {2}), (Numbers{7, 12, 1000, 0.3F, 0, 0, 0}));
  EXPECT_EQ(nameOf(12), "MAT12");
  EXPECT_EQ(materialOf(kavelQuadrilateral, 12), 12);
}

TEST_F(AnsysMaterialRecords, ShellsGetAnOrthotropicOneForEachSystem) {
  // The minor ratio is 0.1, the major one 98 / 49 x 0.1 = 0.2, and 1 - 0.2 x 0.1 = 0.98.
  addMaterial(3, {{slotEX, 98}, {slotEY, 49}, {slotNUXY, 0.1F}, {slotGXY, 7}, {slotDENS, 8}});
  ASSERT_EQ(ULOCRC(12, "", 0, {}, systemAngles), 0);
  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 12), 312);
  // The triangle finds the pair that the quadrilateral made, and no second record is needed.
  EXPECT_EQ(materialOf(kavelTriangle, 3, 12), 312);
  const Numbers record = storedNumbers("MORSMEL", {1});
  // Behind length and number come the direction, here global x as the system's angles are 0, the
  // density, and the matrix 100, 10, 50, 0, 0, 7.
  const Numbers wanted{18, 312, 1, 0, 0, 8, 100, 10, 50, 0, 0, 7, 0, 0, 0, 0, 0, 0};
  ASSERT_EQ(record.size(), wanted.size());
  for (std::size_t i = 0; i < wanted.size(); ++i) EXPECT_NEAR(record[i], wanted[i], 1e-4) << i;
  EXPECT_EQ(nameOf(312), "M3_12");
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();

  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 0), 30);
  EXPECT_TRUE(messages.has("The global default coordinate system is used."));
  // System 1234 isn't defined, but still gives its digits to the number.
  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 1234), 31234);
  ASSERT_EQ(ANWMAT(), 0);
  EXPECT_TRUE(storedNumbers("MISOSEL", {1}).empty()) << "its number is only kept";
}

TEST_F(AnsysMaterialRecords, NumbersInUseAreNotGivenAgain) {
  addMaterial(3, {{slotEX, 98}, {slotEY, 49}});
  addMaterial(31, {{slotEX, 98}, {slotEY, 49}});
  addMaterial(30, {{slotEX, 5}});
  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 12), 312);
  // 31 in system 2 wants 312 as well, which 3 in system 12 has taken.
  EXPECT_EQ(materialOf(kavelQuadrilateral, 31, 2), 313);
  // 3 in system 0 wants 30. Both 30 and 31 are materials of the file, so 32 is the first free one.
  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 0), 32);
  EXPECT_TRUE(messages.has("Material number      30 is in use:      32 is taken instead."));
}

TEST_F(AnsysMaterialRecords, BeamsAndTrussesGetAnIsotropicCopy) {
  addMaterial(4, {{slotEX, 98}, {slotEY, 49}, {slotNUXY, 0.2F}});
  addMaterial(5, {{slotEX, 10}});
  EXPECT_EQ(materialOf(kavelBeam, 4), 6);
  EXPECT_TRUE(messages.has("Orthotropic material       4 not supported for beam elements."));
  EXPECT_TRUE(messages.has("Isotropic material MI6     made for element        9"));
  // The truss gets the beam's copy, and the loss stays counted once.
  EXPECT_EQ(materialOf(kavelTruss, 4), 6);
  EXPECT_EQ(ANSCOM.notConverted, 1);
  // The copy has the major ratio, 0.2 x 98 / 49 = 0.4, and takes 6 because 4 and 5 are in use.
  EXPECT_EQ(storedNumbers("MISOSEL", {1}), (Numbers{7, 6, 98, 0.4F, 0, 0, 0}));
  EXPECT_EQ(nameOf(6), "MI6");

  EXPECT_EQ(materialOf(kavelPointMass, 4), 4);
  EXPECT_TRUE(messages.has("not supported for mass elements, el.id."));
}

TEST_F(AnsysMaterialRecords, PoissonsRatioIsTheOneThatAnsysMeans) {
  // Place 7, counted from 0, is the matrix term 21.
  const auto ofPlane = [](int record) { return storedNumbers("MORSMEL", {record}).at(7); };
  addMaterial(1, {{slotEX, 10}, {slotEY, 1}, {slotNUXY, 0.03F}, {slotGXY, 2}});
  addMaterial(7, {{slotEX, 10}, {slotEY, 1}, {slotPRXY, 0.3F}, {slotGXY, 2}});
  materialOf(kavelQuadrilateral, 1);
  materialOf(kavelQuadrilateral, 7);
  // The ratios are 0.3 and 0.03 whichever of the two is given, so the term is 0.03 x 10 / (1 -
  // 0.009) = 0.30272.
  EXPECT_NEAR(ofPlane(1), 0.30272, 1e-5);
  EXPECT_NEAR(ofPlane(2), 0.30272, 1e-5);

  addMaterial(2, {{slotEX, 10}});
  addMaterial(3, {{slotEX, 10}, {slotNUXY, 0}});
  addMaterial(4, {{slotEX, 10}, {slotNUXY, 0.3F}, {slotGXY, 9}});
  addMaterial(5, {{slotEX, 210}, {slotGXY, 50}});  // they would need a ratio of 1.1
  addMaterial(6, {{slotEX, 210}, {slotGXY, 70}});
  // Losses told for the two shells must not count below.
  ANSCOM.notConverted = {};
  ASSERT_EQ(ANWMAT(), 0);
  // Materials 2 to 6 are records 1 to 5, as 1 and 7 are orthotropic and get no such record.
  EXPECT_EQ(storedNumbers("MISOSEL", {1}).at(3), 0.3F) << "ANSYS takes it";
  EXPECT_EQ(storedNumbers("MISOSEL", {2}).at(3), 0);
  EXPECT_EQ(storedNumbers("MISOSEL", {4}).at(3), 0.3F);
  // 210 / (2 x 70) - 1 is 0.5, the largest ratio that is accepted.
  EXPECT_EQ(storedNumbers("MISOSEL", {5}).at(3), 0.5F);
  for (const char* text :
       {"Shear modulus of material       4", "Shear modulus of material       5"})
    EXPECT_TRUE(messages.has(text)) << messages.text();
  // Material 4 gives 9 where 3.85 would fit, material 5 gives 50 where 80.8 would. The 70 of
  // material 6 fits its ratio exactly.
  EXPECT_EQ(ANSCOM.notConverted, 2);
}

// ANSYS has its x axis along the element's first side then.
TEST_F(AnsysMaterialRecords, WithoutASystemTheMaterialLiesAlongTheGlobalAxis) {
  addNode(1, 0, 0, 0);
  addNode(2, 2, 0, 0);
  addNode(3, 2, 3, 0);
  // The PRXY of 0 counts as given; without it the missing ratio would be a loss too.
  addMaterial(3, {{slotEX, 98}, {slotEY, 49}, {slotGXY, 7}, {slotPRXY, 0}});
  AnsysElement shell{.number = 9, .counterpart = ELBANS(kavelTriangle)};
  AnsysElementReferences references{.material = 3};
  // The first side runs from node 2 to node 1, against the global x axis, and that is accepted.
  shell.nodes = {2, 1, 3};
  ASSERT_EQ(ELMMAT(shell, references), 0);
  EXPECT_EQ(ANSCOM.notConverted, 0) << messages.text();
  // Now it runs from node 2 to node 3, along y.
  shell.nodes = {2, 3, 1};
  // Set back, since the first call replaced it with 30.
  references.material = 3;
  ASSERT_EQ(ELMMAT(shell, references), 0);
  EXPECT_EQ(references.material, 30);
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysMaterialRecords, AnsysHasNoUsualRatioOfOrthotropicMaterials) {
  addMaterial(3, {{slotEX, 98}, {slotEY, 49}, {slotGXY, 7}});
  ASSERT_EQ(ULOCRC(12, "", 0, {}, systemAngles), 0);
  materialOf(kavelQuadrilateral, 3, 12);
  // The second element finds the material already made, so the loss isn't counted again.
  materialOf(kavelQuadrilateral, 3, 12);
  EXPECT_TRUE(messages.has("Orthotropic material       3 has no Poisson")) << messages.text();
  EXPECT_EQ(ANSCOM.notConverted, 1);
}

TEST_F(AnsysMaterialRecords, AMaterialWithoutStiffnessIsTold) {
  addMaterial(3, {{slotEY, 49}});
  EXPECT_EQ(materialOf(kavelQuadrilateral, 3, 0), 30);
  EXPECT_TRUE(messages.has("Orthotropic material       3 has no stiffness in its plane."));
  // Only differences are checked from here on, as the material without EX has added losses of its
  // own.
  const int before = ANSCOM.notConverted;
  EXPECT_EQ(materialOf(kavelQuadrilateral, 77, 0), 77);
  EXPECT_EQ(materialOf(kavelBeam, 77, 0), 77);
  EXPECT_EQ(ANSCOM.notConverted, before + 1);
  EXPECT_TRUE(messages.has("Material      77 is used by elements and is not defined."));

  addMaterial(5, {{slotDENS, 7850}});
  // The mass comes before the beam on purpose: it must leave the message for the beam to give.
  EXPECT_EQ(materialOf(kavelPointMass, 5), 5);
  EXPECT_EQ(ANSCOM.notConverted, before + 1) << "a mass needs no stiffness";
  EXPECT_EQ(materialOf(kavelBeam, 5), 5);
  EXPECT_EQ(ANSCOM.notConverted, before + 2);
  EXPECT_TRUE(messages.has("Material       5 is used by elements and has no Young's modulus."));
}

}  // namespace
}  // namespace quandel
