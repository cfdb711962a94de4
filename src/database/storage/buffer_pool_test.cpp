/*
 * Checks the buffer pool on real files, against plain arrays and the words on the disk. The pool,
 * the file entries and the parameters are global, so a test establishes its files first and lays
 * out the pool after them. Where start does this, a block has 16 words, and block b holds words
 * 16b + 1 to 16b + 16, from which the expected counts follow. The pools are small, so larger
 * transfers force blocks out and back in.
 */
#include "database/storage/buffer_pool.h"

#include <gtest/gtest.h>

#include <random>

#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using Words = std::vector<std::int64_t>;

struct BufferPoolTest : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  // A pool of a handful of small buffers, so that every test replaces some.
  void start(std::int64_t transferred, std::int64_t buffers) {
    DHSPAR.NWR = transferred;
    DHSPAR.LENEXT = 0;
    // The first word behind the file entries, so start has to follow establishFile.
    const std::int64_t next = entryLength * std::ssize(MDFILES.entries) + 1;
    // A buffer is reckoned with 8 words besides its data: 5 of its own and about 3 hashing-table
    // slots, as 1029 and 1032 for 1024 in SizesOfThePool. The slot count is a prime, so the number
    // of buffers only comes near the one asked for.
    DHSPAR.LENGT = next + 3 + 199 + buffers * (transferred + 8);
    BUOP01();
    ASSERT_EQ(DHSPAR.IERR, 0);
    ASSERT_GE(std::ssize(POOL.buffers), 3);
    ASSERT_LE(std::ssize(POOL.buffers), buffers + 2);
  }
  Words read(std::int64_t entryIndex, std::int64_t from, std::size_t count) {
    Words words(count, -1);
    // Not ASSERT, which returns without a value and cannot stand in a function with a result.
    // Words that were not delivered keep their -1 and fail the comparison.
    EXPECT_EQ(IBRD02(entryIndex, std::ssize(words), words, from), std::ssize(words));
    return words;
  }
};

// Random transfers on two files against plain arrays: every path meets every other one.
TEST_F(BufferPoolTest, WhatWasWrittenIsReadInAnyOrder) {
  // A gap must be filled with IZERO. Zero alone would prove little, since an untouched buffer
  // could hold it too.
  for (const std::int64_t fill : {0, 42}) {
    SCOPED_TRACE(fill);
    DHSPAR.IZERO = fill;
    DHSPAR.DIRTRA = 40;
    const std::string names[] = {folder.file("a" + std::to_string(fill)),
                                 folder.file("b" + std::to_string(fill))};
    for (int i = 0; i < 2; ++i) {
      ASSERT_EQ(establishFile(i + 1, names[i], 1), 19 * (i + 1));
      MDFILES.entries[i].endOfData = 0;
    }
    start(16, 5);
    Words model[2];
    // With a fixed seed and a plain remainder in place of a library distribution, each run takes
    // the same steps.
    std::mt19937 random(7);
    const auto upTo = [&](std::size_t limit) { return random() % (limit + 1); };
    for (int step = 0; step < 20000; ++step) {
      const std::size_t file = upTo(1);
      Words& expected = model[file];
      const std::int64_t INDX = 19 * (static_cast<std::int64_t>(file) + 1);
      // One request in ten has up to 200 words, which can touch 14 blocks and so more than the 7
      // buffers there are at most. The others touch 3 blocks at most.
      const std::size_t count = upTo(9) == 0 ? upTo(200) : upTo(20);
      if (upTo(2) == 0) {
        // Mostly inside, sometimes behind a gap; half of them start on a block.
        std::size_t from =
            upTo(std::min<std::size_t>(expected.size() + (upTo(50) == 0 ? 100 : 0), 3000));
        // 37 becomes 32, the start of block 2. This counts from 0 and the pool from 1, hence from
        // + 1 in the calls.
        if (upTo(1) == 0) from -= from % 16;
        Words words(count);
        for (auto& word : words) word = static_cast<std::int64_t>(random());
        ASSERT_EQ(IBWT02(INDX, std::ssize(words), words, static_cast<std::int64_t>(from) + 1),
                  std::ssize(words));
        // A write of no words must not move the end of the data, even when it starts behind a gap.
        if (count > 0 && expected.size() < from + count) expected.resize(from + count, fill);
        // An empty write may start behind the end; min keeps the iterator inside the array then.
        std::ranges::copy(
            words, expected.begin() + static_cast<std::ptrdiff_t>(std::min(from, expected.size())));
      } else {
        const std::size_t from = upTo(expected.size());
        const std::size_t length = std::min(count, expected.size() - from);
        const auto begin = expected.begin() + static_cast<std::ptrdiff_t>(from);
        ASSERT_EQ(read(INDX, static_cast<std::int64_t>(from) + 1, length),
                  Words(begin, begin + static_cast<std::ptrdiff_t>(length)))
            << "step " << step << " from " << from;
      }
      ASSERT_EQ(MDFILES.entries[file].endOfData, std::ssize(expected));
    }
    for (std::size_t file = 0; file < 2; ++file) {
      EXPECT_EQ(writeBackBlocks(19 * (static_cast<std::int64_t>(file) + 1)), 0);
      Words onDisk = wordsOnDisk(names[file]);
      ASSERT_GE(onDisk.size(), model[file].size());
      // Whole blocks reach the disk, so the file may be longer than its data.
      onDisk.resize(model[file].size());
      EXPECT_EQ(onDisk, model[file]);
    }
  }
}

