/*
 * Tests the work array functions for values that share words, for lists longer than one buffer,
 * and for refused calls. Each test starts from storage opened in SetUp, and write() and read()
 * give short access to array 1. Steps within a test build on what earlier steps left there.
 */
#include "database/results/work_store.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <vector>

#include "database/storage/storage_parameters.h"
#include "database/storage/work_arrays.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

struct WorkStoreTest : testing::Test {
  PrintedLines printed;
  void SetUp() override {
    std::int64_t NCDA = 2, NWR = 128;
    CDOP00(NCDA, NWR, std::array<std::int64_t, 2>{});
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // `at` is a copy, so the caller's position stays, while the moved copy is compared with the
  // expected end.
  void write(int at, std::vector<std::int32_t> values) {
    const int behind = at + static_cast<int>(values.size());
    NCDW73(1, at, static_cast<int>(values.size()), std::span<const std::int32_t>(values));
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
    EXPECT_EQ(at, behind);
  }
  std::vector<std::int32_t> read(int at, int count) {
    // The -1 shows values that the read left untouched.
    std::vector<std::int32_t> values(count, -1);
    NCDR73(1, at, count, std::span<std::int32_t>(values));
    return values;
  }
};

using Values = std::vector<std::int32_t>;

TEST_F(WorkStoreTest, NeighboursInTheSameWordAreKept) {
  write(1, {1, 2, 3, 4, 5, 6});
  // The cases run in order on the same array. The last one covers positions 2 to 5, so it shares
  // its first word with 12 and its last with 6.
  const struct {
    int at;
    Values written, all;
  } cases[] = {
      {2, {20}, {1, 20, 3, 4, 5, 6}},      {3, {30}, {1, 20, 30, 4, 5, 6}},
      {2, {21, 31}, {1, 21, 31, 4, 5, 6}}, {1, {12, 22, 32}, {12, 22, 32, 4, 5, 6}},
      {4, {}, {12, 22, 32, 4, 5, 6}},      {2, {23, 33, 43, 53}, {12, 23, 33, 43, 53, 6}},
  };
  for (const auto& c : cases) {
    write(c.at, c.written);
    EXPECT_EQ(read(1, 6), c.all);
  }
  EXPECT_EQ(read(2, 2), (Values{23, 33}));
  EXPECT_EQ(read(2, 0), Values{});
  // Position 7 opens a new word and fills half of it, so position 8 reads as 0.
  write(7, {7});
  EXPECT_EQ(read(6, 3), (Values{6, 7, 0})) << "nothing was written behind the last value";
}

TEST_F(WorkStoreTest, LongListsGoThroughInPieces) {
  // From position 2 this takes five pieces: 2047 values, three times 2048, and 1808.
  Values list(9999);
  std::iota(list.begin(), list.end(), 1);
  write(1, {-7});
  write(2, list);
  EXPECT_EQ(read(2, 9999), list);
  EXPECT_EQ(read(1, 2), (Values{-7, 1}));
  // Position 5001 holds the list element with index 4999, as the list begins at position 2.
  EXPECT_EQ(read(5001, 5000), Values(list.begin() + 4999, list.end()));

  std::vector<float> number{0};
  int at = 2;
  NCDR73(1, at, 1, std::span<float>(number));
  EXPECT_EQ(number[0], std::bit_cast<float>(1));
}

TEST_F(WorkStoreTest, RefusalsAreReportedOnce) {
  write(1, {1, 2});
  Values values(3);
  int at = 2;
  // Three values from position 2 need words 1 and 2, of which only the first was written.
  NCDR73(1, at, 3, std::span<std::int32_t>(values));  // behind what was written
  EXPECT_LT(DHSPAR.IERR, 0);
  EXPECT_EQ(at, 5);
  EXPECT_TRUE(printed.has(" *** ERROR RETURN FROM NCDW73 ***"));

  (void)printed.take();
  at = 1;
  NCDW73(1, at, 3, std::span<const std::int32_t>(values));  // after a failure nothing is done
  EXPECT_EQ(at, 1);
  EXPECT_TRUE(printed.take().empty());

  DHSPAR.IERR = 0;
  // Position 0 leads to word 0, which is in front of the array.
  at = 0;
  NCDW73(1, at, 1, std::span<const std::int32_t>(values));
  EXPECT_LT(DHSPAR.IERR, 0);
  DHSPAR.IERR = 0;
  EXPECT_EQ(read(1, 2), (Values{1, 2}));
}

}  // namespace
}  // namespace quandel
