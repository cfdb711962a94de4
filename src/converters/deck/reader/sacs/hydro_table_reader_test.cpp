/*
 * Runs the three readers of marine growth, drag table and wind shield cards on small decks and
 * checks the rows they leave in the model. Each test puts cards into a DeckRun, calls one reader
 * on its model, then compares the tables in millimetres, the log or screen text and the count of
 * left out cards. The expected values fix the unit conversions, the defaults of blank fields, and
 * what happens at a full table or a damaged number.
 */
#include "converters/deck/reader/sacs/hydro_table_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

std::string growth(std::string_view level, std::string_view top, std::string_view thickness,
                   std::string_view roughness = "") {
  // The last field is a density, which the first test expects as 1.4E-9, so 1.4 t/m3 becomes
  // t/mm3.
  return card(
      {{1, "MGROV"}, {9, level}, {17, top}, {25, thickness}, {41, roughness}, {49, "     1.4"}});
}

TEST(DeckMarineGrowth, LevelsAndThicknessesAreMillimetres) {
  DeckRun run;
  // Levels are in metres but thickness and roughness in centimetres: -10.0 gives -10000, a
  // thickness of 5.0 gives 50 and a roughness of 0.5 gives 5. A blank roughness becomes 0.00254
  // mm.
  run.cards(lists::marineGrowth,
            {"MGROV", growth("   -10.0", "    -5.0", "     5.0"),
             growth("     0.0", "", "     0.0"), growth("     5.0", "", "     0.0", "     0.5")});
  ASSERT_EQ(READMGROV(run.model), 0);
  ASSERT_EQ(run.model.MGZONES.size(), 3U);
  const MarineGrowthZone& zone = run.model.MGZONES[0];
  EXPECT_EQ(zone.level, -10000);
  EXPECT_EQ(zone.topLevel, -5000);
  EXPECT_EQ(zone.thickness, 50);
  EXPECT_FLOAT_EQ(zone.roughness, 0.00254F);
  EXPECT_FLOAT_EQ(zone.density, 1.4E-9F);
  EXPECT_FLOAT_EQ(run.model.MGZONES[2].roughness, 5);
  // The last zone has no thickness either, but only the one between two others is reported.
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Marine growth thickness is zero in intermediate zone.\n"
            "         Please inspect the corresponding Hydro property in Velto.\n" +
                growth("     0.0", "", "     0.0") + "\n");

  DeckRun english("EN");
  // English decks mix feet and inches in the same way: 10 ft is 3048 mm and 2 in is 50.8 mm.
  english.cards(lists::marineGrowth, {"MGROV", growth("    10.0", "", "     2.0")});
  ASSERT_EQ(READMGROV(english.model), 0);
  EXPECT_FLOAT_EQ(english.model.MGZONES[0].level, 3048);
  EXPECT_FLOAT_EQ(english.model.MGZONES[0].thickness, 50.8F);
  EXPECT_FLOAT_EQ(english.model.MGZONES[0].roughness, 0.00254F);
}

TEST(DeckMarineGrowth, FifteenZonesAtMost) {
  DeckRun run;
  // Of the 17 lines the first becomes the head, so 16 zones meet a limit of 15 and one is left out
  // without failing the reader.
  CONVERSIONRUN.cards(lists::marineGrowth).assign(17, growth("     1.0", "", "     5.0"));
  CONVERSIONRUN.cards(lists::marineGrowth)[0] = "MGROV";
  ASSERT_EQ(READMGROV(run.model), 0);
  EXPECT_EQ(run.model.MGZONES.size(), 15U);
  EXPECT_EQ(run.lines(Output::log), "Warning: Max number of MGROV cards (15) exceeded\n" +
                                        growth("     1.0", "", "     5.0") + "\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  run.cards(lists::marineGrowth, {"MGROV", growth("   1.0.0", "", "")});
  EXPECT_EQ(READMGROV(run.model), -1);
}

TEST(DeckDragTable, OptionsReplaceOrEndTheTable) {
  const std::string row = "CDM     50.0  0.60  0.01  1.60  0.02  1.05  0.03  1.20  0.04";
  const struct {
    const char* option;
    std::vector<float> diameters;
    bool isLogged;
  } cases[] = {{"CDM AP", {50.8F, 5080}, false},
               {"CDM we", {ownDragTable}, true},
               {"CDM WD", {500, 500}, true},
               {"CDM", {500, 500, 500}, false}};
  // Two rows stand before the option and one after it. AP puts its own two rows in their place, WD
  // keeps the two and stops, and a bare CDM is passed over so that all three count.
  for (const auto& test : cases) {
    SCOPED_TRACE(test.option);
    DeckRun run;
    run.cards(lists::dragInertia, {"CDM", row, row, test.option, row});
    ASSERT_EQ(READCDM(run.model), 0) << run.screen.text();
    std::vector<float> diameters;
    for (const DragInertiaRow& read : run.model.CDMTABLE) diameters.push_back(read.diameter);
    EXPECT_EQ(diameters, test.diameters);
    EXPECT_EQ(!run.lines(Output::log).empty(), test.isLogged);
  }
  DeckRun run;
  run.cards(lists::dragInertia, {"CDM", row});
  ASSERT_EQ(READCDM(run.model), 0);
  const DragInertiaRow& read = run.model.CDMTABLE[0];
  EXPECT_EQ(read.clean.normalDrag, 0.6F);
  EXPECT_EQ(read.clean.axialInertia, 0.02F);
  EXPECT_EQ(read.fouled.normalDrag, 1.05F);
  EXPECT_EQ(read.fouled.axialDrag, 0.03F);
  // The list grows to one head and 21 rows, one more than the table takes.
  CONVERSIONRUN.cards(lists::dragInertia).resize(22, row);
  ASSERT_EQ(READCDM(run.model), 0);
  EXPECT_EQ(run.model.CDMTABLE.size(), 20U);
  EXPECT_TRUE(run.lines(Output::log).starts_with("Warning: Max number of CDM cards (20) exceeded"));
}

TEST(DeckWindShields, PairsOfElevations) {
  DeckRun run;
  const auto shield = [](std::string_view values) { return card({{1, "WINSHL"}, {11, values}}); };
  // Values have 8 columns each, two to a zone. The first card leaves 50.0 without an upper end;
  // the second has a blank first pair, which is passed over.
  run.cards(lists::windShields, {"WINSHL", shield("    30.0    45.0    50.0"),
                                 shield("                    60.0    70.0")});
  ASSERT_EQ(READWINSHL(run.model), 0);
  ASSERT_EQ(run.model.WSZONES.size(), 2U);
  EXPECT_EQ(run.model.WSZONES[0].lower, 30000);
  EXPECT_EQ(run.model.WSZONES[0].upper, 45000);
  EXPECT_EQ(run.model.WSZONES[1].lower, 60000);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "half a pair is no zone";
  // The two zones from the first call are still in the table, so the third pair here would be the
  // fifth zone and the reader fails after storing two.
  run.cards(lists::windShields, {shield("     1.0     2.0     3.0     4.0     5.0     6.0")});
  EXPECT_EQ(READWINSHL(run.model), -1);
  EXPECT_EQ(run.model.WSZONES.size(), 4U);
  EXPECT_TRUE(run.screen.has("wind shield zones (  4 ) exceeded")) << run.screen.text();
  EXPECT_TRUE(run.screen.has("Error: Reading WINSHL card from scratch file"));
}

}  // namespace
}  // namespace quandel::deck
