/*
 * Tests HCHK02 on a pool with three blocks, first intact and then with its lists damaged by hand,
 * and also the trace that reads print. The fixture establishes the file, sets up the pool and
 * writes the blocks before each test.
 */
#include <gtest/gtest.h>

#include "database/storage/buffer_pool.h"
#include "database/storage/flush_and_checks.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

struct PoolCheck : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  PoolCheck() {
    // BUOP01 computes the pool from these two, so they are set before it is called.
    DHSPAR.LENGT = 5000;
    DHSPAR.NWR = 64;
    establishFile(1, folder.file("a"), 1);
    BUOP01();
    const std::vector<std::int64_t> words(64, 1);
    // IBWT02 counts words from 1: 1, 65 and 129 are the blocks at 0, 64 and 128.
    for (std::int64_t block = 0; block < 3; ++block) IBWT02(19, 64, words, 64 * block + 1);
    printed.take();
  }
};

TEST_F(PoolCheck, CountsTheBlocks) {
  HCHK02();
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_TRUE(printed.has("     Active entries         3\n")) << printed.text();
  const std::int64_t free = std::ssize(POOL.buffers) - 3;
  EXPECT_TRUE(printed.has("     Free Buffers      " + std::string(free < 10 ? 5 : 4, ' ') +
                          std::to_string(free)))
      << printed.text();
}

TEST_F(PoolCheck, FindsDamage) {
  std::int32_t& slot = POOL.slots[poolSlot(19, 64)];
  PoolBuffer& buffer = POOL.buffers[slot];
  buffer.nextInSlot = slot;  // a list without an end
  HCHK02();
  EXPECT_EQ(DHSPAR.IERR, -204);
  // The loop must go first, or the check would stop at -204 again.
  buffer.nextInSlot = -1;
  slot = -1;  // a block that nobody finds
  HCHK02();
  EXPECT_EQ(DHSPAR.IERR, -255);
  EXPECT_TRUE(printed.has(" HCHK02 Undetected error in hashing table.")) << printed.text();
}

TEST_F(PoolCheck, TransfersAreTracedWithAHeadingEvery25Lines) {
  DHSPAR.IPSWMD = -3;
  std::vector<std::int64_t> word(1);
  // 13 reads give 26 lines; headings before the 1st and the 26th make 28, at indices 0 and 26.
  for (int i = 0; i < 13; ++i) IBRD02(19, 1, word, 70);  // two lines each
  const std::vector<std::string> lines = printed.take();
  ASSERT_EQ(lines.size(), 28U);
  EXPECT_EQ(lines[0].substr(0, 30), " TEXT OP UNIT INDX    N      I");
  EXPECT_EQ(lines[1].substr(0, 43), " IBRD  0    1   19    1      69    0      0");
  EXPECT_EQ(lines[26], lines[0]);
}

}  // namespace
}  // namespace quandel
