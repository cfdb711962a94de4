/*
 * Runs READSECT on small decks built in memory and looks at the rows, the messages and the count
 * of what was left out. The cases cover the conversion of units, the kinds and names that give
 * warnings, the inner tube, and the two ways in which reading stops. A DeckRun supplies the model,
 * the cards and the captured output, while leftOut is read from the shared CONVERSIONRUN.
 */
#include "converters/deck/reader/sacs/section_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

using Six = std::array<float, 6>;

// The factor follows the dimension of each value. In EN a diameter of 50.8 becomes 50.8 x 25.4 =
// 1290.32. In MN the factor is 10 for lengths, 100 for areas and 10,000 for the torsion constant,
// so 30.0 gives 3000 and 1.64+4 gives 1.64E8. The fourth size of a PRI is an area, hence 5.0 gives
// 500. In the last case the x stands behind column 80, where it must not spoil the sixth size.
TEST(DeckSectionReader, SizesAndPropertiesAreMillimetres) {
  const struct {
    const char *what, *units;
    std::string line;
    const char* kind;
    Six size;
    float area, torsionConstant;
  } cases[] = {
      {"a tube",
       "EN",
       card({{1, "SECT  PIPE"}, {16, "TUB"}, {50, "  50.8"}, {56, " 1.27"}}),
       "TUB",
       {1290.32F, 32.258F},
       0,
       0},
      {"by its area, with an exponent without E",
       "MN",
       card({{1, "SECT  PIPE"}, {16, "tub"}, {19, "  30.0"}, {25, "  1.64+4"}, {50, "  20.0"}}),
       "TUB",
       {200},
       3000,
       1.64E8F},
      {"with an inner tube",
       "MN",
       card({{1, "SECT  PIPE"}, {16, "TUB"}, {50, "  50.0  2.0  40.0  1.0"}}),
       "GRTUB",
       {500, 20, 400, 10},
       0,
       0},
      {"a bar with its area",
       "MN",
       card({{1, "SECT  PIPE"}, {16, "PRI"}, {19, "  12.0"}, {50, "   2.0        3.0"}}),
       "PRI",
       {20, 0, 30},
       1200,
       0},
      {"a bar with a shear area",
       "MN",
       card({{1, "SECT  PIPE"}, {16, "PRI"}, {50, "   2.0        3.0  5.0"}}),
       "PRI",
       {20, 0, 30, 500},
       0,
       0},
      {"the card ends at column 80",
       "MN",
       card({{1, "SECT  PIPE"}, {16, "PGU"}, {50, "  30.0  2.0  50.0  1.0 30.0 2.00x"}}),
       "PGU",
       {300, 20, 500, 10, 300, 20},
       0,
       0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    DeckRun run(test.units);
    run.cards(lists::sections, {"SECT", test.line});
    ASSERT_EQ(READSECT(run.model), 0) << run.screen.text();
    const Section& section = run.model.SECTIONLIST(run.model.SECTIONLIST.find("PIPE"));
    EXPECT_EQ(section.kind, test.kind);
    for (int i = 0; i < 6; ++i) EXPECT_FLOAT_EQ(section.dimension[i], test.size[i]) << i;
    EXPECT_FLOAT_EQ(section.area, test.area);
    EXPECT_FLOAT_EQ(section.torsionConstant, test.torsionConstant);
    // None of these cards loses anything, the complete inner tube included.
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  }
}

// The name 1-A draws two remarks that do not count as left out. The three that count are the
// dented tube, the unknown kind HEX and the second W1.
TEST(DeckSectionReader, WhatIsNotCarriedOverIsNamed) {
  DeckRun run;
  run.cards(lists::sections,
            {"SECT", card({{1, "SECT  1-A"}, {16, "DTB"}, {50, "  50.0  2.0"}}),
             card({{1, "SECT  HEX"}, {16, "HEX"}}),
             card({{1, "SECT  W1"}, {16, "WF"}, {19, "  12.0"}, {50, "  20.0  1.0  30.0  0.8"}}),
             card({{1, "SECT  W1"}, {16, "WF"}, {50, "  25.0  1.0  30.0  0.8"}})});
  EXPECT_EQ(READSECT(run.model), 0);
  EXPECT_TRUE(run.screen.has("Warning: SECT 1-A     contains special characters"))
      << run.screen.text();
  EXPECT_TRUE(run.screen.has("Warning: SECT 1-A     starts with an integer"));
  EXPECT_TRUE(run.screen.has("Warning: SECT 1-A     is a dented tubular"));
  EXPECT_EQ(run.lines(Output::check),
            "Warning: Kind of section not converted:\n"
            "SECT  HEX      HEX\n"
            "Warning: SECT W1      is defined again. Its members have the first definition.\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);
  // HEX gets no row, but both cards of W1 do, so the rows are 1-A, W1 and W1.
  EXPECT_EQ(run.model.SECTIONLIST.size(), 3);
  // Row 2 comes from the first W1 card: 12.0 x 100 = 1200. The second card gives no area.
  EXPECT_EQ(run.model.SECTIONLIST(2).area, 1200) << "its own area";
}

TEST(DeckSectionReader, AnInnerTubeNeedsItsDiameterAndItsWall) {
  const struct {
    const char *sizes, *kind;
    int leftOut;
  } cases[] = {{"  50.0  2.0", "TUB", 0},
               {"  50.0  2.0  40.0", "TUB", 1},
               {"  50.0  2.0         1.0", "TUB", 1},
               {"  50.0  2.0  40.0  1.0", "GRTUB", 0}};
  // The expected counts 0, 1, 1, 0 need leftOut to start afresh with each DeckRun.
  for (const auto& test : cases) {
    DeckRun run;
    run.cards(lists::sections, {"SECT", card({{1, "SECT  PIPE"}, {16, "TUB"}, {50, test.sizes}})});
    EXPECT_EQ(READSECT(run.model), 0);
    EXPECT_EQ(run.model.SECTIONLIST(1).kind, test.kind) << test.sizes;
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << test.sizes;
  }
}

// With room for one section the first reading fills the table. The second reading meets the same
// card, and its row no longer fits.
TEST(DeckSectionReader, LimitsAndBadCardsStopTheConversion) {
  DeckRun run("MN", 1);
  const std::string tube = card({{1, "SECT  PIPE"}, {16, "TUB"}, {50, "  50.0  2.0"}});
  run.cards(lists::sections, {"SECT", tube});
  EXPECT_EQ(READSECT(run.model), 0);
  EXPECT_EQ(READSECT(run.model), -1);
  EXPECT_TRUE(run.screen.has("Maximum number of sections ( 1 ) exceeded"));

  DeckRun other;
  // BOX is a supported kind, so it is the size 5x.0 that makes the reading fail.
  other.cards(lists::sections, {"SECT", card({{1, "SECT  A"}, {16, "BOX"}, {50, "  5x.0"}})});
  EXPECT_EQ(READSECT(other.model), -1);
  EXPECT_TRUE(other.screen.has("Error: Reading SECT from scratch file"));
}

}  // namespace
}  // namespace quandel::deck