// On /dev/full every write fails for lack of space and reads give zeros, so the ones that are read
// back from file 19 can only come from the pool.
TEST_F(BufferPoolTest, AFileThatCannotBeWrittenCostsNoOtherFileItsChanges) {
  ASSERT_EQ(establishFile(1, "/dev/full", 2), 19);
  ASSERT_EQ(establishFile(2, folder.file("b"), 1), 38);
  start(16, 6);
  const Words one(16, 1), two(16, 2);
  EXPECT_EQ(IBWT02(19, 16, one, 1), 16);
  EXPECT_EQ(IBWT02(19, 16, one, 17), 16);
  // 20 blocks pass through 8 buffers at most, so replacement has to get past the two that cannot
  // be written.
  for (std::int64_t block = 0; block < 20; ++block)
    ASSERT_EQ(IBWT02(38, 16, two, 16 * block + 1), 16);
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_EQ(writeBackBlocks(19), -7);
  EXPECT_EQ(writeBackBlocks(38), 0);
  EXPECT_EQ(wordsOnDisk(folder.file("b")), Words(320, 2));
  EXPECT_EQ(read(19, 1, 32), Words(32, 1));  // still there for another attempt

  // With nothing but unwritable blocks left the request fails, and says why.
  DHSPAR.IERR = 0;
  std::int64_t status = 16;
  for (std::int64_t block = 2; block < 20 && status == 16; ++block)
    status = IBWT02(19, 16, one, 16 * block + 1);
  EXPECT_EQ(status, -7);
  EXPECT_EQ(DHSPAR.IERR, -7);
  EXPECT_TRUE(printed.has("     Unable to extend file. ")) << printed.text();
}

TEST_F(BufferPoolTest, WhatIsReadInPassingTakesNoPlaceOfOthers) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1), 19);
  MDFILES.entries[0].endOfData = 0;
  start(16, 40);
  constexpr std::int64_t blocks = 200, used = 10;
  Words words(16 * blocks);
  for (std::size_t i = 0; i < words.size(); ++i) words[i] = static_cast<std::int64_t>(i);
  ASSERT_EQ(IBWT02(19, std::ssize(words), words, 1), std::ssize(words));
  (void)read(19, 1, 16 * used);
  // After the ten used blocks come 190 others, far more than the 42 buffers at most. Plain
  // replacement by last use would have pushed the ten out.
  for (std::int64_t at = 0; at < std::ssize(words); at += 16) {
    const auto passed = blockWords(19, at + 1, BlockUse::InPassing);
    ASSERT_EQ(passed.size(), 16U);
    ASSERT_EQ(passed.back(), at + 15);
  }
  for (std::int64_t block = 0; block < used; ++block) {
    std::int64_t asked = 16;
    EXPECT_GT(IBTS02(19, 16 * block, 0, asked), 0) << block;
  }
}

