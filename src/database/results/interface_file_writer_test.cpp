/*
 * Drives the record writer against a scratch file and compares what can be read back, cards by
 * their text and unformatted records by their bytes. The fixture ties the first result file slot
 * to the scratch unit and makes it the current output, which is how the writer finds it, as no
 * call names a file. A test opens the file in one form, writes, then rewinds and reads to the end.
 * Returned lengths and statuses are checked along with the contents, because a caller continues a
 * cut record from them.
 */
#include "database/results/interface_file_writer.h"

#include <gtest/gtest.h>

#include <cstring>

#include "database/results/record.h"
#include "database/storage/text_record.h"
#include "platform/record_files.h"
#include "testing/printed_lines.h"

namespace quandel {
namespace {

constexpr int unit = 21;
// Blanks and width add up to 16 columns in each form, so a number ends in the same column
// whichever one is used.
constexpr ControlCardForm baseForm{0, 16, 2}, singleForm{8, 8, 2}, doubleForm{0, 16, 8};

// The argument types decide the layout: 1.F adds four bytes and 1. adds eight, in the machine's
// own byte order. The name is not padded, so callers pass it with its blanks, or empty for a
// continuation record that starts with its numbers.
template <class... Parts>
std::string bytes(std::string_view name, Parts... parts) {
  std::string record(name);
  const auto add = [&](auto part) {
    record.append(reinterpret_cast<const char*>(&part), sizeof part);
  };
  (add(parts), ...);
  return record;
}

struct InterfaceFileWriterTest : testing::Test {
  PrintedLines printed;
  // Refers to the global slot itself, so a test sees what the writer changes in it, such as
  // recordSize and fieldWidth.
  ResultFileSlot& file = RESULTFILES.slots[0];

  void open(ResultFileKind kind, int width = 16) {
    // The slot outlives a test, so settings left by an earlier test or loop turn are wiped first.
    file = {};
    file.kind = kind;
    file.unit = unit;
    file.recordSize = 1024;
    file.fieldWidth = width;
    // Output files are numbered from 1, so this selects slots[0].
    RESULTFILES.output = 1;
    ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch,
                       kind == ResultFileKind::Formatted ? RecordForm::Formatted
                                                         : RecordForm::Unformatted),
              0);
  }
  std::string cards() {
    std::string all, line;
    EXPECT_EQ(rewindUnit(unit), 0);
    while (readLine(unit, line) == 0) all += line + "\n";
    return all;
  }
  std::vector<std::string> records() {
    std::vector<std::string> all;
    std::vector<std::byte> record;
    EXPECT_EQ(rewindUnit(unit), 0);
    // The size is passed explicitly because records contain zero bytes, which would otherwise end
    // the string early.
    while (readRecord(unit, record) == 0)
      all.emplace_back(reinterpret_cast<const char*>(record.data()), record.size());
    return all;
  }
  // Offers the whole array: its size serves as both the count of numbers and the room. The record
  // comes by value because the writer may alter it. The returned length is dropped, so tests of
  // cut records call the writer directly.
  template <class Number>
  int store(std::string_view name, std::vector<Number> record,
            const ControlCardForm& form = baseForm) {
    int LREC = record.size();
    return writeWholeRecord<Number>(form, name, LREC, record, LREC);
  }
};

// Appends each line to the header numbers, one packed element per number. A line of four
// characters takes two elements and one of 72 takes 19, so a TEXT record with five header numbers
// and one full line counts 24.
template <class Number = float>
std::vector<Number> textRecord(std::vector<Number> numbers,
                               std::initializer_list<std::string_view> lines) {
  for (const std::string_view line : lines) {
    std::array<std::int32_t, maximumTextElements> elements{};
    const int count = packText(line, elements);
    for (int i = 0; i < count; ++i) setTextElement(numbers.emplace_back(), elements[i]);
  }
  return numbers;
}

