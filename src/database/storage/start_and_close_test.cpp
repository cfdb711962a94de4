/*
 * Runs starts and closes with the real storage routines and looks at the error flag, the printed
 * lines and the words on disk. Start holds one set of arguments, and its run hands them to OPEN00.
 * The tests share DHSPAR, so flags and buffer sizes are put back where a later step depends on
 * them. The last test reads the configured memory from lines it sets itself.
 */
#include "database/storage/start_and_close.h"

#include <gtest/gtest.h>

#include <array>
#include <utility>
#include <vector>

#include "database/storage/buffer_pool.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "foundation/utility/dates_and_identification.h"
#include "foundation/utility/named_values.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using List = std::vector<std::int64_t>;

struct Start {
  const char* what;
  std::int64_t NCDA, NMDF, NSF, NWR;
  List MNWSR, MNWS, MCDFU, MMDFU, MSFU;
  std::int64_t flag;

  // OPEN00 writes NCDA, NSF and NWR back into this object, so a test can look at them afterwards.
  // Clearing the flag keeps a refused start from stopping the calls that follow.
  std::int64_t run() {
    OPEN00(NCDA, NMDF, NSF, NWR, MNWSR, MNWS, MCDFU, MMDFU, MSFU);
    return std::exchange(DHSPAR.IERR, 0);
  }
};

TEST(StartAndClose, TheFirstFileCanBeUsedAtOnce) {
  PrintedLines printed;
  DHSPAR.NWR = 4096;
  DHSPAR.LENEXT = 10000000;
  Start start{"program", 99, 9, 0, 0, {0}, List(9, 1), {10, 20}, {31, 0, 0, 0, 0, 0, 0, 0, 0},
              {0},       0};
  ASSERT_EQ(start.run(), 0) << printed.text();
  EXPECT_EQ(start.NWR, 4096);
  EXPECT_TRUE(printed.has("CONTROL INFORMATION FROM DARVIK DATA HANDLING SYSTEM."));

  std::int64_t IFILE = 1;
  const HalfWordPosition area = IAMS03(IFILE, 3);
  // A word has two half words, so the area begins right behind the first 4096 words, at half word
  // 2 * 4096 + 1 = 8193.
  EXPECT_EQ(area, HalfWordPosition(2 * 4096 + 1));
  HalfWordPosition IP = area;
  MAWS02(1, IP, 3, std::array<std::int32_t, 3>{7, 8, 9});
  std::array<std::int32_t, 3> read{};
  IP = area;
  MARS02(1, IP, 3, read);
  EXPECT_EQ(read, (std::array<std::int32_t, 3>{7, 8, 9}));
  MACL02(0);
  EXPECT_EQ(DHSPAR.IERR, 0);
}

TEST(StartAndClose, ImpossibleNumbersAreRefused) {
  // This is 499944, the limit findFault works out from NIWORK; one more has to give -6.
  const std::int64_t largestSector = (1000000 - 111) / 2;
  Start starts[] = {
      {"too many work arrays", 201, 0, 0, 0, {}, {}, {10, 20}, {}, {}, -2},
      {"too many files", 10, 26, 0, 0, {}, List(26, 1), {10, 20}, List(26, 0), {}, -3},
      {"too many save files", 10, 0, -26, 0, List(26, 64), {}, {10, 20}, {}, List(26, 0), -4},
      {"a buffer as large as the area", 10, 0, 0, 1000000, {}, {}, {10, 20}, {}, {}, -5},
      {"a sector that does not fit", 0, 0, 1, 0, {largestSector + 1}, {}, {}, {}, {0}, -6},
      {"a negative unit", 10, 0, 0, 0, {}, {}, {10, -20}, {}, {}, -8},
      {"no arrays for a file's account", 5, 1, 0, 0, {}, {1}, {10, 20}, {12}, {}, -2},
      {"nothing at all", 0, 0, 0, 0, {}, {}, {}, {}, {}, 0},
      {"the largest sector", 0, 0, 1, 0, {largestSector}, {}, {}, {}, {0}, 0},
  };
  for (Start& start : starts) {
    PrintedLines printed;
    EXPECT_EQ(start.run(), start.flag) << start.what;
    EXPECT_EQ(printed.has(" *** ERROR RETURN FROM OPEN00 ***"), start.flag < 0) << start.what;
    // OPEN00 stores a buffer size even when it refuses it. Without this line the 1000000 of one
    // case would become the default of the later cases that pass 0.
    DHSPAR.NWR = 1024;
  }
  EXPECT_EQ(starts[2].NSF, 26);
}

// One file stands on a full disk, and an earlier error waits: the other file is saved all the same.
TEST(StartAndClose, AFileThatCannotBeWrittenCostsTheOthersNothing) {
  PrintedLines printed;
  TestFolder folder;
  Start start{"", 10, 2, 0, 1024, {}, {1, 1}, {10, 20}, {0, 0}, {}, 0};
  ASSERT_EQ(start.run(), 0);
  for (const std::int64_t earlier : {0, -3}) {
    const std::string name = folder.file("good" + std::to_string(earlier));
    // On Linux, writes to this device fail as they do on a full disk.
    const std::int64_t full = establishFile(1, "/dev/full", 2);
    const std::int64_t good = establishFile(2, name, 1);
    ASSERT_EQ(full, 19);
    MDFILES.entries[0].name = "the full disk";
    ASSERT_EQ(good, 38);
    const std::array<std::int64_t, 2> words{5, 6};
    ASSERT_EQ(IBWT02(full, 2, words, 1), 2);
    ASSERT_EQ(IBWT02(good, 2, words, 1), 2);
    // Set only after the writes, which a negative flag would stop.
    DHSPAR.IERR = earlier;
    CLOS02();
    // The full disk shows as -7 only when no earlier error was waiting.
    EXPECT_EQ(std::exchange(DHSPAR.IERR, 0), earlier == 0 ? -7 : earlier);
    const List stored = wordsOnDisk(name);
    ASSERT_GE(stored.size(), 2u);
    EXPECT_EQ(stored[1], 6);
    EXPECT_TRUE(printed.has("could not be written: the full disk"));
  }
}

TEST(StartAndClose, TheConfiguredMemoryOfThisComputerComesFirst) {
  std::string program = "MYPROG", computer;
  PRGNAM("PUT", program);
  COMPNM(computer);
  // Built from the name of the computer that runs the test, so the word matches on whichever one
  // that is.
  const std::string own = computer + "=300";
  const struct {
    std::vector<std::string> lines;
    std::int64_t size;
  } cases[] = {
      {{}, 0},
      {{"MSIZE 500"}, 500},
      {{"MSIZE 500", "MSIZE-MYPROG 200"}, 200},
      {{"MSIZE 500", "MSIZE-MYPROG 200 " + own}, 300},
      {{"MSIZE 500", "MSIZE-MYPROG 200 " + own, "MSIZE-MYPROG-DHSBUF 100"}, 100},
      {{"MSIZE 500", "MSIZE-MYPROG twenty"}, 500},
      {{"MSIZE-MYPROG-OTHER 100"}, 0},
  };
  for (const auto& c : cases) {
    setConfigurationLines(c.lines);
    // None of the cases expects -1, so a size of 0 is known to come from MSIZ00.
    std::int64_t size = -1;
    MSIZ00("DHSBUF  ", size);
    EXPECT_EQ(size, c.size) << (c.lines.empty() ? "" : c.lines.back());
  }
}

}  // namespace
}  // namespace quandel
