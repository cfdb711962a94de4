/*
 * Writes small Interface Files to a unit, rewinds them and reads them back through GREC73, GREM73
 * and their _R and _D twins, comparing statuses, names and numbers. Card files are built from
 * text, unformatted ones from raw records, so that a test can also lay down damaged data. The slot
 * in RESULTFILES tells the reader which unit, kind, field width and record size apply; it is
 * shared state, so a test sets it before the first read. A record that comes back with 7304 is
 * continued with GREM73 until the status changes. The last tests read long files twice, record by
 * record and in pieces, and ask for the same result.
 */
#include "database/results/interface_file_reader.h"

#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <fstream>
#include <limits>

#include "database/results/fetch_part.h"
#include "database/results/interface_file_codec.h"
#include "database/results/read_in_sequence.h"
#include "database/results/result_status.h"
#include "database/storage/text_record.h"
#include "platform/record_files.h"
#include "testing/printed_lines.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

// The number also stands in the error text that DamagedFilesAreReported expects ("Unit  21"), so
// the two change together.
constexpr int unit = 21;
using Numbers = std::vector<double>;

// What one call gave back. Expected values are written as {status, name, numbers}, which is why
// LREC stands last and may be left out.
struct Read {
  int status = 0;
  std::string name;
  Numbers numbers;
  int LREC = 0;
  // LREC takes no part in the comparison, since the expected values do not set it; a test to which
  // it matters checks it on its own.
  friend bool operator==(const Read& a, const Read& b) {
    return a.status == b.status && a.name == b.name && a.numbers == b.numbers;
  }
};
// GoogleTest prints a Read with this when a comparison fails, LREC included, although equality
// ignores it.
std::ostream& operator<<(std::ostream& out, const Read& read) {
  out << read.status << " " << read.name << " (" << read.LREC << ")";
  for (const double number : read.numbers) out << " " << number;
  return out;
}

// Each helper works on slot 0 and on the one scratch unit, so a test has one file at a time, and
// opening another starts from an empty slot. The helpers are static so that next, nextR and nextD
// can be put in a list as plain function pointers.
class InterfaceFileReaderTest : public testing::Test {
 protected:
  PrintedLines printed;

  static ResultFileSlot& file() { return RESULTFILES.slots[0]; }
  // Clears RESULTFILES first, so that no field width, record size or count of an earlier file is
  // left. A test that needs such values sets them after this call. Input file 1 goes with
  // slots[0]. The function returns void because ASSERT_EQ needs that; a failure leaves only this
  // helper, not the test.
  static void open(ResultFileKind kind) {
    RESULTFILES = {};
    RESULTFILES.input = 1;
    file().kind = kind;
    file().unit = unit;
    const RecordForm form =
        kind == ResultFileKind::Formatted ? RecordForm::Formatted : RecordForm::Unformatted;
    ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, form), 0);
  }
  // Writes one record per line and rewinds. The last line may end with or without a line break:
  // "a\nb" and "a\nb\n" both give two cards. An empty text writes no card at all, which makes the
  // empty file of ControlRecords.
  static void openCards(std::string_view text) {
    open(ResultFileKind::Formatted);
    while (!text.empty()) {
      const std::size_t end = text.find('\n');
      ASSERT_EQ(writeLine(unit, text.substr(0, end)), 0);
      text.remove_prefix(end == text.npos ? text.size() : end + 1);
    }
    ASSERT_EQ(rewindUnit(unit), 0);
  }

  // The next record; the numbers behind those delivered must stay as they were.
  static Read next(int recordLength = 100) { return read<float>(GREC73, recordLength); }
  static Read nextR(int recordLength = 100) { return read<float>(GREC73_R, recordLength); }
  static Read nextD(int recordLength = 100) { return read<double>(GREC73_D, recordLength); }

  // Fetches the next part into a fresh array, so `numbers` holds this part alone. `transferred` is
  // the room offered; LREC comes back with what was delivered. The count argument, as the call
  // left it, is returned as text in `name`: starting from 0, a part of 4 numbers gives "4".
  static Read rest(std::string_view name, int transferred, int numberCount = 0, int place = 1) {
    // The array is filled with -77, and what still is -77 afterwards counts as not delivered. Test
    // data for this helper must therefore not contain -77.
    std::vector<float> record(static_cast<std::size_t>(transferred) + 8, -77);
    Read result;
    result.LREC = transferred;
    const int reference = 0;
    result.status =
        GREM73(name, numberCount, std::span(&reference, 1), 1, place, record, result.LREC);
    for (const float number : record) {
      if (number != -77) result.numbers.push_back(number);
    }
    result.name = std::to_string(numberCount);
    EXPECT_LE(std::ssize(result.numbers), transferred);
    return result;
  }

 private:
  // The array has 8 elements more than LREC admits, all -77. The member sees the longer span and
  // has to go by LREC; the first element behind the limit shows whether it did.
  template <class Number, class Routine>
  static Read read(Routine routine, int recordLength) {
    std::vector<Number> record(static_cast<std::size_t>(recordLength) + 8, -77);
    Read result;
    result.LREC = recordLength;
    int NW = 0;
    result.status = routine(result.name, NW, record, result.LREC);
    EXPECT_EQ(record[recordLength], -77) << "written behind the array";
    // The count is limited to the length asked for, so that a count larger than the array cannot
    // lead this loop past its end.
    for (int i = 0; i < std::min(NW, recordLength); ++i) result.numbers.push_back(record[i]);
    return result;
  }
};

// Has a record with a count of its own (WDRESREF: 6 numbers on two cards), records without one
// (GNODE, GELMNT1) and a text behind DATE. The GNODE after IEND is there to be left unread.
constexpr const char* model =
    "DATE      1.00000000E+00  0.00000000E+00  1.00000000E+00  7.20000000E+01\n"
    "DATE:     31-DEC-2026         TIME:          13:30:00\n"
    "GNODE     1.00000000E+00  1.00000000E+00  6.00000000E+00  1.23456000E+05\n"
    "GNODE     2.00000000E+00  2.00000000E+00  6.00000000E+00  1.23456000E+05\n"
    "GELMNT1   1.00000000E+00  1.00000000E+00  2.40000000E+01  0.00000000E+00\n"
    "          1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
    "WDRESREF  6.00000000E+00  1.00000000E+00  2.50000000E+00 -1.00000000E+00\n"
    "          5.00000000E-01  6.00000000E+00\n"
    "IEND                0.00            0.00            0.00            0.00\n"
    "GNODE     9.00000000E+00\n";

