/*
 * Drives the transfers on INDU 1: direct writes and reads by sector, the counters, a full disk and
 * a sequential file. Each test first opens its file, with establishFile or ICAT00, then checks the
 * returned word counts together with the words on disk, the error flag or the printed lines.
 */
#include "database/storage/physical_transfers.h"

#include <gtest/gtest.h>

#include <numeric>

#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

std::vector<std::int64_t> numbered(std::size_t count, std::int64_t first = 1) {
  std::vector<std::int64_t> words(count);
  std::iota(words.begin(), words.end(), first);
  return words;
}

struct PhysicalTransfers : testing::Test {
  PrintedLines printed;
  TestFolder folder;
};

TEST_F(PhysicalTransfers, WholeSectorsAreWrittenAndPaddedWithZeros) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1, 64), 19);
  // 100 words are filled up to 128, the next whole number of sectors, so the file ends at 64 + 128
  // = 192.
  EXPECT_EQ(IOUT00(1, 100, numbered(100), 64, 1), 128);
  // Words 0 to 63 were skipped and must be zero, 64 to 163 hold 1 to 100, and 164 to 191 are the
  // filling.
  std::vector<std::int64_t> expected(64);
  expected.resize(192);
  std::iota(expected.begin() + 64, expected.begin() + 164, 1);
  EXPECT_EQ(wordsOnDisk(folder.file("a")), expected);

  std::vector<std::int64_t> back(1024, -1);
  EXPECT_EQ(IINP00(1, 1024, back, 64, 1), 128);  // as far as the file goes
  EXPECT_EQ(std::vector(back.begin(), back.begin() + 100), numbered(100));
  // A short read leaves the rest of the span as it was.
  EXPECT_EQ(back[128], -1);
  EXPECT_EQ(IINP00(1, 64, back, 192, 1), -3);
  EXPECT_EQ(IUST00(1), 192);
  printed.take();
  EXPECT_EQ(IOUT00(1, 64, back, 10, 1), -1);
  EXPECT_TRUE(printed.has("Transfer address not at start of sector :         10"))
      << printed.text();
}

TEST_F(PhysicalTransfers, CountersRunOnlyBetweenClearAndWait) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1, 64), 19);
  const auto words = numbered(64);
  // Written before ICLR00, so it must not count.
  IOUT00(1, 64, words, 0, 1);
  EXPECT_EQ(ICHK00(1, 1), 0);
  ICLR00(1);
  IOUT00(1, 64, words, 0, 1);
  IOUT00(1, 64, words, 64, 1);
  // Two writes of 64 words; reading the counter clears it, hence the 0 from the next call.
  EXPECT_EQ(ICHK00(1, 1), 128);
  EXPECT_EQ(ICHK00(1, 1), 0);
  IWAT00(1);
  IOUT00(1, 64, words, 0, 1);
  EXPECT_EQ(ICHK00(1, 1), 0);
}

TEST_F(PhysicalTransfers, AFullDiskSetsTheErrorFlag) {
  // On Linux this device can be opened, but each write to it fails for want of space.
  ASSERT_EQ(establishFile(1, "/dev/full", 2, 64), 19);
  EXPECT_EQ(IOUT00(1, 64, numbered(64), 0, 1), -7);
  EXPECT_EQ(DHSPAR.IERR, -7);
  EXPECT_TRUE(printed.has("No space left on device")) << printed.text();
}

TEST_F(PhysicalTransfers, SequentialBlocks) {
  MDFILES.entries.resize(1);
  std::int64_t limit = 0, status = 5;
  ASSERT_EQ(ICAT00(1, 8, limit, 41, "", status, 1), 0);
  std::vector<std::int64_t> block(8);
  EXPECT_EQ(ITPO00(1, numbered(8, 10)), 8);
  EXPECT_EQ(ITPO00(1, numbered(8, 20)), 8);
  // Stepping back from behind the second block makes the next read return that block again.
  EXPECT_EQ(ITPB00(1), 0);
  EXPECT_EQ(ITPI00(1, block), 8);
  EXPECT_EQ(block, numbered(8, 20));
  EXPECT_EQ(ITPR00(1), 0);
  EXPECT_EQ(MDFILES.entries[0].packet.position, 1);
  EXPECT_EQ(ITPI00(1, block), 8);
  EXPECT_EQ(block, numbered(8, 10));
  EXPECT_EQ(ITPI00(1, block), 8);
  // Both blocks have been read since the rewind, so nothing follows.
  EXPECT_LT(ITPI00(1, block), 0);
  EXPECT_EQ(ICLS00(1), 0);
  EXPECT_LT(ITPI00(1, block), 0);
}

}  // namespace
}  // namespace quandel
