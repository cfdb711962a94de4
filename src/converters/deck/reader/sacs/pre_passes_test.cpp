/*
 * Checks the passes on decks and models small enough to count by hand. The tests of COUNTLOADS and
 * COUNTGRUP write their lines straight into CONVERSIONRUN.deck, while the others fill the tables
 * of the model. SegmentedRun supplies a divided member for the two passes that go from members to
 * groups.
 */
#include "converters/deck/reader/sacs/pre_passes.h"

#include <gtest/gtest.h>

#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

// The first counts as 5 loads, with GLOB in small letters on purpose, and the second as 1.
const std::string distributed = card({{1, "LOAD Z"}, {61, "glob UNIF"}}), other = "LOAD X  101 102";

TEST(DeckPrePasses, LoadCasesAndTheMostLoadsOfOne) {
  // The first deck gives 3 times 5 and 2 times 1, so 17: neither the comment nor the WAVE card
  // divides the loads of case 1. The load case behind END is not counted.
  const struct {
    const char* what;
    std::vector<std::string> deck;
    int cases, loads;
  } cases[] = {
      {"distributed loads may be divided",
       {"LOADCN   1", distributed, other, distributed, "*", "WAVE", distributed, other,
        "LOADCN   2", other, "END", "LOADCN   3"},
       2,
       17},
      {"the last load case counts",
       {"JACKET", "LOADCN   1", other, "LOADCN   2", other, other},
       2,
       2},
      {"no loads", {"JOINT"}, 0, 0},
  };
  for (const auto& test : cases) {
    DeckRun run;
    CONVERSIONRUN.deck = test.deck;
    ASSERT_EQ(COUNTLOADS(run.model), 0);
    EXPECT_EQ(CONVERSIONRUN.NLCEST, test.cases) << test.what;
    EXPECT_EQ(CONVERSIONRUN.NLDEST, test.loads) << test.what;
    EXPECT_EQ(run.model.LCNAMES.size(), test.cases);
  }
}

TEST(DeckPrePasses, LoadCasesWithoutANameFollowTheOneBefore) {
  DeckRun run;
  const std::string inFourPositions = card({{1, "WAVE"}, {9, "STOK"}, {67, " 4"}, {69, "AL"}});
  // The names go on from the case before: 9 gives 10, and A gives B. The fourth line has text
  // further right but no name, so it becomes 11. The wave in four positions stands behind the
  // second 1, and the next case is 5. Nothing follows Z, so the last one stays blank.
  CONVERSIONRUN.deck = {
      "LOADCN", "LOADCN   9",    "LOADCN", "LOADCN       1.1", "LOADCNA", "LOADCN", "LOADCN   1",
      "WAVE",   inFourPositions, "LOADCN", "LOADCNZ",          "LOADCN",  "END",    "LOADCN"};
  ASSERT_EQ(COUNTLOADS(run.model), 0);
  std::string names;
  for (int i = 1; i <= run.model.LCNAMES.size(); ++i) {
    names += std::string(trimmedBoth(run.model.LCNAMES(i).view())) + " ";
  }
  EXPECT_EQ(names, "1 9 10 11 A B 1B 5 Z  ") << "1 stands there twice";
  // The name is put right-justified into its four columns, and the rest of the line stays.
  EXPECT_EQ(CONVERSIONRUN.deck[3], "LOADCN  11   1.1");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2) << "nothing follows Z, and 1B has another name";

  DeckRun joined;
  // The second case has taken 1B already, so the third must get the next letter.
  CONVERSIONRUN.deck.assign(3, "LOADCN   1");
  ASSERT_EQ(COUNTLOADS(joined.model), 0);
  EXPECT_EQ(joined.model.LCNAMES(3).left().trimmed(), "1C");
}

TEST(DeckPrePasses, LimitsOfLoadCasesAndLoads) {
  DeckRun run;
  // Names from 9998 down to 7999, all different, reach the limit of 2000 load cases exactly.
  for (int i = 1; i <= 2000; ++i) CONVERSIONRUN.deck.push_back("LOADCN" + std::to_string(9999 - i));
  // All loads belong to the last case. 2000 times 2001 is 4002000, which is over the limit, so the
  // estimate is cut to 4000000 / 2000.
  CONVERSIONRUN.deck.insert(CONVERSIONRUN.deck.end(), 2001, other);
  ASSERT_EQ(COUNTLOADS(run.model), 0);
  EXPECT_EQ(CONVERSIONRUN.NLDEST, 2000);
  EXPECT_TRUE(run.screen.has("allowed LOAD cards ( 4000000 ) exceeded")) << run.screen.text();

  DeckRun tooMany;
  // One load case more than the run above was allowed. Here the count fails instead of being cut.
  CONVERSIONRUN.deck.assign(2001, "LOADCN   1");
  EXPECT_EQ(COUNTLOADS(tooMany.model), -1);
  EXPECT_TRUE(tooMany.screen.has("allowed LOADCN cards (  2000 ) exceeded"));
}

