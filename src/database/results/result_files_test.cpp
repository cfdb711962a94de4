/*
 * Runs the selecting, opening, chaining and closing of results files against real files in a test
 * folder. The fixture starts the storage layer before each test, and short helpers wrap SRES73 and
 * OPEN73 so that a test reads as a series of calls and answers. What the calls did is then read
 * from shared global state: the current slots behind inputFile() and outputFile(), the group
 * table, and DHSPAR.IERR for storage failures. Steps within a test build on each other, so their
 * order matters.
 */
#include "database/results/result_files.h"

#include <gtest/gtest.h>

#include <array>

#include "database/results/head_packets.h"
#include "database/results/pointer_tables.h"
#include "database/results/record_space.h"
#include "database/results/result_state.h"
#include "database/results/result_status.h"
#include "database/results/scratch_slots.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/start_and_close.h"
#include "database/storage/storage_parameters.h"
#include "database/storage/word_transfer.h"
#include "platform/record_files.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

// The storage layer gets six files but only five data base units are assigned in SetUp, so number
// 6 is legal for storage and still refused as a results file.
constexpr std::int64_t fileCount = 6;

struct ResultFilesTest : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  // OPEN00 has to succeed before the scratch slots and the data base units are set up; the fatal
  // assertion in SetUp keeps the test body from running otherwise.
  void SetUp() override {
    std::int64_t NCDA = 99, NSF = 0, NWR = 1024;
    const std::array<std::int64_t, fileCount> sectorSizes{1, 1, 1, 1, 1, 1}, units{};
    const std::array<std::int64_t, 2> workFiles{10, 20};
    OPEN00(NCDA, fileCount, NSF, NWR, {}, sectorSizes, workFiles, units, {});
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
    openScratchSlots(99);
    CDSLOT.dataBaseUnits = {31, 32, 33, 34, 35};
  }
  // The status goes in as the open keyword and comes back as the answer. IERR must be 0 even when
  // that answer is "ERROR": a refused open shows in the returned word alone.
  std::string open(int number, const std::string& name, std::string status) {
    OPEN73(number, folder.file(""), name, ".KIN", status);
    EXPECT_EQ(DHSPAR.IERR, 0);
    return status;
  }
  // The units are copies, so what SRES73 writes back for "CURRENT" is lost here; tests that want
  // it call SRES73 themselves.
  int select(int in, std::string_view inKind, int out, std::string_view outKind) {
    return SRES73(in, inKind, out, outKind, 0);
  }
  // The name depends on the unit alone, so a second call opens the same file again on the same
  // unit, and a slot taken before it becomes outdated.
  void openText(int unit) {
    ASSERT_EQ(openUnit(unit, folder.file("cards" + std::to_string(unit)), OpenMode::Unknown,
                       RecordForm::Formatted),
              0);
  }
  // Makes a bare group with neither code nor table entries, enough to see whether it survives a
  // reopening.
  void addGroup(const char* name, int file) {
    DATAGROUPS.groups.emplace_back();
    DATAGROUPS.groups.back().name = name;
    DATAGROUPS.groups.back().IFTAB = file;
  }
};

TEST_F(ResultFilesTest, FilesAreSelectedKeptAndReleased) {
  // Unit 20 under two kinds takes two slots, one for each side.
  EXPECT_EQ(select(20, "FORMATTED", 20, "UNFORMATTED"), 0);
  EXPECT_EQ(inputFile().kind, ResultFileKind::Formatted);
  EXPECT_EQ(outputFile().kind, ResultFileKind::Unformatted);
  EXPECT_EQ(outputFile().recordSize, 1024);
  EXPECT_EQ(inputFile().recordSize, 0);

  int in = 0, out = 0;
  EXPECT_EQ(SRES73(in, "CURRENT", out, "CURRENT", 0), 0);
  EXPECT_EQ(in, 20);
  EXPECT_EQ(out, 20);
  EXPECT_EQ(select(0, "DEFAULT", 0, "NONE"), 0);
  EXPECT_EQ(inputFile().unit, 20);
  EXPECT_TRUE(outputFile().isFree());
  // Unit 33 was never selected, so its release succeeds and leaves 20 current. The release of -20
  // further down does hit the current file, after which "CURRENT" answers 0.
  EXPECT_EQ(select(-33, "FORMATTED", 0, "DEFAULT"), 0) << "nothing to release";
  EXPECT_EQ(inputFile().unit, 20);
  EXPECT_EQ(select(-20, "FORMATTED", 0, "DEFAULT"), 0);
  EXPECT_EQ(SRES73(in, "CURRENT", out, "CURRENT", 0), 0);
  EXPECT_EQ(in, 0);
  EXPECT_EQ(out, 0);

  // A file that both sides use is only let go by one of them.
  select(1, "DARVIK", 1, "DARVIK");
  // Equal slot numbers show that the same file and kind share one slot. Releasing the input must
  // therefore leave the slot filled for the output.
  EXPECT_EQ(RESULTFILES.input, RESULTFILES.output);
  select(0, "NONE", 0, "DEFAULT");
  EXPECT_TRUE(inputFile().isFree());
  EXPECT_EQ(outputFile().unit, 1);
}

