/*
 * Checks that a saving of a data base file takes place as a whole or not at all, on real files in
 * a temporary folder. The data of a file is filled with one value, so a mixture of two states
 * shows when it is read back. For an interrupted saving a forked child runs the command with a
 * disk hook that kills it at a chosen change; the parent waits for its end and then opens what is
 * left. The helpers build a single file, a file with an extension or an interrupted saving, and
 * the tests copy, damage or exchange these files before they open them again.
 */
#include "database/storage/file_saving.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <array>
#include <csignal>

#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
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

using HalfWords = std::vector<std::int32_t>;

constexpr std::int64_t blockWords = 128, unit = 31;
constexpr std::int64_t count = 1500;  // half-words of the data: six blocks behind the head
// Half-word 257 lies in file word (257 + 1) / 2 = 129, the first word of the second block: the
// data begins at a block boundary, behind the head.
constexpr std::int64_t first = 2 * blockWords + 1;

// The parent never sets the hook, so its counter stays 0 and each forked child counts its own
// changes from 1.
int killedAt = 0, changes = 0;
// Change number killedAt is cut to half its bytes, and the process dies when the next one is
// announced. With killedAt = 3 two changes are complete, the third is half done and a fourth never
// begins. Rounding up keeps at least one byte: 1 stays 1, 1024 becomes 512.
int killInTheMiddle(std::size_t& bytes) {
  if (++changes == killedAt + 1) std::raise(SIGKILL);
  if (changes == killedAt) bytes = (bytes + 1) / 2;
  return 0;
}

// Files 1 and 2 (which may continue 1), 3 and 4 (which may continue 3).
class FileSavingTest : public TemporaryFolder {
 protected:
  // Members are constructed before the constructor's body runs, so both are in place when it calls
  // MELDIN and OPEN00.
  PrintedLines printed;
  CapturedOutput output;