// Counted records, records as long as their cards, and the end of the data, the same for all
// members.
TEST_F(InterfaceFileReaderTest, ReadsAModelRecordByRecord) {
  // Default arguments are not available through a function pointer, so the length 100 is given in
  // each call.
  for (const auto member : {next, nextR, nextD}) {
    openCards(model);
    const Read date = member(100);
    EXPECT_EQ(date.name, "DATE");
    // Five numbers of the header and 19 elements for the one line of 72 characters: 18 elements of
    // four characters and one more. The double member gets the same 24, so text takes no fewer
    // elements in a wider array.
    EXPECT_EQ(date.numbers.size(), 5u + 19);
    // A record without a count gets its length in front, counting itself: one card gives 1 + 4 =
    // 5, the two cards of GELMNT1 give 1 + 8 = 9. WDRESREF brings its own count, and nothing is
    // put before it.
    EXPECT_EQ(member(100), (Read{7309, "GNODE", {5, 1, 1, 6, 123456}}));
    EXPECT_EQ(member(100), (Read{7309, "GNODE", {5, 2, 2, 6, 123456}}));
    EXPECT_EQ(member(100), (Read{7309, "GELMNT1", {9, 1, 1, 24, 0, 1, 2, 3, 4}}));
    EXPECT_EQ(member(100), (Read{7309, "WDRESREF", {6, 1, 2.5, -1, 0.5, 6}}));
    EXPECT_EQ(member(100), (Read{7301, "IEND", {}}));
  }
  // A sound model is read without a single message.
  EXPECT_EQ(printed.text(), "");
}

// Records that steer the reading instead of carrying results. The first number of IEND picks the
// status: 1 gives 7302, 4 gives 7301, and 3 gives 0. Format records are passed over when they name
// the width in use, answer 7354 when the width changes, and -7326 for 20.12. A continuation card
// with nothing before it is skipped, and fields missing on a card read as 0.
TEST_F(InterfaceFileReaderTest, ControlRecords) {
  const struct {
    std::string_view cards;
    Read first;
  } cases[] = {
      {"IEND                1.00", {7302, "IEND", {1}}},
      {"IEND                4.00            1.00            2.00            3.00",
       {7301, "IEND", {4, 1, 2, 3}}},
      {"IEND                3.00            1.00            2.00", {0, "IEND", {3, 1, 2}}},
      {"ENDFILE", {-7301, "ENDFILE", {}}},
      {"", {-7301, "", {}}},
      {"GNODE     1.00000000E+00", {7309, "GNODE", {5, 1, 0, 0, 0}}},
      {"          1.00000000E+00\nIEND", {7301, "IEND", {}}},
      {"IRECSIZE  2.00000000E+00  1.02400000E+03\nIEND", {7301, "IEND", {}}},
      {"FORMAT16           16.80\nIEND", {7301, "IEND", {}}},
      {"FORMAT24            2.00           24.16\nIEND", {7354, "FORMAT24", {}}},
      {"FORMAT              2.00           24.16\nIEND", {7354, "FORMAT", {}}},
      {"FORMAT              2.00           16.80\nIEND", {7301, "IEND", {}}},
      {"FORMAT20            2.00           20.12\nIEND", {-7326, "FORMAT20", {}}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.cards);
    openCards(c.cards);
    EXPECT_EQ(next(), c.first);
  }
}

// Each member goes on where numbers change to its precision, and no digit is lost on the way.
TEST_F(InterfaceFileReaderTest, MembersTakeTurnsWhereThePrecisionChanges) {
  openCards(
      "GNODE     1.00000000E+00\n"
      "FORMAT24            2.00           24.16\n"
      "GCOORD    1.0000000000000000E+00  1.0000000000000001E-01  2.0000000000000001E-01  "
      "3.0000000000000004E-01\n"
      "GCOORD    2.0000000000000000E+00  1.0000000000000001E-01\n"
      "WDRESREF  5.0000000000000000E+00  1.0000000000000000E+00  1.0000000000000001E-01  "
      "3.0000000000000004E-01\n"
      "          1.2345678901234567E+00\n"
      "FORMAT16            2.00           16.80\n"
      "GNODE     3.00000000E+00\n");
  // The first GNODE ends only where another name begins, so the reader has to look at the next
  // card before it can deliver. The change of format met there must wait for the following call,
  // which answers 7354.
  EXPECT_EQ(nextR().name, "GNODE");
  EXPECT_EQ(nextR().status, 7354);
  // A member may go on after 7354 without giving way to its twin; the numbers are then rounded to
  // its own precision, hence the F constants.
  EXPECT_EQ(nextR().numbers, (Numbers{5, 1, 0.1F, 0.2F, 0.3F}));
  EXPECT_EQ(nextD().numbers, (Numbers{5, 2, 0.1, 0, 0}))
      << "a card that the other member has read ahead";
  // The card holds 3.0000000000000004E-01, which is 0.1 + 0.2 in double arithmetic and not 0.3.
  // The comparison is exact, so a detour through float would show.
  EXPECT_EQ(nextD().numbers, (Numbers{5, 1, 0.1, 0.1 + 0.2, 1.2345678901234567}));
  EXPECT_EQ(nextD().status, 7354);
  EXPECT_EQ(nextR().numbers, (Numbers{5, 3, 0, 0, 0}));
  // There is no IEND, so the end of the file itself is met, with a negative status.
  EXPECT_EQ(nextR().status, -7301);
}

