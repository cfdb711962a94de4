/*
 * Checks the card reader from single columns up to formats that run over several lines. The
 * expected values hang on exact column positions, so a blank added to or taken from a line of
 * input shifts every field behind it. The tests of formats read through FormattedFields, and
 * numbersOf feeds it lines the way a caller does, asking needsLine before each number.
 */
#include "platform/card_fields.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

namespace quandel {
namespace {

TEST(CardFields, ReadsColumnsOfALine) {
  //                       1         2         3         4
  //              1234567890123456789012345678901234567890123
  CardFields card("GRUP  T1   -1 234   1234 1.5 1.2D+03  16+4");
  EXPECT_EQ(card.text(1, 4), "GRUP");
  EXPECT_EQ(card.text(5, 10), "  T1");
  // The field holds "-1 234": the blank between the digits does not count.
  EXPECT_EQ(card.integer(11, 18), -1234);
  EXPECT_EQ(card.real(19, 24, 2), 12.34F);
  EXPECT_EQ(card.real(25, 28, 2), 1.5F);  // a typed point holds
  EXPECT_EQ(card.real(29, 36), 1200.0F);
  // An exponent may stand without its letter: 16 with one decimal is 1.6, and +4 makes it 16000.
  EXPECT_EQ(card.real(37, 50, 1), 16000.0F);  // the line ends inside the field
  EXPECT_EQ(card.integer(51, 60), 0);
  EXPECT_EQ(card.real(51, 60), 0.0F);
  EXPECT_TRUE(card.isBlank(43, 80));
  EXPECT_FALSE(card.isBlank(42, 80));
  EXPECT_EQ(card.status(), ioSuccess);

  std::array<int, 3> whole;
  std::array<float, 4> reals;
  CardFields row("  1  2-13 12 .5E-1");
  row.integers(1, 3, whole);
  // The four fields are " 12", " .5", "E-1" and one behind the end of the line. The third is bad
  // and gives 0; the last is blank, which is a good 0.
  row.reals(10, 3, reals, 1);
  EXPECT_EQ(whole, (std::array{1, 2, -13}));
  EXPECT_EQ(reals, (std::array{1.2F, 0.5F, 0.0F, 0.0F}));
  EXPECT_EQ(row.badFirst(), 16);  // "E-1"
  EXPECT_EQ(row.badLast(), 18);
}

TEST(CardFields, RemembersTheFirstBadField) {
  for (const std::string bad : {"1.2.3", "12x", "-", "NaN", "1E39", "1,5", "1\t2"}) {
    // Pads the bad text to columns 5 to 12 and puts a second bad field, "?", in 13 to 14, which
    // must not replace the first in the status.
    const std::string line = "   7" + bad + std::string(8 - bad.size(), ' ') + " ?";
    CardFields card(line);
    EXPECT_EQ(card.integer(1, 4), 7);
    EXPECT_EQ(card.real(5, 12), 0.0F) << bad;
    EXPECT_EQ(card.integer(13, 14), 0);
    EXPECT_EQ(card.status(), ioInputConversion) << bad;
    EXPECT_EQ(card.badFirst(), 5);
    EXPECT_EQ(card.badLast(), 12);
  }
  // One more than the largest 32-bit integer.
  CardFields card("  2147483648");
  EXPECT_EQ(card.integer(1, 12), 0);
  EXPECT_EQ(card.status(), ioInputConversion);
}

TEST(CardFormat, TakesFieldsInTheirOrder) {
  CardFormat format;
  // The blank in front, the mixed capitals and the carriage return at the end must not matter.
  // Written out, the fields stand in columns 1-4, 5-8, 10-18, 19-21, 22-30, 31-33 and 34-38.
  ASSERT_TRUE(format.parse(" (2I4, 1x,2(e9.2E3, a3),G5.1)\r"));
  FormattedFields card(format, "   1  -2  1.25+003AB  1.0E-001 CD   15");
  EXPECT_EQ(card.integer(), 1);
  EXPECT_EQ(card.integer(), -2);
  EXPECT_EQ(card.real(), 1250.0F);
  EXPECT_EQ(card.text(), "AB");
  EXPECT_EQ(card.real(), 0.1F);
  EXPECT_EQ(card.text(), " CD");
  EXPECT_FALSE(card.needsLine());
  // G5.1 places the point in "15", which has none.
  EXPECT_EQ(card.real(), 1.5F);
  EXPECT_EQ(card.status(), ioSuccess);
  EXPECT_TRUE(card.needsLine());
  // Asks for a field without giving the line it needs.
  card.integer();
  EXPECT_EQ(card.status(), ioEndOfFile);

  FormattedFields mismatch(format, "   1 2.5   1.0");
  mismatch.integer();
  mismatch.integer();
  EXPECT_EQ(mismatch.status(), ioInputConversion);
  FormattedFields kinds(format, "");
  kinds.integer();
  kinds.integer();
  // The third field is an E field, which gives no integer even when blank.
  EXPECT_EQ(kinds.integer(), 0);
  EXPECT_EQ(kinds.status(), ioFormatMismatch);
}

// Reads whole numbers from lines as long as the format takes them.
std::vector<int> numbersOf(const char* description, const std::vector<std::string>& lines,
                           std::size_t count) {
  CardFormat format;
  EXPECT_TRUE(format.parse(description)) << description;
  std::size_t next = 1;
  FormattedFields card(format, lines.at(0));
  std::vector<int> numbers;
  while (numbers.size() < count) {
    while (card.needsLine()) card.nextLine(lines.at(next++));
    numbers.push_back(card.integer());
  }
  EXPECT_EQ(card.status(), ioSuccess) << description;
  // Every line must have been used; a format that wants more makes at() throw.
  EXPECT_EQ(next, lines.size()) << description;
  return numbers;
}

TEST(CardFormat, GoesOnOverSeveralLines) {
  using Numbers = std::vector<int>;
  EXPECT_EQ(numbersOf("(2I2)", {" 1 2", " 3 4", " 5"}, 5), (Numbers{1, 2, 3, 4, 5}));
  // Without an inner group the whole format repeats, so " 4" is read by the first I2 and " 5" by
  // the line behind the slash.
  EXPECT_EQ(numbersOf("(I2/2I2)", {" 1", " 2 3", " 4", " 5"}, 5), (Numbers{1, 2, 3, 4, 5}));
  // From the last group on, which then begins in column 1.
  EXPECT_EQ(numbersOf("(I2,4X,2(I1,I2))", {" 1    2 33 4", "5 66 7"}, 7),
            (Numbers{1, 2, 3, 3, 4, 5, 6}));
  // A slash at the end skips a line.
  EXPECT_EQ(numbersOf("(I2/)", {" 1", "skipped", " 2"}, 2), (Numbers{1, 2}));
}

TEST(CardFormat, RefusesWhatItCannotObey) {
  CardFormat format;
  for (const char* bad : {"",
                          "3i9",
                          "(3i9",
                          "(3i9))",
                          "(i)",
                          "(i0)",
                          "(a)",
                          "(e9)",
                          "(e9.2e)",
                          "(0i4)",
                          "(3z4)",
                          "(1p,e9.2)",
                          "(t5,i4)",
                          "('x',i4)",
                          "(4x)",
                          "()",
                          "(i99999)",
                          "(99999999999i4)",
                          "(1001i4)",
                          "(30000(30000(30000(30000(1x)))),i4)",
                          "(30000(30000(30000())),i4)"}) {
    // Besides bad syntax the list has formats without any field, such as "(4x)", and one with 1001
    // fields, one too many. The nested groups would take 30000 to the fourth power, about 8.1E17
    // steps, if written out in full, so they must be refused early.
    EXPECT_FALSE(format.parse(bad)) << bad;
    EXPECT_TRUE(format.fields().empty()) << bad;
  }
}

}  // namespace
}  // namespace quandel
