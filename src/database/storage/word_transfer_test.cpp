/*
 * Runs the transfer routines against temporary files and checks the data, the moved positions and
 * the error codes. A test calls start() before its first transfer, then often changes the entry of
 * a file directly (limit, extension link, precision, sector size) to bring about the case it
 * wants. Every transfer reports through the shared DHSPAR.IERR, and a code left there stops the
 * next one, so an expected failure is collected with takeError() before the test goes on.
 * Half-word positions count from 1, two to a file word: word w holds half-words 2w-1 and 2w.
 */
#include "database/storage/word_transfer.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "database/storage/buffer_pool.h"
#include "testing/data_file.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

using HalfWords = std::vector<std::int32_t>;
using Integers = std::vector<std::int64_t>;

constexpr std::int64_t blockLength = 16;

struct WordTransferTest : testing::Test {
  PrintedLines printed;
  TestFolder folder;

  // Data base files 1 to `count` with a pool of small blocks, so that transfers cross many of them.
  void start(int count = 1) {
    // The sizes must stand in DHSPAR before files are established and BUOP01 opens the pool.
    DHSPAR.NWR = blockLength;
    DHSPAR.LENGT = 2000;
    DHSPAR.DIRTRA = 64;
    for (int number = 1; number <= count; ++number) {
      ASSERT_GT(establishFile(number, folder.file("file" + std::to_string(number)), 1), 0);
    }
    BUOP01();
    ASSERT_EQ(DHSPAR.IERR, 0);
  }
  MdFileEntry& file(std::int64_t number = 1) { return *mdFile(number); }

  // Reads from file 1 and checks the position as well: moved by count on success, unchanged when
  // IERR is negative. The -99 shows elements that a transfer failed to fill.
  HalfWords readHalfWords(std::int64_t at, std::int64_t count) {
    HalfWords result(count, -99);
    HalfWordPosition position(at);
    MARS02(1, position, count, result);
    EXPECT_EQ(position.value, DHSPAR.IERR < 0 ? at : at + count);
    return result;
  }
  void writeHalfWords(std::int64_t at, const HalfWords& values) {
    HalfWordPosition position(at);
    MAWS02(1, position, std::ssize(values), values);
    EXPECT_EQ(position.value, DHSPAR.IERR < 0 ? at : at + std::ssize(values));
  }
  // Returns the code and clears it in one step, so that the next transfer is not held back by it.
  std::int64_t takeError() { return std::exchange(DHSPAR.IERR, 0); }
};

TEST_F(WordTransferTest, HalfWordsKeepTheirNeighbours) {
  start();
  writeHalfWords(1, {1, 2, 3});
  // Three half-words need two words; the upper half of word 2 is filled up with 0.
  EXPECT_EQ(file().endOfData, 2);
  EXPECT_EQ(readHalfWords(1, 4), (HalfWords{1, 2, 3, 0}));  // the rest of a new word is 0
  writeHalfWords(2, {20});
  // Half-word 4 is the upper half of word 2, half-word 5 opens word 3. The transfer therefore
  // completes an old word and starts a new one, and must keep the 3 next to it.
  writeHalfWords(4, {40, 50});
  EXPECT_EQ(readHalfWords(1, 6), (HalfWords{1, 20, 3, 40, 50, 0}));
  writeHalfWords(5, {51});
  EXPECT_EQ(readHalfWords(2, 5), (HalfWords{20, 3, 40, 51, 0}));

  // The first half-word is the lower half of the file word.
  Integers words(1);
  IntegerPosition position(1);
  MARI02(1, position, 1, words);
  EXPECT_EQ(words[0], 1 + (std::int64_t{20} << 32));
  EXPECT_EQ(position.value, 2);
}

