/*
 * Runs the Cio routines, which move 64-bit words between memory and files, on real files and
 * compares the outcome with what the file system shows. The fixture turns their output arguments
 * into return values, so a handle goes from open through transfer to close. errorNumber and words
 * are shared by the calls of a test and hold what the latest one left, so a test looks at them
 * before it makes the next call.
 */
#include "platform/word_files.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <vector>

#include <sys/stat.h>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

namespace fs = std::filesystem;

class WordFiles : public TemporaryFolder {
 protected:
  // The tests show the modes: 1 refuses an existing file, 2 a missing one, 3 creates what is
  // missing, 5 gives a scratch file and 6 refuses to write.
  std::int64_t open(std::int64_t mode, std::string_view name) {
    std::int64_t handle = 0;
    CioOpen(mode, errorNumber, handle, words, name);
    return handle;
  }
  // A dir of 1 writes and 0 reads; at and count are in words, not bytes. Without a count the whole
  // vector is moved. The result is the number of words moved, or -1.
  std::int64_t transfer(std::int64_t handle, std::int64_t dir, std::int64_t at,
                        std::vector<std::int64_t>& data, std::int64_t count = -1) {
    std::int64_t done = 0;
    CioTransfer(handle, dir, at, count < 0 ? std::int64_t(data.size()) : count, data, errorNumber,
                done);
    return done;
  }
  std::int64_t rename(std::string_view from, std::string_view to) {
    // No test expects 99, so a call that forgets to set the status is noticed.
    std::int64_t status = 99;
    CioRename(from, to, errorNumber, status);
    return status;
  }
  void close(std::int64_t handle) {
    std::int64_t status = 99;
    CioClose(handle, errorNumber, status);
    EXPECT_EQ(status, 0);
  }

  std::int64_t errorNumber = 0, words = 0;
};

TEST_F(WordFiles, OpenByMode) {
  // 20 bytes are two whole words and half of a third, which words must not count.
  write("old", std::string(20, 'x'));
  fs::create_directory("folder");

  EXPECT_EQ(open(1, "old"), -1);
  EXPECT_EQ(errorNumber, EEXIST);
  EXPECT_EQ(open(2, "missing"), -1);
  EXPECT_EQ(errorNumber, ENOENT);
  EXPECT_EQ(open(6, "folder"), -1);
  EXPECT_EQ(errorNumber, EISDIR);
  EXPECT_FALSE(fs::exists("missing"));

  for (const std::int64_t mode : {2, 3, 6}) {
    const std::int64_t handle = open(mode, "OLD   ");
    ASSERT_GE(handle, 0) << mode;
    EXPECT_EQ(words, 2);
    std::vector<std::int64_t> data = {1};
    // Word 2 begins at byte 16, inside the unfinished third word, so a successful write makes the
    // file 24 bytes long. The old content is put back below for the next mode.
    EXPECT_EQ(transfer(handle, 1, 2, data), mode == 6 ? -1 : 1);
    close(handle);
    write("old", std::string(20, 'x'));
  }
  close(open(3, "fresh"));
  EXPECT_TRUE(fs::exists("fresh"));

  // 512 characters are a name (here one that the system refuses), 513 are not.
  EXPECT_EQ(open(3, std::string(512, 'n') + "  "), -1);
  EXPECT_EQ(errorNumber, ENAMETOOLONG);
  EXPECT_EQ(open(3, std::string(513, 'n')), -1);
  // No system error here: the name was refused for its length alone. The blanks behind the 512
  // characters above do not count, or that name would have ended here too.
  EXPECT_EQ(errorNumber, 0);
}

