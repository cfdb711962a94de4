/*
 * Checks how override coefficients are completed from the CDM table and how marine growth is found
 * from member levels. HydroRun sets up a deck with one known section and a default table; its
 * member() adds two new joints and a member with factors of 1, and growth() returns what MGTHICK
 * finds for such a member. Joint heights are negative z values, so level = z + 100000.
 */
#include "converters/deck/writer/hydro_scaling.h"

#include <gtest/gtest.h>

#include "converters/deck/writer/drag_inertia_cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

constexpr HydroCoefficients ones{1, 1, 1, 1, 1, 1};

// Members in 100 m of water, with marine growth from 10 m above the mudline.
struct HydroRun : DeckRun {
  explicit HydroRun(float diameter = 914.4F) {
    model.MUDLINEZ = -100000;
    EXPECT_NE(model.SECTIONLIST.add({"LEG", "TUB", {diameter, 25}}), 0);
    EXPECT_NE(model.GROUPLIST.add({.label = "LG1", .section = "LEG"}), 0);
    // LG2 names a section that is not in the list, so its members have no table values.
    EXPECT_NE(model.GROUPLIST.add({.label = "LG2", .section = "NONE"}), 0);
    DEFCDMTAB(model);
    // Makes fouled rows differ from clean ones in axial drag, so that a test sees which of them
    // was used.
    for (DragInertiaRow& row : model.CDMTABLE) row.fouled.axialDrag = 0.5F;
  }
  int member(float z1, float z2, std::string_view group = "LG1") {
    // Coefficients are left open and all factors are 1, so the outcome is the plain table value.
    Member row{.group = group, .hydro = {{}, ones}};
    for (int i = 0; i < 2; ++i) {
      const std::string name = std::to_string(model.JOINTLIST.size() + 1);
      joint(name, 0, 0, i == 0 ? z1 : z2);
      row.end[i] = JointName::right(name);
    }
    return model.MEMBERLIST.add(row);
  }
  float growth(float z1, float z2) {
    // A value that no case expects, so that a call which leaves it unset would show.
    float thickness = -5;
    EXPECT_EQ(MGTHICK(model, member(z1, z2), thickness), 0);
    return thickness;
  }
};

void expectNear(const HydroCoefficients& a, const HydroCoefficients& b) {
  EXPECT_NEAR(a.axialDrag, b.axialDrag, 1.0E-4);
  EXPECT_NEAR(a.normalDrag1, b.normalDrag1, 1.0E-4);
  EXPECT_NEAR(a.normalDrag2, b.normalDrag2, 1.0E-4);
  EXPECT_NEAR(a.axialInertia, b.axialInertia, 1.0E-4);
  EXPECT_NEAR(a.normalInertia1, b.normalInertia1, 1.0E-4);
  EXPECT_NEAR(a.normalInertia2, b.normalInertia2, 1.0E-4);
}

TEST(DeckHydroScaling, FactorsAreThoseOfTheDiameterWithItsGrowth) {
  HydroRun run;
  run.model.MGZONES = {{.level = 10000, .topLevel = 90000, .thickness = 50}};
  const int clean = run.member(-50000, -50000), fouled = run.member(-50000, -50000);
  const int given = run.member(-50000, -50000), unknown = run.member(-50000, -50000, "LG2");
  run.model.MEMBERLIST(clean).withoutMarineGrowth = true;
  run.model.MEMBERLIST(clean).hydro.factors.normalDrag2 = 2;
  run.model.MEMBERLIST(given).hydro = {};
  run.model.MEMBERLIST(given).hydro.coefficients.normalDrag1 = 3;
  HYDCOEFMEM(run.model);
  // The bare 914.4 lies halfway between the rows: 0.665 and 0.72 give 0.6925, which factor 2 makes
  // 1.385 in the second normal direction only.
  expectNear(run.model.MEMBERLIST(clean).hydro.coefficients,
             {0, 0.6925F, 1.385F, 0, 1.425F, 1.425F});
  // (1014.4 - 609.6) / 609.6 = 0.664 of the way from 0.665 to 0.72 and from 1.40 to 1.45.
  expectNear(run.model.MEMBERLIST(fouled).hydro.coefficients,
             {0.5F, 0.7015F, 0.7015F, 0, 1.4332F, 1.4332F});
  // What the cards leave open is that of the table.
  expectNear(run.model.MEMBERLIST(given).hydro.coefficients,
             {0.5F, 3, 0.7015F, 0, 1.4332F, 1.4332F});
  // With neither section nor coefficient all six become -1, and the override is emptied.
  EXPECT_FALSE(run.model.MEMBERLIST(unknown).hydro.isGiven());
}

