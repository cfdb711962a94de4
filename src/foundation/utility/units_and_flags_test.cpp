/*
 * Checks the units, the text helpers and the padding functions against fixed values, with blanks,
 * NULs and empty texts as the main edge cases. The units are shared state: the first test expects
 * them to be 5 and 6 still, and leaves 40 as the output unit.
 */
#include "foundation/utility/units_and_flags.h"

#include <gtest/gtest.h>

#include "foundation/text/text_fields.h"

using namespace quandel;
using namespace std::string_literals;

TEST(UnitsAndFlags, StandardUnits) {
  int input = 0, output = 0;
  // Option 3 neither stores nor returns, so the zeros stay.
  STDUNI(3, input, output);
  EXPECT_EQ(output, 0);
  STDUNI(2, input, output);
  EXPECT_EQ(input, 5);
  EXPECT_EQ(output, 6);
  output = 40;
  STDUNI(1, input, output);
  EXPECT_EQ(STDUNITS.output, 40);
}

TEST(UnitsAndFlags, EndsOfTexts) {
  const struct {
    std::string text;
    int withoutBlanksAndNuls, withoutBlanks, first;
  } cases[] = {
      {"", 0, 0, -1},        {"   ", 0, 0, -1},       {"\0\0"s, 0, 2, -1},
      {"AB\0 \0"s, 2, 5, 1}, {"\0 A\0B  "s, 5, 5, 3},
  };
  // In AB NUL blank NUL the last character is no blank, so LENBLK counts all 5, while LENTRM goes
  // back to the B and gives 2.
  for (const auto& [text, noBlanksOrNuls, noBlanks, first] : cases) {
    EXPECT_EQ(LENTRM(text), noBlanksOrNuls);
    EXPECT_EQ(LENBLK(text), noBlanks);
    EXPECT_EQ(IFSTNB(text), first);
  }
}

TEST(UnitsAndFlags, CapitalsToCapitalisedWords) {
  for (const auto& [text, expected] : {std::pair{"TOP DECK-2B"s, "Top Deck-2b"s},
                                       {"TOP-DECK", "Top-deck"},
                                       {"TOP DECk", "TOP DECk"},
                                       {"T", "T"}}) {
    std::string edited = text;
    CAPTXT(edited);
    EXPECT_EQ(edited, expected);
  }
}

TEST(UnitsAndFlags, LinesOfAText) {
  std::vector<std::string> lines = {"OLD"};
  // REST stands after the last newline before the NUL, so it has no end and is left out; the 130
  // letters are cut to 125.
  TXTLIN("ONE\n" + std::string(130, 'X') + "\nREST\0\n"s, lines);
  EXPECT_EQ(lines, (std::vector<std::string>{"ONE", std::string(125, 'X')}));
}

TEST(UnitsAndFlags, BuildDate) {
  const std::string date = buildDateText();  // such as 04-OCT-2026
  ASSERT_EQ(date.size(), 11u);
  EXPECT_EQ(date.substr(2, 1) + date.substr(6, 3), "--20");
  EXPECT_EQ(date.find(' '), std::string::npos);
  EXPECT_EQ(date, upperCase(date));
}

TEST(TextFields, PaddingAndCutting) {
  EXPECT_EQ(padded("AB", 4), "AB  ");
  EXPECT_EQ(padded("ABCDE", 4), "ABCD");
  EXPECT_EQ(rightAligned("AB", 4), "  AB");
  EXPECT_EQ(trimmedBoth("\0 A B\0 "s), "A B");
  EXPECT_EQ(trimmedBoth(" "), "");
  EXPECT_EQ(upperCase("a\xE5z1"), "A\xE5Z1") << "only plain letters change";
  EXPECT_TRUE(equalIgnoringCase("Ab", "aB"));
  EXPECT_FALSE(equalIgnoringCase("Ab", "aBc"));
}