TEST_F(ResultFilesTest, TenFilesAreTheMost) {
  for (int unit = 20; unit < 30; ++unit) ASSERT_EQ(select(unit, "FORMATTED", 0, "DEFAULT"), 0);
  // Units 20 to 29 fill the ten slots, so 30 finds none. The call ends there: input stays at 29,
  // and the output is not selected although 21 already has a slot.
  EXPECT_EQ(select(30, "FORMATTED", 21, "FORMATTED"), 7399);
  EXPECT_EQ(inputFile().unit, 29);
  EXPECT_TRUE(outputFile().isFree());
  EXPECT_EQ(select(0, "DEFAULT", 21, "FORMATTED"), 0);
  EXPECT_EQ(outputFile().unit, 21);
  // An opened data base file needs a slot too. Without one it must not stay open, and once unit 25
  // is released the next open succeeds.
  EXPECT_EQ(open(1, "a", "NEW"), "ERROR");
  EXPECT_FALSE(mdFile(1)->isOpen());
  EXPECT_EQ(select(-25, "FORMATTED", 0, "DEFAULT"), 0);
  EXPECT_EQ(open(1, "b", "NEW"), "EMPTY");
}

TEST_F(ResultFilesTest, AnInterfaceFileOpenedAnewStartsAfresh) {
  openText(20);
  select(20, "FORMATTED", 0, "DEFAULT");
  // The reference stays valid because the slots are a fixed array; the test counts on unit 20
  // coming back to this same slot.
  ResultFileSlot& file = inputFile();
  const auto use = [&] {
    file.fieldWidth = 24;
    file.recordSize = 512;
    file.recordName = "GNODE";
    file.numbersLeft = 5;
  };
  use();
  select(21, "FORMATTED", 0, "DEFAULT");
  select(20, "FORMATTED", 0, "DEFAULT");
  EXPECT_EQ(file.fieldWidth, 24) << "the same open file goes on";
  EXPECT_EQ(file.recordName, "GNODE");

  // The new open must be noticed both when unit 20 is still the current input and when unit 21 was
  // selected in between.
  for (const bool isCurrent : {true, false}) {
    use();
    if (!isCurrent) select(21, "FORMATTED", 0, "DEFAULT");
    openText(20);
    select(20, "FORMATTED", 0, "DEFAULT");
    EXPECT_EQ(file.fieldWidth, 16);
    EXPECT_EQ(file.recordSize, 0);
    EXPECT_EQ(file.recordName, "");
    EXPECT_EQ(file.numbersLeft, 0);
  }

  // What was written last is no card that was read ahead.
  select(0, "NONE", 20, "FORMATTED");
  outputFile().recordName = "IEND";
  // The same slot changes from output to input here, so the name left by the writer has to be
  // cleared or the reader would take it for a card already read.
  select(20, "FORMATTED", 0, "NONE");
  EXPECT_EQ(inputFile().recordName, "");
}

TEST_F(ResultFilesTest, DataBaseFilesAreOpenedAndSelected) {
  EXPECT_EQ(open(1, "a", "NEW"), "EMPTY");
  EXPECT_EQ(outputFile().unit, 1);
  EXPECT_TRUE(inputFile().isFree());
  // The packet is put in before closing; the same file opened again as number 2 then answers
  // "RESULTS" instead of "EMPTY" and becomes the input rather than the output.
  ASSERT_TRUE(appendHeadPacket(1, "RESULTS", std::array{1, 0, 0, 0}));
  EXPECT_EQ(CLOS73(0), 0);
  EXPECT_FALSE(mdFile(1)->isOpen());
  EXPECT_TRUE(outputFile().isFree());

  EXPECT_EQ(open(2, "a", "OLD"), "RESULTS");
  EXPECT_EQ(inputFile().unit, 2);
  EXPECT_EQ(open(1, "missing", "OLD"), "ERROR");
  EXPECT_TRUE(printed.has(" Error from OPEN73: Could not open file.\n File name: " +
                          folder.file("missing.KIN")));
  EXPECT_EQ(open(6, "a", "OLD"), "ERROR");
  EXPECT_TRUE(printed.has(" Illegal MD-file number=    6"));
  EXPECT_EQ(open(0, "a", "OLD"), "ERROR");
}

