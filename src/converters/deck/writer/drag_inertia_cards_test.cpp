/*
 * Checks the CDFN, MGRW and COEF cards as text, together with the count of what was left out. Some
 * tests compare whole cards, and profileOf cuts the growth cards down to level and thickness where
 * only the shape of the growth matters. The tests fill the tables directly, so the zones, the CDM
 * table and NMEMBWRITE are exactly what the writers see.
 */
#include "converters/deck/writer/drag_inertia_cards.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The clean values 1 to 4 end up in the last four fields, in the order in which the set declares
// them. A diameter of 12500 gives up one decimal to stay within eight columns.
TEST(DeckDragCards, OfTheDefaultTableHaveTheFouledValuesFirst) {
  DeckRun run;
  DEFCDMTAB(run.model);
  DEFCDMTAB(run.model);
  run.model.CDMTABLE.resize(2);
  run.model.CDMTABLE[1].clean = {1, 2, 3, 4};
  run.model.CDMTABLE[1].diameter = 12500;
  WRITCDFN(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "CDFN     304.800   0.610   0.000   1.390   0.000   0.610   0.000   1.390   0.000\n"
            "CDFN    12500.00   0.665   0.000   1.400   0.000   1.000   2.000   3.000   4.000\n");
}

TEST(DeckDragCards, AtMostTwelveRowsAndNoneForTheProgramsOwnTable) {
  DeckRun run;
  run.model.CDMTABLE.assign(13, {.diameter = 1});
  WRITCDFN(run.model);
  EXPECT_EQ(CONVERSIONRUN.output(Output::waveLoad).kept.size(), 12);
  EXPECT_EQ(run.model.CDMTABLE.size(), 12);
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Data output suppressed. Max number of CDFN cards (12) exceeded\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  run.model.CDMTABLE = {{.diameter = ownDragTable}};
  WRITCDFN(run.model);
  // Still 12 cards from the first call: the marker row has added none.
  EXPECT_EQ(CONVERSIONRUN.output(Output::waveLoad).kept.size(), 12);
}

std::string growthCard(std::string_view level, std::string_view thickness) {
  // The level is set flush right so that it ends in column 30: 0.00 starts in column 27, and
  // 29990.00 in column 23.
  return card({{1, "MGRW"}, {16, "-1.00"}, {31 - level.size(), level}, {31, thickness}});
}
// What the MGRW cards tell up to the thickness.
std::string profileOf() {
  std::string profile;
  for (const std::string& line : CONVERSIONRUN.output(Output::waveLoad).kept) {
    // Forty columns reach to the end of the thickness. COEF cards and the closing card are passed
    // over.
    if (line.starts_with("MGRW")) profile += line.substr(0, 40) + "\n";
  }
  return profile;
}

// The zones meet at 10000, so the upper one starts 10 mm higher. The lower one weighs 1.5E-9 /
// 1.0E-9 - 1 = 0.5 in water. Only it has coefficients, hence the single COEF card.
TEST(DeckGrowthCards, SteppedZonesHaveTwoLevelsAndABand) {
  DeckRun run;
  run.model.SEADENS = 1.0E-9F;
  run.model.MGZONES = {{0, 10000, 100, 2.54F, 1.5E-9F, 0.7F, 2}, {10000, 30000, 50}};
  WRITMGRW(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "MGRW           -1.00      0.000.1000E+03.25400E+01        1.   0.   0.50000\n"
            "MGRW           -1.00  10000.000.1000E+03.25400E+01        1.   0.   0.50000\n"
            "MGRW           -1.00  10010.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "MGRW           -1.00  30000.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "COEF            0.00  10000.00   0.70000             2.00000\n"
            "C        \n");
}

// There is no growth below 30000 or between 40000 and 50000, and cards with zero thickness bound
// both gaps. The zone at 50000 follows a gap and moves up to 50010, while the one at 60000
// continues the zone below it and keeps its level.
TEST(DeckGrowthCards, WhereNoZoneIsThereIsNoGrowth) {
  constexpr std::string_view none = "0.0000E+00", thin = "0.5000E+02", thick = "0.1000E+03";
  DeckRun run;
  run.model.MGZONES = {{.level = 30000, .topLevel = 40000, .thickness = 100},
                       {.level = 50000, .thickness = 50},
                       {.level = 60000, .thickness = 100}};
  WRITMGRW(run.model);
  EXPECT_EQ(profileOf(), growthCard("0.00", none) + "\n" + growthCard("29990.00", none) + "\n" +
                             growthCard("30000.00", thick) + "\n" + growthCard("40000.00", thick) +
                             "\n" + growthCard("40010.00", none) + "\n" +
                             growthCard("50000.00", none) + "\n" + growthCard("50010.00", thin) +
                             "\n" + growthCard("60000.00", thick) + "\n");
}

// The first zone ends where the second starts, at 20000, and the second has no coefficients and
// thus no COEF card. The third has no height, so its values are reported and not written.
TEST(DeckGrowthCards, EachZoneHasTheCoefficientsOfItsOwnCard) {
  DeckRun run;
  run.model.MGZONES = {
      {0, 0, 100, 0, 1.5E-9F, 0.7F, 2}, {20000, 0, 50}, {30000, 0, 50, 0, 0, 1, 2}};
  WRITMGRW(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "MGRW           -1.00      0.000.1000E+03.00000E+00        1.   0.   0.00000\n"
            "MGRW           -1.00  20000.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "MGRW           -1.00  30000.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "COEF            0.00  20000.00   0.70000             2.00000\n"
            "C        \n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2) << "no water density, and no zone above the last level";
  run.model.MGZONES.clear();
  WRITMGRW(run.model);
  // Five cards from the first call and the closing card of the second.
  EXPECT_EQ(CONVERSIONRUN.output(Output::waveLoad).kept.size(), 6);
}

// Two members in a zone that gives the drag alone. Their inertia is 1 for 100 mm, 3 for 300 mm.
TEST(DeckGrowthCards, ACoefficientThatTheCardLeavesOpenIsThatOfTheTable) {
  const struct {
    float diameter;  // of the second member; the first one has 100 mm
    const char* inertia;
    int leftOut;
  } cases[] = {{100, "2.00000", 0}, {200, "3.00000", 1}};
  for (const auto& test : cases) {
    DeckRun run;
    run.joint("1");
    run.joint("2", 0, 0, 5000);
    for (const auto& [name, diameter] : {std::pair{"A", 100.0F}, std::pair{"B", test.diameter}}) {
      EXPECT_NE(run.model.SECTIONLIST.add({name, "TUB", {diameter, 5}}), 0);
      EXPECT_NE(run.model.GROUPLIST.add({.label = name, .section = name}), 0);
      EXPECT_NE(run.model.MEMBERLIST.add({.end = {"    1", "    2"}, .group = name}), 0);
    }
    // Only members up to this count are looked at. With 0, the first row's inertia of 1 would be
    // used.
    run.model.NMEMBWRITE = 2;
    run.model.CDMTABLE = {{100, {}, {.normalInertia = 1}}, {300, {}, {.normalInertia = 3}}};
    run.model.MGZONES = {{0, 10000, 50, 0, 0, 0.7F, 0}};
    WRITMGRW(run.model);
    EXPECT_NE(run.lines(Output::waveLoad)
                  .find("COEF            0.00  10000.00   0.70000             " +
                        std::string(test.inertia)),
              std::string::npos)
        << run.lines(Output::waveLoad);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut);
  }
}

}  // namespace
}  // namespace quandel::deck
