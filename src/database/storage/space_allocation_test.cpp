/*
 * Checks the allocation against real files in a temporary folder: positions and flags, the account
 * written into the head on closing, and the printed reports. The fixture starts the data handling
 * system with three closed files, and a test opens those it needs. The expected numbers follow
 * from two rules: a new file hands out words from 1025 on, and file word w is half-word 2 * w - 1.
 * Since a negative DHSPAR.IERR blocks further calls, the tests read the flag through a helper that
 * also clears it.
 */
#include "database/storage/space_allocation.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <random>
#include <utility>

#include "database/storage/allocation_accounts.h"
#include "database/storage/md_files.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

// In file words: 2**37 - 512. The bound IPL2 of a new file is one more, as the dump below shows.
constexpr std::int64_t largestFile = 137438952960;

// The data handling system with three files, none of them open.
class SpaceAllocation : public testing::Test {
 protected:
  // The switches at -1 keep failures quiet: the flag is set, but most reports are left out. The
  // sectors are one word long unless a test opens its file with another length.
  void SetUp() override {
    for (std::int64_t* mySwitch : {&DHSPAR.IPSWCD, &DHSPAR.IPSWMD, &DHSPAR.IPSWAL}) *mySwitch = -1;
    std::int64_t NCDA = 10, NSF = 0, NWR = 1024;
    const std::array<std::int64_t, 3> sectors{1, 1, 1}, units{0, 0, 0};
    OPEN00(NCDA, 3, NSF, NWR, {}, sectors, std::array<std::int64_t, 2>{10, 20}, units, {});
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  // Returns the status as MAOP02 leaves it, which can differ from the one passed in: a new file
  // comes back as EMPTY.
  std::string open(std::int64_t file, const std::string& name, std::string status,
                   std::int64_t words = 1, std::int64_t unit = 31) {
    std::string path = folder.file(name);
    MAOP02(file, words, unit, path, status);
    return status;
  }
  // Reading also clears, so that an expected error does not stop the calls after it.
  static std::int64_t flag() { return std::exchange(DHSPAR.IERR, 0); }
  static AllocationAccount& account(std::int64_t file) { return *allocationAccount(file); }
  // The file number is a copy, so a change of it is lost here. Tests that pass a request on to
  // other files call IAMS03 themselves.
  static std::int64_t take(std::int64_t file, std::int64_t length) {
    return IAMS03(file, length).value;
  }
  static void release(std::int64_t file, std::int64_t position, std::int64_t length) {
    REMS03(file, HalfWordPosition(position), length);
  }

  PrintedLines printed;
  TestFolder folder;
};

TEST_F(SpaceAllocation, TheHeadHoldsTheAccountOfTheClose) {
  ASSERT_EQ(open(2, "A.KIN", "NEW"), "EMPTY");
  // 7 half-words need 4 whole words, so the next area begins at 1029, which is half-word 2057.
  EXPECT_EQ(take(2, 7), 2049);   // file words 1025 to 1028
  EXPECT_EQ(take(2, 20), 2057);  // 1029 to 1038
  EXPECT_EQ(take(2, 2), 2077);   // 1039
  // This area lies between two in use, so it must appear in the list of the account rather than
  // lower the tail.
  release(2, 2057, 20);
  MACL02(2);
  ASSERT_EQ(flag(), 0);

  const std::vector<std::int64_t> words = wordsOnDisk(folder.file("A.KIN"));
  std::array<std::int32_t, 24> packet;  // half-words 36 to 59
  // Half-words are counted from 1, so number 36 begins after 35 * 4 bytes.
  std::memcpy(packet.data(), reinterpret_cast<const char*>(words.data()) + 4 * 35, sizeof packet);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(&packet[1]), 8), "ALLOCATE");
  // The name has been checked and is blanked to compare the rest as numbers. Wide values stand
  // there as two halves, the lower first: -511 and 31 are 31 * 2**32 + 2**32 - 511 = 137438952961.
  packet[1] = packet[2] = 0;
  // State 2, the position 40 of these words, the spare area, the tail up to 2**37 - 512 + 1, the
  // lowest word, and the first block of 1021 words behind the accounts.
  EXPECT_EQ(packet,
            (std::array<std::int32_t, 24>{2051, 0, 0,    21, 2,    0, 40,   0, 1029, 0, 1039, 0,
                                          1040, 0, -511, 31, 1025, 0, 1022, 0, 0,    0, 0,    0}));

  // The next run goes on where this one ended.
  EXPECT_EQ(open(2, "A.KIN", "OLD"), "EMPTY");
  // The freed area was read back from the head and is used first; the next request finds the list
  // empty and goes to the tail at word 1040, half-word 2079.
  EXPECT_EQ(take(2, 20), 2057);
  EXPECT_EQ(take(2, 20), 2079);
  EXPECT_EQ(flag(), 0);
}

