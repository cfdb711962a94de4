/*
 * Tests which members get air drag, in which set, and how the options of the WIND cards choose
 * between the sets. WindRun builds a small model in memory, each test adds members and calls
 * WRITAIRDRAG, and the lines kept for the outputs are compared. No files are needed.
 */
#include "converters/deck/writer/air_drag.h"

#include <gtest/gtest.h>

#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Members between joints at -1, 0, 1 and 30 m, still water at 0; a load case for each wind option.
struct WindRun : DeckRun {
  explicit WindRun(std::string_view windOptions) {
    model.MUDLINEZ = -100000;
    model.WATERDEPTH = 100000;
    // Joint 3 lies just 1 above the still water at 0, which tests the limit closely.
    for (const float z : {-1000.0F, 0.0F, 1.0F, 30000.0F}) {
      joint(std::to_string(model.JOINTLIST.size() + 1), 0, 0, z);
    }
    // Two rows with one label: segment 1 has no section and counts as a tube, segment 2 has the WF
    // section.
    EXPECT_NE(model.GROUPLIST.add({.label = "LG1"}), 0);
    EXPECT_NE(model.GROUPLIST.add({.label = "LG1", .section = "W1"}), 0);
    EXPECT_NE(model.SECTIONLIST.add({"W1", "WF"}), 0);
    // A minus sign stands for a load case without a WIND card.
    for (const char option : windOptions) {
      LoadCase loadCase;
      if (option != '-') loadCase.wind = WindCard{.option = {' ', option, ' '}};
      EXPECT_NE(model.LOADCASES.add(loadCase), 0);
    }
  }
  void member(std::string_view a, std::string_view b, std::string_view group = "LG1",
              int segment = 1) {
    EXPECT_NE(model.MEMBERLIST.add({.end = {JointName::right(a), JointName::right(b)},
                                    .group = group,
                                    .segment = segment}),
              0);
  }
};

// The expected set of exactly one member.
std::string set(int number, std::string_view name, int member) {
  const double index = number, element = member;
  return quandel::card("TDSETNAM", {4, index, 108, 0}) + "        " + std::string(name) + " \n" +
         quandel::card("GSETMEMB", {6, index, 1, 2}) + quandel::card("", {0, element});
}
std::string dragCard(std::string_view name, std::string_view value) {
  return card({{1, "CDWN"}, {11, name}, {42, "  1."}, {51, value}, {61, value}}) + "\n";
}

// One W against one blank is a tie, so all three sets are written. Members 2 and 3 join the same
// heights in opposite order and differ only by segment, which makes one a tube and the other not.
TEST(DeckAirDrag, MembersAboveTheWaterByTheirKind) {
  WindRun run("W I-");
  // Holds the heights 0 and 1 of member 4, but not the -1000 where members 2 and 3 begin.
  run.model.WSZONES = {{-1, 2}};
  CONVERSIONRUN.NAMEPREFIX = "P_";
  run.member("1", "2");  // under water
  run.member("1", "3");
  run.member("3", "1", "LG1", 2);
  run.member("2", "3");  // shielded
  run.member("1", "4", "XX");
  EXPECT_EQ(WRITAIRDRAG(run.model), 0);
  EXPECT_EQ(run.lines(Output::model),
            set(1, "CDWN_SHL", 4) + set(2, "CDWN_TUB", 2) + set(3, "CDWN_NTB", 3));
  EXPECT_EQ(run.lines(Output::waveLoad), dragCard("P_CDWN_SHL", " 0.00") +
                                             dragCard("P_CDWN_TUB", " 0.50") +
                                             dragCard("P_CDWN_NTB", " 1.50") + "C        \n");
  EXPECT_TRUE(run.screen.has("GRUP NOT FOUND - WRITAIRDRAG, XX"));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2) << "a group, and the wind that gets other coefficients";
  EXPECT_NE(run.lines(Output::log).find("not that of LOADCN 1"), std::string::npos);
}

TEST(DeckAirDrag, OnlyShieldedMembersWhenMostWindsActOnMembers) {
  WindRun run("WW ");
  run.member("1", "3");
  EXPECT_EQ(WRITAIRDRAG(run.model), 0);
  EXPECT_EQ(run.lines(Output::waveLoad), "C        \n");
  // The warning about the mixed options and the three lines on the default coefficients.
  EXPECT_EQ(CONVERSIONRUN.output(Output::log).kept.size(), 4);
  EXPECT_NE(run.lines(Output::log).find("not that of LOADCN 3"), std::string::npos);
  // Both bounds now meet the ends of the member exactly, and it counts as shielded. Its set gets
  // number 1, as the empty set of the first call used none.
  run.model.WSZONES = {{-1000, 1}};
  EXPECT_EQ(WRITAIRDRAG(run.model), 0);
  EXPECT_EQ(run.lines(Output::model), set(1, "CDWN_SHL", 1));
  EXPECT_EQ(run.lines(Output::waveLoad),
            "C        \n" + dragCard("CDWN_SHL", " 0.00") + "C        \n");
}

TEST(DeckAirDrag, NothingWithoutWindOnTheMembers) {
  for (const std::string_view options : {"", "-", "II"}) {
    WindRun run(options);
    run.member("1", "4");
    EXPECT_EQ(WRITAIRDRAG(run.model), 0);
    EXPECT_EQ(run.lines(Output::waveLoad) + run.lines(Output::model), "") << options;
    // The unknown joint is at the first end, and the call fails although no wind asks for drag.
    run.member("none", "4");
    EXPECT_EQ(WRITAIRDRAG(run.model), -1);
  }
}

}  // namespace
}  // namespace quandel::deck
