/*
 * Fills one list of CONVERSIONRUN.cards by hand for each check, runs nameUnusedColumns on it and
 * compares the log and the leftOut count. No deck is sorted here, so a case names the list of its
 * card itself. The results depend on the rows of sacsKinds: a change of columns there can change
 * what is expected here.
 */
#include "converters/deck/reader/sacs/card_columns.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckCardColumns, WhatNoReaderTakesIsNamedOnceForAKindOfCard) {
  DeckRun run;
  const std::string thick = card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {48, "0.50"}});
  // The last card fills 49-51 and 74-78, as column 73 is blank. With 48-51 of the first one that
  // gives the two ranges. The card between them has nothing to name.
  run.cards(Cards::members, {"MEMBER", thick, "MEMBER  102 103 LEG",
                             card({{1, "MEMBER"}, {8, " 103 104"}, {48, " 1.2"}, {73, " 60.00"}})});
  nameUnusedColumns({Cards::members});
  EXPECT_EQ(
      run.lines(Output::log),
      "Warning: 2 MEMBER card(s) with columns that are not converted: 48-51, 74-78. The first "
      "one:\n" +
          thick + "\n");
  // One for the kind, though two cards are named.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

// The row that fits the card decides. Column 48 of a GRUP card is passed over with a B in column
// 46, whose row has 46-69, and counts without it, where the row has only 47 and 52-69.
TEST(DeckCardColumns, ChecksBlanksAndWhatMeansNothingDontCount) {
  const struct {
    const char* what;
    Cards kind;
    std::string line;
    int leftOut;
  } cases[] = {
      {"a remark", Cards::joints, card({{1, "JOINT"}, {7, " 101"}, {62, "TOP LEFT"}}), 0},
      {"a coordinate one column off", Cards::joints, card({{1, "JOINT"}, {11, "12.5"}}), 1},
      {"a 0", Cards::members, card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {48, " 0.0"}}), 0},
      {"an unbraced length", Cards::groups, card({{1, "GRUP LEG"}, {46, "B"}, {48, "2.50"}}), 0},
      {"a joint thickness", Cards::groups, card({{1, "GRUP LEG"}, {48, "2.50"}}), 1},
      {"behind column 80", Cards::joints, card({{1, "JOINT"}, {7, " 101"}, {81, "0012"}}), 0},
      {"a direction without a stiffener", Cards::plateGroups, card({{1, "PGRUP P01"}, {55, "X"}}),
       0},
      {"a stiffener", Cards::plateGroups, card({{1, "PGRUP P01"}, {42, "L100"}, {55, "X"}}), 1},
      {"P-delta, in front of the model", Cards::options, card({{1, "OPTIONS"}, {17, "PD"}}), 0},
      {"a moment where forces stand", Cards::loads,
       card({{1, "LOAD Y"}, {8, " 101 102"}, {17, "   1.00  20.00"}, {66, "MOMT"}}), 1},
      {"a pressure, which its reader names", Cards::loads,
       card({{1, "LOAD +"}, {8, " P01"}, {46, "  20.00"}, {61, "PRES UNIF"}}), 0},
      {"the head line of its block", Cards::joints, "", 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    DeckRun run;
    if (test.kind == Cards::options) {
      run.cards(test.kind, {test.line});
    } else {
      run.cards(test.kind, {"HEAD", test.line});
    }
    nameUnusedColumns({test.kind});
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << run.lines(Output::log);
  }
  DeckRun run;
  // SD in 23-24 and DC in 36-37 are columns that the first OPTIONS row passes over, so only 17-18
  // remain.
  run.cards(Cards::options, {card({{1, "OPTIONS"}, {17, "PD"}, {23, "SD"}, {36, "DC"}})});
  nameUnusedColumns({Cards::options});
  EXPECT_NE(run.lines(Output::log).find("not converted: 17-18."), std::string::npos);
}

}  // namespace
}  // namespace quandel::deck