  FileSavingTest() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    std::int64_t NCDA = 10, NSF = 0, NWR = blockWords;
    const std::array<std::int64_t, 4> sectorSizes{1, 1, 1, 1}, units{};
    for (std::int64_t* traces : {&DHSPAR.IPSWCD, &DHSPAR.IPSWMD, &DHSPAR.IPSWAL}) *traces = -1;
    OPEN00(NCDA, 4, NSF, NWR, {}, sectorSizes, std::array<std::int64_t, 2>{10, 20}, units, {});
    mdFile(2)->unit = mdFile(4)->unit = -32;
  }
  // The status is a copy that MAOP02 changes to its answer, such as EXTEND or EMPTY. After a
  // refusal the error is cleared, or it would count against the next check of DHSPAR.IERR.
  static std::string open(std::int64_t number, std::string status, std::string name = "a.kin") {
    std::int64_t NWS = 1;
    // A link that is not positive ends the chain in chainOf, so an odd file stands alone until its
    // extension is really open; the negative one only names the next entry.
    mdFile(number)->extensionLink = number % 2 == 1 ? -entryLength * (number + 1) : 0;
    MAOP02(number, NWS, unit, name, status);
    if (status == "ERROR") DHSPAR.IERR = 0;
    return status;
  }
  static void fill(std::int64_t number, int value) {
    HalfWordPosition at(first);
    MAWS02(number, at, count, HalfWords(count, value));
  }
  // The value that fills the data of a file; 0 when there are several or they cannot be read.
  static int valueOf(std::int64_t number) {
    HalfWords values(count);
    HalfWordPosition at(first);
    MARS02(number, at, count, values);
    // A failed read is expected in some tests: the error is taken and reset in one step, so that
    // it does not reach later calls.
    const bool isWhole = std::exchange(DHSPAR.IERR, 0) >= 0;
    return isWhole && values == HalfWords(count, values[0]) ? values[0] : 0;
  }
  // Leaves file 1 closed and its value saved.
  static void make(int value) {
    open(1, "NEW");
    fill(1, value);
    MACL02(1);
  }
  // A command changes the value of the whole file and is killed while its changes are put in place.
  void interruptInPlace(int after, const std::string& answer = "READ") {
    const std::string dataBase = read("a.kin");
    // Tries one change after the other until the child dies with a.kin already altered. Up to then
    // only the change file was written, or nothing. putInPlace begins with the first file of a
    // chain, so an extension is still unchanged in the tries before and only a.kin has to be
    // restored.
    for (killedAt = 1;; ++killedAt) {
      ASSERT_LT(killedAt, 100);
      write("a.kin", dataBase);
      std::filesystem::remove("a.kin.saving");
      const pid_t child = fork();
      if (child == 0) {
        DISKFAULT = killInTheMiddle;
        open(1, "OLD");
        fill(1, after);
        MACL02(1);
        // Reached when the command had fewer changes than killedAt. The child has to end here, or
        // it would go on with the test beside its parent.
        std::raise(SIGKILL);
      }
      // The files are looked at only when the child is gone, and with it whatever it held open.
      waitpid(child, nullptr, 0);
      if (read("a.kin") != dataBase) break;
    }
    // The change file is complete at this point, so a reader gets the new value although a.kin
    // itself is half changed. Reading leaves both files as they are for the calling test.
    ASSERT_EQ(open(1, "READ"), answer) << printed.text();
    ASSERT_EQ(valueOf(1), after);
    MACL02(1);
  }
  // The data of file 1 goes on in a file "a.kin2" behind its fourth block.
  static void makeChain(int value) {
    open(1, "NEW");
    std::int64_t NWS = 1;
    std::string name = "a.kin2", status = "NEW";
    MAOP02(2, NWS, -unit, name, status);
    constexpr std::int64_t limit = 4 * blockWords;
    HalfWordPosition at = readHeadChain(1).last.start;
    // Four leading elements, the first with the limit, then the name as packText stores it; the
    // packet is cut to what the name really takes.
    HalfWords packet(4 + maximumTextElements);
    packet[0] = limit;
    packet.resize(4 + static_cast<std::size_t>(packText(name, std::span(packet).subspan(4))));
    // The new packet takes the place of the last one in the head, and IEND closes the head again
    // behind it.
    writeHeadPacket(1, at, "EXTEND", packet);
    writeHeadPacket(1, at, "IEND", std::array{0, 0, 0, 0});
    // The entry of a new file does not learn of the extension from the head, so it is told here,
    // before the data is written. With the link 2 * entryLength chainOf(1) gives files 1 and 2. Of
    // the 750 data words 3 * 128 = 384 fit into blocks two to four, and the other 366 go to
    // a.kin2.
    mdFile(1)->lengthLimit = limit;
    mdFile(1)->extensionLink = 2 * entryLength;
    fill(1, value);
    MACL02(1);
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
};

TEST_F(FileSavingTest, OneProgramAtATimeOpensAFileForWriting) {
  make(1);
  EXPECT_EQ(open(1, "OLD"), "OLD");
  EXPECT_EQ(open(3, "OLD"), "ERROR");
  EXPECT_EQ(MDFILES.refusal, "Another program has the file open for writing.");
  // MAOP02 is called directly, because open would clear the error number that is checked here.
  std::int64_t NWS = 1;
  std::string name = "a.kin", status = "NEW";
  MAOP02(3, NWS, unit, name, status);
  EXPECT_EQ(std::exchange(DHSPAR.IERR, 0), -205);
  // The refusal has to come before the existing file is moved out of the way for a new one.
  EXPECT_FALSE(std::filesystem::exists("a.kin.bak"));
  MACL02(1);
  EXPECT_EQ(open(3, "OLD"), "OLD") << printed.text();
}

TEST_F(FileSavingTest, AReaderSeesTheSavedStateUntilTheNextOne) {
  make(1);
  ASSERT_EQ(open(1, "OLD"), "OLD");
  ASSERT_EQ(open(3, "READ"), "READ") << printed.text();
  fill(1, 2);
  FLSH02(1);  // the changes are on the disk, but not in place
  EXPECT_EQ(valueOf(3), 1);
  MACL02(3);
  // A reader that comes now finds a change file that is not decided, and passes over it.
  ASSERT_EQ(open(3, "READ"), "READ") << printed.text();
  EXPECT_EQ(valueOf(3), 1);
  MACL02(3);
  // Opened afresh and not read before the saving, so that its first look at the data comes after
  // the change.
  ASSERT_EQ(open(3, "READ"), "READ");

  // Now the blocks go to their places and the file no longer has the stamp that the reader took:
  // its read fails, which valueOf gives as 0, until it opens the file again.
  ASSERT_EQ(saveFile(1), 0);
  EXPECT_EQ(valueOf(3), 0);
  EXPECT_TRUE(output.has("CHANGED BY ANOTHER PROGRAM")) << output.text();
  MACL02(3);
  ASSERT_EQ(open(3, "READ"), "READ");
  EXPECT_EQ(valueOf(3), 2);
  EXPECT_EQ(valueOf(1), 2);
}

