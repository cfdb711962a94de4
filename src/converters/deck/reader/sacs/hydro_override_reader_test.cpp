/*
 * Runs READGRPOV and READMEMOV on small decks and checks the changed rows, the entries by load
 * case, the return value and the messages. OverrideRun builds the same groups and members for each
 * test and puts the card lines where the readers look for them. The expected row numbers, 1 to 4
 * for groups as for members, follow from the order in which its constructor adds them. Card lists
 * stay in place between calls on one run, which the tests on precedence need, as READMEMOV reads
 * the GRPOV cards too.
 */
#include "converters/deck/reader/sacs/hydro_override_reader.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// Six different numbers, so that two coefficients mixed up in reading would show.
constexpr HydroCoefficients given{.axialDrag = 0.1F,
                                  .normalDrag1 = 0.8F,
                                  .normalDrag2 = 0.9F,
                                  .axialInertia = 1.0F,
                                  .normalInertia1 = 2.0F,
                                  .normalInertia2 = 2.1F};
// The numbers of `given` in the order of the card, four columns each: normal drags, normal
// inertias, axial drag, axial inertia.
constexpr std::string_view sixColumns = " 0.8 0.9 2.0 2.1 0.1 1.0";

std::string wave(std::string_view direction) { return card({{1, "WAVE"}, {39, direction}}); }

// Group rows 1 to 3 are the segments of LG1 and row 4 is LG2. Member rows 1 and 2 are two segments
// of 101-102, row 3 is a separate member between the same joints the other way round, and row 4 is
// 103-102 with one segment.
struct OverrideRun : DeckRun {
  explicit OverrideRun(std::string_view units = "MN") : DeckRun(units) {
    for (const char* label : {"LG1", "LG1", "LG1", "LG2"}) {
      EXPECT_NE(model.GROUPLIST.add({.label = label}), 0);
    }
    for (const char* name : {"101", "102", "103"}) joint(name);
    member("  101", "  102", 2);
    member("  101", "  102");
    member("  102", "  101");
    member("  103", "  102");
  }
  // The default of -1 marks the last segment, where the reader stops.
  void member(const char* end1, const char* end2, int nextSegment = -1) {
    EXPECT_NE(model.MEMBERLIST.add({.cardEnd = {end1, end2}, .nextSegment = nextSegment}), 0);
  }
  int groups(const std::vector<std::string>& lines) {
    // Replaces the lines of the call before. Those of the other kind stay, so members() after
    // groups() still finds the group cards.
    CONVERSIONRUN.cards(lists::groupOverrides) = lines;
    return READGRPOV(model, count);
  }
  int members(const std::vector<std::string>& lines) {
    CONVERSIONRUN.cards(lists::memberOverrides) = lines;
    return READMEMOV(model, count);
  }
  int count = 0;
};

// "LG2NF" fills three fields at once: the label in columns 16 to 18, N for growth in 19 and F for
// flooding in 20. Load case 2 has no WAVE card, so the entries are those of cases 1 and 3.
TEST(DeckHydroOverrides, EveryFieldOfAGroup) {
  OverrideRun run;
  ASSERT_EQ(run.groups({"GRPOV",
                        card({{1, "GRPOV"},
                              {16, "LG2NF"},
                              {21, "  7.85"},
                              {27, "   10.0"},
                              {34, "   20.0"},
                              {41, "  50.0"},
                              {47, "  60.0"},
                              {53, sixColumns},
                              {77, "F"}}),
                        "LOADCN   1", wave("292.25"), "LOADCN   2", "LOADCN   3", wave(" -90.0")}),
            0)
      << run.screen.text();
  EXPECT_EQ(run.count, 1);
  const Group& group = run.model.GROUPLIST(4);
  EXPECT_TRUE(group.withoutMarineGrowth);
  EXPECT_EQ(group.flooding, "F");
  EXPECT_FLOAT_EQ(group.density, 7.85E-9F);
  // The length factor is 10 here: 10.0 becomes 10 * 10 * 10 = 1000 as an area, and 50.0 becomes
  // 500 as a width.
  EXPECT_EQ(group.buoyancyArea, (std::array{1000.0F, 2000.0F}));
  EXPECT_EQ(group.waveWidth, (std::array{500.0F, 600.0F}));
  // With the F in column 77 the numbers land among the factors, and the coefficients stay empty.
  EXPECT_EQ(group.hydro, (HydroOverride{{}, given}));
  const auto& entries = run.model.GRPDIRCOEF.of(4);
  ASSERT_EQ(entries.size(), 2U);
  EXPECT_EQ(entries[0].loadCase, 1);
  EXPECT_EQ(entries[0].waveDirection, 292.25F);
  EXPECT_EQ(entries[0].hydro.factors, given);
  EXPECT_EQ(entries[1].loadCase, 3);
  EXPECT_EQ(entries[1].waveDirection, -90);
  // The card names LG2, so the first segment of LG1 gets no entries.
  EXPECT_TRUE(run.model.GRPDIRCOEF.of(1).empty());
}

