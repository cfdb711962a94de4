// Data base files at the edges of what a user can bring: larger than 4 GB, cut short, or damaged.
#include <sys/stat.h>

#include <array>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"
#include "testing/printed_lines.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// The storage routines are called directly here, on one file larger than 4 GB and on a thousand
// damaged copies of a small one. A test first calls start, then opens file 1, reserves areas,
// moves values through positions and closes the file. Errors gather in the shared DHSPAR.IERR,
// which takeError reads and clears between calls. What was written must come back unchanged, even
// after the damaged files have passed through the same routines.
class DataBaseFiles : public TemporaryFolder {
 protected:
  CapturedOutput output;
  PrintedLines printed;

  // The argument also decides where data begins: after start(4096) the first area lies at value
  // 4097.
  void start(std::int64_t transferred) {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    for (std::int64_t* printSwitch : {&DHSPAR.IPSWAL, &DHSPAR.IPSWCD, &DHSPAR.IPSWMD})
      *printSwitch = -1;
    std::int64_t NCDA = 10, NSF = 0;
    const std::array<std::int64_t, 2> sectors{1, 1}, units{0, 0}, workFiles{10, 20};
    OPEN00(NCDA, 2, NSF, transferred, {}, sectors, workFiles, units, {});
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // MAOP02 replaces the status by what it found, and that is returned: NEW becomes EMPTY, and OLD
  // may become RESULTS.
  static std::string open(std::string name, std::string status, std::int64_t unit = 31) {
    std::int64_t NWS = 1;
    MAOP02(1, NWS, unit, name, status);
    return status;
  }
  // Clearing the error while reading it keeps one failed call from being counted against the next.
  static std::int64_t takeError() { return std::exchange(DHSPAR.IERR, 0); }
};

TEST_F(DataBaseFiles, MoreThanFourGigabytes) {
  constexpr std::int64_t fourGigabytes = std::int64_t{1} << 32;
  // 536870912 values fill 4 GB, and 100000 more put the end of the area beyond it.
  constexpr std::int64_t count = fourGigabytes / 8 + 100000;  // values
  start(4096);
  ASSERT_EQ(open("LARGE.KIN", "NEW"), "EMPTY");
  std::int64_t file = 1;
  const ValuePosition large = IAMD03(file, count);
  const HalfWordPosition behind = IAMS03(file, 3);
  EXPECT_EQ(large.value, 4097);
  // Half-words are counted from 1, two to a value: 2 * (4096 + 536970912) + 1 = 1073950017, more
  // than 4 GB into the file.
  EXPECT_EQ(behind.value, 2 * (4096 + count) + 1);

  // Only what is written takes room on the disk: both ends, and words across the 4 GB.
  std::vector<double> values(10000);
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = static_cast<double>(i) + 0.25;
  // The middle place starts 5000 values before number 536870912, so its 10000 values lie on both
  // sides of the 4 GB.
  const std::int64_t places[] = {large.value, fourGigabytes / 8 - 5000,
                                 large.value + count - 10000};
  for (const std::int64_t place : places) {
    // Writing moves the position on by 10000, so it works on a copy and the list stays usable for
    // reading.
    ValuePosition at(place);
    MAWT02(1, at, 10000, values);
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
    EXPECT_EQ(at.value, place + 10000);
  }
  HalfWordPosition position = behind;
  MAWS02(1, position, 3, std::array<std::int32_t, 3>{7, 8, 9});
  MACL02(1);
  ASSERT_EQ(takeError(), 0) << printed.text();
  struct stat facts {};
  ASSERT_EQ(stat("LARGE.KIN", &facts), 0);
  EXPECT_GT(facts.st_size, fourGigabytes);
  // The size counts the gaps that were never written, the blocks do not: over 4 GB in length, yet
  // less than 10 MB on the disk.
  EXPECT_LT(facts.st_blocks * 512, 10000000);

  ASSERT_EQ(open("LARGE.KIN", "OLD"), "OLD") << printed.text();
  std::vector<double> found(10000);
  for (const std::int64_t place : places) {
    ValuePosition at(place);
    MARD02(1, at, 10000, found);
    EXPECT_EQ(found, values) << place;
  }
  // This place lies in such a gap, which reads as zeros.
  ValuePosition between(large.value + 50000000);
  MARD02(1, between, 10000, found);
  EXPECT_EQ(found, std::vector<double>(10000, 0.0));
  std::array<std::int32_t, 3> last{};
  position = behind;
  MARS02(1, position, 3, last);
  EXPECT_EQ(last, (std::array<std::int32_t, 3>{7, 8, 9}));
  // What is given back is used again, and new areas lie behind the old ones.
  EXPECT_EQ(IAMS03(file, 2).value, behind.value + 4);
  REMD03(1, large, count);
  // A slightly smaller request gets the same start, which shows that the returned room was found
  // again.
  EXPECT_EQ(IAMD03(file, count - 5), large);
  MACL02(1);
  EXPECT_EQ(takeError(), 0) << printed.text();
}

// Whatever stands in a file, every call comes back, and the next good file is read as always.
TEST_F(DataBaseFiles, DamageNeitherHangsNorCrashes) {
  constexpr std::int64_t NWR = 64;
  start(NWR);
  ASSERT_EQ(open("GOOD.KIN", "NEW"), "EMPTY");
  std::int64_t file = 1;
  const ValuePosition area = IAMD03(file, 300);
  ValuePosition at = area;
  const std::vector<double> values(300, 1.5);
  MAWT02(1, at, 300, values);
  // The head goes on in the data, as it does when its block is full.
  HalfWordPosition further = IAMS03(file, 100);
  // The link goes where the chain of packets ends so far. It carries the position of the new part
  // and its 100 half-words, and the packets RESULTS and IEND then follow there.
  HalfWordPosition chainEnd = readHeadChain(1).last.start;
  std::array<std::int32_t, 4> link{0, 0, 0, 100};
  setWideField(link, 2, further.value);
  writeHeadPacket(1, chainEnd, "IEXT", link);
  writeHeadPacket(1, further, "RESULTS", link);
  writeHeadPacket(1, further, "IEND", std::array<std::int32_t, 4>{});
  MACL02(1);
  ASSERT_EQ(takeError(), 0) << printed.text();
  const std::string good = read("GOOD.KIN");
  // The continuation lies behind 64 values of head and 300 of data: 4 * (128 + 600) = byte 2912.
  const std::size_t moreHead = 4 * (NWR * 2 + 600);

  const char* const statuses[] = {"OLD", "READ", "EXTEND", "RESTART", "ANY"};
  // The fixed seed makes a round that fails come out the same in the next run.
  std::mt19937 random(29);
  int refused = 0, served = 0;
  for (int round = 0; round < 1000; ++round) {
    SCOPED_TRACE(round);
    std::string bad = good;
    for (int i = 0; i <= round % 3; ++i) {
      // Half-words in the head, its continuation or anywhere; small, large and negative numbers.
      const std::size_t where = random() % 3 == 0 ? moreHead + random() % 60 : random() % 280;
      // Shifting by 0 to 31 bits gives numbers of all sizes; unshifted ones can be negative when
      // read as signed.
      const std::uint32_t value = random() >> random() % 32;
      // The place is rounded down to a whole half-word: byte 279 becomes 276.
      bad.replace(where / 4 * 4, 4, reinterpret_cast<const char*>(&value), 4);
    }
    if (round % 7 == 0) bad.resize(random() % bad.size());
    write("BAD.KIN", bad);
    open("BAD.KIN", statuses[round % 5], round % 2 == 0 ? 31 : -31);
    (takeError() < 0 ? refused : served) += 1;
    // The calls go on even when opening was refused, since they too must come back without a
    // usable file.
    readHeadChain(1);
    takeError();
    std::vector<double> found(300);
    at = area;
    MARD02(1, at, 300, found);
    takeError();
    const ValuePosition taken = IAMD03(file = 1, 50);
    // Only room that was granted is written to and given back.
    if (takeError() == 0) {
      at = taken;
      MAWT02(1, at, 50, values);
      takeError();
      REMD03(1, taken, 50);
      takeError();
    }
    REMD03(1, area, 300);
    takeError();
    DALA03(1);
    FLSH02(1);
    takeError();
    MACL02(1);
    takeError();
    if (round % 50 == 0) printed.take();
  }
  // Both counts must be high, or the damage was too coarse or too slight to reach the calls behind
  // the opening.
  EXPECT_GT(refused, 100);
  EXPECT_GT(served, 100);

  // RESULTS stands in the continued part of the head, so this answer shows that the link was
  // followed.
  EXPECT_EQ(open("GOOD.KIN", "OLD"), "RESULTS") << printed.text();
  std::vector<double> found(300);
  at = area;
  MARD02(1, at, 300, found);
  EXPECT_EQ(found, values);
  MACL02(1);
  EXPECT_EQ(takeError(), 0);
}

}  // namespace
}  // namespace quandel
