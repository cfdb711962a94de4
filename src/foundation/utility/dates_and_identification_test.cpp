/*
 * Checks the conversion of dates, the identification lines and the DATE record down to single
 * columns and bytes. What depends on the clock or the computer is checked by its shape or against
 * a second call. The record is written to files in a temporary folder and read back as plain
 * bytes, so the layout is tested apart from the code that reads records.
 */
#include "foundation/utility/dates_and_identification.h"

#include <regex>

#include "foundation/text/text_fields.h"
#include "foundation/utility/named_values.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

TEST(Dates, AreConvertedBetweenTheirForms) {
  // "20261301" has a thirteenth month and gives nothing, while "05-XYZ-2026" keeps its year and
  // day around "00". "2026-03-05" has ten characters, a length that belongs to none of the forms.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"20260305", "05-MAR-2026"}, {"05-MAR-2026", "20260305"},
      {" 5-MAR-2026", "20260305"}, {"991231", "31-DEC-99"},
      {"31-DEC-99", "991231"},     {"20260305 and more", "05-MAR-2026"},
      {"05-XYZ-2026", "20260005"}, {"20261301", ""},
      {"2026-03-05", ""},          {"", ""},
  };
  for (const auto& [input, expected] : cases) {
    // Filled beforehand, so that the empty results prove that DATFRM clears its output.
    std::string output = "before";
    DATFRM(input, output);
    EXPECT_EQ(output, expected) << input;
  }
}

TEST(Dates, NowIsGivenInTheFormsOfFiles) {
  std::string number, text, converted, time;
  DATNOW(number);
  DATTXT(text);
  DATFRM(text, converted);
  TIMTXT(time);
  EXPECT_EQ(converted, number);
  // The pattern admits 60 seconds, as a leap second may have.
  EXPECT_TRUE(std::regex_match(time, std::regex("[0-2][0-9]:[0-5][0-9]:[0-6][0-9]"))) << time;
}

TEST(Identification, LinesHaveTheirLabelsAndValuesInFixedColumns) {
  // Has to come before the first call that reaches SYSIDS, which keeps the installation for the
  // rest of the run.
  setConfigurationLines({"INSTALLATION Yard"});
  std::vector<std::string> lines;
  // "KAVEL Quandel-Extended" has 22 characters and loses the last two in its field of 20, so
  // "VERSION:" follows without a blank.
  IDLINS("Quandel-Extended", "8.4-00  ", "04-OCT-2026", 4, lines);
  ASSERT_EQ(lines.size(), 4u);
  for (const std::string& line : lines) EXPECT_EQ(line.size(), 72u) << line;
  //                   1-8     9-18      19-38               39-52         53-72
  EXPECT_EQ(lines[1], "        PROGRAM:  KAVEL QUANDEL-EXTENDVERSION:      8.4-00 04-OCT-2026  ");
  EXPECT_EQ(lines[0].substr(8, 10), "DATE:     ");
  EXPECT_EQ(lines[0].substr(38, 14), "TIME:         ");
  EXPECT_EQ(lines[2].substr(8, 10), "COMPUTER: ");
  EXPECT_EQ(lines[2].substr(38, 19), "INSTALLATION: YARD ");
  // Label and value take 14 + 20 = 34 columns; this holds where the account is empty.
  EXPECT_EQ(lines[3].substr(38), padded("ACCOUNT:", 34));

  IDLINS("QUANDEL", "8.4-00", "04-OCT-2026", 3, lines);
  EXPECT_EQ(lines.size(), 3u);
  for (const std::string& line : lines) EXPECT_TRUE(isBlank(line));
}

TEST(Identification, TheAdapterNumberIsNeverNegativeOrMissing) {
  int number = 0, again = 0;
  ADAPID(number);
  ADAPID(again);
  EXPECT_GT(number, 0);
  EXPECT_EQ(again, number);
}

class DateRecord : public TemporaryFolder {};

TEST_F(DateRecord, FormattedAndUnformatted) {
  constexpr int unit = 31;
  // Starts at 7 to show that PUTDATE adds its five records to the count, 12, and does not set it.
  int records = 7;
  ASSERT_EQ(openUnit(unit, "a.fem", OpenMode::New, RecordForm::Formatted), ioSuccess);
  EXPECT_EQ(PUTDATE(unit, true, "QUANDEL", "8.4-00", "04-OCT-2026", records), ioSuccess);
  EXPECT_EQ(records, 12);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  const std::string text = read("a.fem");
  EXPECT_EQ(text.substr(0, 73),
            "DATE      1.00000000E+00  0.00000000E+00  4.00000000E+00  7.20000000E+01\n");
  const std::string program =
      "        PROGRAM:  KAVEL QUANDEL       VERSION:      8.4-00 04-OCT-2026  ";
  // Lines have 72 columns and a line end, 73 bytes. The header and the DATE line come before this
  // one, hence 2 * 73.
  EXPECT_EQ(text.substr(2 * 73, 73), program + '\n');
  EXPECT_EQ(text.size(), 5u * 73u);

  ASSERT_EQ(openUnit(unit, "a.kiu", OpenMode::New, RecordForm::Unformatted), ioSuccess);
  EXPECT_EQ(PUTDATE(unit, false, "QUANDEL", "8.4-00", "04-OCT-2026", records), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  const std::string bytes = read("a.kiu");
  using namespace std::string_literals;
  // The length 0x18 = 24, 8 bytes of name and 4 * 4 of numbers, stands before and behind the data:
  // 24 + 8 = 32. A line of 72 bytes (0x48) takes 80 in the same way.
  EXPECT_EQ(bytes.substr(0, 32),
            "\x18\0\0\0DATE    \0\0\x80\x3f\0\0\0\0\0\0\x80\x40\0\0\x90\x42\x18\0\0\0"s);
  EXPECT_EQ(bytes.substr(32 + 80, 80), "\x48\0\0\0"s + program + "\x48\0\0\0"s);
  EXPECT_EQ(bytes.size(), 32u + 4u * 80u);
}

TEST_F(DateRecord, CountsOnlyWhatWasWritten) {
  constexpr int unit = 31;
  int records = 0;
  // The file has to exist for read-only opening to succeed; the first write is then refused and
  // nothing is counted.
  write("a.fem", "");
  ASSERT_EQ(openUnit(unit, "a.fem", OpenMode::ReadOnly, RecordForm::Formatted), ioSuccess);
  EXPECT_EQ(PUTDATE(unit, true, "QUANDEL", "8.4-00", "04-OCT-2026", records), ioReadOnly);
  EXPECT_EQ(records, 0);
}

}  // namespace
}  // namespace quandel