TEST_F(FileSavingTest, WhatWasNotSavedCanBeGivenUp) {
  make(1);
  open(1, "OLD");
  fill(1, 2);
  FLSH02(1);
  EXPECT_TRUE(hasUnsavedChanges(1));
  closeUnsaved(1);
  EXPECT_FALSE(mdFile(1)->isEstablished());
  // giveUpChanges removes the change file, so the next opening finds only the saved state.
  EXPECT_FALSE(std::filesystem::exists("a.kin.saving"));
  open(1, "OLD");
  EXPECT_EQ(valueOf(1), 1);

  // A file that is only looked at stays untouched, though it is open for writing.
  const auto before = std::filesystem::last_write_time("a.kin");
  // The time was taken after opening and reading, so this shows that closing without changes
  // writes nothing.
  MACL02(1);
  EXPECT_EQ(std::filesystem::last_write_time("a.kin"), before);
}

// The process is killed at every change on the disk, in the middle of what it writes. A reader
// finds the old or the new state in both files at once, and so does whoever opens them for writing.
TEST_F(FileSavingTest, AFileAndItsExtensionAreSavedTogether) {
  int olds = 0, news = 0;
  // Each pass kills the child one change later than the pass before. The passes end at the break
  // below, once a saving got through to its end.
  for (killedAt = 1; news == 0 || olds + news < killedAt; ++killedAt) {
    SCOPED_TRACE(killedAt);
    ASSERT_LT(killedAt, 100);
    std::filesystem::remove("a.kin");
    std::filesystem::remove("a.kin2");
    // Both files are built anew, since the pass before may have left them with the value 2.
    makeChain(1);
    const pid_t child = fork();
    if (child == 0) {
      DISKFAULT = killInTheMiddle;
      open(1, "OLD");
      fill(1, 2);
      MACL02(1);
      std::raise(SIGKILL);
    }
    waitpid(child, nullptr, 0);
    // The change file is there from the first change of a saved block until all blocks are in
    // place. It alone does not tell which state counts: that depends on whether it was completed.
    const bool wasInterrupted = std::filesystem::exists("a.kin.saving");
    ASSERT_EQ(open(1, "READ"), "EXTEND") << printed.text();
    const int value = valueOf(1);
    // A mixture of old and new blocks, in one file or across the two, would give 0.
    ASSERT_TRUE(value == 1 || value == 2);
    MACL02(1);
    EXPECT_EQ(std::filesystem::exists("a.kin.saving"), wasInterrupted) << "reading changes nothing";
    // Opening for writing either finishes the saving or drops the incomplete change file. Both
    // must lead to the value that the reader saw, and leave no change file.
    ASSERT_EQ(open(1, "OLD"), "EXTEND") << printed.text();
    EXPECT_EQ(valueOf(1), value);
    MACL02(1);
    EXPECT_FALSE(std::filesystem::exists("a.kin.saving"));
    ++(value == 1 ? olds : news);
    // The new value without a change file means that the last step was done; later kills would
    // only repeat this result.
    if (value == 2 && !wasInterrupted) break;
  }
  // Guards the test itself: the kills have to fall on both sides of the point where the changes
  // begin to count.
  EXPECT_GT(olds, 3);
  EXPECT_GT(news, 3);
}