// Transfers of every kind against one plain array, on a file that goes on in two others.
TEST_F(WordTransferTest, WhatWasWrittenIsReadThroughAllRoutinesAndExtensions) {
  start(3);
  // A link is the number of the next file times 19. File 1 takes words 1 to 100, file 2 the next
  // ones up to its own limit, file 3 the rest.
  file(1).extensionLink = 19 * 2;
  file(1).lengthLimit = 100;
  file(2).extensionLink = 19 * 3;
  file(2).lengthLimit = 40;
  // The fixed seed makes each run repeat the same steps, so a failure can be reproduced.
  std::mt19937 random(5);
  // The limit itself is included: upTo(2) gives 0, 1 or 2.
  const auto upTo = [&](std::int64_t limit) {
    return static_cast<std::int64_t>(random() % static_cast<unsigned>(limit + 1));
  };
  constexpr std::int64_t words = 300;
  Integers model(words);
  // The shift spreads the random bits over both halves of the word, so mixed-up halves are
  // noticed.
  for (auto& word : model) word = static_cast<std::int64_t>(random()) << 20;
  // The heads of the extensions are theirs, and the first file is not full to its limit at first.
  Integers head(blockLength, 7);
  for (const std::int64_t number : {2, 3}) {
    IntegerPosition position(1);
    MAWI02(number, position, blockLength, head);
  }
  IntegerPosition all(1);
  MAWI02(1, all, words, model);
  ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  ASSERT_EQ(all.value, words + 1);
  EXPECT_EQ(file(1).endOfData, 100);
  EXPECT_EQ(file(2).endOfData, 40);
  // File 2 offers 40 - 16 = 24 words behind its head, so 300 - 100 - 24 = 176 words go to file 3,
  // which ends at 176 + 16 = 192.
  EXPECT_EQ(file(3).endOfData, words - 100 - (40 - blockLength) + blockLength);

  // Positions 3 and 4 both give index 1, the second word; the odd one takes its lower half, the
  // even one its upper half.
  const auto half = [&](std::int64_t position) -> std::int64_t {  // of the model, from 1
    const std::int64_t word = model[(position - 1) / 2];
    return static_cast<std::int32_t>(position % 2 != 0 ? word : word >> 32);
  };
  for (int step = 0; step < 5000; ++step) {
    // A count of 0 can come up and must pass without an error. With up to 100 words a transfer can
    // touch all three files: words 90 to 189 lie in file 1 up to 100, in file 2 up to 124, then in
    // file 3.
    const std::int64_t from = 1 + upTo(words - 1),
                       count = upTo(std::min<std::int64_t>(words - from + 1, 100));
    if (upTo(2) == 0) {
      Integers part(static_cast<std::size_t>(count));
      for (auto& word : part) word = static_cast<std::int64_t>(random()) << 20;
      IntegerPosition position(from);
      MAWI02(1, position, count, part);
      std::ranges::copy(part, model.begin() + (from - 1));
    } else if (upTo(1) == 0) {
      Integers part(static_cast<std::size_t>(count));
      IntegerPosition position(from);
      MARI02(1, position, count, part);
      ASSERT_TRUE(std::ranges::equal(part, std::span(model).subspan(from - 1, part.size())));
    } else {
      const std::int64_t start = 1 + upTo(2 * words - 1),
                         length = upTo(std::min<std::int64_t>(2 * words - start + 1, 90));
      const HalfWords part = readHalfWords(start, length);
      for (std::int64_t i = 0; i < length; ++i) ASSERT_EQ(part[i], half(start + i));
    }
    ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  }
  // Read through file 2 itself, its first block must still be the head: data coming over from file
  // 1 go behind it.
  Integers kept(blockLength);
  IntegerPosition position(1);
  MARI02(2, position, blockLength, kept);
  EXPECT_EQ(kept, head);
}

