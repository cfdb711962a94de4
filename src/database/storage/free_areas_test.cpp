/*
 * Checks FreeAreaList with two short sequences whose answers can be traced by hand, and with a
 * long random run. The random run keeps its own flag for every word and compares each answer of
 * the list with it. Released areas pass through joinNeighbours and add there, while the short
 * tests add theirs directly.
 */
#include "database/storage/free_areas.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace quandel {
namespace {

TEST(FreeAreas, TheSmallestAreaWithRoomServesARequest) {
  FreeAreaList areas;
  areas.clear(1);
  areas.add({500, 510});
  areas.add({100, 140});
  areas.add({300, 330});
  // The area of 30 is the smallest with 20 words, which leaves {320, 330}. With {500, 510} there
  // are then two areas of 10, and the lower start is served first.
  EXPECT_EQ(areas.take(20), 300);
  EXPECT_EQ(areas.take(10), 320);
  EXPECT_EQ(areas.take(10), 500);
  EXPECT_EQ(areas.take(41), 0);
  areas.add({700, 705});  // takes the entry that became empty first
  // Entries 0 and 2 are empty, as 500 and 300 were added first and third; the lower number is
  // reused.
  EXPECT_EQ(areas.entries().front().START, 700);
  EXPECT_FALSE(areas.takeAt(700, 6));
  EXPECT_FALSE(areas.takeAt(701, 1));
  EXPECT_TRUE(areas.takeAt(700, 2));
  EXPECT_EQ(areas.largestRoom(), 40);
  EXPECT_EQ(areas.largest().END, 140);
  EXPECT_EQ(areas.take(40), 100);
  EXPECT_EQ(areas.take(3), 702);
  EXPECT_TRUE(areas.isEmpty());
  EXPECT_EQ(areas.largest().END, 0);
}

TEST(FreeAreas, NothingIsHandedOutBelowTheLowestWord) {
  FreeAreaList areas;
  areas.clear(100);
  areas.add({10, 90});
  areas.add({95, 120});
  // {95, 120} has 25 words, but only the 20 from 100 on can be used.
  EXPECT_EQ(areas.take(21), 0);
  EXPECT_EQ(areas.take(15), 105);
  EXPECT_EQ(areas.take(5), 100);
  // {95, 100} is still in the list, with no usable word.
  EXPECT_EQ(areas.take(1), 0);
}

// Random takes and releases against a plain map of the words.
TEST(FreeAreas, RandomUseLosesNoWordAndGivesNoneTwice) {
  constexpr std::int64_t words = 3000;
  // One more than the words, so that an index is the word number; index 0 stays false.
  std::vector<bool> isFree(words + 1, false);
  FreeAreaList areas;
  areas.clear(1);
  // At first all words are taken in one piece, so the list begins empty.
  std::vector<FreeArea> taken{{1, words + 1}};
  std::mt19937 random(7);
  const auto below = [&](std::int64_t n) {
    return static_cast<std::int64_t>(random() % static_cast<unsigned>(n));
  };
  for (int step = 0; step < 20000; ++step) {
    if (below(2) == 0 && !taken.empty()) {
      // A part of an area goes back, the rest stays taken.
      const auto i = static_cast<std::size_t>(below(std::ssize(taken)));
      const FreeArea area = taken[i];
      const FreeArea released{area.START,
                              area.START + 1 + below(std::min<std::int64_t>(area.length(), 40))};
      taken[i].START = released.END;
      if (taken[i].length() == 0) taken.erase(taken.begin() + static_cast<std::ptrdiff_t>(i));
      ASSERT_FALSE(areas.overlaps(released));
      areas.add(areas.joinNeighbours(released));
      ASSERT_TRUE(areas.overlaps(released));
      std::fill(isFree.begin() + released.START, isFree.begin() + released.END, true);
    } else {
      const std::int64_t length = 1 + below(30);
      std::int64_t longest = 0, run = 0;
      for (const bool f : isFree) longest = std::max(longest, run = f ? run + 1 : 0);
      const std::int64_t start = areas.take(length);
      // A request succeeds exactly when a long enough free run exists; areas that touch but were
      // not joined would fail here.
      ASSERT_EQ(start > 0, longest >= length);
      if (start == 0) continue;
      ASSERT_EQ(std::count(isFree.begin() + start, isFree.begin() + start + length, true), length);
      std::fill(isFree.begin() + start, isFree.begin() + start + length, false);
      taken.push_back({start, start + length});
    }
  }
}

}  // namespace
}  // namespace quandel
