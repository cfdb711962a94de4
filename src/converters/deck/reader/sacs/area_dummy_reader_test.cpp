/*
 * Runs READAREA and READDUMMY on cards written out in the tests and checks the tables, the
 * warnings and the limits. Column positions matter in these strings, since the readers cut names
 * out by column.
 */
#include "converters/deck/reader/sacs/area_dummy_reader.h"

#include <gtest/gtest.h>

#include "converters/deck/reader/card_kinds.h"
#include "testing/deck_run.h"

namespace quandel::deck {
namespace {

TEST(DeckAreaReader, JointsKeepTheirPlaces) {
  DeckRun run;
  const auto area = [](std::string_view joints, std::string_view flag = "") {
    return card({{1, "AREAA1"}, {7, "12.500"}, {51, joints}, {80, flag}});
  };
  // The head line is blank from column 5 on and isn't counted. Of the four other cards, those
  // flagged D and i add no area, which leaves two.
  run.cards(lists::areas, {"AREA", area(" 101 102     104"), area(" 201", "D"), area(" 202", "i"),
                           area(" 101 102 103 104 105 106 107")});
  ASSERT_EQ(READAREA(run.model), 0);
  ASSERT_EQ(run.model.AREALIST.size(), 2);
  const Area& first = run.model.AREALIST(1);
  EXPECT_EQ(first.identifier, "A1");
  EXPECT_EQ(first.joint[1], " 102");
  EXPECT_TRUE(first.joint[2].blank());
  EXPECT_EQ(first.joint[3], " 104");
  EXPECT_EQ(run.model.AREALIST(2).joint[6], " 107");
  nameUnusedColumns();
  EXPECT_EQ(run.lines(Output::check),
            "Warning: 4 AREA card(s): what acts on their areas is not converted.\n");
  EXPECT_EQ(CONVERSIONRUN.leftOut, 1);

  // The two areas from above are still in the table, so 1998 more fill it to 2000 and the next
  // card fails.
  CONVERSIONRUN.cards(lists::areas).assign(1998, area(" 101"));
  ASSERT_EQ(READAREA(run.model), 0) << "2000 in all";
  run.cards(lists::areas, {"AREA", area(" 101")});
  EXPECT_EQ(READAREA(run.model), -1);
  EXPECT_TRUE(run.screen.has("allowed AREA cards (  2000 ) exceeded")) << run.screen.text();
  EXPECT_TRUE(run.screen.has("Error: Reading AREA from scratch file"));
}

TEST(DeckDummyReader, EachDummyCardBeginsASet) {
  DeckRun run;
  // The first KEEP has no set to go to, and the bare DUMMY is replaced by the named one. The
  // second BOATLAND opens a set of its own, since equal labels aren't merged.
  run.cards(lists::nonStructural,
            {"KEEP    101", "DUMMY", "DUMMY BOATLAND", "KEEP    101  102       104", "DELETE  201",
             "keep    105", card({{1, "DELETE"}, {73, " 202"}}), "DUMMY BOATLAND"});
  ASSERT_EQ(READDUMMY(run.model), 0);
  ASSERT_EQ(run.model.DUMMYLIST.size(), 2);
  const DummySet& set = run.model.DUMMYLIST(1);
  EXPECT_EQ(set.label, "BOATLAND");
  EXPECT_EQ(set.keep, (std::vector<Name<4>>{" 101", " 102", " 104", " 105"}));
  EXPECT_EQ(set.remove, (std::vector<Name<4>>{" 201", " 202"}));
  EXPECT_TRUE(run.model.DUMMYLIST(2).keep.empty());
  EXPECT_EQ(run.lines(Output::log),
            "Warning: Card before the first DUMMY card skipped:\nKEEP    101\n");
}

TEST(DeckDummyReader, Limits) {
  DeckRun run;
  std::string fourteen = "KEEP   ";
  for (int i = 0; i < 14; ++i) fourteen += " 101 ";
  std::vector<std::string>& cards = CONVERSIONRUN.cards(lists::nonStructural);
  cards = {"DUMMY SET", fourteen, fourteen, fourteen};
  // With 76 cards in all, 72 are DELETE cards with 14 joints each, 1008 together, so the last one
  // stops after 6. Of the KEEP cards the second stops after 6 and the third adds nothing, which
  // makes three messages.
  cards.resize(76, "DELETE" + fourteen.substr(6));
  ASSERT_EQ(READDUMMY(run.model), 0);
  EXPECT_EQ(run.model.DUMMYLIST(1).keep.size(), 20U);
  EXPECT_EQ(run.model.DUMMYLIST(1).remove.size(), 1000U);
  EXPECT_TRUE(run.screen.has("boundary joints (    20 ) exceeded")) << run.screen.text();
  EXPECT_TRUE(run.screen.has("definition members (  1000 ) exceeded"));
  EXPECT_EQ(CONVERSIONRUN.leftOut, 3);
  // The set from above counts as well, so 99 of these fit and the last one fails.
  cards.assign(100, "DUMMY SET");
  EXPECT_EQ(READDUMMY(run.model), -1);
  EXPECT_EQ(run.model.DUMMYLIST.size(), 100);
  EXPECT_TRUE(run.screen.has("DUMMY cards (   100 ) exceeded"));
}

}  // namespace
}  // namespace quandel::deck