TEST_F(WordTransferTest, AnExtensionBeginsAtTheLengthLimitForReadsToo) {
  start(2);
  file(1).extensionLink = 19 * 2;
  file(1).lengthLimit = 100;
  writeHalfWords(1, HalfWords(20, 1));    // 10 of 100 words
  writeHalfWords(2 * 101 - 1, {11, 12});  // word 101: the first behind the extension's head
  ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  // The gap from word 11 to 100 stays unwritten, and the end of file 1 does not move although
  // later words exist in file 2.
  EXPECT_EQ(file(1).endOfData, 10);
  EXPECT_EQ(file(2).endOfData, blockLength + 1);
  EXPECT_EQ(readHalfWords(2 * 101 - 1, 2), (HalfWords{11, 12}));
  // Word 11 lies behind the data of file 1 but before its limit, so the read must fail and not go
  // on into file 2.
  readHalfWords(21, 2);  // never written
  EXPECT_EQ(takeError(), -3);
}

TEST_F(WordTransferTest, RealValues) {
  start();
  const std::vector<double> values{1.5, -2.25, 1e300};
  ValuePosition position(5);
  MAWT02(1, position, 3, values);
  EXPECT_EQ(position.value, 8);
  std::vector<double> read(3);
  position = ValuePosition(5);
  MARD02(1, position, 3, read);
  EXPECT_EQ(read, values);
  EXPECT_EQ(position.value, 8);

  const std::vector<float> reals{0.5F, 3.25F};
  // Starts in the upper half of word 1 and ends in the lower half of word 2, so neither word is
  // covered whole.
  HalfWordPosition at(2);
  MAWS02(1, at, 2, reals);
  std::vector<float> back(2);
  at = HalfWordPosition(2);
  MARS02(1, at, 2, back);
  EXPECT_EQ(back, reals);
}