// A card holds four numbers at either width. Of a RVNEW record that counts 10 but has six numbers
// here, one full card goes out and LREC returns 4. GCOORD leaves its count off the card but
// includes it in what was taken, so one full card returns 5.
TEST_F(InterfaceFileWriterTest, CardsOfWholeAndCutRecords) {
  const struct {
    std::string_view name;
    std::vector<float> record;
    // NW numbers are given and LREC is the room in the array. Where NW is 2 and LREC is 6, the
    // four 99s lie beyond the given numbers and come out as zeros.
    int NW, LREC, width;
    int status, taken;  // LREC afterwards
    std::string_view cards;
  } cases[] = {
      {"RVNEW",
       {4, 1, 2, 3},
       4,
       4,
       16,
       0,
       4,
       "RVNEW     4.00000000E+00  1.00000000E+00  2.00000000E+00  3.00000000E+00\n"},
      {"RVNEW",
       {5, 1, 2, 3, 4},
       5,
       5,
       16,
       0,
       5,
       "RVNEW     5.00000000E+00  1.00000000E+00  2.00000000E+00  3.00000000E+00\n"
       "          4.00000000E+00\n"},
      {"HIERARCH",
       {5, 1, 2, 3, 4},
       5,
       5,
       24,
       0,
       5,
       "HIERARCH  5.0000000000000000E+00  1.0000000000000000E+00  2.0000000000000000E+00  "
       "3.0000000000000000E+00\n"
       "          4.0000000000000000E+00\n"},
      // Cut: whole cards only.
      {"RVNEW",
       {10, 1, 2, 3, 4, 5},
       6,
       6,
       16,
       7304,
       4,
       "RVNEW     1.00000000E+01  1.00000000E+00  2.00000000E+00  3.00000000E+00\n"},
      {"GCOORD",
       {9, 1, 2, 3, 4, 5, 6, 7},
       8,
       8,
       16,
       7304,
       5,
       "GCOORD    1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"},
      // Too short an array for the first card: nothing is written, and the caller does not go on.
      {"RVNEW", {10, 1, 2}, 3, 3, 16, -7304, 3, ""},
      {"GCOORD", {9, 1, 2, 3}, 4, 4, 16, -7304, 4, ""},
      // A count above the numbers given: a reader takes as many as it says.
      {"RVNEW",
       {6, 1, 99, 99, 99, 99},
       2,
       6,
       16,
       0,
       6,
       "RVNEW     6.00000000E+00  1.00000000E+00  0.00000000E+00  0.00000000E+00\n"
       "          0.00000000E+00  0.00000000E+00\n"},
      // Record types 2, 3 and 5 have no count.
      {"GCOORD",
       {5, 7, 1, 2, 3},
       5,
       5,
       16,
       0,
       5,
       "GCOORD    7.00000000E+00  1.00000000E+00  2.00000000E+00  3.00000000E+00\n"},
      {"GNODE",
       {3, 7, 8},
       3,
       3,
       24,
       0,
       3,
       "GNODE     7.0000000000000000E+00  8.0000000000000000E+00\n"},
      {"BNLOAD",
       {7, 1, 2, 3, 4, 5, 6},
       7,
       7,
       16,
       0,
       7,
       "BNLOAD    1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
       "          5.00000000E+00  6.00000000E+00\n"},
  };
  for (const auto& c : cases) {
    open(ResultFileKind::Formatted, c.width);
    // Working copies, since the writer takes a mutable array and returns its result in the length.
    std::vector<float> record = c.record;
    int LREC = c.LREC;
    EXPECT_EQ(writeWholeRecord<float>(baseForm, c.name, c.NW, record, LREC), c.status)
        << c.name << c.record[0];
    EXPECT_EQ(LREC, c.taken) << c.name << c.record[0];
    EXPECT_EQ(cards(), c.cards);
  }
}

// These cards follow the form passed in and not the field width of 24, which would otherwise give
// 16 decimals.
TEST_F(InterfaceFileWriterTest, ControlCardsOfTheThreeMembers) {
  open(ResultFileKind::Formatted, 24);
  EXPECT_EQ(store<float>("IEND", {0, 0, 0, 0}), 0);
  EXPECT_EQ(store<float>("FORMAT16", {16.8F}), 0);
  EXPECT_EQ(store<float>("FORMAT16", {16.8F}, singleForm), 0);
  EXPECT_EQ(store<double>("FORMAT16", {2, 16.8}, doubleForm), 0);
  // 123456.00 needs nine columns and this form has eight, so the field is filled with asterisks,
  // as Fortran does.
  EXPECT_EQ(store<float>("IEND", {123456}, singleForm), 0);
  EXPECT_EQ(store<float>("FORMAT20", {2, 20.12F}), -7339) << "no reader knows the form";
  EXPECT_EQ(file.fieldWidth, 24) << "callers set the width of a card file";
  EXPECT_EQ(cards(),
            "IEND                0.00            0.00            0.00            0.00\n"
            "FORMAT16           16.80\n"
            "FORMAT16           16.80\n"
            "FORMAT16      2.00000000     16.80000000\n"
            "IEND            ********\n");
}

