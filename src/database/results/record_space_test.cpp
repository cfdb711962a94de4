/*
 * Checks how room for records is handed out on two new data base files in a test folder, through
 * the fixture's calls that open a file and take an area. The chunks are one global state tied to a
 * single file, so the tests look at areas of that file, at a second file beside it, and at what
 * happens once the chunks are given back or the file is closed. The last test lets the chain of
 * head packets grow around an area already taken.
 */
#include "database/results/record_space.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

#include "database/results/head_packets.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

struct RecordSpaceTest : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  void SetUp() override {
    std::int64_t NCDA = 10, NSF = 0, NWR = 128;
    const std::array<std::int64_t, 2> sectorSizes{1, 1}, workFiles{10, 20}, units{};
    OPEN00(NCDA, 2, NSF, NWR, {}, sectorSizes, workFiles, units, {});
    open(1, "NEW");
    open(2, "NEW");
  }
  void open(std::int64_t number, std::string status) {
    // Name and status are copies of its own, as MAOP02 may write its answer into both.
    std::string name = folder.file(std::to_string(number));
    std::int64_t NWS = 1;
    MAOP02(number, NWS, 30 + number, name, status);
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // Answers the first half-word of the area. A position of 0 with status 0 means that nothing was
  // asked for or no file was named, which the tests use as well.
  std::int64_t take(std::int64_t file, std::int64_t recordClass, std::int64_t length) {
    HalfWordPosition position;
    EXPECT_EQ(CHNK73("PRES73", recordClass, 2, file, position, length), 0) << printed.text();
    return position.value;
  }
};

TEST_F(RecordSpaceTest, AreasNeverOverlapAndClassesStayTogether) {
  struct Area {
    std::int64_t start, end;
  };
  std::vector<Area> areas;
  std::int64_t previous = 0;
  int neighbours = 0;
  for (int i = 0; i < 3000; ++i) {
    // Classes run from 1 to 120, more than the 50 chunks there are, and lengths are odd and even.
    // Each seventh record has 700 half-words, so that large areas come between the small ones: i =
    // 7 asks for 700 in class 8, i = 8 for 11 in class 9.
    const std::int64_t CLASS = i % 120 + 1, NW = i % 7 == 0 ? 700 : 3 + i % 30;
    const std::int64_t start = take(1, CLASS, NW);
    ASSERT_GT(start, 0);
    areas.push_back({start, start + NW});
  }
  for (int i = 0; i < 100; ++i) {
    const std::int64_t start = take(1, 5, 3);
    areas.push_back({start, start + 3});
    // A record of 3 half-words takes 4, since the next one must begin with a file word.
    neighbours += start - previous == 4 ? 1 : 0;
    previous = start;
  }
  // Some breaks are allowed: the first area has no predecessor in this loop, and a chunk may run
  // out on the way.
  EXPECT_GT(neighbours, 90);
  std::ranges::sort(areas, {}, &Area::start);
  // Sorted by start, it is enough to compare each area with the next one.
  for (std::size_t i = 1; i < areas.size(); ++i) ASSERT_LE(areas[i - 1].end, areas[i].start);

  // Another file has no chunks, and gets its areas one by one.
  const std::int64_t other = take(2, 1, 4);
  EXPECT_EQ(take(2, 1, 4), other + 4);
}

TEST_F(RecordSpaceTest, TheRestOfTheChunksIsGivenBack) {
  const std::int64_t first = take(1, 1, 10);
  HalfWordPosition none;
  EXPECT_EQ(CHNK73("CLOS73", 0, 0, 0, none, 0), 0);
  EXPECT_EQ(RECORDCHUNKS.file, 0);
  // The rest of the chunk came back to the file, so the next area begins right behind the 10
  // half-words in use.
  EXPECT_EQ(take(1, 1, 10), first + 10);
  EXPECT_EQ(take(1, 1, 0), 0);
  EXPECT_EQ(take(-1, 1, 10), 0);
}

TEST_F(RecordSpaceTest, AProtectedFileGivesNoRoom) {
  MACL02(1);
  open(1, "READ");
  // Begins with a position other than 0, to show that a refusal clears it.
  HalfWordPosition position(5);
  EXPECT_EQ(CHNK73("PRES73", 1, 2, 1, position, 10), -writingNotAllowed);
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_FALSE(position);
  EXPECT_TRUE(printed.has("     Writing is not allowed on this file."));
  MACL02(1);
  // The file is closed now. Without chunks left from it, the request has to go to the file itself
  // and fails there with another status.
  RECORDCHUNKS = {};
  EXPECT_EQ(CHNK73("PRES73", 1, 2, 1, position, 10), -recordNotAllocated);
  EXPECT_TRUE(
      printed.has("     Error in allocation of result file record.PRES73         1      10"));
}

// The chain of packets leaves its first area once that is full.
TEST_F(RecordSpaceTest, HeadPacketsAreAddedWithoutEnd) {
  const std::size_t before = readHeadChain(1).packets.size();
  // Lies behind the head as it is now, so that the packets cannot all follow each other and must
  // go on behind these 2000 half-words.
  const std::int64_t data = take(1, 1, 2000);
  for (std::int32_t i = 1; i <= 200; ++i) {
    ASSERT_TRUE(appendHeadPacket(1, "RESULTS", std::array{i, 0, 0, 0})) << i << printed.text();
  }
  // Closed and opened again, so that the chain is read as the file has it.
  MACL02(1);
  open(1, "OLD");
  const HeadChain chain = readHeadChain(1);
  ASSERT_TRUE(chain.complete);
  std::int32_t expected = 0;
  for (const HeadPacket& packet : chain.packets) {
    EXPECT_TRUE(packet.next().value <= data || packet.start.value >= data + 2000);
    if (packet.keyword != "RESULTS") continue;
    std::vector<std::int32_t> block;
    ASSERT_TRUE(readHeadBlock(1, packet, block));
    // The block begins with its own length: 5 is this number and the four that were stored.
    EXPECT_EQ(block, (std::vector<std::int32_t>{5, ++expected, 0, 0, 0}));
  }
  EXPECT_EQ(expected, 200);
  EXPECT_GT(chain.packets.size(), before + 200) << "IEXT packets lead on";
}

}  // namespace
}  // namespace quandel
