/*
 * Checks the set writers and the card helpers below them by comparing their output with expected
 * card text. Each test builds a small model in a DeckRun, calls the writers and reads back what
 * went to the model output. The expected cards show the counts that a reader needs: GSETMEMB
 * starts with 5 plus its number of members, and TDSETNAM holds 100 plus the length of the name.
 */
#include "converters/deck/writer/member_sets.h"

#include <gtest/gtest.h>

#include <numeric>

#include "converters/deck/writer/fem_card.h"
#include "testing/cards.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

void addMembers(DeckModel& model, std::string_view group, int count) {
  Member member;
  member.group = group;
  // A result of 0 means that the row was not added. ASSERT_NE leaves this helper only, so the
  // calling test goes on after a failure.
  for (int i = 0; i < count; ++i) ASSERT_NE(model.MEMBERLIST.add(member), 0);
}

TEST(DeckModelCards, RecordsFillTheirLastCard) {
  const DeckRun run;
  putRecord(GECCEN{.number = 101, .vector = {1, 2, -2.5F}});
  putRecord(BNBCD{.node = 1, .codes = {1, 0, 1}});
  putCounted(GSETMEMB{.set = 2, .members = {7, 8, 9}});
  putNamed("TDNODE", 12, "Jt101 ", 8);
  // Three codes make five values with the node and the count 3, so BNBCD is filled with zeros to
  // eight. The blank that ends "Jt101 " does not count: the length field is 105, for five
  // characters.
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("GECCEN", {101, 1, 2, -2.5}) +
                quandel::card("BNBCD", {1, 3, 1, 0, 1, 0, 0, 0}) +
                quandel::card("GSETMEMB", {8, 2, 1, 2}) + quandel::card("", {0, 7, 8, 9}) +
                quandel::card("TDNODE", {4, 12, 105, 0}) + "        Jt101   \n");
}

TEST(DeckMemberSets, OneSetForEachLabel) {
  DeckRun run;
  for (const char* label : {"A1", "A1", "B2"}) EXPECT_NE(run.model.GROUPLIST.add({label}), 0);
  addMembers(run.model, "A1", 2);
  addMembers(run.model, "XX", 1);
  run.model.NSETNO = 5;
  // Numbering goes on from NSETNO: 5 becomes 6 for A1 and 7 for B2. The repeated A1 gives no
  // second set, B2 has a set without members, and the member of the unlisted group XX is in
  // neither.
  WRITGRUPSET(run.model);
  EXPECT_EQ(run.model.NSETNO, 7);
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("TDSETNAM", {4, 6, 102, 0}) + "        A1      \n" +
                quandel::card("GSETMEMB", {7, 6, 1, 2}) + quandel::card("", {0, 1, 2}) +
                quandel::card("TDSETNAM", {4, 7, 102, 0}) + "        B2      \n" +
                quandel::card("GSETMEMB", {5, 7, 1, 2}) + quandel::card("", {0}));
}

TEST(DeckMemberSets, RecordsHoldAThousandMembers) {
  const DeckRun run;
  std::vector<int> members(2500);
  std::iota(members.begin(), members.end(), 1);
  putSet(1, "KEEP", 16, setOfNodes, members);
  // 2500 members split into 1000, 1000 and 500, so the records start with 1005, 1005 and 505. The
  // second line is cut after its first two values because further members follow 1001 there.
  const std::string text = run.lines(Output::model);
  EXPECT_NE(text.find(quandel::card("GSETMEMB", {1005, 1, 2, 1}) +
                      quandel::card("", {0, 1001}).substr(0, 40)),
            std::string::npos);
  EXPECT_NE(text.find(quandel::card("GSETMEMB", {505, 1, 3, 1})), std::string::npos);
}

TEST(DeckMemberSets, ResultSetsLeaveOutClass9AndDeletedElements) {
  DeckRun run;
  Group group;
  for (const auto& [label, code] :
       {std::pair{"A", 1.0F}, std::pair{"B", 9.0F}, std::pair{"B", 1.0F}}) {
    group.label = label;
    group.classCode = code;
    EXPECT_NE(run.model.GROUPLIST.add(group), 0);
  }
  addMembers(run.model, "B", 1);
  addMembers(run.model, "A", 2);
  // Member 1 is of group B, whose first row has class 9; the later B row with class 1 does not
  // bring it back. Members 2 and 3 remain, and deleting 3 leaves 2 in the second set.
  WRITRESGMOD(run.model);  // nothing deleted: no set, no number
  EXPECT_EQ(run.model.NSETNO, 0);
  WRITRESGRUP(run.model);
  run.model.KDDELLIST = {3};
  WRITRESGMOD(run.model);
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("TDSETNAM", {4, 1, 108, 0}) + "        RES_GRUP \n" +
                quandel::card("GSETMEMB", {7, 1, 1, 2}) + quandel::card("", {0, 2, 3}) +
                quandel::card("TDSETNAM", {4, 2, 112, 0}) + "        RES_GRUP_MOD \n" +
                quandel::card("GSETMEMB", {6, 2, 1, 2}) + quandel::card("", {0, 2}));
}

TEST(DeckMemberSets, MembersBelowTheMudline) {
  DeckRun run;
  run.model.MUDLINEZ = -100000;
  run.joint("1", 0, 0, -100000.5F);
  run.joint("2", 0, 0, -99000);
  run.joint("3", 0, 0, -100001.5F);
  Member member;
  for (const auto& [a, b] : {std::pair{"1", "2"}, std::pair{"2", "3"}}) {
    member.end = {JointName::right(a), JointName::right(b)};
    EXPECT_NE(run.model.MEMBERLIST.add(member), 0);
  }
  // Joint 1 lies 0.5 below the mudline and does not count as below it; joint 3 lies 1.5 below and
  // does. One such end is enough, so member 2 is in the set.
  EXPECT_EQ(WRITBELOWMDL(run.model), 0);
  EXPECT_EQ(run.lines(Output::model),
            quandel::card("TDSETNAM", {4, 1, 108, 0}) + "        BELOWMDL     \n" +
                quandel::card("GSETMEMB", {6, 1, 1, 2}) + quandel::card("", {0, 2}));
  member.end[0] = "none";
  EXPECT_NE(run.model.MEMBERLIST.add(member), 0);
  EXPECT_EQ(WRITBELOWMDL(run.model), -1);
}

}  // namespace
}  // namespace quandel::deck
