#include "converters/deck/writer/drag_inertia_cards.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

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
  EXPECT_EQ(CONVERSIONRUN.output(Output::waveLoad).kept.size(), 12);
}

TEST(DeckGrowthCards, SteppedZonesHaveTwoLevelsAndABand) {
  DeckRun run;
  run.model.SEADENS = 1.0E-9F;
  run.model.MGZONES = {{0, 10000, 100, 2.54F, 1.5E-9F, 0.7F, 2}, {20000, 30000, 50}};
  WRITMGRW(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "MGRW           -1.00      0.000.1000E+03.25400E+01        1.   0.   0.50000\n"
            "MGRW           -1.00  10000.000.1000E+03.25400E+01        1.   0.   0.50000\n"
            "MGRW           -1.00  20010.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "MGRW           -1.00  30000.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "COEF            0.00  10000.00   0.70000             2.00000\n"
            "C        \n");
}

TEST(DeckGrowthCards, ZonesThatVaryHaveMeanCoefficientsBetweenTheirLevels) {
  DeckRun run;
  run.model.MGZONES = {{0, 0, 100, 0, 1.5E-9F, 0.7F, 2}, {20000, 0, 50, 0, 0, 0.9F, 1}};
  WRITMGRW(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "MGRW           -1.00      0.000.1000E+03.00000E+00        1.   0.   0.00000\n"
            "MGRW           -1.00  20000.000.5000E+02.00000E+00        1.   0.   0.00000\n"
            "COEF            0.00  20000.00   0.80000             1.50000\n"
            "C        \n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "without a water density the growth has no weight";
  run.model.MGZONES.clear();
  WRITMGRW(run.model);
  EXPECT_EQ(CONVERSIONRUN.output(Output::waveLoad).kept.size(), 5);
}

}  // namespace
}  // namespace quandel::deck
