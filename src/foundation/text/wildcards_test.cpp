/*
 * Runs the same names and patterns through the segment matcher and the character matcher, so that
 * a difference between them shows up. Further tests cover case, patterns with many stars, and the
 * segment ends and places that the first matcher reports.
 */
#include "foundation/text/wildcards.h"

#include <gtest/gtest.h>

#include <string>

using namespace quandel;

TEST(Wildcards, BothMatchersAgree) {
  const struct {
    const char* name;
    const char* pattern;
    bool matches;
  } cases[] = {
      {"BEAM12", "*", true},      {"", "*", true},
      {"BEAM12", "BEAM12", true}, {"BEAM12", "BEAM", false},
      {"BEAM", "BEAM12", false},  {"ABC", "&&&", true},
      {"ABCD", "&&&", false},     {"AB", "&&&", false},
      {"BEAM12", "B*2", true},    {"BEAM12", "B*1", false},
      {"AXBXC", "*X&", true},     {"AABAAB", "*AAB", true},
      {"ABAC", "A*A&", true},     {"ABCABD", "*AB&*D", true},
      {"ABC", "**C", true},       {"ABC", "*&C", true},
      {"C", "*&C", false},        {"ABC", "ABC*", true},
      {"ABC", "A*B*C*D", false},  {"", "&", false},
  };
  for (const auto& [name, pattern, matches] : cases) {
    EXPECT_EQ(TXWILD(name, pattern, 1), matches) << name << " " << pattern;
    // WildMatch takes the pattern first. Its 1 demands equal case while the 1 of TXWILD ignores
    // case; the answers agree because the table holds capitals only.
    EXPECT_EQ(WildMatch(pattern, name, 1), matches ? 1 : 0) << name << " " << pattern;
    EXPECT_EQ(TXMTCH(name, pattern), matches) << name << " " << pattern;
  }
  // A blank pattern fits only a blank name.
  EXPECT_TRUE(TXWILD("  ", " ", 1));
  EXPECT_FALSE(TXWILD("A", " ", 1));
}

TEST(Wildcards, CaseCountsOnlyWhenAskedFor) {
  EXPECT_TRUE(TXWILD("beam 1 ", "B*&1", 1));
  EXPECT_FALSE(TXWILD("beam", "BEAM", 0));
  EXPECT_EQ(WildMatch("BE*M", "beam", 0), 1);
  EXPECT_EQ(WildMatch("BE*M", "beam", 1), 0);
  EXPECT_FALSE(TXMTCH("beam", "BEAM"));
  EXPECT_EQ(EqualPrefixN("Beam", "bEAR", 3), 1);
  EXPECT_EQ(EqualPrefixN("Beam", "bEAR", 4), 0);
  // "Be" has only 2 of the 3 characters compared.
  EXPECT_EQ(EqualPrefixN("Be", "Beam", 3), 0);
}

TEST(Wildcards, ManyStarsTakeNoTime) {
  std::string pattern;
  // Every star could end at many places in a name of 2000 equal letters, and the missing B makes
  // the match fail. Trying all combinations would not finish in reasonable time.
  for (int i = 0; i < 200; ++i) pattern += "*A";
  const std::string name(2000, 'A');
  EXPECT_EQ(WildMatch(pattern + "*B", name, 1), 0);
  EXPECT_FALSE(TXWILD(name, pattern + "*B", 1));
}

TEST(Wildcards, SegmentsAndPlaces) {
  std::vector<int> ends, places;
  int matched = 0;
  TXWSEG("AB*C&&", ends);
  EXPECT_EQ(ends, (std::vector<int>{0, 2, 3, 4, 6}));
  TXWMAT("ABXXCYZ", "AB*C&&", 0, places, matched, ends);
  EXPECT_EQ(matched, 4);
  // The star first ends at 2, then grows over both X to 4, where the C fits; the two "&" end at 7,
  // the end of the name.
  EXPECT_EQ(places, (std::vector<int>{0, 2, 4, 5, 7}));
}

TEST(Wildcards, FindsText) {
  EXPECT_EQ(FindText("AB", "ABAB"), 0);
  EXPECT_EQ(FindText("BA", "ABAB"), 1);
  EXPECT_EQ(FindText("X", "ABAB"), -1);
}
