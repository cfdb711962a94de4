/*
 * Checks how card widths become a diameter and how a card's area becomes a density. WidthRun fills
 * a model where the tube is entry 1 and the beam entry 2 of the group, section and member lists
 * alike, and the tests reach for them by these numbers. What goes to the log is checked by its
 * count.
 */
#include "converters/deck/writer/wave_widths.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// A member of a tube of 500 mm, and one of a beam of 300 by 600 mm.
struct WidthRun : DeckRun {
  explicit WidthRun(std::array<float, 2> width = {}) {
    EXPECT_NE(model.GROUPLIST.add({.label = "TUB", .tubeDiameter = 500, .tubeThickness = 10}), 0);
    EXPECT_NE(model.SECTIONLIST.add({"", "TUB", {500, 10}}), 0);
    EXPECT_NE(model.GROUPLIST.add({.label = "WF", .section = "BEAM"}), 0);
    EXPECT_NE(model.SECTIONLIST.add({"BEAM", "WF", {300, 20, 600, 10}}), 0);
    for (const char* group : {"TUB", "WF"}) {
      EXPECT_NE(model.MEMBERLIST.add({.group = group, .density = 8.0E-9F, .waveWidth = width}), 0);
    }
  }
};

// With {500, 0} the tube fills in its own 500 and nothing differs, while the beam fills in 300
// along z and causes the one message. With {0, 600} it is the other way round: the beam's own
// depth is 600, but the tube's 500 differs.
TEST(DeckWaveWidths, OneAloneLeavesTheOtherAsItWas) {
  const struct {
    std::array<float, 2> width;  // against forces along local y and z
    float tube, beam;
    int leftOut;
    bool hasNoGrowth = false;
  } cases[] = {{{0, 0}, 0, 0, 0},
               {{700, 700}, 700, 700, 0},
               {{700, 400}, 700, 700, 2},
               {{500, 0}, 500, 500, 1},
               {{0, 600}, 600, 600, 1},
               {{0, 0.01F}, 500, 600, 2},
               {{0.01F, 0}, 500, 300, 2},
               {{0.01F, 0.01F}, 0.01F, 0.01F, 0, true},
               {{0.4F, 0.4F}, 0.4F, 0.4F, 0, true}};
  for (const auto& test : cases) {
    SCOPED_TRACE(testing::PrintToString(test.width));
    WidthRun run(test.width);
    settleWaveDiameters(run.model);
    EXPECT_EQ(run.model.MEMBERLIST(1).diameter, test.tube);
    EXPECT_EQ(run.model.MEMBERLIST(2).diameter, test.beam);
    EXPECT_EQ(run.model.MEMBERLIST(1).withoutMarineGrowth, test.hasNoGrowth);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << run.lines(Output::log);
  }
}

// The width along y is missing and comes from the section, (800 + 1200) / 2 = 1000, which is
// larger than the 100 given along z.
TEST(DeckWaveWidths, ThatOfAConeIsTheMeanOfItsEnds) {
  WidthRun run({0, 100});
  run.model.SECTIONLIST(2).kind = "CON";
  run.model.SECTIONLIST(2).dimension = {800, 20, 1200};
  settleWaveDiameters(run.model);
  EXPECT_EQ(run.model.MEMBERLIST(2).diameter, 1000);
}

TEST(DeckWeights, GoByTheCrossSectionOfTheCard) {
  WidthRun run;
  run.model.MEMBERLIST(2).buoyancyArea = {8800, 0};  // half of 2 * 300 * 20 + 560 * 10
  settleWeights(run.model);
  EXPECT_EQ(run.model.MEMBERLIST(1).density, 8.0E-9F);
  EXPECT_FLOAT_EQ(run.model.MEMBERLIST(2).density, 4.0E-9F);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  // The beam still has its area from the card, so this pass gets as far as the kind of section,
  // and names the member instead of scaling it.
  run.model.SECTIONLIST(2).kind = "GRTUB";
  settleWeights(run.model);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "there are two beams, and grout between them";
}

}  // namespace
}  // namespace quandel::deck
