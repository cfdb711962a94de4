/*
 * Drives the units through real files and compares both what reading gives back and the bytes that
 * land on disk. Most tests write or prepare a file, open it on one unit, move about with rewind or
 * backspace, and read on until a status shows up in place of data. The units belong to the whole
 * process and not to a test, so the fixture closes them after each one. Several tests bring about
 * failures on purpose, with damaged length marks, a full device or a limit on the file size, and
 * check what is left afterwards.
 */
#include "platform/record_files.h"

#include <gtest/gtest.h>

#include <array>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include "platform/interrupt.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Neither 5 nor 6, so nothing answers on this unit until a test opens a file on it.
constexpr int unit = 24;
constexpr auto text = RecordForm::Formatted;
constexpr auto binary = RecordForm::Unformatted;

// A view and not a copy: the characters must live until the call that takes it returns, which a
// temporary string in the same expression does.
std::span<const std::byte> bytes(std::string_view data) {
  return std::as_bytes(std::span(data.data(), data.size()));
}

class RecordFiles : public TemporaryFolder {
 protected:
  // A failed ASSERT leaves a test early with its units open. They are closed here, before the
  // destructor of the base class runs, and cannot reach the next test.
  ~RecordFiles() override { closeAllUnits(); }

  // The next line, or the status in brackets.
  static std::string nextLine() {
    // Text and status share one string, so that a loop can compare lines and the end of the file
    // alike: "<-1>" is what reading at the end gives.
    std::string line;
    const int status = readLine(unit, line);
    return status == ioSuccess ? line : "<" + std::to_string(status) + ">";
  }
  // Built from pointer and size, so zero bytes inside a record survive the comparison.
  static std::string nextRecord() {
    std::vector<std::byte> data;
    const int status = readRecord(unit, data);
    return status == ioSuccess
               ? std::string(reinterpret_cast<const char*>(data.data()), data.size())
               : "<" + std::to_string(status) + ">";
  }
};

// As on a file system without locks, where two runs go on with one journal.
TEST_F(RecordFiles, AJournalKeepsTheLinesOfOthers) {
  write("run.jnl", "before\n");
  ASSERT_EQ(openOwnUnit(unit, "run.jnl", OlderFile::GoesOn, text), ioSuccess);
  std::string expected = "before\n";
  for (const char* line : {"one", "two", "three"}) {
    EXPECT_EQ(writeLine(unit, line), ioSuccess);
    // Without the flush the line would still wait in memory when the other run appends, and the
    // order in the file would differ from `expected`.
    EXPECT_EQ(flushUnit(unit), ioSuccess);
    // The stream is a temporary: it is closed at the end of the statement, so its line is in the
    // file before the next one is written.
    std::ofstream("run.jnl", std::ios::app) << "of another run\n";
    expected += std::string(line) + "\nof another run\n";
  }
  // The last line of the other run lies behind all that this unit wrote. The end mark, which cuts
  // an ordinary file, must leave it here.
  EXPECT_EQ(writeEndOfFile(unit), ioSuccess);
  EXPECT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_EQ(read("run.jnl"), expected);
}

TEST_F(RecordFiles, APipeIsReadToItsEndUnlessCtrlCIsTyped) {
  ASSERT_EQ(mkfifo("pipe", 0600), 0);
  // A plain open of a pipe for reading waits for a writer. The writer comes later in this same
  // thread, so such a wait would never end.
  ASSERT_EQ(openUnit(unit, "pipe", OpenMode::ReadOnly, text), ioSuccess) << "nobody writes yet";
  raiseInterrupt();
  EXPECT_EQ(nextLine(), "<39>");
  // The interrupted read does not use up the interrupt. It is taken here, before the reads below,
  // which expect lines and not "<39>".
  EXPECT_TRUE(takeInterrupt()) << "it is for the command, too";
  // Does not block, since the unit already holds the reading end.
  const int writer = open("pipe", O_WRONLY);
  ASSERT_EQ(::write(writer, "one\ntwo\n", 8), 8);
  ::close(writer);
  for (const char* line : {"one", "two", "<-1>"}) EXPECT_EQ(nextLine(), line);
}

