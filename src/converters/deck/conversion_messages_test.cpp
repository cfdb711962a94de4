/*
 * Checks how messages look on the screen and which pairs of output units are accepted. Each case
 * says a message or sets the factors in a DeckRun of its own, so that nothing from the case before
 * is found.
 */
#include "converters/deck/conversion_messages.h"

#include <gtest/gtest.h>

#include "converters/deck/output_units.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckMessages, FieldsAreFilledWhereTheyStand) {
  struct Case {
    Message message;
    int value;
    std::string_view text, shown;
  };
  const Case cases[] = {
      {messages::jointsRead, 1234, " ", "Finished reading   1234 joints"},
      {messages::jointsRead, 1234567, " ", "Finished reading 1234567 joints"},
      {messages::groupOfMemberNotFound, 0, "LG1", "GRUP NOT FOUND FOR MEMBER , LG1"},
      {messages::groupOfMemberNotFound, 0, "A label of 13",
       "GRUP NOT FOUND FOR MEMBER , A label of 13"},
      {messages::coneAtLastSegment, 0, "L$1", "for GRUP L$1   . Cone defined at last"},
  };
  for (const Case& test : cases) {
    const DeckRun run;
    SACSMSG(test.message, test.value, test.text);
    std::string shown = run.screen.text();
    EXPECT_NE(shown.find(test.shown), std::string::npos) << test.shown << ": " << shown;
  }
}

TEST(DeckMessages, AMessageHasAllItsLinesAndItsLevel) {
  const DeckRun run;
  SACSMSG(messages::rememberCheckFile);
  // Exactly three: the unused places for lines must not show up as blank ones.
  EXPECT_EQ(run.screen.lines.size(), 3U);
  SACSMSG(messages::unsupportedWind, 0, "STRM");
  EXPECT_TRUE(run.screen.has("LOADCN STRM   .")) << run.screen.text();
  EXPECT_TRUE(run.screen.has("** Warning: WIND data according to")) << run.screen.text();
}

TEST(DeckMessages, OutputUnitsBelongToOneSystem) {
  struct Case {
    int length, force;
    double lengthFactor, forceFactor, densityFactor;  // 0: refused
  };
  // The first figure is 1 to 4 for mm, m, ft, in, the second 1 to 3 for N, kN, kip. In the SI rows
  // the density factor is the force factor divided by the fourth power of the length factor: m and
  // kN give 0.001 / 0.001^4 = 1.0E9.
  constexpr Case cases[] = {
      {1, 1, 1.0, 1.0, 1.0},
      {2, 1, 0.001, 1.0, 1.0E12},
      {1, 2, 1.0, 0.001, 0.001},
      {2, 2, 0.001, 0.001, 1.0E9},
      {3, 3, 0.0032808399, 0.000224809, 1936300.0},
      {4, 3, 0.039370079, 0.000224809, 93.631},
      {3, 1, 0, 0, 0},
      {2, 3, 0, 0, 0},
  };
  for (const Case& test : cases) {
    DeckRun run;
    // The check and the setting of the factors have to agree: a pair that one refuses must get -1
    // from the other.
    EXPECT_EQ(outputUnitsAgree(test.length, test.force), test.densityFactor != 0);
    EXPECT_EQ(setOutputFactors(run.model, test.length, test.force),
              test.densityFactor != 0 ? 0 : -1);
    if (test.densityFactor == 0) {
      EXPECT_TRUE(run.screen.has("Mixing of English and SI units not supported"));
      // A refused pair has no factors to compare, as the zeros in its row only mark the refusal.
      continue;
    }
    EXPECT_EQ(run.model.LENFAC, test.lengthFactor);
    EXPECT_EQ(run.model.FORCEFAC, test.forceFactor);
    EXPECT_EQ(run.model.DENSFAC, test.densityFactor);
  }
}

}  // namespace
}  // namespace quandel::deck
