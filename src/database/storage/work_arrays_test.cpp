/*
 * Checks the work arrays through their public calls: transfers over chunk borders, the one-time
 * write direction, rejected arguments, sparse storage, fills and area bookkeeping. The fixture
 * makes twelve fresh arrays before each test. Errors pile up in the global DHSPAR.IERR, which
 * stops later calls while negative, so tests read it through flag(), which also clears it.
 */
#include "database/storage/work_arrays.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <utility>

#include "database/storage/storage_parameters.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

constexpr std::int64_t largestFile = 137438952960;

class WorkArrays : public testing::Test {
 protected:
  // CDOP00 does nothing while IERR is negative, so a test that left an error behind would hand its
  // arrays to the next one; the assertion catches that. The switches at -1 keep the call traces
  // off.
  void SetUp() override {
    DHSPAR.IPSWCD = DHSPAR.IPSWAL = -1;
    std::int64_t count = 12;
    std::int64_t NWR = DHSPAR.NWR;
    CDOP00(count, NWR, std::array<std::int64_t, 2>{10, 20});
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  // The flag of the call just made, which is cleared.
  static std::int64_t flag() { return std::exchange(DHSPAR.IERR, 0); }

  PrintedLines printed;
};

TEST_F(WorkArrays, LongTransfersComeBackAsTheyWereWritten) {
  std::vector<std::int64_t> written(100000);
  std::iota(written.begin(), written.end(), 1);
  std::int64_t IP = 5;
  NCDW01(3, IP, std::ssize(written), written);
  EXPECT_EQ(IP, 100005);
  EXPECT_EQ(highestWord(3), 100004);

  // Starts at -1, a value that was never written, so a word the read leaves out shows up in the
  // comparison.
  std::vector<std::int64_t> read(written.size(), -1);
  IP = 5;
  NCDR01(3, IP, std::ssize(read), read);
  EXPECT_EQ(IP, 100005);
  EXPECT_EQ(read, written);
  // Word 5 holds 1, so word 8197 holds 8197 - 5 + 1 = 8193. It lies in the second chunk.
  EXPECT_EQ(ICDR00(3, 8197), 8193);
  EXPECT_EQ(ICDR00(3, 1), 0);    // never written, but below the highest word
  EXPECT_EQ(highestWord(4), 0);  // the other arrays have nothing
  EXPECT_EQ(flag(), 0);
}

TEST_F(WorkArrays, TheDirectionHoldsForOneTransfer) {
  std::array<std::int64_t, 2> words{7, 8};
  std::int64_t IP = 1;
  CDSTATE.direction = 1;
  NCDR01(1, IP, 2, words);
  EXPECT_EQ(CDSTATE.direction, 2);
  words = {};
  IP = 1;
  NCDR01(1, IP, 2, words);
  EXPECT_EQ(words, (std::array<std::int64_t, 2>{7, 8}));

  // Array 99 does not exist, yet the failed call must still use up the direction.
  CDSTATE.direction = 1;
  NCDR01(99, IP, 2, words);
  EXPECT_EQ(flag(), -2);
  EXPECT_EQ(CDSTATE.direction, 2);
}

TEST_F(WorkArrays, WhatCannotBeDoneChangesNothing) {
  std::array<std::int64_t, 4> words{1, 2, 3, 4};
  std::int64_t start = 1;
  NCDW01(2, start, 4, words);
  // Array 2 holds four words and array 3 none. Reading 4 words from word 2 would need word 5, and
  // two words at the largest position have room for one.
  struct {
    const char* what;
    bool write;
    std::int64_t IA, IP, NW, flag;
  } const cases[] = {
      {"no such array", false, 13, 1, 1, -2},
      {"array 0", true, 0, 1, 1, -2},
      {"word 0", true, 2, 0, 1, -2},
      {"negative count", true, 2, 1, -1, -2},
      {"behind the last word", false, 2, 2, 4, -3},
      {"an array without words", false, 3, 1, 1, -3},
      {"beyond the largest file", true, 2, largestFile, 2, -4},
      {"nothing to read", false, 3, 1, 0, 0},
  };
  for (const auto& c : cases) {
    std::int64_t IP = c.IP;
    std::array<std::int64_t, 4> mine{-1, -1, -1, -1};
    if (c.write)
      NCDW01(c.IA, IP, c.NW, mine);
    else
      NCDR01(c.IA, IP, c.NW, mine);
    EXPECT_EQ(flag(), c.flag) << c.what;
    EXPECT_EQ(IP, c.IP) << c.what;
    EXPECT_EQ(mine, (std::array<std::int64_t, 4>{-1, -1, -1, -1})) << c.what;
  }
  EXPECT_EQ(highestWord(2), 4);
  EXPECT_EQ(ICDR00(2, 5), 0);
  EXPECT_EQ(flag(), -3);

  // The flag must come back as -9, which shows that the write neither ran nor replaced the earlier
  // code.
  DHSPAR.IERR = -9;  // an earlier failure stops everything
  std::int64_t IP = 1;
  NCDW01(2, IP, 1, std::array<std::int64_t, 1>{99});
  EXPECT_EQ(flag(), -9);
  EXPECT_EQ(ICDR00(2, 1), 1);
}

TEST_F(WorkArrays, AWildPositionTakesLittleRoom) {
  std::int64_t IP = largestFile;
  NCDW01(1, IP, 1, std::array<std::int64_t, 1>{42});
  EXPECT_EQ(flag(), 0);
  EXPECT_EQ(ICDR00(1, largestFile), 42);
  // Reaching the last word lengthens both lists to 4096 slots, so only slots with storage are
  // counted.
  std::size_t chunks = 0;
  for (const auto& group : CDSTATE.arrays[0].groups) {
    for (const auto& chunk : group) chunks += chunk.empty() ? 0 : 1;
  }
  EXPECT_EQ(chunks, 1u);
}

TEST_F(WorkArrays, AFillWritesTheValueEverywhere) {
  std::int64_t IP = 3;
  // Goes out as 300, 300 and 1 words, moving IP from 3 to 303, 603 and 604.
  CDAC01(5, IP, 601, 17);
  EXPECT_EQ(IP, 604);
  std::vector<std::int64_t> words(603);
  IP = 1;
  NCDR01(5, IP, 603, words);
  std::vector<std::int64_t> expected(603, 17);
  expected[0] = expected[1] = 0;
  EXPECT_EQ(words, expected);
  CDAC01(5, IP, -1, 17);
  EXPECT_EQ(flag(), -1);
}

TEST_F(WorkArrays, AreasAreTakenAndGivenBackAtTheEnd) {
  EXPECT_EQ(IACD03(6, 100), 1);
  EXPECT_EQ(IACD03(6, 0), 101);
  EXPECT_EQ(IACD03(6, 50), 101);
  RECD03(6, 1, 100);  // not the last one: stays
  EXPECT_EQ(IACD03(6, 0), 151);
  RECD03(6, 101, 51);  // more than was taken
  EXPECT_EQ(flag(), -3);
  RECD03(6, 101, 50);
  EXPECT_EQ(IACD03(6, 0), 101);
  EXPECT_EQ(flag(), 0);

  EXPECT_EQ(IAVC03(6, 101), largestFile - 100);
  // Only largestFile - 100 words are left from word 101 on, so asking for all of them fails and
  // the mark stays.
  EXPECT_EQ(IACD03(6, largestFile), 0);
  EXPECT_EQ(flag(), -3);
  EXPECT_EQ(IACD03(13, 1), 0);
  EXPECT_EQ(flag(), -2);
  EXPECT_EQ(IACD03(6, 0), 101);
}

}  // namespace
}  // namespace quandel