TEST_F(ResultFilesTest, OnlyTheFirstFileIsAskedForResults) {
  // Neither file is open, yet only number 1 answers 7341. That answer is a notice and not a
  // refusal, since the file is selected.
  EXPECT_EQ(select(1, "DARVIK", 0, "DEFAULT"), 7341);
  EXPECT_EQ(inputFile().unit, 1) << "selected all the same";
  EXPECT_EQ(select(2, "DARVIK", 0, "DEFAULT"), 0);
  EXPECT_EQ(DHSPAR.IERR, 0);
}

TEST_F(ResultFilesTest, ReopeningForgetsTheGroupsAndChunksOfThatFileAlone) {
  open(1, "a", "NEW");
  open(2, "b", "NEW");
  addGroup("GNODE", 1);
  addGroup("GCOORD", 2);
  HalfWordPosition position;
  ASSERT_EQ(CHNK73("TEST", 1, 0, 1, position, 10), 0);
  open(1, "c", "NEW");
  EXPECT_EQ(RECORDCHUNKS.file, 0);
  // The group of file 1 is blanked and not erased. GCOORD is the second group, at table position
  // 18 * 2 - 17 = 19, and erasing the first would move it to 1.
  ASSERT_EQ(DATAGROUPS.groups.size(), 2U);
  EXPECT_EQ(DATAGROUPS.groups[0].name, "");
  EXPECT_EQ(DATAGROUPS.groups[1].name, "GCOORD");
  EXPECT_EQ(CLOS73(0), 0);
  EXPECT_TRUE(DATAGROUPS.groups.empty());
}

TEST_F(ResultFilesTest, TablesWithoutExtentsAreCompletedForReadingAndClosing) {
  // Extents of -1 give a temporary table that grows with what is stored. IDGW73 looks on the
  // current output file, so that file must be selected first.
  const auto store = [&](std::string_view name, References references) {
    ASSERT_EQ(PTAB73(name, std::array{-1, 0, 0}, 2), 0);
    DataGroup* group = IDGW73(name).group;
    ASSERT_NE(group, nullptr);
    bool extended = false;
    ASSERT_EQ(extendTable(*group, references, extended), 0);
    ASSERT_TRUE(group->temporary);
  };
  open(1, "a", "NEW");
  store("RVSTRESS", {2, 3, 0});
  // Selecting the file for reading fixes the extents at the highest references stored, here 2 and
  // 3.
  EXPECT_EQ(select(1, "DARVIK", 0, "DEFAULT"), 0);
  EXPECT_FALSE(DATAGROUPS.groups[0].temporary);
  EXPECT_EQ(DATAGROUPS.groups[0].allocated, (References{2, 3, 0}));

  store("RVFORCES", {4, 5, 0});
  DHSPAR.IERR = -3;  // a failure of something else, reported long ago
  // The answer must tell of this closing alone, so the old IERR of -3 may not show up in it.
  EXPECT_EQ(CLOS73(0), 0);
  std::ifstream file(folder.file("a.KIN"), std::ios::binary);
  const std::string bytes{std::istreambuf_iterator<char>(file), {}};
  EXPECT_NE(bytes.find("RVSTRESS"), std::string::npos);
  EXPECT_NE(bytes.find("RVFORCES"), std::string::npos);
}

TEST_F(ResultFilesTest, ClosingWritesCardsOutAndTellsWhenItCannot) {
  openText(20);
  select(0, "DEFAULT", 20, "FORMATTED");
  EXPECT_EQ(CLOS73(0), 0);
  EXPECT_FALSE(unitIsOpen(20));
  EXPECT_TRUE(outputFile().isFree());

  // On Linux /dev/full refuses data with "no space left". The line is still accepted into a
  // buffer, so the failure first appears when closing writes it out, and CLOS73 returns it
  // negated.
  ASSERT_EQ(openUnit(20, "/dev/full", OpenMode::Old, RecordForm::Formatted), 0);
  ASSERT_EQ(writeLine(20, "IEND"), 0);
  select(0, "DEFAULT", 20, "FORMATTED");
  EXPECT_EQ(CLOS73(0), -formattedWriteError);
}

