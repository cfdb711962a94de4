/*
 * Checks the card and record codec against a scratch file, in formatted and unformatted form. The
 * reading tests lay down literal lines and the writing tests look at raw lines or bytes, so
 * neither half of the codec vouches for the other; the round trips then join both. All tests share
 * one unit number, and whoever has written must rewind before reading. Whether numbers are narrow
 * or wide is passed with each call, so the slot's field width is left alone here.
 */
#include "database/results/interface_file_codec.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

constexpr int unit = 21;

// GoogleTest makes a new fixture for each test, so the slot starts afresh, while the unit behind
// it belongs to the process and is opened anew by each test.
class InterfaceFileCodecTest : public testing::Test {
 protected:
  ResultFileSlot file;

  // May be called repeatedly within a test: the slot is reset along with the file, so no count or
  // held record of the previous one is carried over. A failing ASSERT leaves only this helper, not
  // the test that called it.
  void open(ResultFileKind kind) {
    file = {};
    file.kind = kind;
    file.unit = unit;
    file.recordSize = 1024;
    ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch,
                       kind == ResultFileKind::Formatted ? RecordForm::Formatted
                                                         : RecordForm::Unformatted),
              0);
  }
  // The lines go through writeLine and not through writeCard, so damaged cards and foreign number
  // formats can be set up as well. The unit is left at the first line.
  void openCards(std::initializer_list<std::string_view> lines) {
    open(ResultFileKind::Formatted);
    for (const std::string_view line : lines) ASSERT_EQ(writeLine(unit, line), 0);
    ASSERT_EQ(rewindUnit(unit), 0);
  }
  // Rewinds first and stops at the first status other than 0, so the unit stands behind what was
  // read. A read error ends the text early and shows as a difference in the comparison.
  std::string lines() {
    std::string all, line;
    EXPECT_EQ(rewindUnit(unit), 0);
    while (readLine(unit, line) == 0) all += line + "\n";
    return all;
  }
  // Sizes are in bytes, one entry for each physical record, which shows how the codec cut a long
  // list.
  std::vector<std::size_t> recordSizes() {
    std::vector<std::size_t> sizes;
    std::vector<std::byte> record;
    EXPECT_EQ(rewindUnit(unit), 0);
    while (readRecord(unit, record) == 0) sizes.push_back(record.size());
    return sizes;
  }
};

// Lets the compiler deduce Number, which it cannot do from a vector where a span is wanted. The
// span owns nothing: a temporary vector lasts until the end of the full expression, which is long
// enough for the call it is passed to.
template <class Number>
std::span<const Number> numbers(const std::vector<Number>& list) {
  return list;
}

// Cards as they stand in the page on the format.
TEST_F(InterfaceFileCodecTest, CardsHaveTheirColumns) {
  open(ResultFileKind::Formatted);
  const std::vector<float> node{1001, 1, 6, 123456};
  const std::vector<double> member{6, 1, -0.1};
  ASSERT_EQ(writeCard(file, "GNODE", numbers(node), false), 0);
  ASSERT_EQ(writeCard(file, "RVSTRESS", numbers(member), true), 0);
  // Five numbers need two cards, four and one. The next call widens 0.1F to 8 bytes, so the wide
  // card shows the digits of the 4-byte value, 1.0000000149011612E-01.
  ASSERT_EQ(writeContinuation(file, numbers(std::vector<float>{1, 2, 3, 4, 0.1F}), false), 0);
  ASSERT_EQ(writeContinuation(file, numbers(std::vector<float>{0.1F}), true), 0);
  ASSERT_EQ(writeControlCard(file, "IEND", numbers(std::vector<float>(4)), 0, 16, 2), 0);
  // Eight blanks and a field of eight columns make up the 16 columns that each number of a control
  // card takes.
  ASSERT_EQ(writeControlCard(file, "FORMAT24", numbers(std::vector<float>{2, 24.16F}), 8, 8, 2), 0);
  ASSERT_EQ(writeTextLine(file, "Deck load", false), 0);
  // From column 1 the line is filled to 72 columns: 9 characters and 63 blanks.
  ASSERT_EQ(writeTextLine(file, "Deck load", true), 0);
  EXPECT_EQ(lines(),
            "GNODE     1.00100000E+03  1.00000000E+00  6.00000000E+00  1.23456000E+05\n"
            "RVSTRESS  6.0000000000000000E+00  1.0000000000000000E+00 -1.0000000000000001E-01\n"
            "          1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
            "          1.00000001E-01\n"
            "          1.0000000149011612E-01\n"
            "IEND                0.00            0.00            0.00            0.00\n"
            "FORMAT24            2.00           24.16\n"
            "        Deck load\n"
            "Deck load" +
                std::string(63, ' ') + "\n");
}

