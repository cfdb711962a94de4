/*
 * Opens, refuses and backs up real files in a temporary folder, then checks the returned code, the
 * status that comes back, the entry in MDFILES and the printed lines. The fixture provides three
 * entries; direct opens go to the first, and a work file from ICAD00 becomes the fourth.
 */
#include "database/storage/file_catalogue.h"

#include <gtest/gtest.h>

#include "database/storage/physical_transfers.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

struct FileCatalogue : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  FileCatalogue() { MDFILES.entries.resize(3); }

  // Opens a direct file as entry 1; `status` is what came back.
  std::int64_t open(const std::string& name, std::int64_t mode) {
    status = mode;
    std::int64_t limit = 0;
    return ICAT00(1, 64, limit, 7, name, status, 2);
  }
  void write(const std::string& name, std::vector<std::int64_t> words) {
    // The words are written in the byte order of the machine, 8 bytes each, so a swapped file is
    // imitated by its values alone.
    std::ofstream(folder.file(name), std::ios::binary)
        .write(reinterpret_cast<const char*>(words.data()),
               static_cast<std::streamsize>(words.size() * 8));
  }
  std::int64_t status = 0;
};

TEST_F(FileCatalogue, StatusesOfDirectFiles) {
  write("full", {1, 2, 3});
  write("empty", {});
  EXPECT_EQ(open(folder.file("full"), 2), 0);
  EXPECT_EQ(status, 3);
  EXPECT_EQ(MDFILES.entries[0].packet.length, 3);
  EXPECT_EQ(MDFILES.entries[0].packet.sectorSize, 64);
  EXPECT_EQ(open(folder.file("empty"), 2), 0);
  EXPECT_EQ(status, 0);
  // An old file that is empty differs from a new one: it gives status 0 and length -1, where a new
  // one gives status 4.
  EXPECT_EQ(MDFILES.entries[0].packet.length, -1);
  EXPECT_EQ(open(folder.file("made"), 1), 0);
  EXPECT_EQ(status, 4);
}

TEST_F(FileCatalogue, FailuresKeepTheEntryAndTellTheReason) {
  write("there", {1});
  // 77 is a mark that must survive the failures below, because ICAT00 fills the entry on success
  // only.
  MDFILES.entries[0].packet.length = 77;
  EXPECT_EQ(open(folder.file("missing"), 2), -11);
  EXPECT_EQ(open(folder.file("there"), 1), -12);
  EXPECT_EQ(open(std::string(600, 'n'), 1), -17);
  // Status 4 comes back from an open but cannot be asked for.
  EXPECT_EQ(open(folder.file("there"), 4), -3);
  EXPECT_TRUE(printed.has("     Illegal ISTAT :         4")) << printed.text();
  EXPECT_EQ(MDFILES.entries[0].packet.length, 77);
  std::int64_t limit = 0, mode = 2;
  // Index 1000 would lie in entry 53, far behind the three that exist.
  EXPECT_EQ(ICAT00(1000, 64, limit, 7, "x", mode, 2), -1);
}

TEST_F(FileCatalogue, ScratchFilesGoToTheScratchFolderAndLeaveNothingBehind) {
  // The variable has to be set before ICAD00 is called, because the scratch folder is taken from
  // it.
  setenv("TMPDIR", folder.file("").c_str(), 1);
  std::int64_t unit = 7, limit = 0;
  ASSERT_EQ(ICAD00(unit, 64, limit), 0);
  EXPECT_EQ(unit, 3 * 19 + 1);
  EXPECT_TRUE(printed.has("SCR0007")) << printed.text();
  EXPECT_TRUE(printed.has(folder.file(""))) << printed.text();
  // The file has not been closed at this point, yet its name is already gone from the folder.
  EXPECT_TRUE(std::filesystem::is_empty(folder.file("")));
}

TEST_F(FileCatalogue, FilesOfTheOtherByteOrderAreFoundAndOnlyRead) {
  constexpr std::int64_t identification = 0x2020202056524144;
  // 65536 is the smallest first word taken as swapped and 65535 the largest taken as native. The
  // .dat file has a swapped head but not the extension, so it is not examined.
  write("swapped.kin", {65536, identification});
  write("native.kin", {65535, identification});
  write("swapped.dat", {65536, identification});
  // The second round starts with the setting 2 left by the first, which must be dropped and found
  // again.
  for (int again = 0; again < 2; ++again) {
    EXPECT_EQ(open(folder.file("swapped.kin"), 2), 0);
    EXPECT_EQ(status, 6);
    EXPECT_EQ(FSET00(0, 1), 2);
  }
  EXPECT_EQ(open(folder.file("native.kin"), 2), 0);
  EXPECT_EQ(status, 3);
  EXPECT_EQ(open(folder.file("swapped.dat"), 2), 0);
  EXPECT_EQ(status, 3);
  EXPECT_EQ(FSET00(5, 1000), 5);  // any file number has a setting
  EXPECT_EQ(FSET00(0, 101), -2);
}

TEST_F(FileCatalogue, AnOldFileBecomesABackupWhenItIsCreatedAnew) {
  const CapturedOutput output;
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  write("data", {5});
  write("data.bak", {4});
  // An open as old leaves both files alone.
  EXPECT_EQ(DAOP00(folder.file("data"), 2), 0);
  EXPECT_EQ(wordsOnDisk(folder.file("data.bak")), std::vector<std::int64_t>{4});
  // The blanks behind the name are trimmed before the file is looked up.
  EXPECT_EQ(DAOP00(folder.file("data") + "  ", 1), 0);
  EXPECT_EQ(wordsOnDisk(folder.file("data.bak")), std::vector<std::int64_t>{4}) << "whose is it?";
  // The name data.bak is taken by a file of unknown origin, so the next number is used.
  EXPECT_EQ(wordsOnDisk(folder.file("data.bak2")), std::vector<std::int64_t>{5});
  EXPECT_FALSE(std::filesystem::exists(folder.file("data")));
  EXPECT_TRUE(output.has("IS KEPT AS")) << output.text();
  // Nothing has this name any more, and that is not a failure.
  EXPECT_EQ(DAOP00(folder.file("data"), 1), 0);
  EXPECT_EQ(DAOP00(std::string(600, 'n'), 1), -205);
  // The changes of a data base need a name beside it.
  const std::string longName = folder.file(std::string(249, 'n'));
  // 249 characters fit a file name, but the name of the change file beside it would exceed 255.
  write(std::string(249, 'n'), {5});
  EXPECT_EQ(DAOP00(longName, 1), -205);
  EXPECT_TRUE(std::filesystem::exists(longName));

  // One that is written in sequence, too.
  write("tape", {6});
  write("tape.bak", {4});
  std::int64_t limit = 0, mode = 1;
  // DAOP00 is not called here: a sequential open as new makes the backup on its own.
  EXPECT_EQ(ICAT00(1, 8, limit, 41, folder.file("tape"), mode, 1), 0);
  EXPECT_EQ(ICLS00(1), 0);
  EXPECT_EQ(wordsOnDisk(folder.file("tape.bak")), std::vector<std::int64_t>{4});
  EXPECT_EQ(wordsOnDisk(folder.file("tape.bak2")), std::vector<std::int64_t>{6});
}

}  // namespace
}  // namespace quandel
