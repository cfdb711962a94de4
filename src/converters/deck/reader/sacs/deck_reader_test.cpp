/*
 * Runs small decks through READSACS from the first card to the last and checks what reaches the
 * model, the screen, the log and the count of things left out. The cards are built by column;
 * read() puts an LDOPT card with MN before them, lets COUNTLOADS go over the deck and then starts
 * READSACS, in that order. Deck and count live in the global CONVERSIONRUN, the tables in the
 * model of the run, so a test reads its results from both.
 */
#include "converters/deck/reader/sacs/deck_reader.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/sacs/pre_passes.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The other coordinates stay blank, so joints made here differ in x alone, in metres: 0.005 is 5
// mm.
std::string jointCard(std::string_view name, std::string_view x) {
  return card({{1, "JOINT"}, {7, name}, {12, x}});
}

struct DeckReading : DeckRun {
  int read(const std::vector<std::string>& lines) {
    // This assignment drops an earlier deck. A test that brings an LDOPT card of its own has it
    // after this one.
    CONVERSIONRUN.deck = {card({{1, "LDOPT"}, {53, "MN"}})};
    CONVERSIONRUN.deck.insert(CONVERSIONRUN.deck.end(), lines.begin(), lines.end());
    // Has to come before READSACS. As EXPECT and not ASSERT, a failure here still lets the reading
    // go on.
    EXPECT_EQ(COUNTLOADS(model), 0);
    return READSACS(model);
  }
};

TEST(DeckReadingOrder, ADeckFillsTheModel) {
  DeckReading run;
  ASSERT_EQ(
      run.read({"JOINT", jointCard(" 101", "   0.0"), jointCard(" 102", "  10.0"), "MEMBER",
                "MEMBER  101 102 LG1", "GRUP",
                card({{1, "GRUP"}, {6, "LG1"}, {18, "  80.0"}, {24, "   2.0"}, {31, " 20.0"}}),
                "LOAD", "LOADCN D-1",
                card({{1, "LOAD Z"}, {8, " 101"}, {17, "   1.0"}, {61, "GLOB JOIN"}}), "END"}),
      0)
      << run.screen.text();
  for (const char* line : {"Finished reading      2 joints", "Finished reading      1 members",
                           "Finished reading      1 grups", "     1 new pipe sections defined",
                           "Finished reading      1 load cases"}) {
    EXPECT_TRUE(run.screen.has(line)) << line << "\n" << run.screen.text();
  }
  EXPECT_FALSE(run.screen.has("Reading plates"));
  // 1.0 on the LOAD card is in kN, the model has N.
  EXPECT_EQ(run.model.LOADCASES(1).loads.at(0).value[0], 1000);
  EXPECT_EQ(run.lines(Output::nameMap), "D-1 ; DN1 ;\n");
}

TEST(DeckReadingOrder, OfShearDeformationThatTheDeckDoesNotAskForTheLogTells) {
  for (const char* option : {"", "SD", "sd"}) {
    DeckReading run;
    ASSERT_EQ(run.read({card({{1, "OPTIONS"}, {14, "MN"}, {23, option}, {25, "UC"}}), "JOINT",
                        jointCard(" 101", "   0.0"), jointCard(" 102", "  10.0"), "MEMBER",
                        "MEMBER  101 102 LG1"}),
              0);
    // The pointer is at the terminator just for the empty option, so one line checks both ways:
    // the warning is there without SD, and absent with SD in either case of letters.
    EXPECT_EQ(run.lines(Output::log).find("Without SD") != std::string::npos, *option == '\0');
    EXPECT_EQ(CONVERSIONRUN.leftOut, 0) << run.lines(Output::log);
  }
}

// Joint 3 is 5 mm from joint 2 and 10 mm from joint 1, yet it ends at 1, as 2 does; joint 5 goes
// to 4. Members 2-3, 1-2 and 4-5 then have one joint at both ends and go, while 3-5 stays as 1-4.
TEST(DeckReadingOrder, MembersOfMergedJointsHangOnTheOneThatStays) {
  DeckReading run;
  ASSERT_EQ(run.read({"JOINT", jointCard("   1", "  0.00"), jointCard("   2", " 0.005"),
                      jointCard("   3", " 0.010"), jointCard("   4", "  10.0"),
                      jointCard("   5", "10.005"), "MEMBER", "MEMBER    2   3LG1",
                      "MEMBER    1   2LG1", "MEMBER    4   5LG1", "MEMBER    3   5LG1"}),
            0)
      << run.screen.text();
  ASSERT_EQ(run.model.MEMBERLIST.size(), 1);
  EXPECT_EQ(run.model.MEMBERLIST(1).deckEnd, (std::array{1, 4}));
  EXPECT_EQ(run.model.MEMBERLIST(1).end[0].text(), "    1");
  EXPECT_EQ(run.model.MEMBERLIST(1).end[1].text(), "    4");
}

