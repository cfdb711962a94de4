/*
 * Checks the conversions in both directions, mostly with tables whose rows hold an input, the
 * expected status or width and the expected result. The reading tables cover blanks, malformed
 * numbers and the limits of each type; the writing tests cover the choice of notation, the
 * placement and the asterisks.
 */
#include "foundation/text/number_text.h"

#include <gtest/gtest.h>

#include "platform/io_status.h"

using namespace quandel;

TEST(NumberText, ReadsTypedReals) {
  const struct {
    const char* text;
    int status;
    float value;
  } cases[] = {
      {"   ", 0, 0},
      {"", 0, 0},
      {"12", 0, 12},
      {"-1.5E2", 0, -150},
      {" 1 2.5 ", 0, 12.5},
      {"2D1", 0, 20},
      {".", -3, 0},
      {"STEEL", -3, 0},
      {"12X", ioInputConversion, 0},
      {"1E99", ioInputConversion, 0},
      {"-3.5E38", ioInputConversion, 0},
      {"3.4E38", 0, 3.4E38F},
  };
  for (const auto& [text, status, value] : cases) {
    // The 99 shows that the result is overwritten on failure too: the rows with an error status
    // expect 0.
    float read = 99;
    EXPECT_EQ(TXTOR4(text, read), status) << text;
    EXPECT_EQ(read, value) << text;
  }
  double read = 0;
  EXPECT_EQ(TXTOR8("1E99", read), 0);
  EXPECT_EQ(read, 1E99);
  // 1E99 is refused as a float but fits a double; 1E999 exceeds the double as well, and the 1E99
  // left in read must give way to 0.
  EXPECT_EQ(TXTOR8("1E999", read), ioInputConversion);
  EXPECT_EQ(read, 0);
}

TEST(NumberText, ReadsTypedIntegers) {
  const struct {
    const char* text;
    int status, value;
  } cases[] = {
      {"17", 0, 17},
      {"17.9", -2, 17},
      {"-17.9", -2, -17},
      {"2147483647", 0, 2147483647},
      {"2147483648", -1, 2147483647},
      {"-1E12", -1, -2147483647},
      {"A1", ioInputConversion, 0},
      {"ALL", -3, 0},
  };
  for (const auto& [text, status, value] : cases) {
    // The fraction is cut towards zero, so -17.9 gives -17, and a value beyond the limit delivers
    // the limit with its sign.
    int read = 99;
    EXPECT_EQ(TXTOI4(text, read), status) << text;
    EXPECT_EQ(read, value) << text;
  }
}

TEST(NumberText, PrettyReals) {
  const struct {
    float value;
    int digits, width;
    const char* expected;
  } cases[] = {
      {0, 0, 16, "0.0"},
      {1.5F, 0, 16, "1.5"},
      {-1.5F, 0, 16, "-1.5"},
      {0.5F, 0, 16, "0.5"},
      {100, 0, 16, "100.0"},
      {100000, 6, 16, "100000."},
      {0.05F, 0, 16, "5.0E-02"},
      {1234567, 6, 16, "1.234567E+06"},
      {-1E-10F, 0, 16, "-1.0E-10"},
      {210000.4F, 6, 16, "210000."},
      {7850, 3, 16, "7.85E+03"},
      {3.14159F, 6, 5, "3.142"},  // as many digits as there is room for
      {1234567, 6, 8, "1.23E+06"},
      {1234567, 6, 4, "****"},
  };
  for (const auto& [value, digits, width, expected] : cases) {
    // The old content must vanish, since TXREAL replaces the text and does not append to it.
    std::string text = "old";
    int length = 0;
    TXREAL(value, "Left", "Pretty", digits, text, width, length);
    EXPECT_EQ(text, expected) << value;
    EXPECT_EQ(length, static_cast<int>(text.size()));
  }
}

TEST(NumberText, PlacementAndGivenFormats) {
  std::string text;
  int length = 0;
  TXREAL(2.5F, "Right", "P", 0, text, 8, length);
  EXPECT_EQ(text, "     2.5");
  EXPECT_EQ(length, 8);
  TXREAL(2.5F, "Centre", "P", 0, text, 8, length);
  EXPECT_EQ(text, "  2.5   ");
  TXREAL(2.25F, "L", "(F10.3)", 0, text, 8, length);
  EXPECT_EQ(text, "2.250");
  EXPECT_EQ(length, 5);
  // The unclosed bracket makes the format fail, which fills the width with asterisks; an unknown
  // form word gives an empty text instead.
  TXREAL(2.25F, "L", "(F1", 0, text, 3, length);
  EXPECT_EQ(text, "***");
  TXREAL(2.25F, "L", "Other", 0, text, 3, length);
  EXPECT_EQ(text, "");
  EXPECT_EQ(length, 0);
}

TEST(NumberText, IntegerAsFourBytes) {
  std::array<char, 4> bytes{};
  TXI4CH(65, bytes);
  // The explicit length is needed because the expected bytes begin with NULs, at which a plain
  // literal would end.
  EXPECT_EQ(std::string(bytes.data(), 4), std::string("\0\0\0A", 4));
  TXI4CH(-2, bytes);
  EXPECT_EQ(std::string(bytes.data(), 4), "\xFF\xFF\xFF\xFE");
}