TEST_F(RecordFiles, LinesComeBackAsWritten) {
  const std::string longLine(700000, 'x');  // longer than any buffer
  ASSERT_EQ(openUnit(unit, "new.txt", OpenMode::New, text), ioSuccess);
  EXPECT_EQ(writeLine(unit, "first"), ioSuccess);
  EXPECT_EQ(writeLine(unit, ""), ioSuccess);
  EXPECT_EQ(writeLine(unit, longLine), ioSuccess);
  EXPECT_EQ(writePrompt(unit, "Name: "), ioSuccess);
  // Read while the unit is still open: the prompt takes the waiting lines in front of it along to
  // the system. It has no line end, so "last" goes on in the same line.
  EXPECT_EQ(read("new.txt"), "first\n\n" + longLine + "\nName: ");
  EXPECT_EQ(writeLine(unit, "last"), ioSuccess);
  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  for (const std::string& line :
       {std::string("first"), std::string(), longLine, std::string("Name: last"),
        std::string("<-1>"), std::string("<-1>")})
    EXPECT_EQ(nextLine(), line);

  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  EXPECT_EQ(skipLines(unit, 3), ioSuccess);
  EXPECT_EQ(nextLine(), "Name: last");
  EXPECT_EQ(skipLines(unit, 1), ioEndOfFile);
}

TEST_F(RecordFiles, ReadsTheLineEndsOfOtherSystems) {
  // Covers a carriage return before the line end, an empty line made of just that pair, blanks
  // that must stay, and a last line without an end.
  write("other.txt", "one\r\n\r\n t wo \nlast");
  // The name is found in spite of its capitals, and the unit then reports the name as it stands on
  // disk.
  ASSERT_EQ(openUnit(unit, "OTHER.TXT", OpenMode::ReadOnly, text), ioSuccess);
  EXPECT_EQ(unitFileName(unit), "other.txt");
  for (const char* line : {"one", "", " t wo ", "last", "<-1>"}) EXPECT_EQ(nextLine(), line);
}

TEST_F(RecordFiles, UnformattedRecordsStandBetweenTheirLengths) {
  const std::string large(1000000, 'L');
  ASSERT_EQ(openUnit(unit, "data", OpenMode::Unknown, binary), ioSuccess);
  EXPECT_EQ(writeRecord(unit, bytes("abc")), ioSuccess);
  EXPECT_EQ(writeRecord(unit, {}), ioSuccess);
  EXPECT_EQ(writeRecord(unit, bytes(large)), ioSuccess);
  EXPECT_EQ(writeRecord(unit, bytes("wxyz")), ioSuccess);
  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  // Worked out by hand: 4 + 3 + 4 bytes for "abc", 8 for the empty record, then 1000000 = 0x0F4240
  // with its lowest byte first and one byte of data, 24 in all. The size is given because the text
  // holds zeros.
  const std::string frame("\x03\0\0\0abc\x03\0\0\0\0\0\0\0\0\0\0\0\x40\x42\x0f\0L", 24);
  EXPECT_EQ(read("data").substr(0, frame.size()), frame);

  // Starts as zeros, so the fourth byte compares as zero when the record delivers just three.
  std::array<std::byte, 4> part{};
  EXPECT_EQ(readRecord(unit, part), ioRecordTooShort);  // what is there is delivered
  EXPECT_EQ(std::memcmp(part.data(), "abc\0", 4), 0);
  EXPECT_EQ(nextRecord(), "");
  EXPECT_EQ(readRecord(unit, part), ioSuccess);  // the rest of a longer record is skipped
  EXPECT_EQ(std::memcmp(part.data(), "LLLL", 4), 0);
  EXPECT_EQ(nextRecord(), "wxyz");
  EXPECT_EQ(nextRecord(), "<-1>");

  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  EXPECT_EQ(nextRecord(), "abc");
  EXPECT_EQ(nextRecord(), "");
  EXPECT_EQ(nextRecord(), large);
}

