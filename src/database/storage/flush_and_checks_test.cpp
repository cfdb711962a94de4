/*
 * Checks FLSH02 by what stands on the disk afterwards and by the code it leaves in IERR. Each test
 * starts with storage opened for two files and a folder of its own, creates or establishes files,
 * and flushes them; wordsOnDisk then reads the result past the buffers. DHSPAR, MDFILES and POOL
 * are shared state, so a test sets IERR itself where an older code would matter.
 */
#include "database/storage/flush_and_checks.h"

#include <gtest/gtest.h>

#include <array>
#include <bit>

#include "database/storage/buffer_pool.h"
#include "database/storage/md_files.h"
#include "database/storage/start_and_close.h"
#include "database/storage/word_transfer.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

struct Flush : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  Flush() {
    std::int64_t arrays = 10, saveFiles = 0, NWR = 64;
    std::array<std::int64_t, 2> sectors{1, 1}, units{0, 0}, arrayUnits{10, 20};
    OPEN00(arrays, 2, saveFiles, NWR, {}, sectors, arrayUnits, units, {});
    EXPECT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  void create(std::int64_t number, std::string name) {
    std::int64_t sector = 1;
    std::string status = "NEW";
    MAOP02(number, sector, 30 + number, name, status);
    ASSERT_EQ(status, "EMPTY") << printed.text();
  }
  void write(std::int64_t number, std::int64_t from, const std::vector<double>& values) {
    ValuePosition position(from);
    MAWT02(number, position, std::ssize(values), values);
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // The end of the data that the head on disk tells, in half-words 8 and 9.
  std::int64_t endOnDisk(const std::string& name) {
    const std::vector<std::int64_t> words = wordsOnDisk(name);
    // The value spans words 3 and 4, so a shorter file has no end to tell.
    if (words.size() < 5) return -1;
    // The upper half of word 3 is the low part and word 4 gives the high part: an end of 102 is
    // 102 in that half and 0 in word 4.
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(words[3]) >> 32) | words[4] << 32;
  }
};

TEST_F(Flush, TheFileOnDiskIsCompleteAfterwards) {
  create(1, folder.file("a"));
  create(2, folder.file("b"));
  write(1, 100, {1.5, 2.5, 3.5});
  write(2, 300, {4.5});
  MDFILES.entries[0].extensionLink = 2 * entryLength;  // b continues a
  // Bit 30 is set on top of file number 1, and the flush must still begin with file 1.
  FLSH02((std::int64_t{1} << 30) + 1);
  EXPECT_EQ(DHSPAR.IERR, 0) << printed.text();
  // Three values from word 100 on end at word 102.
  EXPECT_EQ(endOnDisk(folder.file("a")), 102);
  EXPECT_EQ(endOnDisk(folder.file("b")), 300);
  // Words count from 1, so the second value, in word 101, is at index 100.
  EXPECT_EQ(wordsOnDisk(folder.file("a")).at(100), std::bit_cast<std::int64_t>(2.5));
  EXPECT_EQ(wordsOnDisk(folder.file("b")).at(299), std::bit_cast<std::int64_t>(4.5));
  for (const PoolBuffer& buffer : POOL.buffers) EXPECT_FALSE(buffer.changed);
}

TEST_F(Flush, AnEarlierErrorKeepsNothingFromBeingSaved) {
  create(1, folder.file("a"));
  write(1, 100, {1.5});
  DHSPAR.IERR = -3;
  FLSH02(1);
  EXPECT_EQ(DHSPAR.IERR, -3);
  EXPECT_EQ(endOnDisk(folder.file("a")), 100);
  EXPECT_EQ(wordsOnDisk(folder.file("a")).at(99), std::bit_cast<std::int64_t>(1.5));
}

TEST_F(Flush, FailuresAreTold) {
  printed.take();
  FLSH02(1);  // not open: nothing to do
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_EQ(printed.take(), std::vector<std::string>{});
  // The storage was opened for two files, so 3 has no entry.
  FLSH02(3);
  EXPECT_EQ(DHSPAR.IERR, -1);
  EXPECT_TRUE(printed.has(" *** ERROR RETURN FROM FLSH02 ***")) << printed.text();

  // The -1 would otherwise stay as an earlier failure and hide the new code.
  DHSPAR.IERR = 0;
  // Writes to /dev/full fail for want of space, yet write() below must succeed, so the failure
  // first shows in the flush.
  ASSERT_EQ(establishFile(1, "/dev/full", 2), 19);
  MDFILES.entries[0].endOfData = 0;
  write(1, 100, {1.5});
  FLSH02(1);
  EXPECT_EQ(DHSPAR.IERR, -7);
}

}  // namespace
}  // namespace quandel