TEST_F(InterfaceFileCodecTest, ARecordIsReadInTheFormThatItShows) {
  // Narrow cards are offered to a reader that expects wide ones and the reverse; the numbers must
  // not depend on it. Absent fields give 0, whole numbers need no point, and an exponent may have
  // a D or no letter at all: 1.00000000+100 is 1e100.
  const struct {
    std::string_view card;
    bool wide;  // what the reader expects
    std::string_view name;
    std::array<double, 4> numbers;
  } cases[] = {
      {"GNODE     1.00100000E+03  1.00000000E+00 -6.00000000E+00  1.23456000E+05",
       false,
       "GNODE",
       {1001, 1, -6, 123456}},
      {"TDLOAD    4.00000000E+00  1.00000000E+00  1.08000000E+02  0.00000000E+00",
       true,
       "TDLOAD",
       {4, 1, 108, 0}},
      {"RVSTRESS  6.0000000000000000E+00 -1.0000000000000001E-01",
       true,
       "RVSTRESS",
       {6, -0.1, 0, 0}},
      {"RVSTRESS  6.0000000000000000E+00 -1.0000000000000001E-01",
       false,
       "RVSTRESS",
       {6, -0.1, 0, 0}},
      {"IEND                0.00            1.00            2.00            3.00",
       true,
       "IEND",
       {0, 1, 2, 3}},
      {"FORMAT16            2.00           16.80", true, "FORMAT16", {2, 16.8, 0, 0}},
      {"GNODE               1001               1               6          123456",
       false,
       "GNODE",
       {1001, 1, 6, 123456}},
      {"GCOORD    1.00000000+100  1.0000000D+01", false, "GCOORD", {1e100, 10, 0, 0}},
      {"IEND", false, "IEND", {0, 0, 0, 0}},
      {"", false, "", {0, 0, 0, 0}},
  };
  for (const auto& c : cases) {
    openCards({c.card});
    // The old name and the nines would remain visible if a short or blank card left its outputs
    // untouched.
    std::string name = "old";
    std::array<double, 4> read{9, 9, 9, 9};
    EXPECT_EQ(readCard<double>(file, name, read, c.wide), 0) << c.card;
    EXPECT_EQ(name, c.name);
    EXPECT_EQ(read, c.numbers) << c.card;
    // One line is one card, so nothing may be left over for a second read.
    EXPECT_EQ(readCard<double>(file, name, read, c.wide), ioEndOfFile);
  }
}

// Each damaged line is used up by the call that fails on it, so the next call starts one line
// further on. The GCOORD line is different: it is counted as read, hence 3, but stays held for the
// following readCard. The last call wants eight numbers, finds one card and then the end of the
// file.
TEST_F(InterfaceFileCodecTest, DamageIsAnsweredAndNotReadAsNumbers) {
  openCards({"GNODE     1.00000000E+00  1.0000x000E+00", "        ****************",
             "GCOORD    1.00000000E+00", "          1.00000000E+00"});
  std::string name;
  std::array<float, 4> first;
  std::array<float, 8> rest;
  EXPECT_EQ(readCard<float>(file, name, first, false), ioInputConversion);
  EXPECT_EQ(readContinuation<float>(file, rest, false), ioInputConversion);
  EXPECT_EQ(readContinuation<float>(file, rest, false), ioBadStructure) << "the next record begins";
  EXPECT_EQ(file.recordsRead, 3);
  EXPECT_EQ(readCard<float>(file, name, first, false), 0);
  EXPECT_EQ(name, "GCOORD");
  EXPECT_EQ(readContinuation<float>(file, rest, false), ioEndOfFile);
}

