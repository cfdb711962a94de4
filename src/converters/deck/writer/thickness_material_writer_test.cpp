/*
 * Builds small models in memory, runs the thickness and material writers on them and compares the
 * captured output with cards composed in the test. The unit factors of the model are set before
 * the writers run, as the expected values are in converted units. The material file is compared as
 * text, the material cards as numbers.
 */
#include "converters/deck/writer/thickness_material_writer.h"

#include <gtest/gtest.h>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckThicknesses, AreNumberedBehindTheInnerTubes) {
  DeckRun run;
  run.model.LENFAC = 0.001;
  // Two sections take the numbers up to 4, so the plates start at 5.
  for (int i = 0; i < 2; ++i) EXPECT_NE(run.model.SECTIONLIST.add({}), 0);
  for (const float thickness : {10.0F, 500.0F}) {
    EXPECT_NE(run.model.PGRUPLIST.add({.thickness = thickness}), 0);
  }
  WRITPLTHK(run.model);
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("GELTH", {5, 0.01, 0, 0}) + quandel::card("GELTH", {6, 0.5, 0, 0}));
}

TEST(DeckMaterials, GoToTheModelAndToTheMaterialFile) {
  DeckRun run;
  run.model.LENFAC = 0.001;  // m, kN and Fahrenheit
  run.model.FORCEFAC = 0.001;
  run.model.DENSFAC = 1.0E9;
  run.model.TEMPFAC = 5.0 / 9;
  // 210000 * 0.001 / 0.001^2 = 2.1E8, 355 becomes 3.55E5 in the same way, and 7.85E-9 * 1.0E9 =
  // 7.85.
  EXPECT_NE(run.model.MATTABLE.add({210000, 355, 7.85E-9F, 0.25F}), 0);
  WRITMATER(run.model);
  EXPECT_EQ(run.lines(Output::material),
            "MISOIEP     1   2.100E+08    0.25   3.550E+05   7.850E+00   6.667E-06\n");
  const auto& cards = CONVERSIONRUN.output(Output::model).kept;
  ASSERT_EQ(cards.size(), 2U);
  const double expected[] = {1, 2.1E8, 0.25, 7.85, 0, 1.2E-5 / 1.8, 1, 3.55E5};
  for (int i = 0; i < 8; ++i) {
    // Four fields of 16 columns follow the 8 columns of the name. An expected 0 leaves no
    // tolerance.
    EXPECT_NEAR(std::stod(cards[i / 4].substr(8 + i % 4 * 16, 16)), expected[i],
                1.0E-6 * expected[i]);
  }
}

TEST(DeckMaterials, AWishboneTiesWhatNeitherEndReleases) {
  DeckRun run;
  EXPECT_NE(run.model.MATTABLE.add({wishboneSpring, 0, 111000}), 0);
  WRITMATER(run.model);
  std::vector<double> triangle;
  // The upper triangle by rows, 78 values for two ends of six directions. 111000 releases the
  // first three, so rows 4 to 6 are tied to columns 10 to 12.
  for (int row = 1; row <= 12; ++row) {
    for (int column = row; column <= 12; ++column) {
      const bool isTied = row >= 4 && row <= 6;
      const bool isDiagonal = row == column && (isTied || row >= 10);
      triangle.push_back(isDiagonal ? 1.0E12 : isTied && column == row + 6 ? -1.0E12 : 0);
    }
  }
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("MSHGLSP", {1, 1, 6, 6}) + quandel::card("", triangle));
  EXPECT_EQ(run.lines(Output::material), "");
}

}  // namespace
}  // namespace quandel::deck