// A negative first number can also mark the header of a group, as XGROUP has it in
// DamagedFilesAreReported. For GCOORD and GBEAMG it is plain data, even when it is a whole number
// such as -10, and each member has to know that.
TEST_F(InterfaceFileReaderTest, ARecordWithoutACountMayBeginWithANegativeNumber) {
  for (const auto member : {next, nextR, nextD}) {
    openCards("GCOORD   -2.25000000E+00  1.00000000E+00\nGBEAMG   -1.00000000E+01  1.00000000E+00");
    EXPECT_EQ(member(100), (Read{7309, "GCOORD", {5, -2.25, 1, 0, 0}}));
    EXPECT_EQ(member(100), (Read{7309, "GBEAMG", {5, -10, 1, 0, 0}}));
  }
}

TEST_F(InterfaceFileReaderTest, LongRecordsComeInParts) {
  const std::string_view cards =
      "WDRESREF  1.00000000E+01  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
      "          5.00000000E+00  6.00000000E+00  7.00000000E+00  8.00000000E+00\n"
      "          9.00000000E+00  1.00000000E+01\n"
      "GELMNT1   1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
      "          5.00000000E+00  6.00000000E+00  7.00000000E+00  8.00000000E+00\n"
      "GNODE     9.00000000E+00\n";
  openCards(cards);
  // Parts end at whole cards: of 6 places only 4 are used, because the next card would need 8. The
  // 10 in front is the count of the whole record, not of this part.
  EXPECT_EQ(next(6), (Read{7304, "WDRESREF", {10, 2, 3, 4}}));
  // Three places cannot take a card. The refusal uses nothing up: the next call still delivers 5
  // to 8.
  EXPECT_EQ(rest("WDRESREF", 3).status, -7304);
  EXPECT_EQ(rest("WDRESREF", 4), (Read{7304, "4", {5, 6, 7, 8}}));
  EXPECT_EQ(rest("WDRESREF", 4), (Read{7309, "2", {9, 10}}));
  // 7332 answers a call for more when the record has been delivered to its end.
  EXPECT_EQ(rest("WDRESREF", 4).status, 7332);

  const Read element = next(6);
  // The length in front is only that of the part so far, 1 + 4, as nothing on the card tells how
  // long the record is. The following part raises it to 5 + 4 = 9.
  EXPECT_EQ(element, (Read{7304, "GELMNT1", {5, 1, 2, 3, 4}}));
  EXPECT_EQ(element.LREC, 5);
  EXPECT_EQ(rest("GELMNT1", 1024, 5, 6), (Read{7309, "9", {5, 6, 7, 8}}))
      << "NW is the record's length";
  EXPECT_EQ(rest("GELMNT1", 1024, 9, 10).status, 7332) << "the card read ahead stays";
  // To find the end of GELMNT1 the reader had to take the GNODE card as well. That card is kept,
  // and the failed call for more must not lose it.
  EXPECT_EQ(next().numbers, (Numbers{5, 9, 0, 0, 0}));

  // What nobody asked for is passed over.
  openCards(cards);
  EXPECT_EQ(next(6).status, 7304);
  EXPECT_EQ(next(100).name, "GELMNT1");
  // GNODE needs 5 places, the length and its one card.
  EXPECT_EQ(next(3).status, -7304) << "not even one card fits";
}

// Takes the packed lines between `from` and `to` apart again, stepping by the number of elements
// each one says it fills.
std::vector<std::string> linesIn(const std::vector<float>& record, std::size_t from,
                                 std::size_t to) {
  std::vector<std::string> lines;
  std::vector<std::int32_t> elements(record.size());
  // The elements hold characters, not numbers, so their bits are copied; a conversion from float
  // to integer would change them.
  std::memcpy(elements.data(), record.data(), record.size() * sizeof(float));
  while (from < to) {
    const UnpackedText text = unpackText(std::span(elements).subspan(from));
    EXPECT_TRUE(text.accepted);
    // An element count of 0 would leave `from` where it is and the loop would not end.
    if (text.elements < 1) break;
    lines.push_back(text.text);
    from += static_cast<std::size_t>(text.elements);
  }
  return lines;
}

// The lines of a text record with an array of `recordLength` numbers for the first part and
// `transferred` for the others.
std::vector<std::string> readLines(int headerLength, int recordLength, int transferred) {
  std::vector<float> record(2000);
  std::string name;
  int NW = 0;
  int status = GREC73(name, NW, record, recordLength);
  // The header in front of the text is skipped: 5 elements for TEXT, whose length is put before
  // its 4 numbers, but 4 for TDLOAD, whose first number is its own count.
  std::vector<std::string> lines =
      linesIn(record, static_cast<std::size_t>(headerLength), static_cast<std::size_t>(NW));
  int length = NW;
  while (status == 7304) {
    // GREM73 takes the room in this variable and returns in it how much it delivered, so it is set
    // anew for each part. A part starts at the front of the array, which is why its lines are
    // looked for from 0.
    int room = transferred;
    const int reference = 1;
    status = GREM73(name, NW, std::span(&reference, 1), 1, NW + 1, record, room);
    EXPECT_EQ(NW, length + room) << "NW is the record's length";
    length = NW;
    for (std::string& line : linesIn(record, 0, static_cast<std::size_t>(room)))
      lines.push_back(std::move(line));
  }
  EXPECT_GE(status, 0);
  return lines;
}

// Header numbers describe the lines. For TDLOAD, 109 goes with one line of 9 characters and 212
// with two lines of 12, so "in air" comes back padded to 12; the 8 blanks at the start of a text
// card are dropped.
TEST_F(InterfaceFileReaderTest, TextsAreReadWholeOrLineByLine) {
  const std::string_view cards =
      "TEXT      1.00000000E+00  0.00000000E+00  3.00000000E+00  7.20000000E+01\n"
      "First line\nSecond line\nThird line\n"
      "TDLOAD    4.00000000E+00  7.00000000E+00  1.09000000E+02  2.12000000E+02\n"
      "        Dead load\n"
      "        of the deck\n"
      "        in air\n"
      "GNODE     9.00000000E+00\n";
  const auto blank72 = [](std::string text) { return text + std::string(72 - text.size(), ' '); };
  const std::vector<std::string> text{blank72("First line"), blank72("Second line"),
                                      blank72("Third line")};
  const std::vector<std::string> load{"Dead load", "of the deck ", "in air      "};
  // A TEXT line needs 19 elements behind the 5 of the header. 1000 takes everything at once, 24
  // just one line, 25 one line with a place left over, and 6 the header without a line. The lines
  // collected must be the same each time.
  for (const int room : {1000, 24, 25, 6}) {
    SCOPED_TRACE(room);
    openCards(cards);
    EXPECT_EQ(readLines(5, room, 20), text);
    EXPECT_EQ(readLines(4, room, 5), load);
    EXPECT_EQ(next().name, "GNODE");
  }

  openCards(cards);
  // 5 + 19 = 24 of the 30 places are used, a second line would need 43. Ten places are then too
  // few for any of the remaining lines, as each needs 19.
  EXPECT_EQ(next(30).status, 7304);
  EXPECT_EQ(rest("TEXT", 10).status, -7304) << "no line fits";
  EXPECT_EQ(next(10).name, "TDLOAD") << "lines that nobody asked for are passed over";
  EXPECT_EQ(next().name, "GNODE");
}