TEST(DeckPrePasses, GroupCardsWithoutTheirHead) {
  const DeckRun run;
  EXPECT_EQ(COUNTGRUP(), 0);
  // The head line, the comment and PGRUP do not count; small letters do.
  CONVERSIONRUN.deck = {"GRUP", "*GRUP", "grup LG1", "GRUP LG2", "PGRUP"};
  EXPECT_EQ(COUNTGRUP(), 2);
}

TEST(DeckPrePasses, OptionsOfDeadCards) {
  DeckRun run;
  const auto dead = [&](std::string_view method, std::string_view belowMudline) {
    LoadCase loadCase;
    loadCase.dead.given = true;
    loadCase.dead.buoyancyMethod = method;
    loadCase.dead.belowMudline = belowMudline;
    EXPECT_NE(run.model.LOADCASES.add(loadCase), 0);
  };
  // M and the blank method make up NDEADM, R is the rational one, and X is in neither. BML stands
  // there twice, while the blank and XXX count as others.
  dead("M", "BML");
  dead("", "");
  dead("R", "XXX");
  dead("X", "BML");
  // A load case without a DEAD card, which must not change a count.
  EXPECT_NE(run.model.LOADCASES.add({}), 0);
  DEADOPTCNT(run.model);
  DEADBMLCNT(run.model);
  EXPECT_EQ(run.model.NDEADM, 2);
  EXPECT_EQ(run.model.NDEADRA, 1);
  EXPECT_EQ(run.model.NDEADBML, 2);
  EXPECT_EQ(run.model.NDEADOTH, 2);
}

// Member 1 is divided into rows 1, 3 and 4; row 2 is of another group.
struct SegmentedRun : DeckRun {
  // Three groups have the label LG1, and the segment decides among them: member rows 1, 3 and 4
  // belong to group rows 1, 2 and 3. Row 2 belongs to LG2 in group row 4.
  SegmentedRun() {
    for (const char* label : {"LG1", "LG1", "LG1", "LG2"}) {
      EXPECT_NE(model.GROUPLIST.add({.label = label}), 0);
    }
    const auto member = [this](std::string_view group, int segment, int next) {
      Member added;
      added.group = group;
      added.segment = segment;
      added.nextSegment = next;
      EXPECT_NE(model.MEMBERLIST.add(added), 0);
    };
    member("LG1", 1, 3);
    member("LG2", 1, -1);
    member("LG1", 2, 4);
    member("LG1", 3, -1);
  }
  float axialDrag(int member) const {
    // A member without entries gives 0, so the tests can tell that nothing reached it.
    const auto& entries = model.MEMDIRCOEF.of(member);
    return entries.empty() ? 0 : entries.front().hydro.coefficients.axialDrag;
  }
};

TEST(DeckPrePasses, GroupOverridesReachTheirSegment) {
  SegmentedRun run;
  run.model.GRPDIRCOEF.set(1, {.loadCase = 5, .hydro = {{.axialDrag = 1}}});
  ASSERT_EQ(GRPOVTOMEM(run.model), 0);
  EXPECT_EQ(run.axialDrag(1), 1);
  EXPECT_EQ(run.axialDrag(2), 0);
  EXPECT_EQ(run.axialDrag(4), 0) << "the third segment";

  // The pass runs again over the same model. Segment 2 in row 3 now gets its value, and row 1
  // still has its own.
  run.model.GRPDIRCOEF.set(2, {.loadCase = 5, .hydro = {{.axialDrag = 2}}});
  ASSERT_EQ(GRPOVTOMEM(run.model), 0);
  EXPECT_EQ(run.axialDrag(1), 1);
  EXPECT_EQ(run.axialDrag(3), 2);

  // Row 9 lies outside the four members, so the chain is broken.
  run.model.MEMBERLIST(4).nextSegment = 9;
  EXPECT_EQ(GRPOVTOMEM(run.model), -1);
}

TEST(DeckPrePasses, PrismaticSectionsGiveTheirDiagonalAsDiameter) {
  SegmentedRun run;
  ASSERT_EQ(run.model.SECTIONLIST.add(
                {.name = "P1", .kind = "PRI", .dimension = {300, 0, 400}, .area = 5}),
            1);
  // P2 has no area, torsion constant or inertia, unlike P1 with its area of 5.
  ASSERT_EQ(run.model.SECTIONLIST.add({.name = "P2", .kind = "PRI", .dimension = {300, 0, 400}}),
            2);
  // Group rows 2 and 3 serve member rows 3 and 4, and group row 4 serves member row 2. Member 4
  // would get 500 as well if it had no diameter.
  run.model.GROUPLIST(2).section = "P1";
  run.model.GROUPLIST(3).section = "P1";
  run.model.GROUPLIST(4).section = "P2";
  run.model.MEMBERLIST(4).diameter = 700;
  PRIDIAM(run.model);
  EXPECT_EQ(run.model.MEMBERLIST(1).diameter, 0) << "no section";
  EXPECT_EQ(run.model.MEMBERLIST(2).diameter, 0) << "nothing but dimensions";
  EXPECT_EQ(run.model.MEMBERLIST(3).diameter, 500);
  EXPECT_EQ(run.model.MEMBERLIST(4).diameter, 700) << "its own";
}

}  // namespace
}  // namespace quandel::deck
