/*
 * Checks CHECKLOADS on a model with one member, 10000 long, between joints 1 and 2. LoadRun builds
 * it with a single load case; each test adds loads by their joint names, runs the check, and reads
 * back the loads, the messages or the count of loads left out. A load that names joint 2 first is
 * one given from end B.
 */
#include "converters/deck/reader/load_matching.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/materials_and_axes.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

using Six = std::array<float, 6>;

struct LoadRun : DeckRun {
  explicit LoadRun(std::string_view units = "MN") : DeckRun(units) {
    joint("1");
    joint("2", 10000);
    Member member;
    member.end = member.cardEnd = {"    1", "    2"};
    EXPECT_EQ(model.MEMBERLIST.add(member), 1);
    // Has to follow the joints and the member, as it works on the model built so far.
    EXPECT_EQ(CALCLOCAXES(model), 0);
    EXPECT_EQ(model.LOADCASES.add({}), 1);
    model.LCNAMES.add("STRM");
  }
  // The reference holds until the next load is added, since push_back may move the vector. Tests
  // with two loads go through first() or an index instead.
  Load& load(std::string_view a, std::string_view b, LoadKind kind, const Six& value,
             std::int8_t reference = 1) {
    std::vector<Load>& loads = model.LOADCASES(1).loads;
    loads.push_back({{JointName::right(a), JointName::right(b)}, value, reference, kind});
    return loads.back();
  }
  Load& first() { return model.LOADCASES(1).loads.front(); }
};

TEST(DeckLoadMatching, LoadsGivenFromEndBAreTurnedRound) {
  constexpr LoadKind distributed = LoadKind::distributed;
  // A start of 1000 without a length reaches from there to end A, so it turns into start 0 and
  // length 10000 - 1000 = 9000. With neither start nor length the load covers the member, and just
  // the intensities change places.
  const struct {
    const char* what;
    LoadKind kind;
    Six given, turned;
    std::int8_t reference = 1;
  } cases[] = {
      {"a part of the member", distributed, {1000, 5, 2000, 7}, {7000, 7, 2000, 5}},
      {"from a point to the far end", distributed, {1000, 5, 0, 7}, {0, 7, 9000, 5}},
      {"from the start", distributed, {0, 5, 2000, 7}, {8000, 7, 2000, 5}},
      {"falling to nothing", distributed, {0, 5, 0, 0}, {0, 0, 0, 5}},
      {"a force", LoadKind::concentrated, {2500, 9}, {7500, 9}},
      {"a moment", LoadKind::moment, {0, 0, 0, 0, 2500, 9}, {0, 0, 0, 0, 7500, 9}},
      {"in member axes", LoadKind::concentrated, {2500, 9}, {7500, 9}, 2},
      {"a part of the member in its axes", distributed, {1000, 5, 0, 7}, {0, 7, 9000, 5}, 2},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.what);
    LoadRun run;
    run.load("2", "1", test.kind, test.given, test.reference);
    ASSERT_EQ(CHECKLOADS(run.model), 0);
    EXPECT_EQ(run.first().value, test.turned);
    EXPECT_EQ(run.first().joint[0].text(), "    1");
    // The joints are in order by now, so this run must not mirror the positions back.
    ASSERT_EQ(CHECKLOADS(run.model), 0);
    EXPECT_EQ(run.first().value, test.turned) << "from end A it stays";
  }
}

TEST(DeckLoadMatching, PositionsCountFromTheEndsThatTheWritersMeasureFrom) {
  for (const auto& [isStrucad, position] : {std::pair{false, 6500.0F}, {true, 7500.0F}}) {
    LoadRun run;
    CONVERSIONRUN.isStrucad = isStrucad;
    // The offsets of 400 and 600 make the two counts differ: from the offset ends 9000 - 2500 =
    // 6500, from the joints 10000 - 2500 = 7500.
    run.model.MEMGEOM(1).flexibleLength = 9000;
    run.model.MEMGEOM(1).endDistance = {400, 600};
    run.load("2", "1", LoadKind::concentrated, {2500, 9});
    ASSERT_EQ(CHECKLOADS(run.model), 0);
    EXPECT_EQ(run.first().value[loadStart], position) << isStrucad;
  }
}

TEST(DeckLoadMatching, ALoadThatBeginsBeyondItsMemberIsNamed) {
  for (const auto& [a, b] : {std::pair{"1", "2"}, {"2", "1"}}) {
    for (const float length : {0.0F, 2000.0F}) {
      LoadRun run;
      run.load(a, b, LoadKind::distributed, {12000, 5, length, 5});
      // Begins inside the member and is kept, although 9000 + 2000 ends past 10000: the check
      // looks at the start alone.
      run.load(a, b, LoadKind::distributed, {9000, 5, length, 5});
      ASSERT_EQ(CHECKLOADS(run.model), 0);
      EXPECT_EQ(run.first().kind, LoadKind::none);
      EXPECT_EQ(run.first().member, 0) << "no writer takes it";
      EXPECT_EQ(run.model.LOADCASES(1).loads[1].member, 1);
      EXPECT_EQ(CONVERSIONRUN.leftOut, 1) << run.lines(Output::log);
    }
  }
}

TEST(DeckLoadMatching, ALoadWithoutMemberIsNamed) {
  LoadRun run;
  run.load("2", "7", LoadKind::distributed, {1000, 5});
  run.load("7", "", LoadKind::joint, {1});
  CONVERSIONRUN.cards(lists::loads) = {"LOADCNSTRM", "LOAD Z    2   7", "LOAD      7"};
  // Cards count from 0 in the list, where 0 is the LOADCN card.
  run.first().card = 1;
  run.model.LOADCASES(1).loads[1].card = 2;
  ASSERT_EQ(CHECKLOADS(run.model), 0);
  EXPECT_TRUE(run.screen.has("Warning: No member match found for this load")) << run.screen.text();
  EXPECT_EQ(run.lines(Output::log),
            " Warning: No member match found for this load with member joint numbers     2 and     "
            "7.\n"
            "LOADCN STRM: LOAD Z    2   7\n"
            " Error: node     7, coordinates not found\n"
            "LOADCN STRM: LOAD      7\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 2);
}

TEST(DeckLoadMatching, LoadsFollowMergedJoints) {
  LoadRun run;
  run.joint("3", 10005);
  // The third joint is merged into the second, so a load from 1 to 3 belongs to the member from 1
  // to 2. Joint 3 stays in the list, and its joint load is found as well.
  run.model.JOINTMAP = {0, 0, 2};
  run.load("1", "3", LoadKind::distributed, {0, 5, 0, 5});
  run.load("3", "", LoadKind::joint, {1});
  ASSERT_EQ(CHECKLOADS(run.model), 0);
  EXPECT_EQ(run.first().member, 1);
  EXPECT_EQ(run.screen.text(), "");
}

}  // namespace
}  // namespace quandel::deck