// A float holds 16.8 as about 16.79999924, and widening it to eight bytes adds no accuracy. The 17
// digits of the wide field make that visible.
TEST_F(InterfaceFileWriterTest, DigitsAreThoseOfTheArray) {
  open(ResultFileKind::Formatted, 24);
  EXPECT_EQ(store<float>("RVNEW", {2, 16.8F}), 0);
  EXPECT_EQ(store<double>("RVNEW", {2, 16.8}), 0);
  EXPECT_EQ(cards(),
            "RVNEW     2.0000000000000000E+00  1.6799999237060547E+01\n"
            "RVNEW     2.0000000000000000E+00  1.6800000000000001E+01\n");
}

TEST_F(InterfaceFileWriterTest, UnformattedRecords) {
  open(ResultFileKind::Unformatted);
  // Limits only the continuation records of RVNEW: seven numbers go out as 4, 2 and 1. The first
  // record still holds four, and BNLOAD continues in fours behind eight blanks.
  file.recordSize = 2;
  EXPECT_EQ(store<float>("RVNEW", {3, 1, 2}), 0);
  EXPECT_EQ(store<double>("RVNEW", {7, 1, 2, 3, 4, 5, 0.1}), 0);
  std::vector<float> load{7, 1, 2, 3, 4, 5, 6, 99, 98, 97};
  // Room for one number beyond the seven given. The last record needs two zeros: the first also
  // replaces the 99 in the array, while the 98 lies past LREC and stays, although the file gets a
  // zero in its place.
  int LREC = 8;
  EXPECT_EQ(writeWholeRecord<float>(baseForm, "BNLOAD", 7, load, LREC), 0);
  EXPECT_EQ(load, (std::vector<float>{7, 1, 2, 3, 4, 5, 6, 0, 98, 97}))
      << "zeros only as far as the array reaches";
  EXPECT_EQ(records(),
            (std::vector<std::string>{bytes("RVNEW   ", 3.F, 1.F, 2.F, 0.F),
                                      bytes("RVNEW   ", 7.F, 1.F, 2.F, 3.F), bytes("", 4.F, 5.F),
                                      bytes("", 0.1F), bytes("BNLOAD  ", 1.F, 2.F, 3.F, 4.F),
                                      bytes("        ", 5.F, 6.F, 0.F, 0.F)}));

  // At width 24 numbers are stored in eight bytes whichever array they come from, and at width 16
  // in four, which is why 0.1 was expected as a float above.
  open(ResultFileKind::Unformatted, 24);
  EXPECT_EQ(store<float>("RVNEW", {5, 1, 2, 3, 0.5F}), 0);
  EXPECT_EQ(store<double>("GCOORD", {6, 1, 2, 3, 4, 0.1}), 0);
  EXPECT_EQ(records(), (std::vector<std::string>{bytes("RVNEW   ", 5., 1., 2., 3.), bytes("", 0.5),
                                                 bytes("GCOORD  ", 1., 2., 3., 4.),
                                                 bytes("        ", 0.1, 0., 0., 0.)}));
}

TEST_F(InterfaceFileWriterTest, UnformattedRecordsAreCutAtWholeRecords) {
  open(ResultFileKind::Unformatted);
  file.recordSize = 10;
  std::vector<float> record(30, 1.F);
  record[0] = 100;
  // The first record takes four numbers and each further one ten, so 4 + 10 + 10 = 24 fit and six
  // stay behind.
  int LREC = 30;
  EXPECT_EQ(writeWholeRecord<float>(baseForm, "RVNEW", 30, record, LREC), 7304);
  EXPECT_EQ(LREC, 24);
  int NWR = 25;
  EXPECT_EQ(writeRestOfRecord<float>("RVNEW", 30, record, NWR, true), 7304);
  EXPECT_EQ(NWR, 20);
  // Nine numbers do not fill a record of ten, so nothing could be transferred and the same call
  // would repeat forever. The status is negative to stop that, and the sizes below show no further
  // record.
  NWR = 9;
  EXPECT_EQ(writeRestOfRecord<float>("RVNEW", 30, record, NWR, true), -7304)
      << "the caller would never end";
  std::vector<std::size_t> sizes;
  for (const std::string& r : records()) sizes.push_back(r.size());
  EXPECT_EQ(sizes, (std::vector<std::size_t>{24, 40, 40, 40, 40}));
}

