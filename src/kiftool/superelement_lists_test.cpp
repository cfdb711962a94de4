/*
 * Stores small hierarchies as HIERARCH records and checks what GESLST, KIFRUT and KIFLST make of
 * them. The fixture's superelement() writes one record, threeLevels() combines five of them into
 * the tree that the route and table tests share, and firstLevel() calls GESLST and hands back its
 * list. Links run both ways in a record, to the parent and to the subordinates, so a test can make
 * the two disagree and see how damage is met.
 */
#include "kiftool/superelement_lists.h"

#include <gtest/gtest.h>

#include "database/results/superelement_selection.h"
#include "platform/record_files.h"
#include "testing/toolkit_data.h"

namespace quandel {
namespace {

class SuperelementLists : public ToolkitData {
 protected:
  // Type 10 x reference, of this level, below `parent` and above the others.
  static void superelement(int reference, int level, int parent,
                           const std::vector<int>& subordinates) {
    // Eight leading numbers, then the subordinates. The type is ten times the reference, so that a
    // table row shows which of the two was printed: superelement 4 has type 40.
    std::vector<double> numbers{0,
                                1.0 * reference,
                                10.0 * reference,
                                1,
                                1.0 * level,
                                0,
                                1.0 * parent,
                                1.0 * std::ssize(subordinates)};
    numbers.insert(numbers.end(), subordinates.begin(), subordinates.end());
    // The length counts itself and is known only now: 8 leading numbers and 2 subordinates give
    // 10.
    numbers[0] = static_cast<double>(numbers.size());
    // A failed ASSERT leaves this helper only; the test that called it runs on.
    ASSERT_EQ(storeNumbers("HIERARCH", numbers), 0);
  }
  // The tree is 1 over 2 and 3, and 2 over 4 and 5. Superelement 3 is of level 1 directly below
  // the top, so the branches differ in depth.
  static void threeLevels() {
    superelement(1, 3, 0, {2, 3});
    superelement(2, 2, 1, {4, 5});
    superelement(3, 1, 1, {});
    superelement(4, 1, 2, {});
    superelement(5, 1, 2, {});
  }
  static std::vector<int> firstLevel(int from) {
    // The 99 must be gone afterwards, which shows that GESLST empties the list before filling it.
    std::vector<int> list{99};
    EXPECT_EQ(GESLST(from, list), 0);
    return list;
  }
};

TEST_F(SuperelementLists, FirstLevelOnesAreListedDepthFirst) {
  EXPECT_TRUE(firstLevel(1).empty());
  superelement(1, 1, 0, {});
  // With a single superelement in the hierarchy the answer is that one, though 7 was asked for.
  EXPECT_EQ(firstLevel(7), (std::vector<int>{1}));
}

TEST_F(SuperelementLists, RoutesLeadFromTheTop) {
  threeLevels();
  // The branch of 2 is followed to its end before 3 is taken, hence 4, 5, 3 and not 3, 4, 5.
  EXPECT_EQ(firstLevel(1), (std::vector<int>{4, 5, 3}));
  EXPECT_EQ(firstLevel(2), (std::vector<int>{4, 5}));
  std::vector<int> route;
  EXPECT_EQ(KIFRUT(5, 0, 0, route), 0);
  // Places, not references: 2 is the first below 1, and 5 is the second below 2.
  EXPECT_EQ(route, (std::vector<int>{1, 2}));
  // With option 1 the same way is told by references, and the top one is left out.
  EXPECT_EQ(KIFRUT(5, 2, 1, route), 0);
  EXPECT_EQ(route, (std::vector<int>{2, 5}));
  EXPECT_EQ(KIFRUT(1, 0, 0, route), 0);
  EXPECT_TRUE(route.empty());
  EXPECT_EQ(KIFRUT(5, 3, 0, route), 0);  // 3 does not list it
  EXPECT_TRUE(route.empty());
  EXPECT_GT(KIFRUT(9, 0, 0, route), 0);
}

TEST_F(SuperelementLists, AHierarchyInARingEnds) {
  // The subordinates lead from 1 to 2, to 3 and back to 2; the parents of 2 and 3 name each other.
  // Both directions must come to an end, GESLST with an error and KIFRUT with status 0.
  superelement(1, 3, 0, {2});
  superelement(2, 2, 3, {3});
  superelement(3, 2, 2, {2});
  std::vector<int> list;
  EXPECT_LT(GESLST(1, list), 0);
  EXPECT_TRUE(list.empty());
  EXPECT_TRUE(messages.has("ERROR RETURN FROM GESLST, IHA =")) << messages.text();
  EXPECT_EQ(KIFRUT(3, 0, 0, list), 0);
}

TEST_F(SuperelementLists, AHierarchyWithoutItsTopIsRefused) {
  superelement(3, 1, 1, {});
  std::vector<int> list;
  EXPECT_NE(GESLST(1, list), 0);
  EXPECT_EQ(KIFLST(-1, std::array{1}), -1);
  EXPECT_TRUE(messages.has("HIERARCH 1")) << messages.text();
}

TEST_F(SuperelementLists, TheTableShowsWhatCanBeSelected) {
  threeLevels();
  // Of the three first-level superelements only 4 is selected beforehand, and its row is the one
  // with a plus sign.
  ASSERT_EQ(PSEL73(1), 0);
  ASSERT_EQ(PSEL73(4), 0);
  ASSERT_EQ(KIFLST(-1, firstLevel(1)), 0);
  const std::string rule = " " + std::string(75, '-');
  const std::vector<std::string> expected = {"",
                                             rule,
                                             "    SUPERELEMENT     ! FILE ! RETRACKING ROUTE OR",
                                             "  KEY ! TYPE ! INDEX ! REF. ! DESCRIPTIVE TEXT",
                                             rule,
                                             "    1 !   40 !     1 !    4 ! + 1  1",
                                             "    2 !   50 !     1 !    5 ! - 1  2",
                                             "    3 !   30 !     1 !    3 ! - 2",
                                             rule};
  ASSERT_EQ(messages.lines.size(), expected.size());
  // The leading empty line is not compared, and the first four characters of a message line are
  // cut off before the comparison.
  for (std::size_t i = 1; i < expected.size(); ++i)
    EXPECT_EQ(messages.lines[i].text.substr(4), expected[i]);
}

TEST_F(SuperelementLists, PlacesOfThreeDigitsAreShownWhole) {
  // Superelement 2 stands at place 105 behind 104 zeros, so the route needs three digits.
  std::vector<int> many(105, 0);
  many.back() = 2;
  superelement(1, 2, 0, many);
  superelement(2, 1, 1, {});
  ASSERT_EQ(KIFLST(-1, std::array{2}), 0);
  EXPECT_TRUE(messages.has(" ! -105")) << messages.text();
}

TEST_F(SuperelementLists, AFileWithoutHierarchyIsOneRow) {
  ASSERT_EQ(KIFLST(-1, {}), 0);
  EXPECT_TRUE(messages.has("    1 !    ? !     ? !    - ! INPUT FILE OR DIRECT ANALYSIS"))
      << messages.text();
  // The third number, 12, is the type that the next table shows in place of the question mark.
  store({{"IDENT", {5, 1, 12, 3, 0}}});
  ASSERT_EQ(KIFLST(-1, {}), 0);
  EXPECT_TRUE(messages.has("    1 !   12 !     ? !    - ! INPUT FILE OR DIRECT ANALYSIS"))
      << messages.text();
}

TEST_F(SuperelementLists, OnAUnitRowsAreRuledOff) {
  superelement(1, 1, 0, {});
  constexpr int unit = 50;
  ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted), 0);
  // One superelement listed 22 times makes 22 rows. Four heading lines and 21 rows come first,
  // then a rule at index 25, and row 22 at index 26.
  ASSERT_EQ(KIFLST(unit, std::vector<int>(22, 1)), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  std::vector<std::string> lines;
  for (std::string line; readLine(unit, line) == 0;) lines.push_back(line);
  ASSERT_EQ(lines.size(), 4u + 22u + 2u);
  EXPECT_EQ(lines[4 + 21], lines[0]);
  EXPECT_EQ(lines[4 + 22].substr(0, 6), "   22 ");
}

TEST(ListOfNumbers, APlaceInIt) {
  // The 5 stands at places 2 and 3, and the first one counts.
  EXPECT_EQ(LFINDN(5, std::vector<int>{4, 5, 5}), 2);
  EXPECT_EQ(LFINDN(6, std::vector<int>{4, 5, 5}), 0);
}

}  // namespace
}  // namespace quandel
