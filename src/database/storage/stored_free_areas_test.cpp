#include "database/storage/stored_free_areas.h"

#include <cstring>
#include <fstream>

#include "database/storage/allocation_accounts.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/start_and_close.h"
#include "database/storage/word_transfer.h"
#include "foundation/messages/message_library.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

constexpr std::int64_t blockWords = 1024, list = 257;  // where it begins in the file

class StoredFreeAreas : public TemporaryFolder {
 protected:
  PrintedLines printed;

  StoredFreeAreas() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    std::int64_t NCDA = 10, NSF = 0, NWR = blockWords;
    const std::array<std::int64_t, 2> sectorSizes{1, 1}, units{};
    OPEN00(NCDA, 2, NSF, NWR, {}, sectorSizes, std::array<std::int64_t, 2>{10, 20}, units, {});
  }
  static void open(std::string status) {
    std::int64_t NWS = 1;
    std::string name = "a.kin";
    MAOP02(1, NWS, 31, name, status);
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  // A file whose areas of `length` words are free and in use by turns.
  static void make(int areas, std::int64_t length) {
    open("NEW");
    std::int64_t file = 1;
    std::vector<IntegerPosition> taken;
    for (int i = 0; i < 2 * areas; ++i) {
      taken.push_back(IAMI03(file, length + i % 4 / 2));
      IntegerPosition at = taken.back();
      MAWI02(1, at, 1, std::array<std::int64_t, 1>{i});
    }
    for (int i = 0; i < 2 * areas; i += 2) REMI03(1, taken[i], length + i % 4 / 2);
    MACL02(1);
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  // Words that can be had again, of the old ones.
  static std::int64_t freeWords() {
    const AllocationAccount& account = *allocationAccount(1);
    std::int64_t words = 0;
    for (const FreeArea& area : account.freeAreas.entries()) words += area.length();
    return words;
  }
};

TEST_F(StoredFreeAreas, AreThereInTheNextRun) {
  for (const int areas : {1, 2, 100, 2000}) {  // the last ones don't fit into the head
    SCOPED_TRACE(areas);
    make(areas, 10);
    const std::int64_t expected = 10 * areas + areas / 2;
    for (int run = 0; run < 3; ++run) {
      open("OLD");
      EXPECT_EQ(freeWords(), expected);
      // Something is written, and takes no room.
      std::int64_t file = 1;
      IntegerPosition at = IAMI03(file, 5);
      MAWI02(1, at, 1, std::array<std::int64_t, 1>{run});
      REMI03(1, at + -1, 5);
      MACL02(1);
    }
  }
}

// Programs that know nothing of the list leave it as it was, and use what is free or not any more.
TEST_F(StoredFreeAreas, AreBelievedOnlyWhenTheyBelongToTheLastSaving) {
  make(100, 10);
  const std::vector<std::int64_t> words = wordsOnDisk("a.kin");
  const auto change = [&](std::size_t halfWord) {
    std::vector<std::int32_t> halves(2 * words.size());
    std::memcpy(halves.data(), words.data(), 8 * words.size());
    ++halves[halfWord - 1];
    std::ofstream("a.kin", std::ios::binary)
        .write(reinterpret_cast<const char*>(halves.data()),
               static_cast<std::streamsize>(8 * words.size()));
  };
  open("READ");
  const auto account = static_cast<std::size_t>(allocationAccount(1)->ISAV);
  MACL02(1);
  const std::size_t first = 2 * list - 1;
  // The number of the saving, the end of what was used, and each part of the list.
  for (const std::size_t halfWord : {std::size_t{5}, account + 8, first, first + 2, first + 4,
                                     first + 6, first + 8, first + 10, first + 12, first + 14}) {
    SCOPED_TRACE(halfWord);
    change(halfWord);
    open("OLD");
    EXPECT_EQ(freeWords(), 11);  // the largest, of which the head knows
    MACL02(1);
  }
}

}  // namespace
}  // namespace quandel