TEST_F(WordFiles, ScratchFilesPassOverNamesInUseAndLeaveNothing) {
  write("SCR0007", "left by a crash");
  const std::int64_t first = open(5, "SCR0007");
  const std::int64_t second = open(5, "SCR0007");
  ASSERT_GE(first, 0);
  ASSERT_GE(second, 0);
  std::vector<std::int64_t> one = {1}, two = {2};
  EXPECT_EQ(transfer(first, 1, 0, one), 1);
  EXPECT_EQ(transfer(second, 1, 0, two), 1);
  // Reading into the vector that held 2 must bring back 1: the two files share a name but no data.
  EXPECT_EQ(transfer(first, 0, 0, two), 1);
  EXPECT_EQ(two[0], 1);
  // Counted while both scratch files are still open, so they may not show in the folder even then.
  EXPECT_EQ(std::distance(fs::directory_iterator("."), {}), 1);
  EXPECT_EQ(read("SCR0007"), "left by a crash");
  close(first);
  close(second);
}

TEST_F(WordFiles, MoveWordsAtAnyAddress) {
  const std::int64_t handle = open(1, "data");
  const std::int64_t far = (std::int64_t(5) << 30) / 8;  // beyond 4 GB
  std::vector<std::int64_t> data = {10, 11, 12};
  EXPECT_EQ(transfer(handle, 1, far, data), 3);
  std::vector<std::int64_t> back(10, -1);
  EXPECT_EQ(transfer(handle, 0, far - 1, back), 4);  // 4 of 10 are there
  EXPECT_EQ(back, (std::vector<std::int64_t>{0, 10, 11, 12, -1, -1, -1, -1, -1, -1}));
  // Reading from the end of the file on is no failure: it moves no words and sets no error.
  EXPECT_EQ(transfer(handle, 0, far + 3, back), 0);
  EXPECT_EQ(errorNumber, 0);
  EXPECT_EQ(transfer(handle, 0, far, back, 1000), 3);  // never more than the caller has room for

  EXPECT_EQ(transfer(handle, 0, -1, back), -1);
  EXPECT_NE(errorNumber, 0);
  // Word 2^61 lies at byte 2^64, which wraps to 0 in 64 bits; unchecked, this would write over the
  // start of the file.
  EXPECT_EQ(transfer(handle, 1, std::int64_t(1) << 61, back), -1);
  close(handle);
  EXPECT_EQ(transfer(handle, 1, 0, back), -1);
  EXPECT_EQ(errorNumber, EBADF);
}

TEST_F(WordFiles, AreLengthenedButNeverCut) {
  const std::int64_t handle = open(1, "data");
  std::vector<std::int64_t> data = {7, 8};
  EXPECT_EQ(transfer(handle, 1, 0, data), 2);
  // One word is less than the two that are there: the call succeeds and the size stays 16 bytes.
  EXPECT_EQ(CioExtend(handle, 1), 0);
  EXPECT_EQ(fs::file_size("data"), 16u);
  EXPECT_EQ(CioExtend(handle, 100), 0);
  EXPECT_EQ(fs::file_size("data"), 800u);
  data.assign(3, -1);
  EXPECT_EQ(transfer(handle, 0, 0, data), 3);
  EXPECT_EQ(data, (std::vector<std::int64_t>{7, 8, 0}));
  close(handle);
}

TEST_F(WordFiles, PartsThatWereNeverWrittenArePassedOver) {
  const std::int64_t handle = open(1, "data");
  constexpr std::int64_t far = 1 << 24, size = 2 * far;
  std::vector<std::int64_t> data = {7};
  transfer(handle, 1, 0, data);
  transfer(handle, 1, far, data);
  ASSERT_EQ(CioExtend(handle, size), 0);
  EXPECT_EQ(CioNextWritten(handle, 0), 0);
  const std::int64_t next = CioNextWritten(handle, far / 2);  // the system counts in blocks
  // The answer may lie before the written word, at the start of its block, or at the starting
  // point itself where the system does not tell of holes.
  EXPECT_TRUE(next <= far && next >= far / 2) << next;
  EXPECT_LE(CioNextWritten(handle, far + 100000), size);
  EXPECT_GE(CioNextWritten(handle, far + 100000), far + 100000);
  // Without a usable file the starting word comes back, so a caller skips nothing.
  EXPECT_EQ(CioNextWritten(-1, 5), 5);
  const std::int64_t hole = CioNextHole(handle, far);
  EXPECT_TRUE(hole > far && hole <= size) << hole;
  EXPECT_EQ(CioNextHole(-1, 5), 5);
  close(handle);
}