// The last two names differ just in where their blanks stand. Case 2 comes first in the deck, so
// the case named 1 has place 2, and the message shows which of the two numbers it gives.
TEST(DeckReadingOrder, ALoadCaseWithTheNameOfAnotherIsNamed) {
  DeckReading run;
  ASSERT_EQ(run.read({"JOINT", jointCard(" 101", "   0.0"), "LOAD", "LOADCN   2", "LOADCN   1",
                      "LOADCN1"}),
            0);
  EXPECT_EQ(run.model.LOADCASES.size(), 3);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);
  EXPECT_NE(run.lines(Output::log).find("has the name of load case 1,"), std::string::npos)
      << "its name, not its place";
  EXPECT_EQ(run.model.LCNAMES(3).left().trimmed(), "1B") << "combinations mean the first one";
}

// 1.0.0 is no number, so the joints fail and the GRUP cards after them are not begun.
TEST(DeckReadingOrder, AReaderThatFailsEndsTheReading) {
  DeckReading run;
  EXPECT_EQ(run.read({"JOINT", jointCard(" 101", " 1.0.0"), "GRUP", "GRUP LG1"}), -1);
  EXPECT_FALSE(run.screen.has("Finished reading"));
  EXPECT_FALSE(run.screen.has("Reading grups"));
}

TEST(DeckReadingOrder, WhatTheModelDoesNotHaveIsCounted) {
  const auto ldopt = [](std::string_view flooding, std::string_view upwards) {
    return card({{1, "LDOPT"}, {13, flooding}, {15, upwards}, {33, "  -50.0"}, {53, "MN"}});
  };
  // The level in column 33 is compared with the -50.0 that ldopt writes: -50.0 again is in order,
  // -30.0 counts as left out.
  const auto growth = [](std::string_view mudline) {
    return card({{1, "MGROV"}, {9, "     0.0"}, {17, "    40.0"}, {25, "     5.0"}, {33, mudline}});
  };
  const auto plates = [](std::string_view density) {
    return card({{1, "PGRUP"}, {7, "P01"}, {11, "  1.50I 20.0  0.25"}, {73, density}});
  };
  const struct {
    const char* what;
    std::vector<std::string> cards;
    // A blank is not a zero here: GRUP cards with a blank modulus have that of steel and count 0,
    // a written 0.0 counts 1. The second segment takes over that 0.0, but a group is told of once.
    int leftOut;
  } cases[] = {
      {"the usual options", {ldopt("NF", "+Z")}, 0},
      {"all members flooded", {ldopt("FL", "+Z")}, 1},
      {"another axis upwards", {ldopt("", "+Y")}, 1},
      {"growth from the mudline", {ldopt("", ""), "MGROV", growth("   -50.0")}, 0},
      {"growth from elsewhere", {ldopt("", ""), "MGROV", growth("   -30.0")}, 1},
      {"plates with another Poisson's ratio", {"PGRUP", plates("   7.850")}, 0},
      {"plates without a density are of steel", {"PGRUP", plates("")}, 0},
      {"plates without stiffness",
       {"PGRUP", card({{1, "PGRUP"}, {7, "P01"}, {11, "  1.50"}, {18, "   0.0"}})},
       1},
      {"groups without Young's modulus are of steel", {"GRUP", "GRUP LG1", "GRUP LG1"}, 0},
      {"two segments without stiffness",
       {"GRUP", card({{1, "GRUP LG1"}, {31, "  0.0"}}), "GRUP LG1"},
       1},
      {"choices of output", {"SECT", "UCPART 0.50", "GRPSEL LG1", "LCSEL ST  1"}, 0},
      {"cards that nobody knows", {"SECT", "PSTIF 1", "JSLC 1"}, 2},
  };
  for (const auto& test : cases) {
    DeckReading run;
    EXPECT_EQ(run.read(test.cards), 0) << run.screen.text();
    // The count is compared as it stands, so it has to start from 0 for each case.
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.leftOut)
        << test.what << "\n"
        << run.lines(Output::log) << run.lines(Output::check);
  }
}

}  // namespace
}  // namespace quandel::deck