TEST_F(BufferPoolTest, ReadsEndOneWordBehindTheData) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1), 19);
  start(16, 4);
  ASSERT_EQ(IBWT02(19, 20, Words(20, 5), 1), 20);
  EXPECT_EQ(read(19, 20, 2), (Words{5, 0}));
  // Words 20 to 22 reach two words behind the data, one more than is allowed.
  Words words(3);
  EXPECT_EQ(IBRD02(19, 3, words, 20), -20);
  EXPECT_TRUE(printed.has("     ERROR FLAG =-20")) << printed.text();
  EXPECT_EQ(IBRD02(19, -1, words, 1), -4);
  EXPECT_EQ(IBRD02(57, 1, words, 1), -6);  // no such file

  EXPECT_EQ(blockWords(19, 3).size(), 14U);  // to the end of the block
  EXPECT_EQ(blockWords(19, 18).size(), 3U);  // to the end of the data
  EXPECT_TRUE(blockWords(19, 21).empty());
}

// A file that shrank in memory only: what stands on disk behind the end of the data is not data.
TEST_F(BufferPoolTest, BlocksAddedByAWriteHoldNothingOld) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1), 19);
  start(16, 4);
  ASSERT_EQ(IBWT02(19, 160, Words(160, 9), 1), 160);
  // The nines must be on the disk before the pool forgets them; only then could words 33 to 99
  // wrongly come back as 9.
  ASSERT_EQ(writeBackBlocks(19), 0);
  dropBlocks(19);
  MDFILES.entries[0].endOfData = 32;
  ASSERT_EQ(IBWT02(19, 1, Words{7}, 100), 1);
  Words expected(32, 9);
  expected.resize(99);
  expected.push_back(7);
  EXPECT_EQ(read(19, 1, 100), expected);
}

TEST_F(BufferPoolTest, RequestsAreLookedUp) {
  ASSERT_EQ(establishFile(1, folder.file("a"), 1), 19);
  start(16, 6);
  ASSERT_EQ(IBWT02(19, 16, Words(16, 1), 33), 16);  // block 2
  // Words 6 to 45 are asked for. Their first block is missing, block 2 is there, so the answer is
  // negative and the count shrinks to the 32 - 5 = 27 words in front of it.
  std::int64_t words = 40;
  const std::int64_t later = IBTS02(19, 5, 0, words);
  EXPECT_LT(later, 0);
  EXPECT_EQ(words, 27);  // from word 6 up to word 32
  words = 4;
  EXPECT_EQ(IBTS02(19, 34, 0, words), -later);
  EXPECT_EQ(words, 0);
  words = 10;
  EXPECT_EQ(IBTS02(19, 5, 0, words), 0);
  EXPECT_EQ(words, 10);
}

TEST_F(BufferPoolTest, SizesOfThePool) {
  MDFILES.entries.clear();
  DHSPAR.LENGT = 1000000;
  DHSPAR.NWR = 1024;
  DHSPAR.LENEXT = 10240;
  BUOP01();
  // Next free word 1; 9 extended buffers; roughly (1000000 - 4 - 27 - 199) / 1032 = 968 others, and
  // the smallest prime above 3 x 977 = 2931 is 2939. 996856 words are left for buffers of 1029.
  EXPECT_EQ(POOL.slots.size(), 2939U);
  // 996856 / 1029 gives 968, and 10240 / 1029 gives 9 and not 10, because the 5 extra words count
  // there too.
  EXPECT_EQ(POOL.buffers.size(), 968U + 9U);
  // Behind word 4 there is room for only 2 buffers of 1029 words, one too few.
  DHSPAR.LENGT = 3000;
  DHSPAR.LENEXT = 0;
  BUOP01();
  EXPECT_EQ(DHSPAR.IERR, -5);
  EXPECT_TRUE(printed.has("Insufficient buffer area: LENGTH=  3000 NEXT=    4 LNGTBF= 1029"))
      << printed.text();
  Words words(1);
  EXPECT_EQ(IBRD02(19, 1, words, 1), -6);
}

}  // namespace
}  // namespace quandel
