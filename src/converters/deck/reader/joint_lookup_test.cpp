/*
 * Checks the lookups of joints, members, groups and materials, besides the rules for names and the
 * turning of axes. Where a model is needed, the test fills the lists of a DeckRun itself, and the
 * order of adding fixes the rows it expects: the first entry is row 1. Some entries are added
 * twice, to show which of the two is found.
 */
#include "converters/deck/reader/joint_lookup.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/material_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckJointLookup, TheFirstJointOfANameCounts) {
  DeckRun run;
  for (const char* name : {"101", "102", "101"}) run.joint(name);
  int row = 0;
  EXPECT_EQ(FINDJOINT(JointName::right("101"), run.model, row), 0);
  EXPECT_EQ(row, 1);
  // Without right() the name isn't moved to the end of its columns and so differs from the one
  // stored. The call fails, and row keeps the 1 of the call before.
  EXPECT_EQ(FINDJOINT("101", run.model, row), -1) << "all five columns count";
  EXPECT_EQ(row, 1);
  EXPECT_TRUE(run.screen.has("Error: node 101     , coordinates not found")) << run.screen.text();
}

TEST(DeckJointLookup, MergedJointsAreFollowedToTheLast) {
  DeckRun run;
  // The first entry belongs to joint 1, so 3 leads to 2, 2 to 1, and the 0 ends the way there.
  run.model.JOINTMAP = {0, 1, 2, 5, 4};  // 4 and 5 point at each other
  EXPECT_EQ(finalJoint(run.model, 3), 1);
  EXPECT_EQ(finalJoint(run.model, 1), 1);
  // Behind the end of the map a joint stands for itself.
  EXPECT_EQ(finalJoint(run.model, 6), 6);
  EXPECT_GT(finalJoint(run.model, 4), 3);  // it ends
}

TEST(DeckJointLookup, NodesAreNamedOnlyWhenAllJointsArePlainNumbers) {
  for (const auto& [name, isOther] :
       std::initializer_list<std::pair<std::string, bool>>{{"1034", false},
                                                           {"  27", false},
                                                           {"27  ", false},
                                                           {"    ", false},
                                                           {"0101", true},
                                                           {"   0", true},
                                                           {"10A ", true},
                                                           {"1E2 ", true},
                                                           {"1 2 ", true},
                                                           {"-5  ", true}}) {
    DeckRun run;
    // The head line and joint 1 leave the answer false, so it depends on the third card alone,
    // whose name fills columns 7 to 10.
    run.cards(lists::joints, {"JOINT", "JOINT    1", "JOINT " + name});
    PRESCANJOIN();
    // 1E2 and 0101 could be read as numbers, but written as whole numbers again they would be
    // other names, so they count as names. A blank name counts for nothing.
    EXPECT_EQ(CONVERSIONRUN.JOINTALNUM, isOther) << name;
  }
}

TEST(DeckJointLookup, CharactersOfNames) {
  int number = 0;
  EXPECT_TRUE(INTNAMECHK("12", number));
  EXPECT_EQ(number, 12);
  // Refused for its first letter, while 1A fails because it isn't a number.
  EXPECT_FALSE(INTNAMECHK("E1", number));
  EXPECT_FALSE(INTNAMECHK("1A", number));
  EXPECT_TRUE(HASSPECCHR("10#1"));
  EXPECT_FALSE(HASSPECCHR("a 1 "));
  std::string name = "A 1-B  ";
  // The blank inside and the hyphen are replaced, the two blanks at the end are not.
  REPLSPECCHR(name);
  EXPECT_EQ(name, "A_1_B  ");
}

TEST(DeckJointLookup, AxesTurnAboutTheMember) {
  // With unit vectors as axes, the turned ones can be read off directly: at 90 degrees y becomes
  // (0, 0, 1) and z becomes (0, -1, 0).
  const MemberGeometry geometry{{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}};
  std::array<Vector, 3> axes{};
  float angle = 90;
  ROTAXES(angle, geometry, axes);
  EXPECT_FLOAT_EQ(angle, 1.5707964F);
  EXPECT_EQ(axes[0], (Vector{1, 0, 0}));
  EXPECT_NEAR(axes[1][2], 1, 1e-6);
  EXPECT_NEAR(axes[2][1], -1, 1e-6);
}

