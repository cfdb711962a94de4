/*
 * Checks which filled columns of a card are named as unused and counted as left out, and which
 * lines pass for head lines. Cards are built column by column with card() and put into one of the
 * lists of a DeckRun; then nameUnusedColumns() or dataCards() goes over the lists. The results are
 * read from the log and from CONVERSIONRUN.leftOut. Every case in the tables gets a DeckRun of its
 * own, so that cards, log and count of one case don't reach the next.
 */
#include "converters/deck/reader/card_kinds.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckCardColumns, WhatNoReaderTakesIsNamedOnceForAKindOfCard) {
  DeckRun run;
  // Fills columns 48 to 51. In the last card below, 48 is blank while 49 to 51 and 74 to 78 are
  // filled, so the two cards together give "48-51, 74-78".
  const std::string thick = card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {48, "0.50"}});
  run.cards(lists::members, {"MEMBER", thick, "MEMBER  102 103 LEG",
                             card({{1, "MEMBER"}, {8, " 103 104"}, {48, " 1.2"}, {73, " 60.00"}})});
  nameUnusedColumns();
  // Two of the four lines count: the bare MEMBER is a head line, and the card of 102 and 103 has
  // nothing behind its group. The columns are those of both cards together, but the card quoted is
  // the first.
  EXPECT_EQ(
      run.lines(Output::log),
      "Warning: 2 MEMBER card(s) with columns that are not converted: 48-51, 74-78. The first "
      "one:\n" +
          thick + "\n");
  // One for the kind, although two cards were named.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
}

TEST(DeckCardColumns, ChecksBlanksAndWhatMeansNothingDontCount) {
  // Many cases come in pairs that differ in one thing. 2.50 in columns 48 to 51 of a GRUP card
  // gives 0 with a B in column 46 and 1 without it; an X in column 55 of a PGRUP card gives 1 once
  // L100 stands in front of it. In LDCOMB the load case stands behind its factor, in LCOMB in
  // front, so the factor without one is tried in both formats.
  const struct {
    const char* what;
    CardList kind;
    std::string line;
    // Columns 73 to 80 need both answers. Behind a joint, JKT00120 is a card number and gives 0,
    // but 12.5 gives 1; on a MEMBER card, 60 in columns 77 and 78 gives 1 and 00000130 gives 0.
    int leftOut;
    // Needed for the kinds of the other format. There a TUB with only one of the sizes 40.00 and
    // 1.00 behind column 60 gives 1, and with both 0.
    bool isStrucad = false;
  } cases[] = {
      {"a remark", lists::joints, card({{1, "JOINT"}, {7, " 101"}, {62, "TOP LEFT"}}), 0},
      {"a coordinate one column off", lists::joints, card({{1, "JOINT"}, {11, "12.5"}}), 1},
      {"a 0", lists::members, card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {48, " 0.0"}}), 0},
      {"an unbraced length", lists::groups, card({{1, "GRUP LEG"}, {46, "B"}, {48, "2.50"}}), 0},
      {"a joint thickness", lists::groups, card({{1, "GRUP LEG"}, {48, "2.50"}}), 1},
      {"behind column 80", lists::joints, card({{1, "JOINT"}, {7, " 101"}, {81, "0012"}}), 0},
      {"a direction without a stiffener", lists::plateGroups, card({{1, "PGRUP P01"}, {55, "X"}}),
       0},
      {"a stiffener", lists::plateGroups, card({{1, "PGRUP P01"}, {42, "L100"}, {55, "X"}}), 1},
      {"P-delta, in front of the model", lists::options, card({{1, "OPTIONS"}, {17, "PD"}}), 0},
      {"a moment where forces stand", lists::loads,
       card({{1, "LOAD Y"}, {8, " 101 102"}, {17, "   1.00  20.00"}, {66, "MOMT"}}), 1},
      {"a pressure, which its reader names", lists::loads,
       card({{1, "LOAD +"}, {8, " P01"}, {46, "  20.00"}, {61, "PRES UNIF"}}), 0},
      {"a wind shield", lists::windShields, card({{1, "WINSHL"}, {75, "12.5"}}), 1},
      {"a joint of an area structure", lists::nonStructural, card({{1, "KEEP"}, {77, "101"}}), 1},
      {"a card number", lists::joints, card({{1, "JOINT"}, {7, " 101"}, {73, "JKT00120"}}), 0},
      {"a value where card numbers stand", lists::joints,
       card({{1, "JOINT"}, {7, " 101"}, {73, "    12.5"}}), 1},
      {"the diameter for added mass", lists::members,
       card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {73, "    60"}}), 1},
      {"a card number there", lists::members,
       card({{1, "MEMBER"}, {8, " 101 102 LEG"}, {73, "00000130"}}), 0},
      {"a card number behind a wave", lists::loads,
       card({{1, "WAVE1.00STOK"}, {13, " 12.00"}, {73, "     920"}}), 0},
      {"a card number behind a wind", lists::loads,
       card({{1, "WIND"}, {9, "   38.00"}, {41, "AP08"}, {73, "00000970"}}), 0},
      {"areas in the wind", lists::loads,
       card({{1, "WIND"}, {9, "   38.00"}, {45, "A1A2A3A4A5A6A7A8A9B1B2B3B4B5B6B7B8B9"}}), 1},
      {"another unit of the current", lists::loads, card({{1, "CURR"}, {9, "1.0"}, {57, "US"}}), 0},
      {"a blocking factor to be found", lists::loads, card({{1, "CURR"}, {9, "1.0"}, {57, "BC"}}),
       1},
      {"an inner tube", lists::sections, card({{1, "SECT"}, {16, "TUB"}, {61, " 40.00 1.00"}}), 0,
       true},
      {"an inner tube without a wall", lists::sections,
       card({{1, "SECT"}, {16, "TUB"}, {61, " 40.00"}}), 1, true},
      {"an inner tube without a diameter", lists::sections,
       card({{1, "SECT"}, {16, "TUB"}, {67, " 1.00"}}), 1, true},
      {"a fifth size of a tube", lists::sections,
       card({{1, "SECT"}, {16, "TUB"}, {61, " 40.00 1.00 2.00"}}), 1, true},
      {"a card number behind a tube", lists::sections,
       card({{1, "SECT"}, {16, "TUB"}, {50, " 50.00"}, {73, "00000120"}}), 0, true},
      {"a fifth size of a beam", lists::sections,
       card({{1, "SECT"}, {16, "WF"}, {61, " 40.00 1.00 2.00"}}), 0, true},
      {"a factor without its load case", lists::combinations,
       card({{1, "LDCOMB C1"}, {11, " 100.00  1  50.00"}}), 1, true},
      {"factors with their load cases", lists::combinations,
       card({{1, "LDCOMB C1"}, {11, " 100.00  1  50.00 12   0.00"}}), 0, true},
      {"the same in SACS", lists::combinations, card({{1, "LCOMB C001"}, {12, "DEAD 1.00"}}), 0},
      {"without the load case", lists::combinations,
       card({{1, "LCOMB C001"}, {12, "DEAD 1.00      1.50"}}), 1},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    DeckRun run;
    // Has to be set before the columns are looked at, since the kind of a card is searched in the
    // format of the run.
    CONVERSIONRUN.isStrucad = test.isStrucad;
    run.cards(test.kind, {test.line});
    nameUnusedColumns();
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut) << run.lines(Output::log);
  }
  // The P-delta case above expects a count of 0, which would also hold if nothing were named. The
  // text shows that 17-18 is named all the same, and that SD in column 23 and DC in column 36 are
  // not.
  DeckRun run;
  run.cards(lists::options, {card({{1, "OPTIONS"}, {17, "PD"}, {23, "SD"}, {36, "DC"}})});
  nameUnusedColumns();
  EXPECT_NE(run.lines(Output::log).find("not converted: 17-18."), std::string::npos);
}