TEST(DeckHydroScaling, OutsideTheTableItsFirstAndLastRowHold) {
  // 100 and 5000 lie below the first and above the last row, whose drag is taken as it is, hence
  // the exact comparison.
  for (const auto& [diameter, drag] : {std::pair{100.0F, 0.61F}, std::pair{5000.0F, 0.799F}}) {
    HydroRun run(diameter);
    const int member = run.member(0, 0);
    HYDCOEFMEM(run.model);
    EXPECT_EQ(run.model.MEMBERLIST(member).hydro.coefficients.normalDrag1, drag);
  }
  HydroRun run;
  // A first row with ownDragTable means that the deck leaves the table to the wave-load program.
  run.model.CDMTABLE = {{.diameter = ownDragTable}};
  const int member = run.member(0, 0), other = run.member(0, 0);
  run.model.MEMBERLIST(other) = {.group = "LG1", .hydro = {{.normalDrag1 = 0.8F}}};
  HYDCOEFMEM(run.model);
  EXPECT_FALSE(run.model.MEMBERLIST(member).hydro.isGiven());
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "factors on coefficients that the deck does not have";
  // The given 0.8 stays and the open values become -1, so the override survives as a whole.
  EXPECT_EQ(run.model.MEMBERLIST(other).hydro.coefficients,
            (HydroCoefficients{-1, 0.8F, -1, -1, -1, -1}));
}

TEST(DeckHydroScaling, OfDirectionalCoefficients) {
  HydroRun run;
  const int known = run.member(0, 0), unknown = run.member(0, 0, "LG2");
  for (const int member : {known, unknown}) {
    // The first entry has only factors and needs the table; the second has its coefficients and
    // does not.
    run.model.MEMDIRCOEF.set(member, {1, {{}, ones}, 45});
    run.model.MEMDIRCOEF.set(member, {2, {ones}, 90});
  }
  SCALEHYDCOF(run.model);
  const auto& entries = run.model.MEMDIRCOEF.of(known);
  // There are no growth zones, so these are the clean values for 914.4.
  expectNear(entries[0].hydro.coefficients, {0, 0.6925F, 0.6925F, 0, 1.425F, 1.425F});
  EXPECT_EQ(entries[1].hydro.coefficients, ones);
  const auto& lost = run.model.MEMDIRCOEF.of(unknown);
  ASSERT_EQ(lost.size(), 1U) << "without a section there is nothing to scale";
  EXPECT_EQ(lost[0].hydro.coefficients, ones);
}

TEST(DeckGrowthOfMembers, IsThatOfTheEndsAndNoneOutsideTheProfile) {
  HydroRun run;
  EXPECT_EQ(run.growth(-50000, -50000), 0) << "no zones";
  run.model.MGZONES = {{.level = 10000, .topLevel = 40000, .thickness = 80},
                       {.level = 40000, .topLevel = 90000, .thickness = 50}};
  EXPECT_EQ(run.growth(-80000, -70000), 80);
  EXPECT_EQ(run.growth(-30000, -20000), 50);
  // Levels 30000 and 70000 lie in different bands: (80 + 50) / 2 = 65.
  EXPECT_EQ(run.growth(-70000, -30000), 65) << "in two zones";
  // Levels 5000 and 39999 have their middle in the first band; the lower end counts as if at its
  // bottom, 10000.
  EXPECT_EQ(run.growth(-95000, -60001), 80) << "one end below the profile";
  // The middle, level 5000, is below the first band, although the upper end touches it.
  EXPECT_EQ(run.growth(-100000, -90000), 0);
  // Levels 85000 and 100000 have their middle at 92500, over the top at 90000.
  EXPECT_EQ(run.growth(-15000, 0), 0) << "its middle is above the profile";
}

TEST(DeckGrowthOfMembers, VariesUpToTheNextLevelInAZoneWithoutTop) {
  HydroRun run;
  run.model.MGZONES = {{.level = 0, .thickness = 100}, {.level = 100000, .thickness = 20}};
  // Level 25000 is a quarter of the way from 100 to 20: 75 + 5 = 80.
  EXPECT_FLOAT_EQ(run.growth(-75000, -75000), 80);
  // Level 100010 is above the last zone, which has no top and so ends at 100000.
  EXPECT_EQ(run.growth(10, 10), 0);
  float thickness = 0;
  // Joint 1 exists from the first growth() call; the second name does not, which makes MGTHICK
  // fail.
  EXPECT_NE(run.model.MEMBERLIST.add({.end = {"    1", " none"}}), 0);
  EXPECT_EQ(MGTHICK(run.model, run.model.MEMBERLIST.size(), thickness), -1);
}

}  // namespace
}  // namespace quandel::deck