TEST_F(InterfaceFileWriterTest, ControlRecordsSetTheUnformattedFile) {
  open(ResultFileKind::Unformatted);
  EXPECT_EQ(store<float>("IRECSIZE", {2, 512, 0, 0}), 0);
  EXPECT_EQ(file.recordSize, 512);
  // A size of zero selects 1024, and the record in the file carries 1024 as well, so a reader
  // learns the size in force.
  EXPECT_EQ(store<float>("IRECSIZE", {2, 0}), 0);
  EXPECT_EQ(file.recordSize, 1024);
  // A new width applies only after the record that announces it: FORMAT24 itself is still in
  // four-byte numbers, and the following FORMAT16 is in eight-byte ones.
  EXPECT_EQ(store<float>("FORMAT24", {2, 24.16F}), 0);
  EXPECT_EQ(file.fieldWidth, 24);
  EXPECT_EQ(store<float>("FORMAT16", {2, 16.5F}), 0);
  EXPECT_EQ(file.fieldWidth, 16) << "not 17, which would be the wide form";
  EXPECT_EQ(store<float>("IEND", {1, 0, 0, 0}), 0);
  EXPECT_EQ(records(),
            (std::vector<std::string>{
                bytes("IRECSIZE", 2.F, 512.F, 0.F, 0.F), bytes("IRECSIZE", 2.F, 1024.F, 0.F, 0.F),
                bytes("FORMAT24", 2.F, 24.16F, 0.F, 0.F), bytes("FORMAT16", 2., 16.5, 0., 0.),
                bytes("IEND    ", 1.F, 0.F, 0.F, 0.F)}));
  // A control record has no continuation, so going on with one is refused.
  int NWR = 4;
  std::vector<float> record(4);
  EXPECT_EQ(writeRestOfRecord<float>("IRECSIZE", 4, record, NWR, true), -7339);
}

