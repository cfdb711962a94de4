/*
 * Exercises the opening, reading, writing, saving and closing of numbered data files on real files
 * in a temporary folder, down to single bytes on disk. The fixture starts the storage layer with
 * four file numbers, and its helpers wrap calls that change their arguments. Some tests let the
 * layer make a file and read it back; others type or patch the bytes by hand and see how the layer
 * takes them. Positions count half-words of four bytes from 1, while lengths and ends of data
 * count words of eight bytes. Errors arrive in the shared DHSPAR.IERR, so an expected one has to
 * be taken before the next step that asserts zero.
 */
#include "database/storage/md_files.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <random>

#include "database/storage/allocation_accounts.h"
#include "database/storage/buffer_pool.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_head.h"
#include "database/storage/space_allocation.h"
#include "database/storage/start_and_close.h"
#include "database/storage/text_record.h"
#include "database/storage/word_transfer.h"
#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using HalfWords = std::vector<std::int32_t>;

constexpr std::int64_t bufferSize = 128;
constexpr std::int64_t unit = 31;  // positive: with an allocation account

// Bytes as one types them: pairs of hexadecimal digits, and 'characters'.
std::string typedBytes(std::string_view typed) {
  // Blanks are skipped between pairs but kept inside quotes, since keywords and names are padded
  // with them. Numbers are typed low byte first: 2C010000 is 0x12C, that is 300.
  std::string bytes;
  for (std::size_t i = 0; i < typed.size(); ++i) {
    if (typed[i] == ' ') continue;
    if (typed[i] == '\'') {
      while (typed[++i] != '\'') bytes += typed[i];
    } else {
      // The i++ steps over the first digit and the loop's own ++i over the second, so a blank must
      // not split a pair.
      bytes += static_cast<char>(std::stoi(std::string(typed.substr(i++, 2)), nullptr, 16));
    }
  }
  return bytes;
}