// Numbers whose cards end too early, are damaged, or do not fit are never delivered as they are.
TEST_F(InterfaceFileReaderTest, DamagedFilesAreReported) {
  // The damage is of several kinds: too few cards or lines, another record where numbers should
  // follow, a letter in a number, and counts or extents too large to be true. In the fourth case
  // the first GNODE is sound, yet its call fails, because the damaged card has to be read to see
  // where the record ends.
  const std::string_view cases[] = {
      "WDRESREF  6.00000000E+00  1.00000000E+00  2.00000000E+00  3.00000000E+00\n",
      "WDRESREF  6.00000000E+00  1.00000000E+00\nGNODE     1.00000000E+00",
      "GNODE     1.000x0000E+00",
      "GNODE     1.00000000E+00\nGNODE     1.000x0000E+00",
      "TEXT      1.00000000E+00  0.00000000E+00  3.00000000E+00  7.20000000E+01\nonly one",
      "TDLOAD    4.00000000E+00  7.00000000E+00  1.99000000E+02  2.12000000E+02\nx\ny\nz",
      "XGROUP   -9.00000000E+03  7.00000000E+00  1.99000000E+02  2.12000000E+02",
      "XGROUP   -5.00000000E+00  3.00000000E+00  1.00000000E+00  2.00000000E+00",
      "XGROUP   -4.00000000E+00  9.00000000E+00  1.00000000E+00  2.00000000E+00",
      "XGROUP   -4.00000000E+00  9.00000000E+12  1.00000000E+00  2.00000000E+00",
      "BNWALO    1.00000000E+00  1.00000000E+00  1.00000000E+09  1.00000000E+09",
      "BNWALO    1.00000000E+00  1.00000000E+00  2.00000000E+00  3.00000000E+00",
      "WDRESREF  1.00000000E+09  1.00000000E+00  2.00000000E+00  3.00000000E+00",
  };
  for (const std::string_view cards : cases) {
    SCOPED_TRACE(cards);
    openCards(cards);
    Read read = next();
    // Damage may lie behind the first part, so up to three more parts are fetched before the
    // status is judged.
    for (int i = 0; i < 3 && read.status == 7304; ++i) read.status = rest(read.name, 100).status;
    EXPECT_EQ(read.status, -7326);
  }
  EXPECT_TRUE(
      printed.has("     Error reading formatted results file.\n     Fortran I/O Status value:    "
                  "64 Unit  21\n"));
  EXPECT_TRUE(printed.has(
      "     Line 1: GNODE     1.000x0000E+00\n *** ERROR RETURN FROM GREC73, ERROR FLAG = -7326\n"))
      << printed.text();
}

TEST_F(InterfaceFileReaderTest, NumbersThatDoNotFitBecomeTheNearestOnes) {
  openCards(
      "WDRESREF  6.00000000E+00  1.00000000E+00  1.00000000E+39  1.00000000E-99\n"
      "         -1.00000000E+39  6.00000000E+00\n"
      "GCOORD    1.00000000E+00  1.00000000E+39");
  constexpr double largest = std::numeric_limits<float>::max();
  // 1E+39 is beyond the largest float, about 3.4E+38, and becomes that number with its sign; 1E-99
  // is below the smallest and becomes 0. The record is still delivered, with a message instead of
  // an error status.
  EXPECT_EQ(next().numbers, (Numbers{6, 1, largest, 0, -largest, 6}));
  EXPECT_TRUE(
      printed.has("     Overflow or Underflow occurred when reading formatted results file."));
  EXPECT_EQ(next().numbers, (Numbers{5, 1, largest, 0, 0}));
}

// ---- Unformatted files

class UnformattedReaderTest : public InterfaceFileReaderTest {
 protected:
  template <class Stored>
  static void put(std::string_view name, const Numbers& numbers) {
    std::vector<std::byte> record(name.size() + numbers.size() * sizeof(Stored));
    std::memcpy(record.data(), name.data(), name.size());
    for (std::size_t i = 0; i < numbers.size(); ++i) {
      const auto stored = static_cast<Stored>(numbers[i]);
      std::memcpy(record.data() + name.size() + i * sizeof stored, &stored, sizeof stored);
    }
    ASSERT_EQ(writeRecord(unit, record), 0);
  }
  static Numbers upTo(int last, int first = 1) {
    Numbers numbers;
    for (int i = first; i <= last; ++i) numbers.push_back(i);
    return numbers;
  }
};

template <class Stored>
void writeModel(const auto& put, const auto& upTo) {
  // Announces 10 numbers for each continuation record, which is how the 26 numbers of WDRESREF
  // come to be split below.
  put("IRECSIZE", {2, 10, 0, 0});
  put("GNODE   ", {1, 2, 6, 123456});
  put("GELMNT1 ", {1, 2, 3, 4});
  put("        ", {5, 6, 0, 0});
  put("WDRESREF", {26, 2, 3, 4});  // 4 + 10 + 10 + 2
  put("", upTo(14, 5));
  put("", upTo(24, 15));
  put("", upTo(26, 25));
  // The same BNWALO record twice, its nine further numbers once in one record and once on cards
  // filled up with zeros. The test expects identical results, so the filling must not be
  // delivered.
  put("BNWALO  ", {1, 2, 2, 3});
  put("", upTo(14, 6));  // as other programs write it
  put("BNWALO  ", {1, 2, 2, 3});
  put("        ", upTo(9, 6));  // as card images
  put("        ", upTo(13, 10));
  put("        ", {14, 0, 0, 0});
  put("BEWALO1 ", {1, 2, 1, 2});
  put("", upTo(20, 6));
  put("IEND    ", {0, 0, 0, 0});
}