TEST_F(WordTransferTest, RefusedTransfersMoveNothing) {
  start();
  writeHalfWords(1, HalfWords(8, 1));
  file().lengthLimit = 50;
  HalfWords array(8, 5);
  const struct {
    const char* what;
    bool write;
    std::int64_t file, at, count, limit, code;
    const char* text;
  } cases[] = {
      {"file 0", false, 0, 1, 1, 50, -2, "Error in input argument."},
      {"file beyond the last", true, 2, 1, 1, 50, -2, "Error in input argument."},
      {"negative count", false, 1, 1, -1, 50, -2, "Error in input argument."},
      {"position 0", false, 1, 0, 1, 50, -2, "Error in input argument."},
      {"more than the array holds", false, 1, 1, 9, 50, -2, "Error in input argument."},
      {"behind the data", false, 1, 8, 2, 50, -3, "Attempt to read outside written data."},
      {"far behind the data", false, 1, std::numeric_limits<std::int64_t>::max(), 1, 50, -3,
       "outside written data."},
      {"behind the limit", true, 1, 100, 2, 50, -4, "Attempt to write outside file limit."},
      {"not open", true, 1, 1, 1, 0, -218, "File is not open. IFILE    1"},
      {"protected", true, 1, 1, 1, -50, -219, "File is protected against writing. IFILE=    1"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    file().lengthLimit = c.limit;
    HalfWordPosition position(c.at);
    if (c.write) {
      MAWS02(c.file, position, c.count, array);
    } else {
      MARS02(c.file, position, c.count, array);
    }
    EXPECT_EQ(takeError(), c.code);
    EXPECT_EQ(position.value, c.at);
    EXPECT_TRUE(printed.has(c.text)) << printed.text();
    // The file holds ones and the array fives, so a read that had moved anything would show here.
    EXPECT_EQ(array, HalfWords(8, 5));
  }
  // Still the 4 words written at the start: refused writes have not lengthened the data.
  EXPECT_EQ(file().endOfData, 4);

  // Integers are protected in the same way.
  file().lengthLimit = -50;
  IntegerPosition integers(1);
  MAWI02(1, integers, 1, Integers{1});
  EXPECT_EQ(takeError(), -219);

  // A file may claim several words for a value: they need room, too.
  file().precision = 2003;
  std::vector<double> value(1);
  ValuePosition position(1);
  MARD02(1, position, 1, value);
  EXPECT_EQ(takeError(), -2);
  file().precision = 2000;
  MARD02(1, position, 1, value);
  EXPECT_EQ(takeError(), -8);

  // After an error nothing happens until the flag is cleared.
  printed.take();
  DHSPAR.IERR = -3;
  DHSPAR.IPSWMD = 5;
  HalfWordPosition at(1);
  MARS02(1, at, 1, array);
  EXPECT_TRUE(printed.take().empty());
  EXPECT_EQ(array[0], 5);
}

TEST_F(WordTransferTest, OlderFilesHoldTheirIntegersInFourBytes) {
  start();
  // With this precision integer positions count 4-byte elements, so integer 4 and half-word 4 are
  // the same place. The negative values also check that the sign survives the way through 4 bytes.
  file().precision = 1001;
  Integers values(2500);
  std::iota(values.begin(), values.end(), -1200);
  IntegerPosition position(4);
  MAWI02(1, position, 2500, values);
  EXPECT_EQ(position.value, 2504);
  EXPECT_EQ(readHalfWords(4, 2), (HalfWords{-1200, -1199}));
  Integers read(2500);
  position = IntegerPosition(4);
  MARI02(1, position, 2500, read);
  EXPECT_EQ(read, values);

  // A number that does not fit is refused, not cut.
  position = IntegerPosition(4);
  // 2^31 is one more than 4 bytes can hold with a sign. The 7 before it would fit, but must not be
  // written either.
  MAWI02(1, position, 2, Integers{7, std::int64_t{1} << 31});
  EXPECT_EQ(takeError(), -9);
  EXPECT_EQ(readHalfWords(4, 1), HalfWords{-1200});
}

TEST_F(WordTransferTest, AFillWritesEveryWord) {
  start();
  writeHalfWords(1, HalfWords(2 * 100, 3));
  IntegerPosition position(6);
  MDCI02(1, position, 90, 8);
  EXPECT_EQ(position.value, 96);
  Integers read(100), expected(100, 3 + (std::int64_t{3} << 32));
  // The fill covers words 6 to 95, that is indexes 5 to 94; five words on either side keep their
  // threes.
  std::fill_n(expected.begin() + 5, 90, 8);
  position = IntegerPosition(1);
  MARI02(1, position, 100, read);
  EXPECT_EQ(read, expected);

  position = IntegerPosition(1);
  MDCI02(1, position, 0, 1);
  EXPECT_EQ(DHSPAR.IERR, 0);
  file().lengthLimit = 0;
  // A fill reports a file that is not open as an input error, -2, where MAWS02 gives -218.
  MDCI02(1, position, 1, 1);
  EXPECT_EQ(takeError(), -2);
  EXPECT_EQ(position.value, 1);
}

TEST_F(WordTransferTest, ZerosBehindTheDataCostNoWriting) {
  // The physical file is longer than the data: what lies there is from an earlier life.
  const std::string name = folder.file("old");
  // The temporary stream closes at the end of the statement, so all 200 words are on disk before
  // the file is established.
  std::ofstream(name, std::ios::binary) << std::string(8 * 200, 'x');
  start();
  ASSERT_GT(establishFile(1, name, 2), 0);
  writeHalfWords(1, HalfWords(2 * 20, 3));
  constexpr std::int64_t count = 400'000'000;  // 3 GB
  IntegerPosition position(11);
  MDCI02(1, position, count, 0);
  ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  EXPECT_EQ(position.value, 11 + count);
  EXPECT_EQ(file().endOfData, 10 + count);
  // Words 11 to 20 held data, 21 to 200 hold the old bytes, and the rest lies behind the physical
  // file. The ranges cross these borders, 150 to 249 for one, and the last ends on the final word
  // filled.
  for (const std::int64_t at :
       {std::int64_t{11}, std::int64_t{150}, std::int64_t{100'000}, 10 + count - 99}) {
    Integers read(100, 1);
    IntegerPosition from(at);
    MARI02(1, from, 100, read);
    EXPECT_EQ(read, Integers(100)) << at;
  }
  EXPECT_EQ(readHalfWords(20, 1), HalfWords{3});
}

TEST_F(WordTransferTest, ZerosCostNoWritingInAnExtensionEither) {
  start(2);
  file(1).lengthLimit = 200;
  file(1).extensionLink = 19 * 2;
  writeHalfWords(1, HalfWords(2 * 100, 3));
  constexpr std::int64_t count = 400'000'000;  // 3 GB
  IntegerPosition position(91);
  MDCI02(1, position, count, 0);
  ASSERT_EQ(DHSPAR.IERR, 0) << printed.text();
  EXPECT_EQ(position.value, 91 + count);
  // The second range, words 150 to 249, crosses from file 1 into file 2 behind word 200.
  for (const std::int64_t at : {std::int64_t{91}, std::int64_t{150}, 90 + count - 99}) {
    Integers read(100, 1);
    IntegerPosition from(at);
    MARI02(1, from, 100, read);
    EXPECT_EQ(read, Integers(100)) << at;
  }
  EXPECT_EQ(readHalfWords(2 * 90 - 1, 1), HalfWords{3});
}

TEST_F(WordTransferTest, DirectFilesMoveWholeSectors) {
  start();
  file().sectorSize = -4;
  file().packet.sectorSize = 4;
  HalfWords values(10);
  std::iota(values.begin(), values.end(), 1);
  HalfWordPosition position(9);  // word 5
  MAWS02(1, position, 10, values);
  // Ten half-words fill words 5 to 9, but two sectors of 4 words are moved, up to word 12. The
  // position goes on by 16 half-words, not 10, which is why readHalfWords() can't be used here.
  EXPECT_EQ(position.value, 25);  // the sector behind word 9
  HalfWords read(10);
  position = HalfWordPosition(9);
  MARS02(1, position, 10, read);
  EXPECT_EQ(read, values);
  EXPECT_EQ(position.value, 25);
  position = HalfWordPosition(3);
  // Half-word 3 begins word 2, which is not the start of a sector; those are words 1, 5, 9 and so
  // on.
  MARS02(1, position, 1, read);
  EXPECT_EQ(takeError(), -5);
}

TEST_F(WordTransferTest, TextsOfTheOtherByteOrder) {
  start();
  // The 3 in the header is the length of the text in half-words, the header included; SWTX02
  // returns it. The header is already in the right order and stays as it is.
  const std::int32_t header = 3 + 256 * 8, abcd = 0x64636261, dcba = 0x61626364;
  HalfWords text{header, dcba, dcba};
  EXPECT_EQ(SWTX02(1, text), 0);
  // From here on file 1 counts as written in the other byte order; before, the text was left
  // alone.
  FSET00(1, 1);
  EXPECT_EQ(SWTX02(1, text), 3);
  EXPECT_EQ(text, (HalfWords{header, abcd, abcd}));

  // Texts follow four numbers; a damaged length ends the work.
  HalfWords record{9, 1, 2, 3, header, dcba, dcba, header, dcba, dcba};
  EXPECT_EQ(SWRC02("TDNODE  ", 1, record, 10), 0);
  EXPECT_EQ(record, (HalfWords{9, 1, 2, 3, header, abcd, abcd, header, abcd, abcd}));
  // A length of 0 or less would never lead on to a next text, and 200 points far behind the 6
  // half-words of the record.
  for (const std::int32_t damaged : {0, -5, 200}) {
    HalfWords broken{9, 1, 2, 3, damaged, dcba};
    EXPECT_EQ(SWRC02("TDNODE", 1, broken, 6), 0);
    EXPECT_EQ(broken.back(), dcba);
  }
  EXPECT_GT(SWRC02("GNODE", 1, record, 10), 0);
}

}  // namespace
}  // namespace quandel
