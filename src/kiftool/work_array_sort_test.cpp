/*
 * Checks searching, sorting and the stack on real work arrays. Each test fills arrays with short
 * lists, calls one routine and compares both its status and what the arrays hold afterwards. Equal
 * keys appear throughout, since their order is what the callers can rely on.
 */
#include "kiftool/work_array_sort.h"

#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "database/results/work_store.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "kiftool/toolkit_start.h"
#include "testing/captured_output.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using Values = std::vector<std::int32_t>;

// Every test gets a new fixture and so starts the toolkit again with its work arrays.
class WorkArraySort : public testing::Test {
 protected:
  CapturedOutput output;
  PrintedLines printed;
  // The two members are constructed before this body runs, so what they set up holds already when
  // the toolkit starts.
  WorkArraySort() {
    int stars = 3, highest = 2, arrays = 99;
    MELDIN(0, stars, highest);
    EXPECT_EQ(KIFTOL(PrintedLines::unit, -1, arrays, std::array{10, 20}, std::array{31}), 0);
  }
  static void fill(int array, const Values& values) {
    int position = 1;
    NCDW73(array, position, static_cast<int>(values.size()), values);
  }
  static Values content(int array, std::size_t count) {
    Values values(count);
    int position = 1;
    NCDR73(array, position, static_cast<int>(count), values);
    return values;
  }
};

// The first find answers place 2 and two more calls with MODE 2 walk to the places 3 and 4. Place
// 5 has the key 9, so the next call answers -2 and sets the place back to 0.
TEST_F(WorkArraySort, EqualKeysAreFoundOneAfterTheOther) {
  fill(1, {3, 5, 5, 5, 9});
  fill(2, {30, 51, 52, 53, 90});
  int place = 0, value = 0;
  EXPECT_EQ(BFINDN(1, 2, 5, 1, 5, place, value), 1);
  EXPECT_EQ(place, 2);
  EXPECT_EQ(value, 51);
  EXPECT_EQ(BFINDN(1, 2, 5, 2, 5, place, value), 1);
  EXPECT_EQ(place, 3);
  EXPECT_EQ(BFINDN(1, 2, 5, 2, 5, place, value), 2);
  EXPECT_EQ(value, 53);
  EXPECT_EQ(BFINDN(1, 2, 5, 2, 5, place, value), -2);
  EXPECT_EQ(place, 0);

  for (const int key : {3, 9}) {
    EXPECT_EQ(BFINDN(1, 2, 5, 1, key, place, value), 0) << key;
    EXPECT_EQ(value, 10 * key);
  }
  // Below all keys, between two of them, and above all: for 10 the search ends at place 6, behind
  // the list.
  for (const int key : {0, 4, 10}) {
    EXPECT_EQ(BFINDN(1, 2, 5, 1, key, place, value), -1) << key;
    EXPECT_EQ(value, 0);
  }
  EXPECT_EQ(BFINDN(1, 2, 0, 1, 3, place, value), -1);
  EXPECT_EQ(DHSPAR.IERR, 0);
}

// The companions are numbered from 1, so they show where each key came from: the two 2s stay as 2
// before 5, the two 300s as 1 before 3.
TEST_F(WorkArraySort, EqualKeysKeepTheirOrder) {
  fill(1, {300, 2, 300, 17, 2, 0});
  fill(2, {1, 2, 3, 4, 5, 6});
  EXPECT_EQ(RSORTN(1, 2, 3, 4, 6), 0);
  EXPECT_EQ(content(1, 6), (Values{0, 2, 2, 17, 300, 300}));
  EXPECT_EQ(content(2, 6), (Values{6, 2, 5, 4, 1, 3}));

  // Refused as a whole: the array keeps even the 300 before the 2.
  fill(1, {300, -1, 2});
  EXPECT_EQ(RSORTN(1, 2, 3, 4, 3), -1);
  EXPECT_EQ(content(1, 3), (Values{300, -1, 2}));
}

// Three of the first keys are equal, so the second column decides among them; rows 2 and 4 agree
// in both and keep their order.
TEST_F(WorkArraySort, ColumnsAreSortedByTheFirstOnes) {
  fill(1, {1, 1, 0, 1});
  fill(2, {2, 1, 5, 1});
  fill(3, {10, 20, 30, 40});
  EXPECT_EQ(NSORTN(std::array{1, 2, 3}, 3, 2, std::array{4, 5, 6, 7}, 4), 0);
  EXPECT_EQ(content(1, 4), (Values{0, 1, 1, 1}));
  EXPECT_EQ(content(2, 4), (Values{5, 1, 1, 2}));
  EXPECT_EQ(content(3, 4), (Values{30, 20, 40, 10}));
  EXPECT_EQ(content(7, 4), (Values{3, 2, 4, 1}));

  // The negative number is in the second key, which is read first. Column 3 still has the order of
  // the sort above, as nothing is written before all keys are tested.
  fill(2, {-2, 1, 5, 1});
  EXPECT_EQ(NSORTN(std::array{1, 2, 3}, 3, 2, std::array{4, 5, 6, 7}, 4), -1);
  EXPECT_TRUE(output.has("Error status from KIFTOOL routine RSORTN is     -1")) << output.text();
  EXPECT_EQ(content(3, 4), (Values{30, 20, 40, 10}));
  output.clear();
  // With one key, array 9 is not read while sorting but later, when the columns are put in order.
  EXPECT_EQ(NSORTN(std::array{1, 9}, 2, 1, std::array{4, 5, 6, 7}, 4), -3);  // array 9 is empty
  EXPECT_TRUE(output.has("ERROR IN S/R NSORTN WHEN READING FROM CD-ARRAY.")) << output.text();
}

// A death test runs its statement in a child process, so the stack here still has 200 values after
// the refused push, and the first one popped is 200.
TEST_F(WorkArraySort, TheStackIsBounded) {
  IPINIT();
  for (int value = 1; value <= 200; ++value) IPUSH(value);
  EXPECT_DEATH(IPUSH(201), "");
  int value = 0;
  for (int expected = 200; expected >= 1; --expected) {
    EXPECT_FALSE(IPEMPT());
    IPOP(value);
    EXPECT_EQ(value, expected);
  }
  EXPECT_TRUE(IPEMPT());
  EXPECT_DEATH(IPOP(value), "");
}

}  // namespace
}  // namespace quandel