TEST_F(InterfaceFileWriterTest, RestOfARecord) {
  open(ResultFileKind::Formatted);
  std::vector<float> part{1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  // Ten numbers are due and ten are given, yet the last two fill no card and stay with the caller,
  // so 8 comes back. With one number due, the short last card is written.
  int NWR = 10;
  EXPECT_EQ(writeRestOfRecord<float>("RVNEW", 10, part, NWR, true), 7304);
  EXPECT_EQ(NWR, 8);
  NWR = 10;
  EXPECT_EQ(writeRestOfRecord<float>("RVNEW", 1, part, NWR, true), 0);
  EXPECT_EQ(cards(),
            "          1.00000000E+00  2.00000000E+00  3.00000000E+00  4.00000000E+00\n"
            "          5.00000000E+00  6.00000000E+00  7.00000000E+00  8.00000000E+00\n"
            "          1.00000000E+00\n");

  for (const int width : {16, 24}) {
    open(ResultFileKind::Unformatted, width);
    // Sixteen numbers of room with ten due: the third record is completed by two zeros, which also
    // land in images[10] and images[11], while images[12] is left alone.
    std::vector<double> images(16, 9.);
    NWR = 16;
    EXPECT_EQ(writeRestOfRecord<double>("GCOORD", 10, images, NWR, false), 0);
    EXPECT_EQ(images[10] + images[11], 0);
    EXPECT_EQ(images[12], 9);
    const auto all = records();
    ASSERT_EQ(all.size(), 3U);
    EXPECT_EQ(all[2], width == 16 ? bytes("        ", 9.F, 9.F, 0.F, 0.F)
                                  : bytes("        ", 9., 9., 0., 0.));
  }
}

// Lines of TEXT and DATE are filled to 72 columns. Those of TDLOAD keep their own length and are
// indented by eight blanks on cards, but not in unformatted records.
TEST_F(InterfaceFileWriterTest, TextsOfAllKinds) {
  const std::string line72 = "Deck" + std::string(68, ' ');
  open(ResultFileKind::Formatted);
  EXPECT_EQ(store("TEXT", textRecord<float>({24, 1, 2, 1, 72}, {line72})), 0);
  EXPECT_EQ(store("TEXT", textRecord<double>({5, 1, 2, 0, 72}, {})), 0);
  std::vector<float> name = textRecord<float>({10, 3, 108, 205}, {"Wave\xFF   ", "Line1", "Line2"});
  int LREC = name.size();
  EXPECT_EQ(writeWholeRecord<float>(baseForm, "TDLOAD", LREC, name, LREC), 0);
  // On cards the text is not part of the count, so the writer lowers it to the four header
  // numbers, in the caller's array too. The unformatted TDLOAD below keeps its 7.
  EXPECT_EQ(name[0], 4);
  EXPECT_EQ(store("TDLOAD", textRecord<double>({4, 3, 108, 0}, {"Wave\xFF   "})), 0);
  EXPECT_EQ(cards(),
            "TEXT      1.00000000E+00  2.00000000E+00  1.00000000E+00  7.20000000E+01\n" + line72 +
                "\n"
                "TEXT      1.00000000E+00  2.00000000E+00  0.00000000E+00  7.20000000E+01\n"
                "TDLOAD    4.00000000E+00  3.00000000E+00  1.08000000E+02  2.05000000E+02\n"
                "        Wave\xFF   \n        Line1\n        Line2\n"
                "TDLOAD    4.00000000E+00  3.00000000E+00  1.08000000E+02  0.00000000E+00\n"
                "        Wave\xFF   \n");

  open(ResultFileKind::Unformatted);
  EXPECT_EQ(store("DATE", textRecord<float>({7, 1, 2, 1, 4}, {"Deck"})), 0);
  EXPECT_EQ(store("TDLOAD", textRecord<float>({7, 3, 0, 104}, {"Deck"})), 0);
  EXPECT_EQ(records(), (std::vector<std::string>{bytes("DATE    ", 1.F, 2.F, 1.F, 4.F), line72,
                                                 bytes("TDLOAD  ", 7.F, 3.F, 0.F, 104.F), "Deck"}));
}

// A text whose lines do not all lie in the array goes on where it stopped, each line in its own
// form.
TEST_F(InterfaceFileWriterTest, CutTextsGoOnWithTheNextLine) {
  const struct {
    std::string_view name;
    std::vector<float> head;
    std::size_t header;
    std::string indent;
  } cases[] = {{"TDLOAD", {13, 1, 104, 204}, 4, "        "}, {"TEXT", {14, 1, 1, 3, 4}, 5, ""}};
  for (const auto& c : cases) {
    open(ResultFileKind::Formatted);
    std::vector<float> record = textRecord(c.head, {"One ", "Two ", "Last"});
    int LREC =
        static_cast<int>(c.header) + 3;  // room for one line of two elements, and half of the next
    EXPECT_EQ(
        writeWholeRecord<float>(baseForm, c.name, static_cast<int>(record.size()), record, LREC),
        7304);
    // Only the line that lies whole in the array is taken; the odd element is offered again with
    // the next call.
    EXPECT_EQ(LREC, static_cast<int>(c.header) + 2);

    std::vector<float> rest(record.begin() + LREC, record.end());
    int NWR = 1;
    // One element is less than the two a line needs, so no progress is possible.
    EXPECT_EQ(writeRestOfRecord<float>(c.name, 4, rest, NWR, true), -7304);
    // The assignment yields NWR itself, so it is reset and still passed by reference. A text group
    // is refused when the caller does not take text.
    EXPECT_EQ(writeRestOfRecord<float>(c.name, 4, rest, NWR = 3, false), -7339);
    EXPECT_EQ(writeRestOfRecord<float>(c.name, 4, rest, NWR = 3, true), 7304);
    EXPECT_EQ(NWR, 2);
    rest.erase(rest.begin(), rest.begin() + 2);
    // The remaining length of 2 ends the text here, not the larger NWR.
    EXPECT_EQ(writeRestOfRecord<float>(c.name, 2, rest, NWR = 100, true), 0);
    const std::string text = cards();
    // Four characters and 68 blanks make the 72 columns of a TEXT line.
    const std::string fill(c.indent.empty() ? 68 : 0, ' ');
    EXPECT_EQ(text.substr(text.find('\n') + 1), c.indent + "One " + fill + "\n" + c.indent +
                                                    "Two " + fill + "\n" + c.indent + "Last" +
                                                    fill + "\n");
  }
}

TEST_F(InterfaceFileWriterTest, AFailedWriteIsReported) {
  open(ResultFileKind::Unformatted);
  // The largest four-byte real is about 3.4E38, so 1E39 cannot be narrowed for a file of width 16.
  EXPECT_EQ(store<double>("RVNEW", {2, 1e39}), -7317) << "no 4-byte real is that large";
  EXPECT_EQ(printed.take(),
            (std::vector<std::string>{"     Error writing to unformatted results file.",
                                      "     Fortran I/O Status value:    63"}));
  open(ResultFileKind::Formatted);
  // The slot still names the unit, so the write itself fails, now with the status for formatted
  // files.
  ASSERT_EQ(closeUnit(unit), 0);
  EXPECT_EQ(store<float>("GNODE", {2, 1}), -7316);
}

}  // namespace
}  // namespace quandel
