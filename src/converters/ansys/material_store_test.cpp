/*
 * Checks the material store through its free functions, and the pairs that tell which material
 * READ made. MATDATA and MLPAIR are global, so each test first empties the one it uses, with
 * ALMATD or ALMLPD. Materials then come in through UMATRC and pairs through PMLPRC, before
 * lookups, free numbers and written lines are compared.
 */
#include "converters/ansys/material_store.h"

#include <gtest/gtest.h>

#include "testing/scratch_lines.h"

namespace quandel {
namespace {

TEST(AnsysMaterials, ASlotIsSetInAMaterialThatIsMadeWhenNew) {
  ASSERT_EQ(ALMATD(0), 0);
  ASSERT_EQ(UMATRC(3, "EY", {5}, slotEY), 0);
  ASSERT_EQ(UMATRC(3, "NUXY", {0.3F}, slotNUXY), 0);
  EXPECT_EQ(MATDATA.count(), 1);
  const AnsysMaterial& material = *FMATRC(3);
  // slotCount stays at 7, the highest slot set, although NUXY (2) came later.
  EXPECT_EQ(material.slotCount, slotEY);
  EXPECT_EQ(material.value(slotEX), 0);
  EXPECT_EQ(material.value(slotNUXY), 0.3F);
  EXPECT_TRUE(material.isOrthotropic());
  ASSERT_EQ(UMATRC(4, "PRXY", {0.3F}, slotPRXY), 0);
  EXPECT_FALSE(FMATRC(4)->isOrthotropic());
  for (const int slot : {slotEX, slotEY, slotEZ}) ASSERT_EQ(UMATRC(4, "E", {200}, slot), 0);
  // E 200 and a Poisson's ratio of 0.3 make an isotropic shear modulus of 200 / (2 * 1.3) = 76.9.
  // 77 is near enough to that, 70 is not.
  ASSERT_EQ(UMATRC(4, "GXZ", {77}, slotGXZ), 0);
  EXPECT_FALSE(FMATRC(4)->isOrthotropic()) << "all directions are the same";
  ASSERT_EQ(UMATRC(4, "GXZ", {70}, slotGXZ), 0);
  EXPECT_TRUE(FMATRC(4)->isOrthotropic());
}

TEST(AnsysMaterials, FreeNumbersLieBetweenOthers) {
  ASSERT_EQ(ALMATD(0), 0);
  for (const int number : {5, 6, 8}) ASSERT_EQ(UMATRC(number, "EX", {1}, slotEX), 0);
  // 5 and 6 are taken, so 7 is the first free number above 4.
  EXPECT_EQ(NXFMAT(4), 7);
  EXPECT_EQ(NXFMAT(8), 9);
  EXPECT_EQ(GMXMAT(), 8);
}

TEST(AnsysMaterials, OnlyPropertiesThatAreNotZeroAreWritten) {
  ASSERT_EQ(ALMATD(1), 0);
  ASSERT_EQ(UMATRC(1, "ex", {210000}, slotEX), 0);
  ASSERT_EQ(UMATRC(1, "dens", {0}, slotDENS), 0);
  AnsysCounts counts{};
  ANSCOM.options.materialsInMpdata = false;
  {
    ScratchLines file;
    ASSERT_EQ(WMATDT(file.unit, counts), 0);
    EXPECT_EQ(file.lines(), (std::vector<std::string>{
                                "/com, Reading Material Property data",
                                "mp,ex    ,    1, 0.210000000E+06",
                            }));
  }
  ANSCOM.options.materialsInMpdata = true;
  ScratchLines file;
  ASSERT_EQ(WMATDT(file.unit, counts), 0);
  const std::vector<std::string> lines = file.lines();
  ASSERT_EQ(lines.size(), 3U);
  EXPECT_EQ(lines[1].substr(0, 20), "mptemp,r5.0,  1,  1,");
  EXPECT_EQ(lines[2], "mpdata,r5.0,  1,ex    ,    1,  1,  210000.000    ");
  // Both writes add to the same counts, one for EX each time; DENS with its 0 adds nothing.
  EXPECT_EQ(counts[materialPacket], 2);
}

TEST(AnsysMaterials, APairRemembersWhatWasMade) {
  ASSERT_EQ(ALMLPD(0), 0);
  ASSERT_EQ(PMLPRC(3, 12, 312), 0);
  ASSERT_EQ(PMLPRC(3, isotropicCopy, 4), 0);
  EXPECT_EQ(FMLPRC(3, 12), 312);
  EXPECT_EQ(FMLPRC(3, isotropicCopy), 4);
  EXPECT_EQ(FMLPRC(12, 3), std::nullopt);
}

}  // namespace
}  // namespace quandel
