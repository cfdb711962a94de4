/*
 * Checks the identifiers, factors and numbers of the combination script, and the joining of
 * elements into runs. Expected factors and cards include their leading blanks, since the columns
 * are part of the result.
 */
#include "converters/deck/writer/script_names.h"

#include <gtest/gtest.h>

#include "converters/deck/writer/script_lines.h"
#include "converters/deck/writer/wave_load_runs.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckScriptNames, NamesBecomeIdentifiers) {
  struct Case {
    std::string_view prefix, name, identifier;
  };
  // -5 gets no prefix because the test for a digit sees the sign, which becomes "_" only
  // afterwards.
  constexpr Case cases[] = {
      {"LC_", "100", "LC_100"}, {"LC_", "W1", "W1"},    {"LC_", "A-1", "A_1"},
      {"LC_", "-5", "_5"},      {"LC_", "    ", "LC_"}, {"LCOM_", "1A.2", "LCOM_1A_2"},
      {"LC_", " A B", "A_B"},
  };
  for (const Case& test : cases) EXPECT_EQ(LEGALNAME(test.prefix, test.name, 10), test.identifier);
  EXPECT_EQ(PREFIXNAME("P1", "LCN_A", 10), "P1LCN_A");
  EXPECT_EQ(PREFIXNAME("P1", "LCN_ABCD", 9), "P1LCN_ABC");

  const DeckRun run;
  EXPECT_EQ(loadConditionName(" 10"), "LCN_10");
  EXPECT_EQ(loadConditionName("A B"), "LCN_A_B") << "a blank inside would break the script";
  EXPECT_EQ(staticCaseName("STRM"), "STRM");
  // Set only here, as the expectations above are for names without a prefix.
  CONVERSIONRUN.NAMEPREFIX = "P";
  EXPECT_EQ(combinationName("1001"), "PLCOM_1001");
}

TEST(DeckScriptNames, FactorsKeepTheirDigits) {
  const struct {
    float factor;
    std::string_view text;
  } cases[] = {{1, "    1.0000"},
               {-1.33F, "   -1.3300"},
               {0.00014F, "   0.00014"},
               {0.01246F, "   0.01246"},
               {1.1F * 0.75F, "    0.8250"},
               {1.0F / 3, "  0.333333"},
               {123456.5F, "123456.500"},
               {0, "    0.0000"},
               {-1.234E-7F, "-1.234E-07"}};
  // As a float, 1.1 times 0.75 is not exactly 0.825; the tolerance in scriptFactor lets four
  // decimals do all the same.
  for (const auto& test : cases) EXPECT_EQ(scriptFactor(test.factor), test.text);
}

TEST(DeckScriptNames, CombinationsAreFoundBeforeLoadCases) {
  DeckRun run;
  for (const char* name : {"1", "2", "3", "4"}) run.model.LCNAMES.add(name);
  for (const char* name : {"C1", "3"}) run.model.LCOMBNAMES.add(name);
  // The name 3 is in both lists: four load cases plus the second combination give 6.
  EXPECT_EQ(FINDLCINDEX("   3", run.model), 6);
  EXPECT_EQ(FINDLCINDEX("4", run.model), 4);
  EXPECT_EQ(FINDLCINDEX("5", run.model), -99);
}

TEST(DeckWaveLoadRuns, NeighboursWithTheSameDataShareACard) {
  std::string cards;
  const auto write = [&](const std::optional<ElementRun<int>>& run) {
    if (run) cards += elementColumns(run->first, run->last) + std::to_string(run->data) + "\n";
  };
  ElementRuns<int> runs;
  // Element 5 has the data of 3 but is not its neighbour, so it starts a card of its own.
  for (const auto& [element, data] :
       {std::pair{1, 5}, std::pair{2, 5}, std::pair{3, 6}, std::pair{5, 6}}) {
    write(runs.add(element, data));
  }
  write(runs.end());
  // The first call hands out the last run; this one has none left and must add no card.
  write(runs.end());
  EXPECT_EQ(cards,
            "        1.        2.        1.5\n"
            "        3.                    6\n"
            "        5.                    6\n");
  EXPECT_EQ(elementColumns(8, 10, false), "         8        10         1");
}

}  // namespace
}  // namespace quandel::deck