TEST_F(RecordFiles, SeveralRecordsAreWrittenAsEachByItself) {
  const std::string large(300000, 'L');
  ASSERT_EQ(openUnit(unit, "data", OpenMode::Unknown, binary), ioSuccess);
  // For 12 the data is "abc12" with the lengths 3, 0 and 2. Each round takes 24 bytes of length
  // marks, 3 letters and the digits, about 1.27 million bytes in all.
  for (int i = 0; i < 40000; ++i) {  // more than the file holds back
    const std::string record = "abc" + std::to_string(i);
    const std::array<std::uint32_t, 3> lengths = {3, 0, std::uint32_t(record.size() - 3)};
    ASSERT_EQ(writeRecords(unit, bytes(record), lengths), ioSuccess);
  }
  EXPECT_EQ(writeRecords(unit, bytes(large), std::array<std::uint32_t, 1>{300000}), ioSuccess);
  // The first length takes "x"; the second asks for 2 bytes where 1 is left. The reads below find
  // "x" as the last record.
  EXPECT_EQ(writeRecords(unit, bytes("xy"), std::array<std::uint32_t, 2>{1, 2}), ioRecordTooShort);
  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  for (int i = 0; i < 40000; ++i) {
    ASSERT_EQ(nextRecord(), "abc");
    ASSERT_EQ(nextRecord(), "");
    ASSERT_EQ(nextRecord(), std::to_string(i));
  }
  for (const std::string& record : {large, std::string("x"), std::string("<-1>")})
    EXPECT_EQ(nextRecord(), record);
}

TEST_F(RecordFiles, RefusesDamagedRecords) {
  const std::string sound("\x02\0\0\0ab\x02\0\0\0", 10);
  // 4 + 2 + 4 bytes. It stands in front of each damaged record, so the failure comes at the second
  // read and there is something to step back to.
  const std::string damaged[] = {
      std::string("\x02\0\0\0ab\x03\0\0\0", 10),  // the lengths disagree
      std::string("\xff\xff\xff\x7f"
                  "ab\x02\0\0\0",
                  10),  // 2 GB that the file does not hold
      std::string("\xff\xff\xff\xff"
                  "ab\x02\0\0\0",
                  10),
      std::string("\x02\0\0\0ab", 6),
      std::string("\x02\0", 2),
  };
  for (const std::string& record : damaged) {
    write("bad", sound + record);
    ASSERT_EQ(openUnit(unit, "bad", OpenMode::Old, binary), ioSuccess);
    EXPECT_EQ(nextRecord(), "ab");
    EXPECT_EQ(nextRecord(), "<605>");
    std::array<std::byte, 2> part;
    EXPECT_EQ(readRecord(unit, part), ioBadStructure);  // and it stays so
    // The failed reads have not moved past the damage: one step back leads in front of the sound
    // record.
    EXPECT_EQ(backspaceUnit(unit), ioSuccess);
    EXPECT_EQ(nextRecord(), "ab");
  }
}