TEST_F(ResultFilesTest, AFullFileGoesOnInItsExtensions) {
  const std::string name = folder.file("a.KIN");
  EXPECT_EQ(EXTC73(std::array{1, 4, 5}), 0);
  EXPECT_EQ(EXTC73(std::array{1, 4, 5}), 0) << "it is so already";
  EXPECT_EQ(open(1, "a", "NEW"), "EMPTY");
  std::vector<std::int32_t> values(300000);
  // Each value is its own index, so a piece stored or read at the wrong place shows in the final
  // comparison.
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = static_cast<std::int32_t>(i);
  HalfWordPosition at(4001);
  MAWS02(1, at, 50000, values);  // the file is longer than the limit asked for

  long long file = 1, extension = 0;
  std::string status = "NEW";
  EXTF73(file, extension, 3000, name, status);
  EXPECT_EQ(status, "EMPTY") << printed.text();
  EXPECT_EQ(file, 1);
  EXPECT_EQ(extension, 4);
  EXPECT_TRUE(std::filesystem::exists(name + "2"));
  // The data end at half word 4001 + 50000 - 1 = 54000, which is word 27000. The requested limit
  // of 3000 would cut them off and has to be raised.
  EXPECT_GE(mdFile(1)->lengthLimit, 27000);
  // The head says so: limit, three zeros and the name as a text record.
  const HeadPacket packet = readHeadChain(1).packets.back();
  EXPECT_EQ(packet.keyword, "EXTEND");
  std::vector<std::int32_t> block;
  ASSERT_TRUE(readHeadBlock(1, packet, block));
  // Four characters go into one integer, rounded up, plus one integer for the text's own head.
  // With 41 characters that is 11 + 1 = 12 elements, a block length of 5 + 12 = 17 and a text head
  // of 12 + 256 * 41 = 10508.
  const auto characters = static_cast<std::int32_t>(name.size() + 1),
             elements = (characters + 3) / 4 + 1;
  EXPECT_EQ(
      std::vector(block.begin(), block.begin() + 6),
      (std::vector<std::int32_t>{5 + elements, static_cast<std::int32_t>(mdFile(1)->lengthLimit), 0,
                                 0, 0, elements + 256 * characters}));
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(&block[6]), name.size() + 1), name + "2");
  file = 1;
  status = "NEW";
  // The call starts from file 1 again but answers 4: the chain is followed to its last open file,
  // and that one is extended by file 5.
  EXTF73(file, extension, 50000, name, status);
  EXPECT_EQ(status, "EMPTY") << printed.text();
  EXPECT_EQ(file, 4);
  EXPECT_EQ(extension, 5);
  EXPECT_TRUE(std::filesystem::exists(name + "3"));
  at = HalfWordPosition(4001);
  MAWS02(1, at, std::ssize(values), values);
  EXPECT_EQ(DHSPAR.IERR, 0) << printed.text();

  file = 1;
  // All three files of the chain are in use, so nothing is left to open and the last one, 5, is
  // named.
  EXTF73(file, extension, 0, name, status);
  EXPECT_EQ(status, "EXCEEDED");
  EXPECT_EQ(file, 5);
  EXPECT_EQ(CLOS73(0), 0) << printed.text();

  // Opened again, the chain is found by the names in the heads.
  EXPECT_EQ(open(1, "a", "READ"), "RESULTS") << printed.text();
  std::vector<std::int32_t> read(values.size());
  at = HalfWordPosition(4001);
  MARS02(1, at, std::ssize(read), read);
  EXPECT_EQ(DHSPAR.IERR, 0) << printed.text();
  EXPECT_EQ(read, values);
}

TEST_F(ResultFilesTest, ExtensionsThatCannotBeAreRefused) {
  EXPECT_EQ(EXTC73({}), 0);
  EXPECT_EQ(EXTC73(std::array{1, 0}), -2);
  EXPECT_EQ(EXTC73(std::array{1, 7}), -2);
  // Numbers 0 and 7 lie outside the six storage files and give -2; 6 lies inside but has no data
  // base unit, hence another code.
  EXPECT_EQ(EXTC73(std::array{1, 6}), -208);
  EXPECT_EQ(EXTC73(std::array{1, 1}), -2);
  EXPECT_EQ(EXTC73(std::array{1, 4}), 0);
  EXPECT_EQ(EXTC73(std::array{4, 1}), -2) << "a ring";
  // File 1 already leads to file 4, and a different successor is refused.
  EXPECT_EQ(EXTC73(std::array{1, 5}), -209);
  EXPECT_EQ(DHSPAR.IERR, 0);

  long long file = 1, extension = 0;
  std::string status = "NEW";
  EXTF73(file, extension, 0, folder.file("a"), status);
  EXPECT_EQ(status, "ERROR") << "file 1 is not open";
  open(1, "a", "NEW");
  status = "NEW";
  EXTF73(file, extension, 0, folder.file(std::string(80, 'a')), status);
  EXPECT_EQ(status, "ERROR") << "the head has no room for the name";
  // The refused name leaves file 4 chained to file 1.
  EXPECT_EQ(mdFile(1)->extensionLink, -4 * entryLength);
}

}  // namespace
}  // namespace quandel