// Older files count their account in half-words of 4 bytes.
TEST_F(SpaceAllocation, AnOlderFileKeepsItsFormOfTheAccount) {
  const std::string name = folder.file("OLD.KIN");
  // 1100 file words, that is the 2200 half-words that the head names as the end.
  std::vector<std::int32_t> file(2 * 1100, 0);
  const auto text = [](const char* four) {
    std::int32_t value = 0;
    std::memcpy(&value, four, 4);
    return value;
  };
  // Ends at half-word 2200; spare area from file word 1031 to 1040, tail from 1101 on.
  const std::int32_t head[] = {2051,
                               text("DARV"),
                               text("IK  "),
                               3,
                               2200,
                               1,
                               2051,
                               text("ALLO"),
                               text("CATE"),
                               11,
                               2,
                               11,
                               2061,
                               2081,
                               2201,
                               2147483647,
                               2049,
                               1022,
                               0,
                               0,
                               2051,
                               text("IEND"),
                               text("    "),
                               5,
                               0,
                               0,
                               0,
                               0};
  std::copy(std::begin(head), std::end(head), file.begin());
  std::ofstream(name, std::ios::binary)
      .write(reinterpret_cast<const char*>(file.data()),
             static_cast<std::streamsize>(file.size() * 4));

  EXPECT_EQ(open(1, "OLD.KIN", "OLD"), "OLD");
  std::int64_t IFILE = 1;
  // 9 half-words take 5 words from 1031 on, so the spare area then begins at word 1036, half-word
  // 2071.
  EXPECT_EQ(IAMI03(IFILE, 9), IntegerPosition(2061));  // integers are half-words there
  // The 5 spare words left are too few for 10, so this comes from the tail, which moves from 2201
  // to 2221.
  EXPECT_EQ(take(1, 20), 2201);
  MACL02(1);
  EXPECT_EQ(flag(), 0);
  // Reads the head again after the close, over the old contents, to see what was written back.
  std::ifstream(name, std::ios::binary).read(reinterpret_cast<char*>(file.data()), 4 * 24);
  // The block number is that of this run; everything else as it was, but for the space taken.
  EXPECT_EQ(std::vector(file.begin() + 6, file.begin() + 20),
            (std::vector<std::int32_t>{2051, text("ALLO"), text("CATE"), 11, 2, 11, 2071, 2081,
                                       2221, 2147483647, 2049, 1022, 0, 0}));
}

TEST_F(SpaceAllocation, AReadOnlyFileGivesNothingAndAFileWithoutAccountNeither) {
  open(1, "A.KIN", "NEW");
  open(2, "B.KIN", "NEW", 1, -32);
  // Without a usable account the general failure is reported, not the one for protected files.
  EXPECT_EQ(take(2, 1), 0);
  EXPECT_EQ(flag(), -3);
  MACL02(1);
  // Opened for reading, the same file gives the separate code for a protected one.
  open(1, "A.KIN", "READ");
  EXPECT_EQ(take(1, 1), 0);
  EXPECT_EQ(flag(), -319);
}

TEST_F(SpaceAllocation, AreasAreWholeSectors) {
  open(1, "A.KIN", "NEW", 64);
  // One half-word occupies a sector of 64 words, so the tail goes from 1025 to 1089.
  EXPECT_EQ(take(1, 1), 2049);
  EXPECT_EQ(account(1).IPL1, 1089);
  // 129 half-words are 65 words and fill two sectors: 1089 + 128 = 1217.
  EXPECT_EQ(take(1, 129), 2177);
  EXPECT_EQ(account(1).IPL1, 1217);
  release(1, 2179, 1);  // no start of a sector
  EXPECT_EQ(flag(), -2);
  // The count of the request is enough; it is rounded to the same 128 words again.
  release(1, 2177, 129);
  EXPECT_EQ(account(1).IPL1, 1089);
}

TEST_F(SpaceAllocation, EachVariantAnswersInItsUnit) {
  open(1, "A.KIN", "NEW");
  std::int64_t IFILE = 1;
  // A value is one word in this file, so 10 values end before 1035 and 5 integers before 1040.
  EXPECT_EQ(IAMD03(IFILE, 10), ValuePosition(1025));
  EXPECT_EQ(IAMI03(IFILE, 5), IntegerPosition(1035));
  EXPECT_EQ(IAMS03(IFILE, 3), HalfWordPosition(2 * 1040 - 1));
  // Given back in reverse order, so that each area touches the tail and lowers it.
  REMS03(1, HalfWordPosition(2 * 1040 - 1), 3);
  REMI03(1, IntegerPosition(1035), 5);
  REMD03(1, ValuePosition(1025), 10);
  EXPECT_EQ(flag(), 0);
  EXPECT_EQ(account(1).IPL1, 1025);
}