TEST_F(FileSavingTest, ChangesOfAnotherStateAreNotUsed) {
  make(1);
  std::filesystem::copy_file("a.kin", "backup");
  make(3);
  interruptInPlace(2);
  // The change file belongs to the state with the value 3, but now lies beside a data base with
  // the value 1.
  std::filesystem::copy_file("backup", "a.kin", std::filesystem::copy_options::overwrite_existing);
  const std::string backup = read("backup");
  ASSERT_EQ(open(1, "READ"), "READ") << printed.text();
  EXPECT_EQ(valueOf(1), 1);
  MACL02(1);
  // The reader has left the change file where it was, so the writer meets it too. It moves the
  // file aside and must not take a single block from it.
  ASSERT_EQ(open(1, "OLD"), "OLD") << printed.text();
  EXPECT_EQ(valueOf(1), 1);
  MACL02(1);
  EXPECT_TRUE(read("a.kin") == backup);
  EXPECT_TRUE(output.has("OF ANOTHER STATE OF THE DATA BASE"));
  EXPECT_TRUE(output.has("a.kin.saving.bak")) << "where they are now";
  EXPECT_TRUE(std::filesystem::exists("a.kin.saving.bak"));
}

// The state before the interrupted command has the same head, but for the number of its saving.
TEST_F(FileSavingTest, ABackupOfTheStateBeforeIsNotMixedWithLaterChanges) {
  for (const bool isFromBefore : {false, true}) {
    SCOPED_TRACE(isFromBefore);
    make(3);
    std::filesystem::copy_file("a.kin", "backup",
                               std::filesystem::copy_options::overwrite_existing);
    // With the backup of the state just before, the waiting changes fit and lead from 3 to 5. With
    // one saving more between, from 3 to 4, the number in the backup is too old and its 3 stays.
    if (!isFromBefore) {  // one more command between
      open(1, "OLD");
      fill(1, 4);
      MACL02(1);
    }
    interruptInPlace(5);
    std::filesystem::copy_file("backup", "a.kin",
                               std::filesystem::copy_options::overwrite_existing);
    ASSERT_EQ(open(1, "OLD"), "OLD") << printed.text();
    EXPECT_EQ(valueOf(1), isFromBefore ? 5 : 3);
    EXPECT_EQ(output.has("OF ANOTHER STATE"), !isFromBefore);
    EXPECT_EQ(output.has("IT IS COMPLETE NOW"), isFromBefore);
    MACL02(1);
    // Otherwise the messages of the first pass would be found in the second.
    output.clear();
    std::filesystem::remove("a.kin");
  }
}

TEST_F(FileSavingTest, WhatIsMissingOfAnInterruptedSavingIsTold) {
  make(3);
  interruptInPlace(2);
  const std::string dataBase = read("a.kin"), whole = read("a.kin.saving");
  std::string damaged = whole;
  // A single bit is enough to make the change file useless.
  damaged[5000] ^= 1;
  const struct {
    std::string left, told;
  } cases[] = {
      {whole.substr(0, whole.size() / 2), "Only " + std::to_string(whole.size() / 16 * 8) +
                                              " of its " + std::to_string(whole.size()) +
                                              " bytes are there."},
      {damaged, "It is damaged."},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.told);
    write("a.kin.saving", c.left);
    for (const char* status : {"READ", "OLD"}) {
      EXPECT_EQ(open(1, status), "ERROR");
      EXPECT_NE(MDFILES.refusal.find("a.kin.saving: " + c.told), std::string::npos)
          << MDFILES.refusal;
    }
    // Refusing changes neither file, so putting the whole change file back is enough to complete
    // the command.
    EXPECT_TRUE(read("a.kin") == dataBase);
    EXPECT_TRUE(read("a.kin.saving") == c.left);
  }
  write("a.kin.saving", whole);
  EXPECT_EQ(open(1, "OLD"), "OLD");
  EXPECT_EQ(valueOf(1), 2);
}