std::string fileBytes(const std::string& name) {
  std::ifstream file(name, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Replaces a file of that name. The bytes are padded with zeros up to `size` but not cut when they
// are longer, so a size of 0 writes them as given.
void makeFile(const std::string& name, const std::string& bytes, std::size_t size) {
  std::string whole = bytes;
  whole.resize(std::max(size, bytes.size()));
  std::ofstream(name, std::ios::binary) << whole;
}

struct MdFilesTest : testing::Test {
  CapturedOutput output;
  PrintedLines printed;
  TestFolder folder;

  void SetUp() override {
    std::filesystem::current_path(folder.file(""));
    std::int64_t NCDA = 10, NSF = 0, NWR = bufferSize;
    const std::array<std::int64_t, 4> sectorSizes{1, 1, 1, 1}, units{};
    const std::array<std::int64_t, 2> workFiles{10, 20};
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    OPEN00(NCDA, 4, NSF, NWR, {}, sectorSizes, workFiles, units, {});
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  void TearDown() override { std::filesystem::current_path("/"); }

  // Answers the status that MAOP02 leaves in its argument: EMPTY for a file newly begun, a
  // packet's keyword such as RESULTS or EXTEND when the head goes on after its first packets,
  // ERROR for a file that cannot be had, or else the status asked for.
  std::string open(std::int64_t number, std::string name, std::string status,
                   std::int64_t onUnit = unit) {
    std::int64_t NWS = 1;
    MAOP02(number, NWS, onUnit, name, status);
    return status;
  }
  void close(std::int64_t number) {
    MACL02(number);
    EXPECT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  std::int64_t takeError() { return std::exchange(DHSPAR.IERR, 0); }
  HalfWords read(std::int64_t number, std::int64_t at, std::int64_t count) {
    HalfWords values(count);
    HalfWordPosition position(at);
    MARS02(number, position, count, values);
    return values;
  }
  void write(std::int64_t number, std::int64_t at, const HalfWords& values) {
    HalfWordPosition position(at);
    MAWS02(number, position, std::ssize(values), values);
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // As older versions wrote them: without the number of a saving.
  static void forgetNumbers(std::initializer_list<const char*> files) {
    for (const char* name : files) {
      std::string bytes = fileBytes(name);
      // These are offsets in bytes: 16 and 36 are half-words 5 and 10, both inside the
      // identification, which covers half-words 1 to 10. Replacing four bytes by four keeps the
      // rest in place.
      for (const std::size_t half : {16, 36}) bytes.replace(half, 4, 4, '\0');
      makeFile(name, bytes, 0);
    }
  }
  // File 1, a.kin, goes on in file 2. Its head is extended as the layer above does it, in place of
  // the end of its chain.
  void makeExtended(const std::string& extension) {
    constexpr std::int64_t limit = 256;
    open(1, "a.kin", "NEW");
    open(2, extension, "NEW", -unit);
    // This is the start of IEND. The new packets begin there and overwrite it, and `at` is carried
    // from one to the next, so a new IEND has to come last.
    HalfWordPosition at = readHeadChain(1).last.start;
    HalfWords contents(4 + maximumTextElements);
    contents[0] = limit;
    const std::span name = std::span(contents).subspan(4);
    contents.resize(4 + static_cast<std::size_t>(packText(extension, name)));
    writeHeadPacket(1, at, "EXTEND", contents);
    writeHeadPacket(1, at, "RESULTS", std::array{0, 0, 0, 0});
    writeHeadPacket(1, at, "IEND", std::array{0, 0, 0, 0});
    // The entry in memory is brought in line with the packets by hand: words up to 256 stay in
    // a.kin, and the link, positive while the extension is open, leads to number 2 for the rest.
    mdFile(1)->lengthLimit = limit;
    mdFile(1)->extensionLink = 2 * entryLength;
  }
};

// The head of a new file: identification, name, account, end of the chain.
constexpr std::string_view headOfNewFile =
    "03080000 'DARVIK  ' 07000000 00000000 01000000 02000000 22000000 00000000 00000000"
    "03080000 'FILENAME' 16000000 15500000"
    "'MODEL.KIN           ' '                    ' '                    ' '                    '"
    "03080000 'ALLOCATE' 15000000"
    "02000000 00000000 28000000 00000000 00000000 00000000 00000000 00000000 81000000 00000000"
    "01FEFFFF 1F000000 81000000 00000000 7E000000 00000000 00000000 00000000 00000000 00000000"
    "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000";

// A packet is three half-words of keyword, then a length that counts itself. FILENAME at half-word
// 11 with length 22 ends at 35, ALLOCATE at 36 with length 21 ends at 59, and IEND takes 60 to 67.
TEST_F(MdFilesTest, TheHeadOfANewFileByteForByte) {
  EXPECT_EQ(open(1, "MODEL.KIN", "NEW"), "EMPTY");
  EXPECT_EQ(MDIP02(1), 2);
  EXPECT_EQ(MDPR02(1), 1);
  EXPECT_EQ(NWSI02(1), 1);
  close(1);
  std::string head = typedBytes(headOfNewFile);
  // Guards the typed bytes themselves. 67 half-words fill 33.5 words, which is why the
  // identification gives 0x22, or 34, as the end of data.
  ASSERT_EQ(head.size(), 67 * 4U);
  std::string written = fileBytes("MODEL.KIN");
  ASSERT_GE(written.size(), head.size());
  head.resize(written.size());  // zeros behind it
  EXPECT_EQ(written, head);
}

TEST_F(MdFilesTest, OtherFirstPackets) {
  EXPECT_EQ(open(1, "U.KIN", "UNKNOWN", -unit), "EMPTY");
  close(1);
  EXPECT_EQ(fileBytes("U.KIN").substr(0, 72),
            typedBytes(
                "03080000 'UNKNOWN ' 07000000 00000000 01000000 02000000 09000000 00000000 00000000"
                "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000"));
  // Such a head is not read again: the file is as it came, with its head block readable.
  EXPECT_EQ(open(1, "U.KIN", "OLD"), "OLD");
  // The end of data is now the 128 words of the head block, not the 9 that the packet names.
  EXPECT_EQ(mdFile(1)->endOfData, bufferSize);
  close(1);

  // A scratch file leaves nothing behind.
  EXPECT_EQ(open(1, "S.KIN", "SCRATCH"), "EMPTY");
  const HeadChain chain = readHeadChain(1);
  ASSERT_EQ(chain.packets.size(), 2U);
  EXPECT_EQ(chain.packets[0].keyword, "SCRATCH");
  EXPECT_EQ(chain.packets[1].keyword, "ALLOCATE");
  EXPECT_TRUE(chain.complete);
  close(1);
  EXPECT_FALSE(std::filesystem::exists("S.KIN"));
}

// A block that a later command fills stands in another file: its own place is still a hole.
TEST_F(MdFilesTest, WhatFillsAHoleOfAScratchFileIsFound) {
  EXPECT_EQ(open(1, "S.KIN", "SCRATCH"), "EMPTY");
  constexpr std::int64_t zeros = 400'000;
  std::int64_t file = 1;
  IntegerPosition position = IAMI03(file, zeros);
  const std::int64_t first = position.value, filled = first + zeros / 2;
  ASSERT_GT(first, 0);
  MDCI02(1, position, zeros, 0);
  ASSERT_EQ(saveFile(1), 0);
  position = IntegerPosition(filled);
  MAWI02(1, position, 1, std::vector<std::int64_t>{7});
  ASSERT_EQ(saveFile(1), 0);
  // From the quarter point the search must not run past the 7, though it may stop earlier. From
  // the three-quarter point nothing but zeros follows, so there it has to move on.
  EXPECT_LE(nextWrittenInteger(1, IntegerPosition(first + zeros / 4)).value, filled);
  EXPECT_GT(nextWrittenInteger(1, IntegerPosition(filled + zeros / 4)).value, filled + zeros / 4);
  close(1);
}

// Tables with few entries are large: zeros on one that is gone must not fill the disk.
TEST_F(MdFilesTest, ClearingTakesNoRoomWhereNothingWasWritten) {
  EXPECT_EQ(open(1, "S.KIN", "SCRATCH"), "EMPTY");
  constexpr std::int64_t zeros = 400'000;
  std::int64_t file = 1;
  const IntegerPosition first = IAMI03(file, zeros), filled = first + zeros / 2;
  IntegerPosition position = first;
  MDCI02(1, position, zeros, 0);
  position = filled;
  MAWI02(1, position, 1, std::vector<std::int64_t>{7});
  ASSERT_EQ(saveFile(1), 0);
  position = first;
  MDCI02(1, position, zeros, 0);
  EXPECT_EQ(position.value, first.value + zeros);
  std::vector<std::int64_t> number{1};
  position = filled;
  MARI02(1, position, 1, number);
  EXPECT_EQ(number[0], 0);
  const IntegerPosition inHole = first + zeros / 4;
  EXPECT_GT(nextWrittenInteger(1, inHole).value, inHole.value);
  close(1);
}

TEST_F(MdFilesTest, FilesOfTheStartGetAHead) {
  std::int64_t NCDA = 10, NSF = 0, NWR = bufferSize;
  const std::array<std::int64_t, 2> sectorSizes{1, 64}, units{41, 0}, workFiles{10, 20};
  OPEN00(NCDA, 2, NSF, NWR, {}, sectorSizes, workFiles, units, {});
  ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  // Text shows as little-endian numbers: 0x41524353 is SCRA. SCRATCH with length 6 takes
  // half-words 1 to 9 and ALLOCATE with length 21 takes 10 to 33, so IEND is looked for at 34.
  // Number 2 has unit 0 and gets no head.
  EXPECT_EQ(read(1, 1, 13),
            (HalfWords{2051, 0x41524353, 0x20484354, 6, 0, 2001, 2, 0, 0,   // SCRATCH
                       2051, 0x4F4C4C41, 0x45544143, 21}));                 // ALLOCATE
  EXPECT_EQ(read(1, 34, 4), (HalfWords{2051, 0x444E4549, 0x20202020, 5}));  // IEND
  EXPECT_FALSE(mdFile(2)->isEstablished());
}

TEST_F(MdFilesTest, AFileTypedByHandIsRead) {
  // The chain goes on behind the data, as it does when the head block was full.
  std::string bytes = typedBytes(
      "03080000 'DARVIK  ' 07000000 00000000 01000000 02000000 2C010000 00000000 00000000"
      "03080000 'ALLOCATE' 15000000"
      "02000000 00000000 0F000000 00000000 91000000 00000000 99000000 00000000 2D010000 00000000"
      "00100000 00000000 81000000 00000000 7E000000 00000000 00000000 00000000 00000000 00000000"
      "03080000 'IEXT    ' 05000000 00000000 15020000 00000000 14000000");
  // IEXT points to half-word 0x215, or 533. Filling up to 532 half-words makes the next typed
  // packet start exactly there.
  bytes.resize((0x215 - 1) * 4);
  bytes += typedBytes(
      "03080000 'RESULTS ' 05000000 01000000 05010000 00000000 00000000"
      "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
  makeFile("old.kin", bytes, 300 * 8);

  EXPECT_EQ(open(2, "old.kin", "OLD"), "RESULTS") << printed.text();
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_EQ(mdFile(2)->endOfData, 300);
  EXPECT_EQ(mdFile(2)->precision, 2001);
  const AllocationAccount& account = *allocationAccount(2);
  EXPECT_EQ(account.state, 2);
  EXPECT_EQ(account.freeAreas.largest().START, 0x91);
  EXPECT_EQ(account.freeAreas.largest().END, 0x99);
  EXPECT_EQ(account.IPL1, 301);
  const HeadChain chain = readHeadChain(2);
  // These are DARVIK, ALLOCATE, IEXT and RESULTS; IEND is kept apart in `last`. RESULTS with
  // length 5 takes eight half-words, which puts IEND at 0x215 + 8.
  ASSERT_EQ(chain.packets.size(), 4U);
  EXPECT_EQ(chain.packets.back().keyword, "RESULTS");
  EXPECT_EQ(chain.last.keyword, "IEND");
  EXPECT_EQ(chain.last.start.value, 0x215 + 8);

  // Half-word 800 is the second half of word 400, so closing has to raise the end of data from 300
  // to 400, or 0x190. It stands in half-words 8 and 9, from byte 28 on.
  write(2, 2 * 400, {5});
  close(2);
  EXPECT_EQ(fileBytes("old.kin").substr(28, 8),
            typedBytes("90010000 00000000"));  // the new end of data
}

// An identification of length 3 gives its end in half-words: 0x259 is 601, which rounds up to 301
// words. The account's 0x25B, or 603, is the first half of word 302. Closing keeps this form, with
// 700 as 0x2BC.
TEST_F(MdFilesTest, AnOlderFileWithShortIntegers) {
  // Half-words are counted: 601 written, areas from half-word 601 on.
  const std::string bytes = typedBytes(
      "03080000 'DARVIK  ' 03000000 59020000 01000000"
      "03080000 'ALLOCATE' 15000000"
      "02000000 0B000000 00000000 00000000 5B020000 FF0F0000 01010000 00000000 00000000 00000000"
      "00000000 00000000 00000000 00000000 00000000 00000000 00000000 00000000 00000000 00000000"
      "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
  makeFile("short.kin", bytes, 301 * 8);
  EXPECT_EQ(open(1, "short.kin", "OLD"), "OLD") << printed.text();
  EXPECT_EQ(MDIP02(1), 1);
  EXPECT_EQ(mdFile(1)->endOfData, 301);
  EXPECT_EQ(allocationAccount(1)->IPL1, 302);
  write(1, 700, {1});
  close(1);
  EXPECT_EQ(fileBytes("short.kin").substr(12, 12), typedBytes("03000000 BC020000 01000000"));

  // The next file under this number is none of the old kind.
  EXPECT_EQ(open(1, "fresh.kin", "SCRATCH"), "EMPTY");
  EXPECT_EQ(MDIP02(1), 2);
}

TEST_F(MdFilesTest, AnOlderFileWhoseChainGoesOnElsewhere) {
  // In this form the target of IEXT is a single half-word, 0x12D or 301, and the one behind it is
  // not zero. Taken together as one 64-bit number they would point far outside the file.
  std::string bytes = typedBytes(
      "03080000 'DARVIK  ' 03000000 59020000 01000000"
      "03080000 'IEXT    ' 05000000 00000000 2D010000 0D000000 00000000");
  bytes.resize((0x12D - 1) * 4);
  bytes += typedBytes(
      "03080000 'RESULTS ' 05000000 01000000 05010000 00000000 00000000"
      "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
  makeFile("short.kin", bytes, 301 * 8);
  EXPECT_EQ(open(1, "short.kin", "OLD"), "RESULTS") << printed.text();
  EXPECT_EQ(MDIP02(1), 1);
}

TEST_F(MdFilesTest, AnExtensionTypedByHandIsRead) {
  // 256 words, the last two of which hold 1 to 4; the next two are the first behind the other head.
  std::string first = typedBytes(
      "03080000 'DARVIK  ' 07000000 00000000 01000000 02000000 00010000 00000000 00000000"
      "03080000 'EXTEND  ' 08000000 00010000 00000000 00000000 00000000 03050000 'b.kin   '"
      "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
  // 254 words and four half-words make 256 words, the limit in the EXTEND packet. Half-words 509
  // to 512 are thus the last of a.kin, and 513 is found as half-word 257 of b.kin, behind its head
  // block of 128 words.
  first.resize(254 * 8);
  makeFile("a.kin", first + typedBytes("01000000 02000000 03000000 04000000"), 0);
  std::string second = typedBytes(
      "03080000 'DARVIK  ' 07000000 00000000 01000000 02000000 82000000 00000000 00000000"
      "03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
  second.resize(bufferSize * 8);
  makeFile("b.kin", second + typedBytes("05000000 06000000 07000000 08000000"), 0);

  // A negative link tells which number the extension is to take when the file is opened, here 2.
  mdFile(1)->extensionLink = -2 * entryLength;
  EXPECT_EQ(open(1, "a.kin", "OLD"), "EXTEND") << printed.text();
  EXPECT_EQ(mdFile(1)->lengthLimit, 256);
  EXPECT_EQ(read(1, 509, 8), (HalfWords{1, 2, 3, 4, 5, 6, 7, 8}));
  // Half-words 515 to 518 are words 258 and 259, which stand in b.kin as words 130 and 131. Its
  // end of data rises from 0x82 to 0x83, and a.kin keeps its last four numbers.
  write(1, 515, {9, 10, 11, 12});
  close(1);
  EXPECT_EQ(fileBytes("a.kin").substr(254 * 8), typedBytes("01000000 02000000 03000000 04000000"));
  EXPECT_EQ(fileBytes("b.kin").substr(28, 8), typedBytes("83000000 00000000"));
  EXPECT_EQ(fileBytes("b.kin").substr(bufferSize * 8, 24),
            typedBytes("05000000 06000000 09000000 0A000000 0B000000 0C000000"));
}

TEST_F(MdFilesTest, IdentificationsOfEveryLengthKeepTheEndOfData) {
  for (std::int32_t length = 3; length <= 10; ++length) {
    SCOPED_TRACE(length);
    // The length, the end where the older forms have it, words a value, integer type, the end.
    HalfWords block{length, length == 3 ? 600 : length == 4 ? 300 : 0, 1, 2, 300};
    // The length counts itself, so the block has that many half-words. Length 3 leaves 600, an end
    // in half-words; length 4 leaves 300 in the same place, in words; from 5 on the end stands in
    // the fifth place, with zeros behind it.
    block.resize(length);
    std::string bytes = typedBytes("03080000 'DARVIK  '");
    bytes.append(reinterpret_cast<const char*>(block.data()), block.size() * 4);
    const std::string behind =
        typedBytes("03080000 'IEND    ' 05000000 00000000 00000000 00000000 00000000");
    makeFile("a.kin", bytes + behind, 300 * 8);
    EXPECT_EQ(open(1, "a.kin", "OLD", -unit), "OLD") << printed.text();
    EXPECT_EQ(mdFile(1)->endOfData, 300);
    write(1, 2 * 400, {5});
    close(1);
    // IEND directly follows the identification, so an end of data written to a place that this
    // length does not have would damage it.
    EXPECT_EQ(fileBytes("a.kin").substr(bytes.size(), behind.size()), behind);
    EXPECT_EQ(open(1, "a.kin", "OLD", -unit), "OLD");
    EXPECT_EQ(mdFile(1)->endOfData, 400);
    EXPECT_EQ(read(1, 2 * 400, 1), HalfWords{5});
    close(1);
  }
}

TEST_F(MdFilesTest, DataSurvivesCloseAndFlush) {
  EXPECT_EQ(open(1, "a.kin", "NEW"), "EMPTY");
  std::int64_t number = 1;
  const HalfWordPosition area = IAMS03(number, 1000);
  HalfWords values(1000);
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = static_cast<std::int32_t>(i * i);
  write(1, area.value, values);
  FLSH02(1);
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_EQ(open(2, "a.kin", "READ"), "READ");  // complete on disk while it is still open
  EXPECT_EQ(read(2, area.value, 1000), values);
  EXPECT_EQ(mdFile(2)->endOfData, mdFile(1)->endOfData);
  const std::int64_t next = allocationAccount(1)->IPL1;
  close(2);
  close(1);
  EXPECT_EQ(open(3, "a.kin", "OLD"), "OLD");
  EXPECT_EQ(read(3, area.value, 1000), values);
  EXPECT_EQ(allocationAccount(3)->IPL1, next);
  close(0);
  EXPECT_FALSE(mdFile(3)->isEstablished());

  // A new file takes the name; the old one is its backup.
  EXPECT_EQ(open(1, "a.kin", "NEW"), "EMPTY");
  EXPECT_EQ(open(2, "a.kin.bak", "OLD"), "OLD");
  EXPECT_EQ(read(2, area.value, 1000), values);
}

TEST_F(MdFilesTest, AClosedFileIsWrittenAlsoAfterAnEarlierError) {
  for (const std::int64_t closing : {std::int64_t{1}, std::int64_t{0}}) {
    EXPECT_EQ(open(1, "a.kin", "NEW"), "EMPTY");
    write(1, 1001, {1, 2, 3});
    // Stands for the error of an earlier command. The close has to write the file all the same and
    // leave this code in place.
    DHSPAR.IERR = -3;
    MACL02(closing);
    EXPECT_EQ(takeError(), -3);
    EXPECT_EQ(open(1, "a.kin", "OLD"), "OLD") << printed.text();
    EXPECT_EQ(read(1, 1001, 3), (HalfWords{1, 2, 3}));
    close(1);
  }
}

TEST_F(MdFilesTest, AFailedWriteIsTold) {
  for (const std::int64_t closing : {std::int64_t{1}, std::int64_t{0}}) {
    // On Linux a write to /dev/full fails as on a full device. The words wait in a buffer first,
    // so `write` succeeds and the failure comes up in the close.
    open(1, "/dev/full", "ANY", -unit);
    open(2, "b.kin", "NEW");
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
    write(1, 1, {1, 2, 3});
    write(2, 1001, {1, 2, 3});
    MACL02(closing);
    EXPECT_LT(takeError(), 0);
    EXPECT_FALSE(mdFile(1)->isEstablished());
    // Closing 0 takes file 2 along, closing 1 leaves it open. Either way its words have to reach
    // the disk despite the failure of file 1.
    if (closing != 0) close(2);
    EXPECT_EQ(open(2, "b.kin", "OLD"), "OLD");
    EXPECT_EQ(read(2, 1001, 3), (HalfWords{1, 2, 3}));
    close(2);
  }
}

TEST_F(MdFilesTest, AFileOpenedAnyKeepsItsFirstWords) {
  // Four half-words that could be a packet, were they not the user's numbers.
  const std::string bytes = typedBytes(
      "03080000 'MYDATA  ' 07000000 01000000 02000000 02000000 03000000 04000000 05000000");
  makeFile("any", bytes, 2000);
  EXPECT_EQ(open(1, "any", "ANY", -unit), "ANY");
  write(1, 401, {1});
  FLSH02(1);
  close(1);
  EXPECT_EQ(fileBytes("any").substr(0, bytes.size()), bytes);

  // What lies behind the words written stays there, in a data base file too.
  open(1, "a.kin", "NEW");
  write(1, 3001, {1, 2});
  close(1);
  // Opened this way the head is left alone. The write ends at word 501 and must not lower the end
  // of data, which has to go on covering word 1501.
  open(1, "a.kin", "ANY", -unit);
  write(1, 1001, {7, 8});
  close(1);
  EXPECT_EQ(open(1, "a.kin", "OLD"), "OLD");
  EXPECT_EQ(read(1, 3001, 2), (HalfWords{1, 2}));
  EXPECT_EQ(read(1, 1001, 2), (HalfWords{7, 8}));
}

TEST_F(MdFilesTest, AFileOfDirectTransfersHasNoHead) {
  HalfWords values(128, 3);
  for (const char* status : {"NEW", "OLD", "READ"}) {
    std::string name = "d", returned = status;
    std::int64_t NWS = -64;
    MAOP02(1, NWS, -unit, name, returned);
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
    EXPECT_EQ(NWS, -64);
    EXPECT_EQ(returned, status);
    // Only the first round writes; the other two read what the disk kept. Half-words 129 to 256
    // are words 65 to 128, the second sector of 64.
    if (returned == "NEW") write(1, 129, values);
    EXPECT_EQ(read(1, 129, 128), values);
    close(1);
  }
}

TEST_F(MdFilesTest, AnExtensionIsOpenedClosedAndProtectedWithItsFile) {
  makeExtended("a.kin2");
  HalfWords values(600);
  for (std::size_t i = 0; i < values.size(); ++i) values[i] = static_cast<std::int32_t>(i);
  // Crosses the limit of 256 words: half-words 301 to 512 stay in a.kin, and the other 388 of the
  // 600 go to the extension.
  write(1, 301, values);
  close(1);
  EXPECT_FALSE(mdFile(2)->isEstablished());
  EXPECT_EQ(mdFile(1)->extensionLink, -2 * entryLength);

  mdFile(2)->unit = 32;
  EXPECT_EQ(open(1, "a.kin", "OLD"), "RESULTS") << printed.text();
  EXPECT_EQ(read(1, 301, 600), values);
  close(1);

  EXPECT_EQ(open(1, "a.kin", "READ"), "RESULTS");
  EXPECT_LT(mdFile(2)->lengthLimit, 0);
  EXPECT_EQ(read(1, 301, 600), values);
  close(1);

  // Without its extension the file cannot be opened, and nothing stays open.
  std::filesystem::rename("a.kin2", "elsewhere");
  EXPECT_EQ(open(1, "a.kin", "OLD"), "ERROR");
  EXPECT_EQ(takeError(), -11);
  EXPECT_FALSE(mdFile(1)->isEstablished());
  std::filesystem::rename("elsewhere", "a.kin2");
  EXPECT_EQ(open(1, "a.kin", "OLD"), "RESULTS") << printed.text();
}

// Nothing but its place tells whether a file without a number belongs to the data base: one that
// was sent can name any file of its reader.
TEST_F(MdFilesTest, AnExtensionElsewhereIsOnlyReadWhenItHasNoNumber) {
  std::filesystem::create_directory("sub");
  makeExtended("sub/a.kin2");
  write(1, 301, HalfWords(600, 7));
  close(1);
  mdFile(2)->unit = 32;
  EXPECT_EQ(open(1, "a.kin", "OLD"), "RESULTS") << printed.text();
  close(1);
  // From here on the place decides: an extension in another folder is refused for OLD but accepted
  // for READ, and moving it beside a.kin makes OLD work again, although EXTEND was written with
  // sub/a.kin2.
  forgetNumbers({"a.kin", "sub/a.kin2"});
  EXPECT_EQ(open(1, "a.kin", "OLD"), "ERROR");
  EXPECT_NE(MDFILES.refusal.find("is in another folder than a.kin"), std::string::npos)
      << MDFILES.refusal;
  takeError();
  EXPECT_EQ(open(1, "a.kin", "READ"), "RESULTS") << printed.text();
  close(1);
  std::filesystem::rename("sub/a.kin2", "a.kin2");
  EXPECT_EQ(open(1, "a.kin", "OLD"), "RESULTS") << printed.text();
}

TEST_F(MdFilesTest, ACopyOfAnOlderFileLeavesTheExtensionToTheOriginal) {
  makeExtended("a.kin2");
  write(1, 301, HalfWords(600, 7));
  close(1);
  forgetNumbers({"a.kin", "a.kin2"});
  // The copy has the same head and so names the same extension. If both were written, two files
  // would share one extension, so the copy is refused while the original is there.
  std::filesystem::copy_file("a.kin", "copy.kin");
  mdFile(2)->unit = 32;
  EXPECT_EQ(open(1, "copy.kin", "OLD"), "ERROR");
  EXPECT_NE(MDFILES.refusal.find("copy.kin is a copy that shares"), std::string::npos)
      << MDFILES.refusal;
  takeError();
  EXPECT_EQ(open(1, "a.kin", "OLD"), "RESULTS") << printed.text();
  close(1);
  std::filesystem::remove("copy.kin");
  // This name differs from the one in the head too, but no original stands beside the file any
  // more, so it keeps its extension.
  std::filesystem::rename("a.kin", "renamed.kin");
  EXPECT_EQ(open(1, "renamed.kin", "OLD"), "RESULTS") << printed.text();
}

TEST_F(MdFilesTest, RefusedOpens) {
  open(1, "a.kin", "NEW");
  // `returned` separates two kinds of refusal: a wrong argument leaves the status as it was, while
  // a file that cannot be had turns it into ERROR.
  const struct {
    std::int64_t number, sectorSize;
    const char *name, *status, *returned;
    std::int64_t code;
    const char* text;
  } cases[] = {
      {0, 1, "b", "NEW", "NEW", -202, " *** FILE NUMBER IS WRONG"},
      {5, 1, "b", "NEW", "NEW", -202, "MAXIMUM       4"},
      {1, 1, "b", "NEW", "NEW", -208, " *** File is open, IFILE:    1"},
      {2, 0, "b", "NEW", "NEW", -206, "*** NWS=0 I="},
      {2, 1, "missing", "OLD", "ERROR", -11, "     File not found."},
      {2, 1, "no/such/folder", "NEW", "ERROR", -11, "     File not found."},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    std::string name = c.name, status = c.status;
    std::int64_t NWS = c.sectorSize;
    MAOP02(c.number, NWS, unit, name, status);
    EXPECT_EQ(takeError(), c.code);
    EXPECT_EQ(status, c.returned);
    EXPECT_TRUE(printed.has(c.text)) << printed.text();
  }
  EXPECT_TRUE(mdFile(1)->isOpen());
  MACL02(2);
  EXPECT_EQ(takeError(), 209);
  MACL02(5);
  EXPECT_EQ(takeError(), -201);
  EXPECT_EQ(open((std::int64_t{1} << 30) + 3, "c.kin", "NEW"), "EMPTY");
  EXPECT_TRUE(mdFile(3)->isOpen());
}

// Half-words of a good head, one of them wrong.
TEST_F(MdFilesTest, ADamagedHeadIsRefused) {
  std::string good = typedBytes(headOfNewFile);
  const auto patched = [&](std::int64_t halfWord, std::int32_t value) {
    std::string bytes = good;
    std::memcpy(bytes.data() + 4 * (halfWord - 1), &value, 4);
    return bytes;
  };
  good = patched(8, 500);  // end of data
  makeFile("good", good, 4000);
  ASSERT_EQ(open(1, "good", "OLD"), "OLD") << printed.text();
  close(1);
  // The end of data is a 64-bit number in half-words 8 and 9, so -1 in the upper half makes it
  // negative and 99 makes it huge. Half-word 14 is the length of FILENAME, which starts at 11;
  // ALLOCATE starts at 36.
  const struct {
    std::int64_t halfWord;
    std::int32_t value;
  } cases[] = {
      {4, 2},     {4, 11},  {4, 0},  // identification: its length
      {7, 3},     {6, -1},  {6, 5000},
      {9, -1},    {9, 99},                  // integer type, words a value, end of data
      {14, 0},    {14, -5}, {14, 1 << 30},  // packets that do not move on, or leave the data
      {11, 2050}, {36, 77},                 // no text record where a packet must be
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << "half-word " << c.halfWord << " = " << c.value);
    const std::string bytes = patched(c.halfWord, c.value);
    makeFile("bad", bytes, 4000);
    EXPECT_EQ(open(1, "bad", "OLD"), "ERROR");
    EXPECT_EQ(takeError(), -204) << printed.text();
    EXPECT_FALSE(mdFile(1)->isEstablished());
    EXPECT_EQ(fileBytes("bad").substr(0, bytes.size()), bytes);
  }
  // A continuation that leads back, nowhere, or out of the file.
  for (const std::int32_t target : {1, 60, 0, -7, 1 << 30}) {
    SCOPED_TRACE(target);
    // 59 half-words keep what stands before IEND, and IEXT takes its place at 60. Target 60 is
    // then the packet itself and 1 the start of the chain; followed without a check, either would
    // go round for ever.
    std::string bytes =
        good.substr(0, 59 * 4) + typedBytes("03080000 'IEXT    ' 05000000 00000000");
    bytes.append(reinterpret_cast<const char*>(&target), 4).append(8, '\0');
    makeFile("ring", bytes, 4000);
    EXPECT_EQ(open(1, "ring", "OLD", -unit), "ERROR");
    EXPECT_EQ(takeError(), -204);
  }
}

TEST_F(MdFilesTest, ATruncatedFileIsReadAsFarAsItGoes) {
  open(1, "a.kin", "NEW");
  write(1, 501, {1, 2});
  write(1, 5001, {3, 4});
  close(1);
  // 1000 words remain. Half-words 501 and 502 are word 251 and survive; 5001 and 5002 are word
  // 2501 and are gone, although the head still counts them.
  std::filesystem::resize_file("a.kin", 8 * 1000);
  EXPECT_EQ(open(1, "a.kin", "OLD"), "OLD");
  EXPECT_TRUE(output.has("IS CUT OFF")) << output.text();
  EXPECT_TRUE(output.has("Only Reading is allowed from existing file"));
  EXPECT_EQ(read(1, 501, 2), (HalfWords{1, 2}));
  read(1, 5001, 2);
  EXPECT_EQ(takeError(), -3);  // not zeros
}

TEST_F(MdFilesTest, RandomDamageNeitherHangsNorCrashes) {
  open(1, "a.kin", "NEW");
  std::int64_t number = 1;
  write(1, IAMS03(number, 500).value, HalfWords(500, 7));
  close(1);
  const std::string good = fileBytes("a.kin");
  std::mt19937 random(11);
  int refused = 0;
  for (int round = 0; round < 600; ++round) {
    std::string bytes = good;
    for (int i = 0; i < 1 + round % 4; ++i) {
      // 268 bytes are the 67 half-words of the head, so the damage stays there and the data behind
      // it is whole.
      const std::size_t at = random() % 268;
      bytes[at] = static_cast<char>(random() % 3 == 0 ? 0 : random());
    }
    makeFile("bad", bytes, 0);
    const std::string status = open(1, "bad", round % 2 == 0 ? "OLD" : "READ");
    if (DHSPAR.IERR < 0) ++refused;
    // Damage that passes the checks is then put to use: space is taken, words are written and
    // read, and the chain is walked. Errors are allowed here, so the asserting `write` is not
    // used.
    if (takeError() == 0) {
      HalfWordPosition position = IAMS03(number, 10);
      DHSPAR.IERR = 0;
      if (position.value > 0) MAWS02(1, position, 10, HalfWords(10));
      read(1, 201, 50);
      readHeadChain(1);
    }
    DHSPAR.IERR = 0;
    MACL02(1);
    takeError();
    if (round % 100 == 0) printed.take();
  }
  EXPECT_GT(refused, 50);
}

}  // namespace
}  // namespace quandel