TEST_F(RecordFiles, RefusesRecordsThatAreTooLong) {
  ASSERT_EQ(openUnit(unit, "short", OpenMode::New, text, 5), ioSuccess);
  // The limit counts characters without the line end: "12345" fits although it takes 6 bytes in
  // the file. The refused line leaves nothing behind.
  EXPECT_EQ(writeLine(unit, "123456"), ioRecordTooLong);
  EXPECT_EQ(writeLine(unit, "12345"), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_EQ(read("short"), "12345\n");

  // No length mark can say 2 GB; the memory is only reserved, never touched.
  const std::size_t size = std::size_t{1} << 31;
  void* memory = mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  ASSERT_NE(memory, MAP_FAILED);
  ASSERT_EQ(openUnit(unit, "", OpenMode::Scratch, binary), ioSuccess);
  EXPECT_EQ(writeRecord(unit, {static_cast<const std::byte*>(memory), size}), ioRecordTooLong);
  EXPECT_EQ(nextRecord(), "<-1>");
  munmap(memory, size);
}

TEST_F(RecordFiles, AWrittenRecordIsTheLastOne) {
  write("log", "one\ntwo\nthree\nfour");
  ASSERT_EQ(openUnit(unit, "log", OpenMode::Old, text), ioSuccess);
  EXPECT_EQ(nextLine(), "one");
  // Written behind "one", it takes the place of "two" and drops the lines after it.
  ASSERT_EQ(writeLine(unit, "2"), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_EQ(read("log"), "one\n2\n");

  // The end-of-file mark cuts, too.
  ASSERT_EQ(openUnit(unit, "log", OpenMode::Old, text), ioSuccess);
  EXPECT_EQ(nextLine(), "one");
  ASSERT_EQ(writeEndOfFile(unit), ioSuccess);
  EXPECT_EQ(read("log"), "one\n");
  EXPECT_EQ(nextLine(), "<-1>");

  // A last line without an end does not run into the next one.
  write("open end", "one\ntwo");
  ASSERT_EQ(openUnit(unit, "open end", OpenMode::Append, text), ioSuccess);
  ASSERT_EQ(writeLine(unit, "three"), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_EQ(read("open end"), "one\ntwo\nthree\n");

  // Nothing is cut where nothing is written.
  ASSERT_EQ(openUnit(unit, "open end", OpenMode::Unknown, text), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_EQ(read("open end"), "one\ntwo\nthree\n");
}

TEST_F(RecordFiles, BackspaceGoesOneLineBack) {
  // Long enough that finding its beginning means searching far back from its end.
  const std::string longLine(300000, 'x');
  ASSERT_EQ(openUnit(unit, "lines", OpenMode::New, text), ioSuccess);
  for (const std::string& line : {std::string("a"), std::string(), longLine, std::string("b")})
    ASSERT_EQ(writeLine(unit, line), ioSuccess);
  EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  EXPECT_EQ(nextLine(), "b");
  EXPECT_EQ(nextLine(), "<-1>");
  // Behind the end of the file, the first step leads to the end.
  EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  EXPECT_EQ(nextLine(), "<-1>");
  // The read before this stopped behind the end. The four steps lead to the end, then in front of
  // "b", of the long line and of the empty one.
  for (int i = 0; i < 4; ++i) EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  EXPECT_EQ(nextLine(), "");
  EXPECT_EQ(nextLine(), longLine);
  // More steps than there are lines in front: at the beginning, a further step succeeds and stays
  // there.
  for (int i = 0; i < 9; ++i) EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  EXPECT_EQ(nextLine(), "a");
}

TEST_F(RecordFiles, BackspaceGoesOneUnformattedRecordBack) {
  ASSERT_EQ(openUnit(unit, "", OpenMode::Scratch, binary), ioSuccess);
  for (const char* record : {"one", "two", "three"})
    ASSERT_EQ(writeRecord(unit, bytes(record)), ioSuccess);
  EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  EXPECT_EQ(backspaceUnit(unit), ioSuccess);
  // Reading "two" again puts the position behind it, so the next write replaces "three".
  EXPECT_EQ(nextRecord(), "two");
  EXPECT_EQ(writeRecord(unit, bytes("3")), ioSuccess);
  EXPECT_EQ(rewindUnit(unit), ioSuccess);
  for (const char* record : {"one", "two", "3", "<-1>"}) EXPECT_EQ(nextRecord(), record);

  write("bad", "no length marks here");
  ASSERT_EQ(openUnit(unit, "bad", OpenMode::Append, binary), ioSuccess);
  // The last four bytes, "here", read as a length give about 1.7 billion, in a file of 20 bytes.
  EXPECT_EQ(backspaceUnit(unit), ioBackspaceError);
}

TEST_F(RecordFiles, OpenAnswersWhatIsWrong) {
  write("there", "x\n");
  std::filesystem::create_directory("folder");
  // The order matters: the unit starts closed, and the failures come before the first success.
  // "THERE" can be created beside "there" because a new file is judged by its exact name, while an
  // existing one is found whatever its case.
  const struct {
    const char* name;
    OpenMode mode;
    int status;
  } cases[] = {
      {"missing", OpenMode::Old, ioFileNotFound},
      {"missing", OpenMode::ReadOnly, ioFileNotFound},
      {"missing", OpenMode::Append, ioFileNotFound},
      {"nowhere/new", OpenMode::New, ioFileNotFound},
      {"there", OpenMode::New, ioFileExists},
      {"folder", OpenMode::Old, ioOpenFailure},
      {"folder", OpenMode::ReadOnly, ioOpenFailure},
      {"   ", OpenMode::Unknown, ioBadFileName},
      {"there", OpenMode::Old, ioSuccess},
      {"THERE", OpenMode::New, ioSuccess},
      {"created", OpenMode::Unknown, ioSuccess},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(openUnit(unit, c.name, c.mode, text), c.status) << c.name;
    EXPECT_EQ(unitIsOpen(unit), c.status == ioSuccess) << c.name;
  }
  // Longer than the 255 bytes that common file systems allow for a name. The unit still has
  // "created" open here; that reading fails below shows that the refused open has closed it.
  EXPECT_EQ(openUnit(unit, std::string(300, 'n'), OpenMode::New, text), ioBadFileName);
  EXPECT_EQ(openUnit(-1, "there", OpenMode::Old, text), ioInvalidUnit);
  std::string line;
  EXPECT_EQ(readLine(unit, line), ioInvalidUnit);
  EXPECT_EQ(closeUnit(unit), ioSuccess);
}

TEST_F(RecordFiles, UnitsKnowTheirFiles) {
  write("a", "old\n");
  // The count runs since the start of the process and includes other tests, so only the difference
  // can be checked.
  const int openedBefore = unitOpenCount(unit);
  ASSERT_EQ(openUnit(unit, "a", OpenMode::Old, text), ioSuccess);
  EXPECT_EQ(unitOfFile("./A"), unit);
  EXPECT_EQ(unitOfFile("b"), -1);
  EXPECT_TRUE(unitIsFormatted(unit));
  EXPECT_EQ(writeRecord(unit, bytes("x")), ioWrongForm);
  // The unit stands at the beginning of the file, so this line replaces "old".
  ASSERT_EQ(writeLine(unit, "new"), ioSuccess);

  // Opened again, here or on another unit, a file holds all that was written.
  ASSERT_EQ(openUnit(unit + 1, "a", OpenMode::ReadOnly, text), ioSuccess);
  std::string line;
  EXPECT_EQ(readLine(unit + 1, line), ioSuccess);
  EXPECT_EQ(line, "new");
  EXPECT_EQ(writeLine(unit + 1, "x"), ioReadOnly);
  // Still waiting in memory when the same unit is opened again; closing the old file first is what
  // brings it to disk.
  ASSERT_EQ(writeLine(unit, "newer"), ioSuccess);
  ASSERT_EQ(openUnit(unit, "a", OpenMode::Old, text), ioSuccess);
  EXPECT_EQ(nextLine(), "new");
  EXPECT_EQ(nextLine(), "newer");
  // Two opens on this unit; the one on the neighbouring unit is counted there.
  EXPECT_EQ(unitOpenCount(unit), openedBefore + 2);

  ASSERT_EQ(closeAllUnits(), ioSuccess);
  EXPECT_FALSE(unitIsOpen(unit));
  EXPECT_EQ(unitFileName(unit), "");
  EXPECT_EQ(unitOfFile("a"), -1);
}

TEST_F(RecordFiles, ScratchFilesLeaveNothingBehind) {
  // Sends temporary files to the folder of the test, where a name left behind would be seen. It is
  // checked while the unit is still open.
  setenv("TMPDIR", folder.c_str(), 1);
  ASSERT_EQ(openUnit(unit, "ignored", OpenMode::Scratch, text), ioSuccess);
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  ASSERT_EQ(writeLine(unit, "kept"), ioSuccess);
  ASSERT_EQ(rewindUnit(unit), ioSuccess);
  EXPECT_EQ(nextLine(), "kept");
  unsetenv("TMPDIR");
}

TEST_F(RecordFiles, LostDataIsReported) {
  if (!std::filesystem::exists("/dev/full")) GTEST_SKIP() << "no /dev/full here";
  // This device takes an open like any file but answers each write with "no space left".
  ASSERT_EQ(openUnit(unit, "/dev/full", OpenMode::Old, text), ioSuccess);
  // Succeeds because the line only waits in memory; the flush is the first call to meet the
  // device.
  EXPECT_EQ(writeLine(unit, "waits"), ioSuccess);
  EXPECT_EQ(flushUnit(unit), ioNoSpace);
  EXPECT_EQ(writePrompt(unit, "?"), ioNoSpace);
  int status = ioSuccess;
  // At 81 bytes a line up to 810000 bytes, so that the buffer fills and writeLine itself has to
  // report the failure.
  for (int i = 0; i < 10000 && status == ioSuccess; ++i)
    status = writeLine(unit, std::string(80, 'x'));
  EXPECT_EQ(status, ioNoSpace);
  EXPECT_EQ(rewindUnit(unit), ioNoSpace);
  // The old file is closed first and its data cannot be written, so that status is answered and
  // "next" is not created.
  EXPECT_EQ(openUnit(unit, "next", OpenMode::New, text), ioNoSpace);
  EXPECT_FALSE(std::filesystem::exists("next"));

  // Succeeds only because the failed close above let go of the unit and its waiting data;
  // otherwise the same failure would come again.
  ASSERT_EQ(openUnit(unit, "/dev/full", OpenMode::Old, text), ioSuccess);
  EXPECT_EQ(writeLine(unit, "waits"), ioSuccess);
  EXPECT_EQ(closeAllUnits(), ioNoSpace);
}

TEST_F(RecordFiles, ARecordIsWrittenWholeOrNotAtAll) {
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // By default this signal ends the process when a file grows past the limit. Ignored, it lets the
  // write fail with an error instead.
  const auto oldHandler = std::signal(SIGXFSZ, SIG_IGN);
  // Only the soft limit is lowered: an ordinary process may raise it again up to the hard one, but
  // not the hard one itself.
  const rlimit small{500000, before.rlim_max};
  ASSERT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);

  ASSERT_EQ(openUnit(unit, "limited", OpenMode::New, binary), ioSuccess);
  EXPECT_EQ(writeRecord(unit, bytes("before")), ioSuccess);
  // The limit lies inside this record, so its beginning could still fit in the file. Nothing of it
  // may stay, or "after" would not be found right behind "before".
  EXPECT_EQ(writeRecord(unit, bytes(std::string(600000, 'x'))), ioWriteError);
  EXPECT_EQ(writeRecord(unit, bytes("after")), ioSuccess);
  EXPECT_EQ(rewindUnit(unit), ioSuccess);
  for (const char* record : {"before", "after", "<-1>"}) EXPECT_EQ(nextRecord(), record);

  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, oldHandler);
}

TEST_F(RecordFiles, DirectRecords) {
  ASSERT_EQ(openUnit(unit, "direct", OpenMode::New, binary, 4), ioSuccess);
  // Record 3 begins at byte (3 - 1) * 4 = 8 of a file that is still empty. The gap before it reads
  // as zeros, and "cc" is filled up to 4 bytes.
  EXPECT_EQ(writeDirectRecord(unit, 3, bytes("cc")), ioSuccess);
  EXPECT_EQ(writeDirectRecord(unit, 1, bytes("aaaa")), ioSuccess);
  EXPECT_EQ(read("direct"), std::string("aaaa\0\0\0\0cc\0\0", 12));
  std::array<std::byte, 4> data;
  EXPECT_EQ(readDirectRecord(unit, 3, data), ioSuccess);
  EXPECT_EQ(std::memcmp(data.data(), "cc\0\0", 4), 0);
  // The file ends after 12 bytes, which is three records; and as they count from 1, there is no
  // record 0 either.
  EXPECT_EQ(readDirectRecord(unit, 4, data), ioNoSuchRecord);
  EXPECT_EQ(readDirectRecord(unit, 0, data), ioNoSuchRecord);
  EXPECT_EQ(writeDirectRecord(unit, 1, bytes("aaaaa")), ioRecordTooLong);
}

TEST_F(RecordFiles, UnitSixIsTheStandardOutputWhileNoFileIsOpenOnIt) {
  // The captured text is compared without a flush of the unit: the prompt is handed over at once
  // and the line before it goes along.
  testing::internal::CaptureStdout();
  EXPECT_EQ(writeLine(6, "line"), ioSuccess);
  EXPECT_EQ(writePrompt(6, "prompt: "), ioSuccess);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "line\nprompt: ");
  ASSERT_EQ(openUnit(6, "log", OpenMode::New, text), ioSuccess);
  EXPECT_EQ(writeLine(6, "logged"), ioSuccess);
  ASSERT_EQ(closeUnit(6), ioSuccess);
  EXPECT_EQ(read("log"), "logged\n");
}

}  // namespace
}  // namespace quandel