// Neither the data base nor its extension is the one that the marks tell of.
TEST_F(FileSavingTest, NorInAFolderThatWasCopiedAsAWhole) {
  makeChain(1);
  std::filesystem::create_directory("there");
  for (const char* name : {"a.kin", "a.kin2"})
    std::filesystem::copy_file(name, std::string("there/") + name);
  std::filesystem::current_path("there");
  // Two data bases in this folder now name the same a.kin2, and writing through one would spoil
  // the other.
  std::filesystem::copy_file("a.kin", "copy.kin");
  EXPECT_EQ(open(1, "OLD", "copy.kin"), "ERROR");
  EXPECT_NE(MDFILES.refusal.find("copy.kin is a copy that shares"), std::string::npos)
      << MDFILES.refusal;
  // With the second one gone the extension is no longer shared, and a new name of the data base
  // alone is no reason to refuse it.
  std::filesystem::rename("a.kin", "renamed.kin");
  std::filesystem::remove("copy.kin");
  EXPECT_EQ(open(1, "OLD", "renamed.kin"), "EXTEND") << MDFILES.refusal;
  MACL02(1);
}

TEST_F(FileSavingTest, ACopyDoesNotChangeTheExtensionOfItsOriginal) {
  makeChain(1);
  std::filesystem::copy_file("a.kin", "copy.kin");
  const std::string extension = read("a.kin2");
  EXPECT_EQ(open(1, "OLD", "copy.kin"), "ERROR");
  EXPECT_NE(MDFILES.refusal.find("copy.kin is a copy that shares the extension file a.kin2"),
            std::string::npos)
      << MDFILES.refusal;
  EXPECT_TRUE(read("a.kin2") == extension);
  // Reading does no harm to a shared extension, so it is allowed as long as both are of the same
  // state.
  ASSERT_EQ(open(1, "READ", "copy.kin"), "EXTEND") << printed.text();
  EXPECT_EQ(valueOf(1), 1);
  MACL02(1);

  std::filesystem::create_directory("both");
  for (const char* name : {"a.kin", "a.kin2"})
    std::filesystem::copy_file(name, std::string("both/") + name);
  // Each pair has its own extension. That the second one still begins with 1 shows that the 2 went
  // only into the copied pair.
  for (const auto& [name, value] : {std::pair{"both/a.kin", 2}, std::pair{"a.kin", 3}}) {
    ASSERT_EQ(open(1, "OLD", name), "EXTEND") << printed.text();
    EXPECT_EQ(valueOf(1), 1);
    fill(1, value);
    MACL02(1);
  }
  ASSERT_EQ(open(1, "READ", "both/a.kin"), "EXTEND");
  EXPECT_EQ(valueOf(1), 2);
  MACL02(1);
  // The copy is older than the extension now.
  EXPECT_EQ(open(1, "READ", "copy.kin"), "ERROR");
  // fitsChain compares the saving numbers: a.kin2 has that of the saving which wrote the 3,
  // copy.kin still the one before.
  EXPECT_EQ(MDFILES.refusal,
            "Extension file a.kin2 and copy.kin are of different states of the data base.");
}

// Whoever has sent a data base with a change file may have meant any file by its extension.
TEST_F(FileSavingTest, WhatAnInterruptedSavingHasLeftIsWrittenToNoOtherFile) {
  makeChain(5);
  const std::string ofOther = read("a.kin2");
  std::filesystem::remove("a.kin");
  std::filesystem::remove("a.kin2");
  makeChain(1);
  interruptInPlace(2, "EXTEND");
  ASSERT_TRUE(std::filesystem::exists("a.kin.saving"));
  // One victim is plain text, the other a genuine extension with a valid head, but of another data
  // base. Waiting blocks may go into neither.
  for (const std::string& victim : {std::string(100000, 'x'), ofOther}) {
    write("a.kin2", victim);
    for (const char* status : {"READ", "OLD"}) EXPECT_EQ(open(1, status), "ERROR");
    EXPECT_TRUE(read("a.kin2") == victim);
  }
}

TEST_F(FileSavingTest, ABackupOfBothFilesIsReadBesideLaterChanges) {
  makeChain(5);
  const std::string dataBase = read("a.kin"), extension = read("a.kin2");
  std::filesystem::remove("a.kin");
  std::filesystem::remove("a.kin2");
  makeChain(1);
  interruptInPlace(2, "EXTEND");
  write("a.kin", dataBase);
  write("a.kin2", extension);
  // The order matters: READ leaves the change file in place, so OLD finds it as well and moves it
  // aside.
  for (const char* status : {"READ", "OLD"}) {
    ASSERT_EQ(open(1, status), "EXTEND") << MDFILES.refusal;
    EXPECT_EQ(valueOf(1), 5);
    MACL02(1);
  }
  EXPECT_TRUE(std::filesystem::exists("a.kin.saving.bak"));
}