TEST_F(SpaceAllocation, WhatCannotBeDoneIsRefused) {
  open(1, "A.KIN", "NEW");
  // 10 half-words are 5 words, which puts the tail at 1030.
  const std::int64_t area = take(1, 10);
  const std::int64_t tail = account(1).IPL1;
  const struct {
    const char* what;
    std::int64_t IFILE, NW, flag;
  } requests[] = {{"nothing", 1, 0, -2},
                  {"no file", 0, 1, -2},
                  {"no such file", 4, 1, -2},
                  {"a file that is not open", 3, 1, -2},
                  {"more than a file holds", 1, 3 * largestFile, -3},
                  {"absurd", 1, INT64_MAX, -3}};
  // The last two requests pass the checks of the arguments and fail for lack of room, hence -3 and
  // not -2.
  for (const auto& r : requests) {
    EXPECT_EQ(take(r.IFILE, r.NW), 0) << r.what;
    EXPECT_EQ(flag(), r.flag) << r.what;
  }
  const struct {
    const char* what;
    std::int64_t IFILE, IP, NW, flag;
  } releases[] = {{"a file that is not open", 3, 2049, 1, -2},
                  {"no such file", 9, 2049, 1, -2},
                  {"position 0", 1, 0, 1, -2},
                  {"no words", 1, area, 0, -2},
                  {"more than was taken", 1, area, 12, 1},
                  {"the tail", 1, 2 * tail - 1, 2, 1},
                  {"absurd", 1, INT64_MAX, INT64_MAX, 1}};
  // 12 half-words would end at 1031, one word behind the tail, and an area that starts at the tail
  // was not taken either: both give 1. The huge position is cut down before it is converted and
  // ends the same way.
  for (const auto& r : releases) {
    release(r.IFILE, r.IP, r.NW);
    EXPECT_EQ(flag(), r.flag) << r.what;
  }
  // None of the refused calls may have moved the tail.
  EXPECT_EQ(account(1).IPL1, tail);
  REMD03(3, ValuePosition(1025), 1);
  EXPECT_EQ(flag(), 0);  // a warning only
  EXPECT_TRUE(printed.has("Attempt to release area on file that was not open."));
  // A pending error has to come through a call unchanged, and the call gives nothing.
  DHSPAR.IERR = -9;
  EXPECT_EQ(take(1, 1), 0);
  EXPECT_EQ(flag(), -9);
}

// An area that touches a free one and runs into another stays in use, and neither of them is lost.
TEST_F(SpaceAllocation, ARefusedReleaseLosesNoFreeSpace) {
  open(1, "A.KIN", "NEW");
  std::array<std::int64_t, 8> areas;
  for (std::int64_t& area : areas) area = take(1, 20);
  // None of these is the last area, so the three go into the list and the tail stays.
  for (const int i : {6, 0, 2}) release(1, areas[i], 20);
  // 22 half-words are 11 words, from 1035 to 1045. They adjoin the free area 0, and the last of
  // them belongs to the free area 2.
  release(1, areas[1], 22);
  EXPECT_EQ(flag(), 1);
  // Had the refused call joined area 0 before failing, it would be gone from the list, and these
  // positions would not come back.
  for (const int i : {0, 2, 6}) EXPECT_EQ(take(1, 20), areas[i]);
  release(1, areas[1], 20);
  // The second time the area is already free.
  release(1, areas[1], 20);
  EXPECT_EQ(flag(), 1);
}