TEST(DeckHydroOverrides, CardsOfALabelGoToItsSegmentsInTurn) {
  const auto flooded = [](std::string_view option, std::string_view label, std::string_view code) {
    return card({{1, "GRPOV"}, {6, option}, {16, label}, {20, code}});
  };
  const struct {
    const char* what;
    std::vector<std::string> lines;
    // One letter for each row, LG1 three times and then LG2; a blank is a group that no card
    // changed.
    const char* expected;  // flooding of the four groups
    int lost = 0;
  } cases[] = {
      {"one after the other",
       {flooded("", "LG1", "F"), flooded("", "LG1", "N"), flooded("", "LG1", "F")},
       "FNF "},
      {"a surplus card touches no other group",
       {flooded("", "LG1", "F"), flooded("", "LG1", "F"), flooded("", "LG1", "F"),
        flooded("", "LG1", "N")},
       "FFF ",
       1},
      {"all of them", {flooded("AL", "LG1", "F"), flooded("al", "LG1", "n")}, "NNN "},
      {"what a load case says changes no group",
       {flooded("", "LG1", "F"), "LOADCN   1", flooded("", "LG1", "N")},
       "F   ",
       1},
      {"so does another label",
       {flooded("", "LG1", "F"), flooded("", "LG2", "F"), flooded("", "LG1", "N")},
       "N  F"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    OverrideRun run;
    std::vector<std::string> lines{"GRPOV"};
    lines.insert(lines.end(), test.lines.begin(), test.lines.end());
    // The answer is 0 or 1 depending on the case; here it matters only that the reading did not
    // fail.
    EXPECT_GE(run.groups(lines), 0);
    std::string flooding;
    for (const Group& group : run.model.GROUPLIST) flooding += group.flooding.view()[0];
    EXPECT_EQ(flooding, test.expected);
    EXPECT_EQ(CONVERSIONRUN.leftOut, test.lost) << run.lines(Output::check);
  }
}

// 0.5 for one coefficient, behind LOADCN cards: of case 2 with a wave, of case 3 without.
TEST(DeckHydroOverrides, ACardOfOneLoadCaseChangesItsCoefficientsAlone) {
  OverrideRun run;
  const std::string whole =
      card({{1, "MEMOV"}, {8, " 103 102"}, {27, "   10.0"}, {53, sixColumns}});
  // Column 57 is the second of the six coefficients, normalDrag2. Flooding in 20 and density in 21
  // are there to be refused.
  const std::string ofOneCase =
      card({{1, "MEMOV"}, {8, " 103 102"}, {20, "F"}, {21, "  1.0"}, {57, " 0.5"}});
  // The card of case 2 stands in front of its WAVE card, so this also checks that the directions
  // are gathered beforehand.
  ASSERT_EQ(run.members({"MEMOV", whole, "LOADCN   1", wave("   0.0"), "LOADCN   2", ofOneCase,
                         wave("  90.0"), "LOADCN   3", ofOneCase}),
            1);
  const Member& member = run.model.MEMBERLIST(4);
  EXPECT_EQ(member.hydro.coefficients, given);
  EXPECT_EQ(member.buoyancyArea[0], 1000);
  // -1 is what the member had before: neither value was taken from the cards of one load case.
  EXPECT_EQ(member.flooding, -1);
  EXPECT_EQ(member.density, -1);
  const auto& entries = run.model.MEMDIRCOEF.of(4);
  ASSERT_EQ(entries.size(), 2U) << "load case 3 has no wave";
  EXPECT_EQ(entries[0].hydro.coefficients, given);
  HydroCoefficients changed = given;
  changed.normalDrag2 = 0.5F;
  EXPECT_EQ(entries[1].hydro.coefficients, changed) << "the others stay";
  // The card of case 2 is listed for its flooding and density, though its coefficient was taken;
  // that of case 3 because it has no wave.
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
  EXPECT_NE(run.lines(Output::log).find("Load case specific MEMOV card(s)"), std::string::npos);
}

TEST(DeckHydroOverrides, CardsOfOneLoadCaseWinWhereverTheyStand) {
  OverrideRun run;
  const auto groupCard = [](std::string_view drag) {
    return card({{1, "GRPOV"}, {16, "LG2"}, {53, drag}});
  };
  // A model with waves, and its sea file behind it.
  ASSERT_EQ(run.groups({"LOADCN   1", wave("   0.0"), groupCard(" 0.5"), "LDOPT", groupCard(" 0.8"),
                        "LOADCN   2", wave("  90.0")}),
            0);
  const auto& entries = run.model.GRPDIRCOEF.of(4);
  ASSERT_EQ(entries.size(), 2U);
  EXPECT_EQ(entries[0].hydro.coefficients.normalDrag1, 0.5F);
  EXPECT_EQ(entries[1].hydro.coefficients.normalDrag1, 0.8F);

  // Over a card of a member for all load cases, too.
  run.model.MEMBERLIST(4).group = "LG2";
  // The member starts with the entries of its group, 0.5 for case 1 and 0.8 for case 2. Its own
  // card then sets 0.7 in both, and the group's card for case 1 brings back 0.5 there.
  run.model.MEMDIRCOEF.share(4, run.model.GRPDIRCOEF, 4);
  ASSERT_EQ(run.members({card({{1, "MEMOV"}, {8, " 103 102"}, {53, " 0.7 0.9"}}), "LOADCN   1",
                         wave("   0.0"), "LOADCN   2", wave("  90.0")}),
            0);
  const auto& ofMember = run.model.MEMDIRCOEF.of(4);
  ASSERT_EQ(ofMember.size(), 2U);
  EXPECT_EQ(ofMember[0].hydro.coefficients.normalDrag1, 0.5F);
  EXPECT_EQ(ofMember[0].hydro.coefficients.normalDrag2, 0.9F) << "the group's card leaves it open";
  EXPECT_EQ(ofMember[1].hydro.coefficients.normalDrag1, 0.7F);
}

TEST(DeckHydroOverrides, ABlankCoefficientKeepsThatOfTheGroup) {
  OverrideRun run;
  HydroOverride& hydro = run.model.MEMBERLIST(4).hydro;
  hydro.coefficients = {.normalDrag1 = 0.7F, .normalInertia1 = 1.9F};
  hydro.factors.normalInertia2 = 1.1F;
  // An entry for case 1 alone. Case 2 has a wave but no entry yet, which is the other half of this
  // test.
  run.model.MEMDIRCOEF.set(4, {1, {hydro.coefficients}, 30});
  // By fours from column 53: 1.2, 0.0, blank, 2.0. The zero and the blank both leave the old
  // value, so normalInertia1 stays 1.9.
  ASSERT_EQ(run.members({"MEMOV", card({{1, "MEMOV"}, {8, " 103 102"}, {53, " 1.2 0.0     2.0"}}),
                         "LOADCN   1", wave("  30.0"), "LOADCN   2", wave("  60.0")}),
            0);
  const HydroCoefficients wanted{.normalDrag1 = 1.2F, .normalInertia1 = 1.9F, .normalInertia2 = 2};
  // The factor of 1.1 is gone: taking coefficients drops the factors that stood there.
  EXPECT_EQ(hydro, HydroOverride{wanted});
  EXPECT_EQ(run.model.MEMDIRCOEF.of(4)[0].hydro.coefficients, wanted);
  // Without an entry to start from, case 2 has just the two numbers of the card; 1.9 is not
  // fetched from the member.
  EXPECT_EQ(run.model.MEMDIRCOEF.of(4)[1].hydro.coefficients,
            (HydroCoefficients{.normalDrag1 = 1.2F, .normalInertia2 = 2}));
}

// Cards of one load case win over those of all, and those of a member over its group's.
TEST(DeckHydroOverrides, TheNearestCardWins) {
  const auto group = [](std::string_view drag) {
    return card({{1, "GRPOV"}, {16, "LG2"}, {53, drag}});
  };
  const auto member = [](std::string_view drag) {
    return card({{1, "MEMOV"}, {8, " 103 102"}, {53, drag}});
  };
  OverrideRun run;
  run.model.MEMBERLIST(4).group = "LG2";
  ASSERT_EQ(run.groups({group(" 0.4"), "LOADCN   1", wave("  30.0"), group(" 0.5"), "LOADCN   2",
                        wave("  30.0"), group(" 0.6"), "LOADCN   3", wave("  30.0")}),
            0);
  ASSERT_EQ(run.members({member(" 0.7"), "LOADCN   1", wave("  30.0"), member(" 0.9"), "LOADCN   2",
                         wave("  30.0"), "LOADCN   3", wave("  30.0")}),
            0);
  std::vector<float> drag;
  for (const auto& entry : run.model.MEMDIRCOEF.of(4))
    drag.push_back(entry.hydro.coefficients.normalDrag1);
  // Case 1 has the member's own card, 0.9. Case 2 has 0.6 from its group's card, which beats the
  // member's 0.7 for all cases. Case 3 has neither and keeps 0.7.
  EXPECT_EQ(drag, (std::vector{0.9F, 0.6F, 0.7F}));
}

TEST(DeckHydroOverrides, ZerosChangeNothingButFactors) {
  OverrideRun run;
  // The reference stays good over both runs, as the reader changes members but adds none.
  Member& member = run.model.MEMBERLIST(4);
  member.density = 7.85E-9F;
  member.waveWidth = {100, 200};
  member.buoyancyArea = {300, 400};
  member.hydro = {{.normalDrag1 = 0.7F}};
  const Member before = member;
  const std::string zeros = card({{1, "MEMOV"},
                                  {8, " 103 102"},
                                  {21, "  0.00"},
                                  {27, "   0.00   0.00"},
                                  {41, "  0.00  0.00"},
                                  {53, " 0.0 0.0 0.0 0.0 0.0 0.0"}});
  ASSERT_EQ(run.members({"MEMOV", zeros}), 0);
  EXPECT_EQ(member.density, before.density);
  EXPECT_EQ(member.waveWidth, before.waveWidth);
  EXPECT_EQ(member.buoyancyArea, before.buoyancyArea);
  EXPECT_EQ(member.hydro, before.hydro);
  ASSERT_EQ(run.members({"MEMOV", card({{1, "MEMOV"}, {8, " 103 102"}, {57, " 1.5"}, {77, "F"}})}),
            0);
  // The F makes the blanks count: five factors become 0, and the coefficient of 0.7 is dropped.
  EXPECT_EQ(member.hydro, (HydroOverride{{}, {.normalDrag2 = 1.5F}})) << "blank factors are 0";
}

TEST(DeckHydroOverrides, FurtherCardsOfAMemberGoToItsNextSegments) {
  OverrideRun run;
  const auto flooded = [](std::string_view ends, std::string_view code) {
    return card({{1, "MEMOV"}, {8, ends}, {20, code}});
  };
  ASSERT_EQ(run.members({"MEMOV", flooded("101 102", "F")}), 0);
  EXPECT_EQ(run.model.MEMBERLIST(1).flooding, 1);
  EXPECT_EQ(run.model.MEMBERLIST(2).flooding, 1) << "the first card holds for all segments";
  // " 102 101" finds the same member as "101 102", so it is the second card of that member and
  // changes its second segment, row 2. Row 3, whose ends are written just that way, is left alone.
  ASSERT_EQ(run.members({"MEMOV", flooded("101 102", "F"), flooded(" 102 101", "N")}), 0);
  EXPECT_EQ(run.model.MEMBERLIST(1).flooding, 1);
  EXPECT_EQ(run.model.MEMBERLIST(2).flooding, 0);
  EXPECT_EQ(run.model.MEMBERLIST(3).flooding, -1) << "the member beside it";
  EXPECT_EQ(CONVERSIONRUN.leftOut, 0);
  ASSERT_EQ(run.members({"MEMOV", flooded(" 103 102", "F"), flooded(" 103 102", "N")}), 0);
  EXPECT_EQ(run.model.MEMBERLIST(4).flooding, 1);
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << "it has one segment";
}

TEST(DeckHydroOverrides, AMergedJointStandsForTheOneThatStays) {
  OverrideRun run;
  run.joint("104");
  // The fourth joint, 104, is mapped to the third, 103, so the card for 104-102 has to reach the
  // member 103-102.
  run.model.JOINTMAP = {0, 0, 0, 3};
  ASSERT_EQ(run.members({"MEMOV", card({{1, "MEMOV"}, {8, " 104 102"}, {20, "N"}})}), 0);
  EXPECT_EQ(run.model.MEMBERLIST(4).flooding, 0);
}

TEST(DeckHydroOverrides, WhatCanNotBeDoneIsNamed) {
  OverrideRun run;
  const std::string both = card({{1, "GRPOV"}, {16, "LG1B"}});
  const std::string other = card({{1, "GRPOV"}, {16, "LG2A"}});
  // Three things at once: a WAVE card in front of any LOADCN, growth letters B and A that are
  // applied and still reported, and a label without a group.
  EXPECT_EQ(run.groups({"GRPOV", wave("  10.0"), both, other, "GRPOV          XXX"}), 1);
  EXPECT_TRUE(run.model.GROUPLIST(1).withoutMarineGrowth);
  EXPECT_TRUE(run.model.GROUPLIST(4).withoutMarineGrowth);
  EXPECT_TRUE(run.screen.has("GRPOV found for XXX      but no such GRUP found"))
      << run.screen.text();
  EXPECT_TRUE(run.screen.has("     2 cases of unprocessed data on the GRPOV cards"));
  EXPECT_EQ(run.lines(Output::check),
            " READGRPOV: Illegal load condition index found.\n \n"
            " Warning: Unprocessed data on the GRPOV cards -\n"
            " Only Marine growth elimination option (col.19) is supported\n" +
                both + "\n" + other + "\n \n");

  // The X is counted as unprocessed even though the member is not found, because the reader lists
  // the card before it looks for the member.
  EXPECT_EQ(run.members({"MEMOV", card({{1, "MEMOV"}, {8, " 101 103"}, {19, "X"}})}), 1);
  EXPECT_TRUE(run.screen.has("MEMOV found for node pair 101 103     but no such MEMB found"));
  EXPECT_TRUE(run.screen.has("     1 cases of unprocessed data on the MEMOV cards"));
  // "1x" is no number, so the answer is -1 and not 1.
  EXPECT_EQ(run.members({"MEMOV", card({{1, "MEMOV"}, {8, " 101 102"}, {27, "  1x"}})}), -1);
  EXPECT_TRUE(run.screen.has("Error: Reading MEMOV from scratch file"));
}

}  // namespace
}  // namespace quandel::deck