TEST_F(WordFiles, OfTheOtherByteOrderAreReversedWhenReadAndNeverWritten) {
  write("data", "\x01\x02\x03\x04\x05\x06\x07\x08");
  std::int64_t handle = open(2, "data");
  CioSetSwap(handle, 1);
  CioSetSwap(1000000000000, 1);  // no such descriptor: no harm
  std::vector<std::int64_t> data(1);
  EXPECT_EQ(transfer(handle, 0, 0, data), 1);
  // The bytes are reversed within each 4-byte half, not across the whole word.
  EXPECT_EQ(std::memcmp(data.data(), "\x04\x03\x02\x01\x08\x07\x06\x05", 8), 0);

  const std::vector<std::int64_t> before = data;
  EXPECT_EQ(transfer(handle, 1, 0, data), -1);
  EXPECT_EQ(errorNumber, EROFS);
  // A refused write must not leave the caller's own words reversed.
  EXPECT_EQ(data, before);
  EXPECT_EQ(read("data"), "\x01\x02\x03\x04\x05\x06\x07\x08");

  close(handle);
  handle = open(2, "data");  // the same descriptor: it begins unswapped
  EXPECT_EQ(transfer(handle, 0, 0, data), 1);
  EXPECT_EQ(std::memcmp(data.data(), "\x01\x02\x03\x04\x05\x06\x07\x08", 8), 0);
  close(handle);
}

TEST_F(WordFiles, RenameReplacesTheTargetOrLeavesBothFiles) {
  write("a", "A");
  write("b", "B");
  fs::create_directory("folder");
  write("folder/x", "");

  EXPECT_EQ(rename("missing", "b"), 1);
  EXPECT_EQ(read("b"), "B");
  EXPECT_EQ(rename("a", "folder"), -16);
  EXPECT_NE(errorNumber, 0);
  EXPECT_EQ(rename("a", "nowhere/a"), -1);
  EXPECT_EQ(errorNumber, ENOENT);
  EXPECT_EQ(rename("a/x", "b"), -1);  // cannot be tested: no answer "missing", no success
  EXPECT_EQ(errorNumber, ENOTDIR);
  EXPECT_EQ(rename("folder", "folder.bak"), -1);
  EXPECT_EQ(rename("a", std::string(513, 'n')), -17);
  // Removing the target first would lose the file here, as both names mean the same one.
  EXPECT_EQ(rename("a", "a"), 0);
  EXPECT_EQ(read("a"), "A");
  EXPECT_EQ(rename("a  ", "b  "), 0);
  EXPECT_EQ(read("b"), "A");
  EXPECT_FALSE(fs::exists("a"));
}

// Opening one end of a pipe normally waits for the other; nobody opens it here, so a waiting open
// would hang the test.
TEST_F(WordFiles, APipeIsRefusedAtOnce) {
  ASSERT_EQ(mkfifo("pipe", 0600), 0);
  for (const int mode : {2, 3, 6}) {
    EXPECT_EQ(open(mode, "pipe"), -1);
    EXPECT_EQ(errorNumber, ESPIPE);
  }
}

TEST_F(WordFiles, ChangeTheWorkingFolder) {
  fs::create_directory("Folder");
  std::int64_t status = 99;
  CioChdir("FOLDER  ", errorNumber, status);
  // Here 1 means success and 0 failure, unlike the status of a rename.
  EXPECT_EQ(status, 1);
  EXPECT_EQ(fs::current_path().filename(), "Folder");
  CioChdir("missing", errorNumber, status);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(errorNumber, ENOENT);
}

}  // namespace
}  // namespace quandel
