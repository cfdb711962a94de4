/*
 * Compares the complete text of the wave-load cards with what WRITCGWD puts out for a few members.
 * The tests cover how members are gathered in sets, the order of the cards and the rounding that
 * makes two lists equal.
 */
#include "converters/deck/writer/direction_sets.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

std::string memberLine(std::string_view elements, std::string_view set) {
  return card({{1, "SPEX"},
               {11, elements},
               {42, "  1."},
               {51, "-0.100E+01-1.00-1.00-1.00-1.00"},
               {81, set}}) +
         "\n";
}

// Member 7 lacks the second load case and so needs a set of its own. Its SPEX card follows that of
// member 9, because the cards go by set and not by member. The card swaps the first two
// coefficients, and the fourth with the fifth: 0.1, 0.7 is written as 0.700, 0.100.
TEST(DeckDirectionSets, MembersWithTheSameDataShareASet) {
  DeckRun run;
  const HydroCoefficients usual{0.1F, 0.7F, 0.8F, 0.2F, 2, 1.5F};
  for (const int member : {3, 4, 5, 9}) {
    run.model.MEMDIRCOEF.set(member, {1, {usual}, 45});
    run.model.MEMDIRCOEF.set(member, {2, {{0, 12.5F}}, 22.5F});
  }
  run.model.MEMDIRCOEF.set(7, {1, {usual}, 45});
  WRITCGWD(run.model);
  EXPECT_EQ(run.lines(Output::waveLoad),
            "CGWD    1.0.7000.1000.8002.0000.2001.500       45.   1.\n"
            "          12.50 0.00 0.00 0.00 0.00 0.00     22.50   2.\n"
            "CGWD    2.0.7000.1000.8002.0000.2001.500       45.   1.\n" +
                memberLine("        3.        5.        1.", "   1.") +
                memberLine("        9.", "   1.") + memberLine("        7.", "   2.") +
                "C        \n");
}

TEST(DeckDirectionSets, ValuesAreComparedInThousandths) {
  DeckRun run;
  run.model.MEMDIRCOEF.set(1, {1, {0, 0.7001F}, 0});
  run.model.MEMDIRCOEF.set(2, {1, {0, 0.7004F}, 0});
  run.model.MEMDIRCOEF.set(3, {1, {0, 0.7006F}, 0});
  // Load case, coefficient and direction give 1 + 0.7 - 1.7 = 0, and the member must still get a
  // set.
  run.model.MEMDIRCOEF.set(4, {1, {0, 0.7F}, -1.7F});  // they add up to 0
  WRITCGWD(run.model);
  const std::vector<std::string>& lines = CONVERSIONRUN.output(Output::waveLoad).kept;
  ASSERT_EQ(lines.size(), 7);
  EXPECT_EQ(lines[2], "CGWD    3.0.7000.0000.0000.0000.0000.000     -1.70   1.");
  EXPECT_EQ(lines[3] + "\n", memberLine("        1.        2.        1.", "   1."));
}

}  // namespace
}  // namespace quandel::deck