// The largest float is about 3.4E+38, so 1E+39 is clamped with its sign kept, and 1E-99 becomes 0.
// The 5 behind them shows that reading does not stop at the first number that does not fit.
TEST_F(InterfaceFileCodecTest, NumbersOutOfRangeAreReadToTheEndAndReported) {
  openCards({"GCOORD    1.00000000E+39 -1.00000000E+39  1.00000000E-99  5.00000000E+00"});
  std::string name;
  std::array<float, 4> read;
  constexpr float largest = std::numeric_limits<float>::max();
  EXPECT_EQ(readCard<float>(file, name, read, false), ioNumberOutOfRange);
  EXPECT_EQ(read, (std::array<float, 4>{largest, -largest, 0, 5}));
}

// Everything that is written is read back, in all four combinations of form and array.
template <class Written, class Read>
void expectRoundTrip(ResultFileSlot& file, bool wide) {
  SCOPED_TRACE(std::string(kindWord(file.kind)) + (wide ? " wide" : " narrow"));
  std::vector<Written> record;
  // Fractions and negative whole numbers alternate. Behind the first card 2497 numbers remain:
  // three unformatted records of 1024, 1024 and 449, or 624 full cards and one with a single
  // number.
  for (int i = 1; i <= 2501; ++i) record.push_back(static_cast<Written>(i % 2 ? 1.0 / i : -i));
  const std::span<const Written> all(record);
  ASSERT_EQ(rewindUnit(unit), 0);
  ASSERT_EQ(writeCard(file, "RVSTRESS", all.first(4), wide), 0);
  ASSERT_EQ(writeContinuation(file, all.subspan(4), wide), 0);
  ASSERT_EQ(rewindUnit(unit), 0);

  std::string name;
  std::array<Read, 4> first;
  std::vector<Read> rest(record.size() - 4);
  ASSERT_EQ(readCard<Read>(file, name, first, wide), 0);
  ASSERT_EQ(readContinuation<Read>(file, rest, wide), 0);
  EXPECT_EQ(name, "RVSTRESS");
  // A 4-byte real survives either form, as nine digits are enough for it. An 8-byte real needs
  // both the wide form and an array of doubles; otherwise it is rounded, by at most 2^-24 or about
  // 5.96e-8 of its value for a 4-byte real, which the 6e-8 below allows for.
  const bool keepsAll = sizeof(Written) == 4 || (wide && sizeof(Read) == 8);
  for (std::size_t i = 0; i < record.size(); ++i) {
    const Read read = i < 4 ? first[i] : rest[i - 4];
    if (keepsAll) {
      ASSERT_EQ(static_cast<Written>(read), record[i]) << i;
    } else {
      ASSERT_NEAR(read, record[i], 6e-8 * std::fabs(record[i])) << i;
    }
  }
}

TEST_F(InterfaceFileCodecTest, RecordsComeBackAsTheyWereWritten) {
  for (const ResultFileKind kind : {ResultFileKind::Formatted, ResultFileKind::Unformatted}) {
    open(kind);
    for (const bool wide : {false, true}) {
      expectRoundTrip<float, float>(file, wide);
      expectRoundTrip<float, double>(file, wide);
      expectRoundTrip<double, float>(file, wide);
      expectRoundTrip<double, double>(file, wide);
    }
  }
}