TEST_F(UnformattedReaderTest, ReadsAModelInBothWidths) {
  const Numbers wave{14, 1, 2, 2, 3, 6, 7, 8, 9, 10, 11, 12, 13, 14};
  Numbers waveOnElement{20, 1, 2, 1, 2};
  for (const double number : upTo(20, 6)) waveOnElement.push_back(number);
  Numbers reference = upTo(26);
  // upTo(26) begins with 1, but the record begins with its count; the other numbers equal their
  // places.
  reference[0] = 26;
  for (const int width : {16, 24}) {
    for (const auto member : {next, nextR, nextD}) {
      SCOPED_TRACE(width);
      open(ResultFileKind::Unformatted);
      width == 16 ? writeModel<float>(put<float>, upTo) : writeModel<double>(put<double>, upTo);
      ASSERT_EQ(rewindUnit(unit), 0);
      // Opening has cleared the slot and no format record names the width, so it is set here,
      // before the first read. Each member reads both widths, whatever its own precision is.
      file().fieldWidth = width;
      EXPECT_EQ(member(100), (Read{7309, "GNODE", {5, 1, 2, 6, 123456}}));
      EXPECT_EQ(member(100), (Read{7309, "GELMNT1", {9, 1, 2, 3, 4, 5, 6, 0, 0}}));
      EXPECT_EQ(member(100), (Read{7309, "WDRESREF", reference}));
      EXPECT_EQ(member(100), (Read{0, "BNWALO", wave}));
      EXPECT_EQ(member(100), (Read{0, "BNWALO", wave}));
      EXPECT_EQ(member(100), (Read{0, "BEWALO1", waveOnElement}));
      EXPECT_EQ(member(100).status, 7301);
    }
  }
}

// Records are cut at whole cards, wherever the file's own records end, and nothing is lost between.
TEST_F(UnformattedReaderTest, PartsDoNotDependOnTheRecordSizeOfTheFile) {
  for (const int recordSize : {0, 3, 10, 100}) {  // 0: card images
    SCOPED_TRACE(recordSize);
    open(ResultFileKind::Unformatted);
    file().recordSize = recordSize;
    // Four numbers are on the named card and 43 follow. With a record size of 10 they lie in
    // records of 10, 10, 10, 10 and 3; as card images, the last card holds 45 to 47 and a zero.
    put<float>("WDRESREF", {47, 2, 3, 4});
    for (int first = 5; first <= 47;) {
      const int last = std::min(first + (recordSize == 0 ? 4 : recordSize) - 1, 47);
      Numbers numbers = upTo(last, first);
      if (recordSize == 0) numbers.resize(4);
      put<float>(recordSize == 0 ? "        " : "", numbers);
      first = last + 1;
    }
    put<float>("GNODE   ", {1, 2, 6, 123456});
    ASSERT_EQ(rewindUnit(unit), 0);

    Read read = next(23);
    // 23 places take five whole cards, 20 numbers. The parts of at most 10 then bring 8, 8, 8 and
    // 3, although the file's records end elsewhere.
    EXPECT_EQ(read.numbers.size(), 20u);
    Numbers all = read.numbers;
    while (read.status == 7304) {
      read = rest("WDRESREF", 10);
      all.insert(all.end(), read.numbers.begin(), read.numbers.end());
    }
    Numbers expected = upTo(47);
    expected[0] = 47;
    EXPECT_EQ(all, expected);
    EXPECT_EQ(next().name, "GNODE");
  }
}

TEST_F(UnformattedReaderTest, DamagedFilesAreReported) {
  open(ResultFileKind::Unformatted);
  put<float>("WDRESREF", {26, 2, 3, 4});
  put<float>("GNODE   ", {1, 2, 6, 123456});
  ASSERT_EQ(rewindUnit(unit), 0);
  EXPECT_EQ(next().status, -7327) << "the next record where numbers should be";

  open(ResultFileKind::Unformatted);
  put<float>("WDRESREF", {26, 2, 3, 4});
  ASSERT_EQ(rewindUnit(unit), 0);
  EXPECT_EQ(next().status, -7327) << "the end of the file in a record";
  EXPECT_TRUE(printed.has("     Record 1 is the last one, the data of WDRESREF are not complete."));

  open(ResultFileKind::Unformatted);
  // A name of five characters and one number make 9 bytes, less than a named card has. After the
  // error the reader is past this record, and the next call finds the end of the file.
  put<float>("GNODE", {1});
  ASSERT_EQ(rewindUnit(unit), 0);
  EXPECT_EQ(next().status, -7327);
  EXPECT_EQ(next().status, -7301);
}

// ---- Headers of groups