TEST_F(SpaceAllocation, AFullFilePassesRequestsOn) {
  open(1, "A.KIN", "NEW");
  open(2, "B.KIN", "NEW", 64, 32);  // other sectors: never asked
  open(3, "C.KIN", "NEW", 1, 33);
  // Set after opening, to make the files small without writing much data.
  account(1).IPL2 = account(3).IPL2 = 2001;  // 80 % are 1600 words
  std::int64_t IFILE = -1;
  // 500 words from 1025 end at 1525, below the 1600.
  EXPECT_EQ(IAMS03(IFILE, 2 * 500).value, 2049);
  EXPECT_EQ(IFILE, 1);
  IFILE = -1;
  // The next 500 would end at 2025 in file 1, and file 2 has other sectors, so file 3 gives them.
  // IFILE has to be set to -1 again before a request, since the call before replaced it.
  EXPECT_EQ(IAMS03(IFILE, 2 * 500).value, 2049);
  EXPECT_EQ(IFILE, 3);
  EXPECT_EQ(flag(), 0);
  for (int i = 0; i < 2; ++i) {
    IFILE = -1;
    // 200 more words would pass 1600 in both files, so the rest of file 1 is used, up to 1725 and
    // then 1925; the flag 3 says so.
    EXPECT_GT(IAMS03(IFILE, 2 * 200).value, 0);
    EXPECT_EQ(IFILE, 1);
    EXPECT_EQ(flag(), 3);
  }
  const std::string text = printed.text();
  const std::string warning = "Remaining space in MD-file   -1 is small.";
  EXPECT_NE(text.find(warning), std::string::npos);
  // The first and the last place are the same: the warning was printed once for two shortages.
  EXPECT_EQ(text.find(warning), text.rfind(warning));
  IFILE = -1;
  // 1925 + 200 is beyond 2001, so even the rest is not enough. IFILE still comes back without its
  // sign.
  EXPECT_EQ(IAMS03(IFILE, 2 * 200).value, 0);
  EXPECT_EQ(flag(), -3);
  EXPECT_EQ(IFILE, 1);
}

TEST_F(SpaceAllocation, TheDumpShowsTheFreeAreas) {
  open(1, "A.KIN", "NEW");
  std::array<std::int64_t, 7> areas;
  for (std::int64_t& area : areas) area = take(1, 20);
  // Every second area is freed, so none of them can join another or the tail at 1095, and three
  // entries remain.
  for (const std::size_t i : {1, 3, 5}) release(1, areas[i], 20);
  // Drops what was printed so far; the dump is compared as a whole.
  printed.take();
  DALA03(1);
  EXPECT_EQ(printed.text(),
            "\n Dump of allocation account of file  1\n"
            "     Main parameters: ISAV=    40 IPSL1=           1075 IPSL2=           1085\n"
            "                                  IPL1 =           1095 IPL2 =   137438952961\n"
            "                      IPLU=  1025 IPRFI=        1022\n"
            "\n     Internal free areas:   START      LENGTH    DISTANCE\n"
            "                             1035          10        1035\n"
            "                             1055          10          10\n"
            "                             1075          10          10\n"
            "\n     Internal free areas total length:        30   Number of empty entries     0\n");
}

// Random use: no word belongs to two areas, and in the end the file is as empty as at first.
TEST_F(SpaceAllocation, EveryWordComesBack) {
  open(1, "A.KIN", "NEW");
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(11);
  std::map<std::int64_t, std::int64_t> taken;  // counts by position
  const auto releaseOne = [&] {
    // Picks an area near a random position and falls back to the first when nothing lies behind
    // it.
    auto area = taken.lower_bound(static_cast<std::int64_t>(random() % 800000));
    if (area == taken.end()) area = taken.begin();
    release(1, area->first, area->second);
    taken.erase(area);
  };
  for (int step = 0; step < 100000; ++step) {
    // Two steps in five release, so the file fills slowly, and the first condition keeps the
    // number of areas bounded.
    if (taken.size() > 20000 || (random() % 5 < 2 && !taken.empty())) {
      releaseOne();
    } else {
      const std::int64_t NW = 1 + static_cast<std::int64_t>(random() % 60);
      const std::int64_t IP = take(1, NW);
      // A position that is still taken would not be inserted again, which the next line catches.
      const auto [area, isNew] = taken.emplace(IP, NW);
      ASSERT_TRUE(isNew);
      // The map is ordered by position, so comparing with the two neighbours is enough to rule out
      // an overlap.
      if (area != taken.begin()) {
        const auto before = std::prev(area);
        ASSERT_LE(before->first + before->second, IP);
      }
      const auto behind = std::next(area);
      ASSERT_TRUE(behind == taken.end() || IP + NW <= behind->first);
    }
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  std::int64_t words = 0;
  // Odd counts occupy half a word more than they asked for, so they are rounded up as in the
  // allocation.
  for (const auto& area : taken) words += (area.second + 1) / 2;
  // The tail may lie at most a quarter beyond what is in use; without reuse it would be far higher
  // after so many releases.
  EXPECT_LT(account(1).IPL1, 1025 + words * 5 / 4);  // released space was used again
  while (!taken.empty()) releaseOne();
  // Both have to hold: the tail is back at the first word, and no joined area was left behind in
  // the list.
  EXPECT_EQ(account(1).IPL1, 1025);
  EXPECT_TRUE(account(1).freeAreas.isEmpty());
}

}  // namespace
}  // namespace quandel
