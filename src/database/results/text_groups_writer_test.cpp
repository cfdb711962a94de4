/*
 * Checks where PTXT73 puts texts and their descriptions: in a data base file, on cards, and in
 * unformatted records. The first test writes groups and fetches them again through stored(), which
 * gives bit patterns, so that numbers and characters compare in one list. The other two first call
 * select() to make a scratch unit the output, then write, rewind the unit and read back what
 * stands there. The order matters there, as reading back starts with the rewind.
 */
#include <array>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/text_groups.h"
#include "platform/record_files.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

// A number, or the characters of a text element.
struct Cell {
  // Comparing bit patterns keeps characters from being treated as numbers, since four characters
  // may form any float, even one that is not equal to itself.
  std::int32_t bits;
  Cell(double number) : bits(std::bit_cast<std::int32_t>(static_cast<float>(number))) {}
  Cell(int number) : Cell(static_cast<double>(number)) {}
  // Copies exactly 4 bytes, so a text must have at least 3 characters and its end mark; longer
  // texts lose the rest.
  Cell(const char* text) { std::memcpy(&bits, text, 4); }
  // The element in front of a text line is an integer pattern, not a converted float: head(3, 8)
  // is 3 + 256 * 8 = 2051.
  static Cell header(int elements, int characters) {
    Cell cell(0.);
    cell.bits = elements + 256 * characters;
    return cell;
  }
};
constexpr auto head = Cell::header;

std::vector<std::int32_t> bits(const std::vector<Cell>& cells) {
  std::vector<std::int32_t> all;
  for (const Cell& cell : cells) all.push_back(cell.bits);
  return all;
}

// Finds the group by name and the record by reference, and gives its numbers as bit patterns. An
// entry without a record gives an empty list, which differs from any expected one here.
std::vector<std::int32_t> stored(std::string_view name, std::int64_t reference) {
  const KnownGroup known = IDGW73(name);
  EXPECT_EQ(known.status, 0);
  DataGroup& group = dataGroup(known.IND);
  const std::int64_t record = readEntry(group, entryNumber(group, {reference}));
  if (record == 0) return {};
  // The first number of a record is its length, itself included. It is read alone, then the vector
  // grows to that length and the record is read again from its start.
  std::vector<float> numbers(1);
  EXPECT_TRUE(readNumbers(group, record, 1, std::span(numbers)));
  numbers.resize(std::max(nearestInteger(numbers[0]), 1));
  EXPECT_TRUE(readNumbers(group, record, 1, std::span(numbers)));
  std::vector<std::int32_t> cells;
  for (const float number : numbers) cells.push_back(textElement(number));
  return cells;
}

struct TextGroupsWriterTest : testing::Test {
  static constexpr int unit = 21;
  void select(const char* kind) {
    const bool formatted = std::string_view(kind) == "FORMATTED";
    ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch,
                       formatted ? RecordForm::Formatted : RecordForm::Unformatted),
              0);
    int none = 0, output = unit;
    ASSERT_EQ(SRES73(none, "DEFAULT", output, kind, 0), 0);
  }
  // The mark behind each line makes trailing blanks visible in the comparison.
  static std::string cards() {
    std::string all, line;
    EXPECT_EQ(rewindUnit(unit), 0);
    while (readLine(unit, line) == 0) all += line + "|\n";
    return all;
  }
  ResultDataBase files;
};