TEST(GroupHeaderReadingTest, HeadersMakeTheirTablesBeforeTheRecordsCome) {
  ResultDataBase files;
  files.open(1, "NEW");
  ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted), 0);
  for (const std::string_view card :
       {"XNODE    -4.00000000E+00  3.10000000E+01 -1.00000000E+00",
        "XNODE     1.00000000E+01  1.00000000E+00  6.00000000E+00",
        "RVSTRESS -5.00000000E+00  2.02000000E+02  3.00000000E+00  5.00000000E+02",
        "          2.41600000E+01", "FORMAT24            2.00           24.16",
        "RVSTRESS  5.0000000000000000E+00  1.0000000000000000E+00  2.0000000000000000E+00  "
        "1.0000000000000001E-01",
        "          2.0000000000000001E-01", "FORMAT16            2.00           16.80",
        "RVFORCES -5.00000000E+00  3.00000000E+00  3.00000000E+00  5.00000000E+00",
        "          7.00000000E+00",
        "RVFORCES -5.00000000E+00  3.00000000E+00  3.00000000E+00  5.00000000E+00",  // once more
        "          7.00000000E+00", "OLDGROUP -3.00000000E+00  4.00000000E+00  6.00000000E+00",
        "OLDWIDE  -4.00000000E+00  1.00000000E+00  9.00000000E+00  2.41600000E+01",
        "IEND                0.00"}) {
    ASSERT_EQ(writeLine(unit, card), 0);
  }
  ASSERT_EQ(rewindUnit(unit), 0);
  int input = unit, output = 0;
  ASSERT_EQ(SRES73(input, "FORMATTED", output, "DEFAULT", 0), 0);

  std::string name;
  int NW = 0, LREC = 100;
  std::vector<float> singles(100);
  std::vector<double> doubles(100);
  EXPECT_EQ(GREC73_R(name, NW, singles, LREC), 0);
  EXPECT_EQ(name, "XNODE");
  EXPECT_EQ(NW, 5) << "a record as long as its cards, as its header said";
  EXPECT_EQ(GREC73_R(name, NW, singles, LREC), precisionChanged);
  EXPECT_EQ(GREC73_D(name, NW, doubles, LREC), 0);
  // Exactly the double 0.2, which a number that had passed through float would not be.
  EXPECT_EQ(doubles[4], 0.2);
  EXPECT_EQ(GREC73_D(name, NW, doubles, LREC), precisionChanged);
  EXPECT_EQ(GREC73_R(name, NW, singles, LREC), 0);
  EXPECT_EQ(name, "RVFORCES")
      << "the header of a group that is there is delivered, and never stored";
  EXPECT_EQ(singles[0], -5);
  // The two headers before IEND are used up in this call, so their groups exist although no record
  // of them was delivered.
  EXPECT_EQ(GREC73_R(name, NW, singles, LREC), endOfResults);

  const struct {
    const char* name;
    int code;
    References extents;
  } groups[] = {{"XNODE", 131, {-1, 0, 0}},
                {"RVSTRESS", 202, {3, 500, 0}},
                {"RVFORCES", 103, {3, 5, 7}},
                {"OLDGROUP", 102, {4, 6, 0}},
                {"OLDWIDE", 201, {9, 0, 0}}};
  ASSERT_EQ(DATAGROUPS.groups.size(), std::size(groups));
  for (std::size_t i = 0; i < std::size(groups); ++i) {
    const DataGroup& group = DATAGROUPS.groups[i];
    SCOPED_TRACE(group.name);
    EXPECT_EQ(group.name, groups[i].name);
    EXPECT_EQ(group.NRTAB, groups[i].code);
    for (int k = 0; k < group.references(); ++k) {
      const auto at = static_cast<std::size_t>(k);
      // An extent of -1 stands for one not known beforehand: nothing is allocated for it, and the
      // group counts as temporary.
      EXPECT_EQ(group.allocated[at], std::max<std::int64_t>(groups[i].extents[at], 0));
    }
    EXPECT_EQ(group.temporary, groups[i].extents[0] < 0);
  }
}

// ---- Damaged bytes

// Files with changed, lost and repeated bytes end with a status, within as many calls as they have
// bytes.
TEST(DamagedInterfaceFileTest, ReadingEndsWhateverTheBytesAre) {
  ResultDataBase files;
  files.open(1, "NEW");
  std::string cards = model;
  cards +=
      "FORMAT24            2.00           24.16\nXGROUP   -5.00000000E+00  2.00000000E+00  "
      "1.00000000E+00  2.00000000E+00\n"
      "          2.41600000E+01\nBNWALO    1.00000000E+00  1.00000000E+00  1.00000000E+00  "
      "2.00000000E+00\n"
      "          7.00000000E+00  8.00000000E+00  9.00000000E+00  1.00000000E+01\n"
      "TDLOAD    4.00000000E+00  7.00000000E+00  1.09000000E+02  2.12000000E+02\n        Dead "
      "load\n        a\n        b\n";
  std::string records;
  // Builds an unformatted record by hand, with its length in bytes before and after the data.
  // GNODE has 8 + 4 * 4 = 24. The file is kept as bytes so that the changes below can hit the
  // lengths as well.
  const auto add = [&records](std::string_view name, std::vector<float> numbers) {
    const auto size = static_cast<std::uint32_t>(name.size() + numbers.size() * sizeof(float));
    const std::string_view mark(reinterpret_cast<const char*>(&size), sizeof size);
    records.append(mark).append(name);
    records.append(reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(float))
        .append(mark);
  };
  add("IRECSIZE", {2, 10, 0, 0});
  add("GNODE   ", {1, 2, 6, 123456});
  add("GELMNT1 ", {1, 2, 3, 4});
  add("        ", {5, 6, 0, 0});
  add("WDRESREF", {8, 2, 3, 4});
  add("", {5, 6, 7, 8});
  add("XGROUP  ", {-4, 2, 3, 4});
  add("TDLOAD  ", {4, 7, 108, 0});
  add("Deckload", {});

  std::uint32_t state = 1;
  // The fixed start makes the same sequence each time, so a run that fails can be repeated by its
  // number. The lowest 8 bits are shifted out because they repeat after short periods in such a
  // generator.
  const auto random = [&state](std::size_t below) {
    state = state * 1664525 + 1013904223;
    return (state >> 8) % below;
  };
  const std::string path = files.folder.file("damaged");
  for (int run = 0; run < 300; ++run) {
    SCOPED_TRACE(run);
    const bool isFormatted = run % 2 == 0;
    std::string bytes = isFormatted ? cards : records;
    for (std::size_t changes = 1 + random(4); changes > 0; --changes) {
      const std::size_t at = random(bytes.size());
      switch (random(4)) {
        case 0:
          // In a card file the new character lies between a blank and 'y' (32 to 121), so this
          // change adds no line break; in the other kind it may be any byte.
          bytes[at] = static_cast<char>(isFormatted ? ' ' + random(90) : random(256));
          break;
        case 1:
          bytes.erase(at, 1 + random(20));
          break;
        case 2:
          bytes.insert(at, bytes.substr(random(bytes.size()), random(90)));
          break;
        default:
          bytes.resize(at + 1);
      }
    }
    // The stream is a temporary and closes at the end of the statement, so the bytes are in the
    // file before the unit opens it.
    std::ofstream(path, std::ios::binary) << bytes;
    ASSERT_EQ(openUnit(unit, path, OpenMode::ReadOnly,
                       isFormatted ? RecordForm::Formatted : RecordForm::Unformatted),
              0);
    int input = unit, output = 0;
    ASSERT_GE(SRES73(input, isFormatted ? "FORMATTED" : "UNFORMATTED", output, "DEFAULT", -1), 0);

    int status = 0;
    std::size_t calls = 0;
    bool wide = false;
    while (status >= 0 && status != endOfResults && status != endOfSuperelement) {
      // Each call has to move on in the file. A reader that stays in place would loop forever;
      // this limit turns that into a failure.
      ASSERT_LE(++calls, bytes.size());
      const int room = static_cast<int>(5 + random(60));
      std::vector<float> singles(
          static_cast<std::size_t>(room));  // exactly as long as said: sanitizers watch
      std::vector<double> doubles(singles.size());
      std::string name;
      int NW = 0, LREC = room;
      status = wide ? GREC73_D(name, NW, doubles, LREC) : GREC73_R(name, NW, singles, LREC);
      // The change of precision is followed as a caller would do it, by going over to the other
      // member.
      if (status == precisionChanged) wide = !wide;
      while (status == recordLongerThanBuffer) {
        ASSERT_LE(++calls, bytes.size());
        int NWR = room;
        const std::array<int, 3> IREF{1, 1, 1};
        status = wide ? GREM73_D(name, NW, IREF, 1, 6, doubles, NWR)
                      : GREM73_R(name, NW, IREF, 1, 6, singles, NWR);
      }
    }
    clearStorageError();
  }
}