TEST_F(InterfaceFileCodecTest, AnUnformattedRecordByteForByte) {
  open(ResultFileKind::Unformatted);
  const std::vector<float> node{101, 1, 6, 123456};
  ASSERT_EQ(writeCard(file, "GNODE", numbers(node), false), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  std::vector<std::byte> record;
  ASSERT_EQ(readRecord(unit, record), 0);
  // The name is filled to eight bytes, and four little-endian 4-byte reals follow: 101 is
  // 0x42CA0000, stored as 00 00 CA 42. That makes 24 bytes.
  constexpr unsigned char typed[] = {'G',  'N',  'O',  'D',  'E',  ' ',  ' ',  ' ',
                                     0x00, 0x00, 0xCA, 0x42, 0x00, 0x00, 0x80, 0x3F,
                                     0x00, 0x00, 0xC0, 0x40, 0x00, 0x20, 0xF1, 0x47};
  ASSERT_EQ(record.size(), sizeof typed);
  EXPECT_EQ(std::memcmp(record.data(), typed, sizeof typed), 0);
}

TEST_F(InterfaceFileCodecTest, UnformattedRecordsHaveTheirSizes) {
  open(ResultFileKind::Unformatted);
  const std::vector<float> record{3, 1, 2};
  ASSERT_EQ(writeCard(file, "GNODE", numbers(record), false), 0);
  ASSERT_EQ(writeCard(file, "GNODE", numbers(record), true), 0);
  file.recordSize = 10;
  ASSERT_EQ(writeContinuation(file, numbers(std::vector<float>(21)), false), 0);
  ASSERT_EQ(writeContinuation(file, numbers(std::vector<float>(11)), true), 0);
  file.recordSize = 0;
  ASSERT_EQ(writeContinuation(file, numbers(std::vector<double>(1025)), false), 0);
  ASSERT_EQ(writeTextLine(file, "Deck load", false), 0);
  ASSERT_EQ(writeTextLine(file, "Deck load", true), 0);
  // Three numbers are filled up to four: 8 + 4 * 4 = 24 bytes, or 8 + 4 * 8 = 40. The record size
  // counts numbers, not bytes: 21 reals at size 10 give 40, 40 and 4 bytes, and size 0 stands for
  // 1024 numbers, so 1025 give 4096 and 4.
  EXPECT_EQ(recordSizes(), (std::vector<std::size_t>{24, 40, 40, 40, 4, 80, 8, 4096, 4, 9, 72}));

  const std::vector<double> large{1e39};
  EXPECT_EQ(writeCard(file, "GCOORD", numbers(large), false), ioOutputConversion);
  EXPECT_EQ(writeContinuation(file, numbers(large), false), ioOutputConversion);
}

TEST_F(InterfaceFileCodecTest, UnformattedContinuationsAreCardImagesOrWholeRecords) {
  open(ResultFileKind::Unformatted);
  const std::vector<float> numbersOfWave{1, 2, 3, 4, 5, 6, 7, 8};
  const auto wave = numbers(numbersOfWave);
  // A blank name makes card images of 24 bytes with four numbers each. The same eight numbers then
  // follow as one plain record of 32 bytes, so the two passes of the loop below meet one layout
  // each.
  ASSERT_EQ(writeCard(file, "", wave.first(4), false), 0);
  ASSERT_EQ(writeCard(file, "", wave.subspan(4), false), 0);
  ASSERT_EQ(writeContinuation(file, wave, false), 0);
  ASSERT_EQ(writeCard(file, "GNODE", wave, false), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  for (const int recordSize : {1024, 0}) {
    file.recordSize = recordSize;
    std::vector<float> read(8);
    EXPECT_EQ(readContinuation<float>(file, read, false), 0);
    EXPECT_EQ(read, numbersOfWave);
  }
  std::vector<float> read(8);
  // The GNODE record does not begin with blanks, so it is no card image, and without mayBeShort
  // its name is not looked for. Its 24 bytes have room for six 4-byte reals where eight are
  // wanted.
  EXPECT_EQ(readContinuation<float>(file, read, false), ioRecordTooShort);
}

TEST_F(InterfaceFileCodecTest, TextLinesAreReadInTheirLength) {
  openCards({"        Deck load  ", "Deck load", "abc"});
  std::string line;
  EXPECT_EQ(readTextLine(file, line, 4, false), 0);
  EXPECT_EQ(line, "Deck");
  EXPECT_EQ(readTextLine(file, line, 12, true), 0);
  EXPECT_EQ(line, "Deck load   ");
  // The line "abc" ends before column 9, where the text would begin, so only blanks come back, and
  // the status is still 0.
  EXPECT_EQ(readTextLine(file, line, 2, false), 0);
  EXPECT_EQ(line, "  ");
  EXPECT_EQ(readTextLine(file, line, 2, false), ioEndOfFile);

  open(ResultFileKind::Unformatted);
  ASSERT_EQ(writeTextLine(file, "Deck load", false), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  EXPECT_EQ(readTextLine(file, line, 12, false), 0);
  EXPECT_EQ(line, "Deck load   ");
}

}  // namespace
}  // namespace quandel