// Legs 1-2 and 1-3, and a pile 8-9 whose joints became those of the first leg.
TEST(DeckJointLookup, MembersAreFoundByTheirCardsAndThenByTheirNodes) {
  DeckRun run;
  for (const char* name : {"1", "2", "3", "8", "9"}) run.joint(name);
  // Joints 8 and 9 are rows 4 and 5, whose entries lead to rows 1 and 2.
  run.model.JOINTMAP = {0, 0, 0, 1, 2};
  for (const auto& [a, b] : {std::pair{"1", "2"}, std::pair{"1", "3"}, std::pair{"8", "9"}}) {
    EXPECT_NE(run.model.MEMBERLIST.add({.cardEnd = {JointName::right(a), JointName::right(b)}}), 0);
  }
  // Made when the members and JOINTMAP are complete, as both decide what is found.
  const MembersByCard members(run.model);
  const struct {
    const char *a, *b;
    int row;
    bool isReversed;
  } cases[] = {{"1", "2", 1, false}, {"2", "1", 1, true}, {"9", "8", 3, true},
               {"8", "2", 1, false}, {"3", "8", 2, true}, {"8", "1", 0, false},
               {"2", "3", 0, false}, {"1", "7", 0, false}};
  // "9 8" is the pile's own card reversed, and that goes first: by nodes it would be 2 and 1, the
  // first leg. "8 2" is on no card and is found by its nodes 1 and 2; "3 8" becomes 3 and 1, the
  // second leg reversed. "8 1" has one node at both ends and 7 is no joint, so both give 0.
  for (const auto& test : cases) {
    const auto found = members.find(JointName::right(test.a), JointName::right(test.b));
    EXPECT_EQ(found.row, test.row) << test.a << " " << test.b;
    EXPECT_EQ(found.isReversed, test.isReversed) << test.a << " " << test.b;
  }
}

TEST(DeckJointLookup, ASegmentHasItsOwnGroupRow) {
  DeckRun run;
  for (const char* label : {"A", "LG1", "LG1", "B"}) {
    EXPECT_NE(run.model.GROUPLIST.add({label}), 0);
  }
  Member member;
  member.group = "LG1";
  // LG1 begins in row 2, and its segment 2 is one row further. A segment of -1 gives the first
  // row, as 1 does.
  for (const auto& [segment, row] : {std::pair{1, 2}, std::pair{2, 3}, std::pair{-1, 2}}) {
    member.segment = segment;
    EXPECT_EQ(groupRow(run.model, member), row);
  }
  member.group = "XX";
  EXPECT_EQ(groupRow(run.model, member), 0);
}

TEST(DeckJointLookup, MaterialsAgreeWithinTheirTolerances) {
  DeckRun run;
  EXPECT_EQ(FINDMATER(run.model, {210000, 345, 7.85e-9F}), 0);
  EXPECT_NE(run.model.MATTABLE.add({210000, 345, 7.85e-9F}), 0);
  EXPECT_NE(run.model.MATTABLE.add({210000, 345, 7.85e-9F}), 0);
  // Differences of 0.5 and 0.05 are accepted, and the first of the two equal rows is the answer.
  // In the next line a difference of 1 is too much.
  EXPECT_EQ(FINDMATER(run.model, {210000.5F, 345.05F, 7.85e-9F}), 1);
  EXPECT_EQ(FINDMATER(run.model, {210001, 345, 7.85e-9F}), 0);
  // The difference is only 1e-13, so the third value needs a far finer tolerance than the first
  // two.
  EXPECT_EQ(FINDMATER(run.model, {210000, 345, 7.8501e-9F}), 0);
  // The fourth value, not given for the rows in the table, has to agree as well.
  EXPECT_EQ(FINDMATER(run.model, {210000, 345, 7.85e-9F, 0.25F}), 0);
}

}  // namespace
}  // namespace quandel::deck