TEST(DeckHeadLines, HaveNothingBehindTheirNameButNumbersOfCardsAndTitles) {
  const struct {
    std::string line;
    // Words alone don't make a line of titles: DEADLIVEWAVE on the LCOMB card can be three load
    // cases. LOADCN and KEEP have nothing behind their names and are still cards, not heads.
    bool isHead, isStrucad = false;
  } cases[] = {
      {"JOINT", true},
      {"joint", true, true},
      {card({{1, "GRPOV"}, {73, "00000120"}}), true},
      {card({{1, "MEMBER"}, {81, "00000120"}}), true, true},
      {card({{1, "WAVE"}, {5, "KFAC"}, {10, "TYP"}, {14, "HGT"}, {20, "DEPTH"}, {26, "PER"}}),
       true},
      {card({{1, "JOINT NAME"}, {14, "X(M)"}, {21, "Y(M)"}, {28, "Z(M)"}}), true, true},
      {card({{1, "GRPOV"}, {16, "LEG"}, {41, " 50.0"}}), false},
      {card({{1, "GRPOVAL"}, {16, "LEGNF"}}), false},
      {card({{1, "GRPOVAL"}, {22, "LEG"}}), false},  // one column off: the reader refuses it
      {card({{1, "DEAD"}, {11, "-Z"}}), false},
      {card({{1, "LCOMB STRM"}, {12, "DEADLIVEWAVE"}}), false},
      {"CDM AP", false},
      {"LOADCN", false},
      {"KEEP", false},
  };
  for (const auto& test : cases) {
    DeckRun run;
    CONVERSIONRUN.isStrucad = test.isStrucad;
    EXPECT_EQ(isHeadLine(test.line), test.isHead) << test.line;
  }
  DeckRun run;
  run.cards(lists::joints, {"JOINT AAAA     1.0", "JOINT BBBB     2.0"});
  // Two head lines, one with titles and one bare, in front of the only data card. AAAA and BBBB
  // are joints of the list above, JNTA and JNTB are not.
  run.cards(lists::members, {"MEMBER JNTAJNTB GRP", "MEMBER", "MEMBER AAAABBBB LEG"});
  EXPECT_EQ(dataCards(lists::members).size(), 1U);
  EXPECT_EQ(dataCards(lists::members).front(), "MEMBER AAAABBBB LEG");
}

}  // namespace
}  // namespace quandel::deck