TEST_F(InterfaceFileReaderTest, AFileOfAnotherKindIsRefused) {
  RESULTFILES = {};
  EXPECT_EQ(next().status, -7308);
  EXPECT_TRUE(printed.has("     Impossible file type for operation. "));
  EXPECT_EQ(rest("GNODE", 10).status, -7308);
}

// An unformatted file of records that are alike but for a few, far longer than what a buffer holds.
template <class Number>
class AlikeRecords {
 public:
  static constexpr bool isWide = sizeof(Number) == sizeof(double);

  void write(int recordSize) {
    ResultFileSlot& file = RESULTFILES.slots[0];
    file.fieldWidth = isWide ? 24 : 16;
    file.recordSize = recordSize;
    const auto add = [&](std::string_view name, std::vector<Number> numbers) {
      const std::span<const Number> all(numbers);
      const auto onCard = all.first(std::min<std::size_t>(all.size(), 4));
      // The first four numbers go on the named card and the rest behind it, so ten numbers with a
      // record size of 4 are split 4 + 4 + 2.
      ASSERT_EQ(writeCard<Number>(file, name, onCard, isWide), 0);
      ASSERT_EQ(writeContinuation<Number>(file, all.subspan(onCard.size()), isWide), 0);
    };
    constexpr Number none = std::numeric_limits<Number>::quiet_NaN(),
                     most = std::numeric_limits<Number>::max();
    Number blanks;
    std::memset(&blanks, ' ', sizeof blanks);
    // Each differs from the regular record in one respect: its length, a first or second number
    // after the count that is 0, broken or very large, or a value with an unusual bit pattern. One
    // is inserted after every thousandth record.
    const std::vector<Number> others[] = {
        {9, 1, 7, 1, 5, 5, 5, 5, 5},
        {10, 1, 7, 1, 5, 5, none, 5, 5, 5},
        {10, 0, 7, 1, 5, 5, 5, 5, 5, 5},
        {10, 1, 7.5, 1, 5, 5, 5, 5, 5, most},
        {4, 1, 7, 1},
        {10, 1, 1e9, 1, 5, 5, 5, 5, 5, 5},
        {10, 1, 7, 1, blanks, blanks, 5, 5, 5, 5},
    };
    for (int i = 1; i <= 20000; ++i) {
      const auto x = static_cast<Number>(i);
      add(i % 5000 == 0 ? "RVNODVEL" : "RVNODDIS", {10, 1, x, 1, x / 3, -x, 0, x / 7, 1, 2});
      if (i % 1000 == 0) add("RVNODDIS", others[i / 1000 % std::size(others)]);
    }
    add("IEND", {0, 0, 0, 0});
    ASSERT_EQ(rewindUnit(unit), 0);
    file.fieldWidth = isWide ? 24 : 16;
  }

  // All records with their names; `together` of them came in one piece.
  std::vector<std::pair<std::string, std::vector<Number>>> read(bool inPieces, int& together) {
    std::vector<std::pair<std::string, std::vector<Number>>> all;
    // 3333 is no multiple of the record lengths here: of ten numbers 333 records fit and three
    // places stay empty, so a piece has to end at a whole record.
    std::vector<Number> numbers(100), more(3333);
    std::string name;
    // The member returns a length in `room`, so it is set back to 100 before each record.
    for (int length = 0, room = 100;; room = 100) {
      int status = 0;
      if constexpr (isWide)
        status = GREC73_D(name, length, numbers, room);
      else
        status = GREC73(name, length, numbers, room);
      if (status < 0 || status == endOfResults) return all;
      all.emplace_back(name, std::vector(numbers.begin(), numbers.begin() + length));
      // The record just read sets the pattern for name and length. When 0 comes back, the outer
      // loop fetches the next record the ordinary way, whatever it is, and that becomes the new
      // pattern.
      while (const std::size_t count = inPieces ? readAlike(name, std::span(more)) : 0) {
        together += static_cast<int>(count);
        for (std::size_t i = 0; i < count; ++i)
          all.emplace_back(name,
                           std::vector(more.begin() + i * length, more.begin() + (i + 1) * length));
      }
    }
  }
};