TEST_F(FileSavingTest, AChangeFileIsForThoseWhoMayUseTheDataBase) {
  make(1);
  for (const auto mode : {std::filesystem::perms(0600), std::filesystem::perms(0644)}) {
    std::filesystem::permissions("a.kin", mode);
    open(1, "OLD");
    fill(1, 2);
    // Brings the changed blocks to the disk, so that the change file exists while its permissions
    // are looked at. Closing removes it again, and the next mode gets a new one.
    FLSH02(1);
    EXPECT_EQ(std::filesystem::status("a.kin.saving").permissions(), mode);
    MACL02(1);
  }
  // Only who may write to the data base could have left one.
  interruptInPlace(3);
  const std::string dataBase = read("a.kin");
  constexpr uid_t stranger = 12345;
  // Giving a file to another user needs special rights; without them the rest is skipped, and the
  // permissions above have been checked already.
  if (chown("a.kin.saving", stranger, stranger) != 0) GTEST_SKIP() << "needs a system user";
  open(1, "READ");
  MACL02(1);
  EXPECT_TRUE(output.has("OF SOMEBODY WHO MAY NOT WRITE THE FILE")) << output.text();
  open(1, "OLD");
  MACL02(1);
  // Compared with the bytes that the interrupted command left: nothing from the stranger's file
  // was added to them.
  EXPECT_TRUE(read("a.kin") == dataBase);
  EXPECT_TRUE(std::filesystem::exists("a.kin.saving.bak"));
}

// As a program leaves it that is stopped while it creates one.
TEST_F(FileSavingTest, AFileWithoutAHeadIsANewOne) {
  // No bytes at all, and one block of 8 * 128 = 1024 zero bytes.
  for (const std::size_t length : {std::size_t{0}, std::size_t{8 * blockWords}}) {
    write("a.kin", std::string(length, '\0'));
    ASSERT_EQ(open(1, "OLD"), "EMPTY") << printed.text();
    fill(1, 3);
    MACL02(1);
    ASSERT_EQ(open(1, "READ"), "READ") << printed.text();
    EXPECT_EQ(valueOf(1), 3);
    MACL02(1);
  }
}

TEST_F(FileSavingTest, AnExtensionIsLookedForBesideItsFileAndMustBeItsOwn) {
  std::filesystem::create_directory("there");
  makeChain(7);
  for (const char* name : {"a.kin", "a.kin2"})
    std::filesystem::rename(name, std::string("there/") + name);
  std::filesystem::create_symlink("there/a.kin", "link.kin");
  // The current folder has no a.kin2 any more, so it can only be found beside the real file, also
  // when the way there is a link.
  for (const char* name : {"there/a.kin", "link.kin"}) {
    EXPECT_EQ(open(1, "OLD", name), "EXTEND") << printed.text();
    EXPECT_EQ(valueOf(1), 7);
    MACL02(1);
  }

  std::filesystem::rename("there/a.kin2", "kept");
  EXPECT_EQ(open(1, "READ", "there/a.kin"), "ERROR");
  EXPECT_EQ(
      MDFILES.refusal,
      "Extension file a.kin2: No such file or directory. It keeps its name when its data base "
      "gets another one.");

  // Somebody's text, and somebody's data base.
  make(5);
  // A sound data base of its own, but no extension: a readable head is not enough to be taken for
  // one.
  std::filesystem::rename("a.kin", "other");
  write("text", std::string(5000, 'x'));
  for (const char* other : {"text", "other"}) {
    std::filesystem::copy_file(other, "there/a.kin2",
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_EQ(open(1, "OLD", "there/a.kin"), "ERROR") << other;
    EXPECT_EQ(MDFILES.refusal, "File is no extension of this data base: there/a.kin2");
    // The refused file is still what was copied there, although it was to be opened for writing.
    EXPECT_TRUE(read("there/a.kin2") == read(other));
  }
}

}  // namespace
}  // namespace quandel
