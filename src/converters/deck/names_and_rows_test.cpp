/*
 * Checks the rules that the deck's tables rest on: names keep their full width, equal names are
 * found in the order they were added, and rows share directional entries until one of them
 * changes. Each test builds its own small tables.
 */
#include "converters/deck/names_and_rows.h"

#include <gtest/gtest.h>

#include "converters/deck/model_tables.h"

namespace quandel::deck {
namespace {

struct Row {
  Name<3> label;
  int value = 0;
};

TEST(DeckNamesAndRows, NamesArePaddedAndMovedToAnEdge) {
  EXPECT_EQ(Name<5>("101").text(), "101  ");
  EXPECT_EQ(Name<5>::right(" 101 ").text(), "  101");
  EXPECT_EQ(Name<4>(" AB ").left().text(), "AB  ");
  EXPECT_FALSE(Name<4>(" AB") == Name<4>("AB"));
  EXPECT_TRUE(Name<3>("").blank());
}

TEST(DeckNamesAndRows, RowsOfOneNameAreFoundInTheirOrder) {
  NamedTable<Row, &Row::label> table(4);
  for (const char* label : {"A", "B", "A", "A"}) EXPECT_NE(table.add({label}), 0);
  EXPECT_EQ(table.find("A"), 1);
  EXPECT_EQ(table.next(1), 3);
  EXPECT_EQ(table.next(3), 4);
  EXPECT_EQ(table.next(4), 0);
  EXPECT_EQ(table.find("C"), 0);
  // A refused row must not enter the index either, or find would lead to a row that does not
  // exist.
  EXPECT_EQ(table.add({"C"}), 0) << "the table is full";
  EXPECT_EQ(table.find("C"), 0);
  EXPECT_THROW(table(0), std::out_of_range);
}

TEST(DeckDirectionalTable, RowsShareTheirEntriesUntilOneChanges) {
  DirectionalTable groups, members;
  groups.set(2, {.loadCase = 7, .waveDirection = 45});
  groups.set(2, {.loadCase = 3, .waveDirection = 90});
  members.share(1, groups, 2);
  members.share(4, groups, 2);
  EXPECT_EQ(&members.of(1), &members.of(4));
  EXPECT_TRUE(members.of(2).empty());
  // Row 4 gets its own list here. Load case 3 stands before 7 although it was set later, so place
  // 0 is replaced.
  members.set(4, {.loadCase = 3, .waveDirection = 0});
  ASSERT_EQ(members.of(4).size(), 2U);
  EXPECT_EQ(members.of(4)[0].waveDirection, 0);
  EXPECT_EQ(members.of(1)[0].waveDirection, 90);
  EXPECT_EQ(groups.of(2)[0].waveDirection, 90);
  // Row 9 was never set: sharing from it empties row 1.
  members.share(1, groups, 9);
  EXPECT_TRUE(members.of(1).empty());
}

}  // namespace
}  // namespace quandel::deck