TEST_F(TextGroupsWriterTest, TextsInADataBaseFile) {
  ASSERT_EQ(files.open(1, "NEW"), "EMPTY");
  // A short name counts 8 characters; the lines have the columns that the caller gives them.
  EXPECT_EQ(PTXT73("TDLOAD", std::array{3}, 1, "Wave", 1, {"Deck", "Hull 1"}, 2, 6), 0);
  // 13 is the length: 4 numbers and three lines of 3 elements. 108 stands for 1 line of 8
  // characters and 206 for 2 lines of 6, as 100 * lines + characters. Six characters still fill
  // two elements, the second padded with blanks.
  EXPECT_EQ(stored("TDLOAD", 3), bits({13, 3, 108, 206, head(3, 8), "Wave", "    ", head(3, 6),
                                       "Deck", "    ", head(3, 6), "Hull", " 1  "}));
  EXPECT_EQ(PTXT73("TDLOAD", std::array{4}, 1, "", 0, {}, 0), 0);
  EXPECT_EQ(stored("TDLOAD", 4), bits({4, 4, 0, 0}));
  EXPECT_EQ(PTXT73("DATE", std::array{5, 6}, 2, "", 0, {"31-DEC"}, 1, 8), 0);
  // DATE carries two references and gives lines and columns as separate numbers. The entry is
  // found under 1, although the references in it are 5 and 6.
  EXPECT_EQ(stored("DATE", 1), bits({8, 5, 6, 1, 8, head(3, 8), "31-D", "EC  "}));
  EXPECT_EQ(PTXT73("DATE", std::array{5, 6}, 1, "", 0, {"31-DEC"}, 0, 8), 0);
  // With one reference asked for, the 6 in the array is ignored and 0 is stored. The length is 5,
  // as no lines follow.
  EXPECT_EQ(stored("DATE", 2), bits({5, 5, 0, 0, 8}));
  // An unknown name becomes a group with one reference; more than any buffer once held.
  EXPECT_EQ(PTXT73("TDMINE", std::array{1}, 1, std::string(70, 'n'), 1,
                   Lines(500, std::string(80, 'x')), 500, 80),
            0);
  const auto large = stored("TDMINE", 1);
  // 4 numbers, then 501 lines of one header and 16 elements. Name and lines are cut to 64
  // characters, hence 164 for one name line and 50064 for 500 lines.
  ASSERT_EQ(large.size(), 4U + 501 * 17);
  EXPECT_EQ(large[2], Cell(164).bits);
  EXPECT_EQ(large[3], Cell(50064).bits);
  EXPECT_EQ(large.back(), Cell("xxxx").bits);

  EXPECT_EQ(PTXT73("GNODE", std::array{1}, 1, "Wave", 1, {}, 0), -7301);
  EXPECT_TRUE(
      files.printed.has("     Impossible data group type.\n"
                        " *** ERROR RETURN FROM PTXT73, ERROR FLAG = -7301\n"));
}

TEST_F(TextGroupsWriterTest, TextsOnCards) {
  select("FORMATTED");
  // The last character differs from the others, so a line that was cut at the wrong end would
  // show.
  const std::string line80 = std::string(79, 'x') + "y";
  EXPECT_EQ(PTXT73("TDLOAD", std::array{3}, 1, "Wave", 1, {"Deck", line80}, 2, 80), 0);
  EXPECT_EQ(PTXT73("DATE", std::array{5, 6}, 2, "", 0, {"31-DEC"}, 1, 60), 0);
  EXPECT_EQ(PTXT73("TEXT", std::array{5, 6}, 1, "", 0, {line80}, 1, 80), 0);
  EXPECT_EQ(cards(),
            "TDLOAD    4.00000000E+00  3.00000000E+00  1.08000000E+02  2.64000000E+02|\n"
            "        Wave    |\n"
            "        Deck" +
                std::string(60, ' ') +
                "|\n"
                "        " +
                line80.substr(0, 64) +
                "|\n"
                "DATE      5.00000000E+00  6.00000000E+00  1.00000000E+00  6.00000000E+01|\n" +
                std::string(12, ' ') + "31-DEC" + std::string(54, ' ') +
                "|\n"
                "TEXT      5.00000000E+00  0.00000000E+00  1.00000000E+00  7.20000000E+01|\n" +
                std::string(72, 'x') + "|\n");
  // The 80-column lines of TDLOAD and TEXT are cut to 64 and 72 columns, which makes one finding
  // for each of these two calls.
  ASSERT_EQ(outputFile().findings.entries.size(), 2U) << "lines cut";
}

TEST_F(TextGroupsWriterTest, TextsInUnformattedRecords) {
  select("UNFORMATTED");
  EXPECT_EQ(PTXT73("TDLOAD", std::array{3}, 1, "Wave", 1, {std::string(80, 'x')}, 1, 80), 0);
  EXPECT_EQ(PTXT73("DATE", std::array{5, 6}, 2, "", 0, {"31-DEC"}, 1, 60), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  std::vector<std::string> records;
  std::vector<std::byte> record;
  while (readRecord(unit, record) == 0) {
    records.emplace_back(reinterpret_cast<const char*>(record.data()), record.size());
  }
  // Builds the 24 bytes of a first record: the name, which must come padded to 8 characters, and
  // four floats in memory order.
  const auto first = [](std::string_view name, std::array<float, 4> numbers) {
    return std::string(name).append(reinterpret_cast<const char*>(numbers.data()), sizeof numbers);
  };
  // The 24 is 4 + 3 + 17, the length with a header element for each line, though the text records
  // here hold characters alone.
  EXPECT_EQ(records, (Lines{first("TDLOAD  ", {24, 3, 108, 164}), "Wave    ", std::string(64, 'x'),
                            first("DATE    ", {5, 6, 1, 60}), "31-DEC" + std::string(66, ' ')}));
}

}  // namespace
}  // namespace quandel