template <class Number>
void expectSameRecords(int recordSize) {
  AlikeRecords<Number> records;
  records.write(recordSize);
  int together = 0;
  const auto oneByOne = records.read(false, together);
  // A copy, taken before the slot is made new for the second pass. Its counters are compared at
  // the end, so both passes have to start from zero.
  const ResultFileSlot read = RESULTFILES.slots[0];
  RESULTFILES.slots[0] = {.kind = ResultFileKind::Unformatted, .unit = unit};
  RESULTFILES.slots[0].fieldWidth = read.fieldWidth;
  RESULTFILES.slots[0].recordSize = recordSize;
  ASSERT_EQ(rewindUnit(unit), 0);
  const auto inPieces = records.read(true, together);
  // Without this the test would also pass if readAlike always answered 0 and each record came
  // singly.
  EXPECT_GT(together, 19000) << recordSize;
  ASSERT_EQ(inPieces.size(), oneByOne.size()) << recordSize;
  for (std::size_t i = 0; i < oneByOne.size(); ++i) {
    ASSERT_EQ(inPieces[i].first, oneByOne[i].first) << i;
    ASSERT_EQ(inPieces[i].second.size(), oneByOne[i].second.size()) << i;
    // Bytes are compared because a NaN is unequal to itself, and the records contain some.
    ASSERT_EQ(std::memcmp(inPieces[i].second.data(), oneByOne[i].second.data(),
                          oneByOne[i].second.size() * sizeof(Number)),
              0)
        << i;
  }
  // Reading in pieces must also count the file's records, and note its findings, as reading one by
  // one does.
  EXPECT_EQ(RESULTFILES.slots[0].recordsRead, read.recordsRead);
  EXPECT_EQ(RESULTFILES.slots[0].findings.entries.size(), read.findings.entries.size());
}

TEST_F(InterfaceFileReaderTest, RecordsThatAreAlikeAreTheSameReadInOnePiece) {
  // Behind the named card six numbers follow. They lie on card images (0), in one record that
  // could hold more (1024), in one that is just full (6), in two (4), or in six of one number each
  // (1).
  for (const int recordSize : {0, 1024, 6, 4, 1}) {
    open(ResultFileKind::Unformatted);
    expectSameRecords<float>(recordSize);
    open(ResultFileKind::Unformatted);
    expectSameRecords<double>(recordSize);
  }
}

// Nodes of one card and elements of two, and others between them, as far as a buffer and farther.
TEST_F(InterfaceFileReaderTest, CardsThatAreAlikeAreTheSameReadInOnePiece) {
  open(ResultFileKind::Unformatted);
  const auto add = [&](std::string_view name, std::vector<float> numbers) {
    for (std::size_t at = 0; at < numbers.size(); at += 4) {
      const auto card = std::span<const float>(numbers).subspan(at, 4);
      // Only the first card carries the name; the others have it empty and so continue the record.
      // Lengths must be multiples of 4, as subspan takes four numbers each time.
      ASSERT_EQ(writeCard<float>(RESULTFILES.slots[0], at == 0 ? name : "", card, false), 0);
    }
  };
  constexpr float none = std::numeric_limits<float>::quiet_NaN();
  // The exceptions have a first number that is 0, negative or very large, a NaN on the first or
  // second card, or more cards. Two cards are odd among nodes but the usual length among elements,
  // so the same entry tests different things under different names.
  const std::vector<std::vector<float>> others = {{0, 5, 6, 123456},
                                                  {-3, 5, 6, 123456},
                                                  {1e9, 5, 6, 123456},
                                                  {7, 5, none, 123456},
                                                  {7, 5, 6, 123456, 1, 2, 3, 4},
                                                  {7, 5, 6, 1, 1, 2, 3, 4, 5, 6, 7, 8},
                                                  {7, 5, 6, 1, 1, 2, none, 4}};
  for (const char* name : {"GNODE", "GELMNT1", "GCOORD"}) {
    for (int i = 1; i <= 12000; ++i) {
      std::vector<float> numbers = {float(i), float(i) / 3, -6, 123456};
      // Of the three names only GELMNT1 has E as its second letter; its records get a second card
      // and are delivered with 9 numbers, the others with 5.
      if (*(name + 1) == 'E') numbers.insert(numbers.end(), {1, float(i), 2, 0});
      add(name, i % 1000 == 0 ? others[i / 1000 % others.size()] : numbers);
    }
  }
  add("IEND", {0, 0, 0, 0});
  std::vector<std::pair<std::string, std::vector<float>>> read[2];
  std::int64_t recordsRead[2] = {};
  int together = 0;
  for (const bool inPieces : {false, true}) {
    RESULTFILES.slots[0] = {.kind = ResultFileKind::Unformatted, .unit = unit};
    ASSERT_EQ(rewindUnit(unit), 0);
    auto& all = read[inPieces];
    std::vector<float> numbers(100), more(3333);
    std::string name;
    for (int length = 0, room = 100;; room = 100) {
      const int status = GREC73(name, length, numbers, room);
      if (status < 0 || status == endOfResults) break;
      all.emplace_back(name, std::vector(numbers.begin(), numbers.begin() + length));
      while (const std::size_t count = inPieces ? readCardsAlike(name, length, more) : 0) {
        together += static_cast<int>(count);
        for (std::size_t i = 0; i < count; ++i)
          all.emplace_back(name,
                           std::vector(more.begin() + i * length, more.begin() + (i + 1) * length));
      }
    }
    recordsRead[inPieces] = RESULTFILES.slots[0].recordsRead;
  }
  // Of 36000 records 36 are exceptions, so nearly all must have come through readCardsAlike.
  EXPECT_GT(together, 35000);
  ASSERT_EQ(read[0].size(), read[1].size());
  for (std::size_t i = 0; i < read[0].size(); ++i) {
    ASSERT_EQ(read[0][i].first, read[1][i].first) << i;
    ASSERT_EQ(read[0][i].second.size(), read[1][i].second.size()) << i;
    for (std::size_t k = 0; k < read[0][i].second.size(); ++k)
      ASSERT_EQ(std::bit_cast<std::int32_t>(read[0][i].second[k]),
                std::bit_cast<std::int32_t>(read[1][i].second[k]))
          << i;
  }
  EXPECT_EQ(recordsRead[0], recordsRead[1]);
}

}  // namespace
}  // namespace quandel
