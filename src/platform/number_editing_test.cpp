/*
 * Pins down the columns that the editing routines write and the values that the reading routines
 * return. Tables of hand-worked cases cover rounding ties, full fields, special values and refused
 * input, while seeded random values are compared with printf and strtod as references. Written
 * card fields are also read back, so writer and reader are held to each other. The tests share
 * only constants and helpers, so their order does not matter.
 */
#include "platform/number_editing.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstring>
#include <limits>
#include <random>

#include "platform/io_status.h"

namespace quandel {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
constexpr double nan = std::numeric_limits<double>::quiet_NaN();

// The minimum counts digits without the sign: -7 with four digits is -0007, which fits 5 columns
// but not 4. INT64_MIN fills its 20 columns exactly, and its magnitude does not fit an int64_t, so
// negating it first would overflow.
TEST(NumberEditing, Integers) {
  const struct {
    std::int64_t value;
    int width, minimumDigits;
    const char* text;
  } cases[] = {
      {42, 5, 0, "   42"},
      {-42, 3, 0, "-42"},
      {-42, 2, 0, "**"},
      {100, 2, 0, "**"},
      {0, 3, 0, "  0"},
      {7, 5, 3, "  007"},
      {-7, 5, 4, "-0007"},
      {-7, 4, 4, "****"},
      {std::numeric_limits<std::int64_t>::min(), 20, 0, "-9223372036854775808"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(integerColumns(c.value, c.width, c.minimumDigits), c.text) << c.value;
}

// Scaling comes before rounding, and ties are judged on the scaled value: 1250 with scale -2 is
// 12.5 and gives 12, 1350 is 13.5 and gives 14. The sign stays even when the digits round to zero.
// Zero in one column becomes "*", because dropping the optional zero would leave a point without a
// digit. "-Infinity" needs 9 columns, so 8 get the short "-Inf".
TEST(NumberEditing, FixedForm) {
  const struct {
    double value;
    int width, decimals, scale;
    const char* text;
  } cases[] = {
      {3.14159, 8, 3, 0, "   3.142"},
      {12, 6, 0, 0, "   12."},
      {0.5, 4, 2, 0, "0.50"},
      {0.5, 3, 2, 0, ".50"},  // the zero goes first
      {-0.5, 4, 2, 0, "-.50"},
      {-0.5, 3, 2, 0, "***"},
      {1234.5, 6, 2, 0, "******"},
      {1e300, 12, 2, 0, "************"},
      {0.125, 6, 2, 0, "  0.12"},  // true ties go to the even digit
      {0.375, 6, 2, 0, "  0.38"},
      {2.5, 4, 0, 0, "  2."},
      {1.005, 6, 2, 0, "  1.00"},  // the stored value lies below 1.005
      {9.999, 5, 2, 0, "10.00"},
      {-0.001, 6, 2, 0, " -0.00"},
      {-0.0, 6, 2, 0, " -0.00"},
      {0, 1, 0, 0, "*"},
      {static_cast<double>(0.1f), 14, 12, 0, "0.100000001490"},
      {1.5, 8, 2, 1, "   15.00"},  // a scale factor multiplies
      {0.0625, 8, 1, 2, "     6.2"},
      {1250, 8, 1, -2, "    12.5"},
      {1250, 8, 0, -2, "     12."},
      {1350, 8, 0, -2, "     14."},
      {9950, 8, 0, -3, "     10."},
      {nan, 6, 2, 0, "   NaN"},
      {nan, 2, 0, 0, "**"},
      {infinity, 8, 2, 0, "Infinity"},
      {-infinity, 8, 2, 0, "    -Inf"},
      {-infinity, 3, 1, 0, "***"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(fixedColumns(c.value, c.width, c.decimals, c.scale), c.text) << c.value;
}

// The scale k moves the point and the exponent makes up for it. With 4 decimals, k = 3 puts three
// digits before the point and two behind it (123.40E-01), while k = -2 spends two places on zeros
// and keeps two digits (0.0012E+04). Rounding can carry into the exponent: 9.99996 becomes
// 0.1000E+02, and just below 1e100 the carry also costs the letter E.
TEST(NumberEditing, ExponentForm) {
  const struct {
    double value;
    int width, decimals, scale;
    const char* text;
  } cases[] = {
      {12.34, 12, 4, 0, "  0.1234E+02"},
      {12.34, 9, 4, 0, ".1234E+02"},
      {-12.34, 9, 4, 0, "*********"},
      {12.34, 13, 5, 1, "  1.23400E+01"},
      {0, 12, 4, 0, "  0.0000E+00"},
      {0, 12, 4, 1, "  0.0000E+00"},
      {9.99996, 10, 4, 0, "0.1000E+02"},
      {1e-150, 16, 8, 1, "  1.00000000-150"},
      {1e-150, 16, 8, 0, "  0.10000000-149"},
      {-2.5e200, 16, 8, 1, " -2.50000000+200"},
      {9.9999999999e99, 16, 8, 1, "  1.00000000+100"},
      {12.34, 12, 4, -2, "  0.0012E+04"},
      {12.34, 12, 4, 3, " 123.40E-01"},
      {12.34, 12, 0, 0, "************"},  // no digit would be left
      {1.4, 8, 0, 1, "  1.E+00"},
  };
  for (const auto& c : cases) {
    std::string text = c.text;
    // The expected text must not be longer than the width: the difference is unsigned and would
    // wrap, and insert would throw.
    text.insert(0, c.width - text.size(), ' ');
    EXPECT_EQ(exponentColumns(c.value, c.width, c.decimals, c.scale), text) << c.value;
  }
}

// The value rounded to the wanted digits picks the form: from 0.1 up to below 10**digits it is
// fixed, with four blanks in place of the exponent. So 0.09996 with 3 digits counts as 0.100 and
// stays fixed, but 0.0994 with 2 digits is 0.099 and takes an exponent. 999999.5 rounds to
// 1000000, too large for 6 digits; scale 1 then shows seven digits, which hold it exactly.
TEST(NumberEditing, GeneralForm) {
  const struct {
    double value;
    int width, digits, scale;
    const char* text;
  } cases[] = {
      {0.1, 12, 4, 0, "  0.1000    "},
      {12.345, 12, 3, 0, "    12.3    "},
      {100000, 14, 6, 1, "   100000.    "},  // a scale factor only counts with an exponent
      {999999.5, 14, 6, 1, "  9.999995E+05"},
      {0.05, 14, 3, 1, "     5.000E-02"},
      {0.09996, 12, 3, 0, "   0.100    "},  // rounded first
      {0.0994, 12, 2, 0, "    0.99E-01"},
      {0, 12, 4, 0, "   0.000    "},
      {-1.5, 8, 3, 0, "********"},
      {infinity, 12, 4, 0, "    Infinity"},
  };
  for (const auto& c : cases) {
    std::string text = c.text;
    text.insert(0, c.width - text.size(), ' ');
    EXPECT_EQ(generalColumns(c.value, c.width, c.digits, c.scale), text) << c.value;
  }
}

// Values of every size, some of them short decimals, some halfway between two.
class RandomValues {
 public:
  double next() {
    const double mantissa = std::uniform_real_distribution<double>(-10, 10)(engine_);
    switch (std::uniform_int_distribution<int>(0, 3)(engine_)) {
      case 0: {
        double value;
        do {
          // Random bits reach all exponents, subnormals included; NaN and infinity are drawn
          // again.
          const std::uint64_t bits = engine_();
          std::memcpy(&value, &bits, sizeof value);
        } while (!std::isfinite(value));
        return value;
      }
      case 1:
        return std::round(mantissa * 1e6) / 1e3;
      case 2:
        // A whole number over 64 is exact in binary and has at most six decimals, so cutting it
        // can meet a true tie: 1/64 is 0.015625, half-way at five decimals.
        return std::round(mantissa * 1e5) / 64;
      default:
        return mantissa * std::pow(10, std::uniform_int_distribution<int>(-12, 12)(engine_));
    }
  }

 private:
  // The fixed seed makes a failure repeatable with the same library.
  std::mt19937_64 engine_{20240229};
};

std::string printed(const char* format, int width, int decimals, double value) {
  char text[400];
  std::snprintf(text, sizeof text, format, width, decimals, value);
  return text;
}

TEST(NumberEditing, AgreesWithPrintf) {
  RandomValues values;
  for (int i = 0; i < 100000; ++i) {
    const double value = values.next();
    const std::string fixed = printed("%*.*f", 20, i % 8 + 1, value);
    // printf widens a field that is too narrow instead of writing "*", so only texts of exactly 20
    // columns can be compared.
    if (fixed.size() == 20) {
      ASSERT_EQ(fixedColumns(value, 20, i % 8 + 1), fixed);
    }

    for (int decimals : {8, 16}) {
      const int width = decimals + 8;
      std::string card = printed("%*.*E", width, decimals, value);
      if (card.size() - card.find('E') == 5) {  // three digits take the place of the letter
        card.erase(card.find('E'), 1);
        card.insert(0, width - card.size(), ' ');
      }
      // Large enough for both card widths; no terminator is written, hence the explicit length
      // below.
      char field[24];
      decimals == 8 ? editCard16(field, value) : editCard24(field, value);
      ASSERT_EQ(std::string(field, width), card);
      ASSERT_EQ(exponentColumns(value, width, decimals, 1), card);
      double readBack = 0;
      ASSERT_EQ(readCardField(field, width, readBack), ioSuccess);
      // Eight decimals do not give the original value back, so the reader is measured against what
      // the card shows, not against the value.
      const double shown = std::strtod(printed("%*.*E", 0, decimals, value).c_str(), nullptr);
      ASSERT_EQ(readBack, shown);
    }
  }
}

TEST(NumberEditing, CardFieldsOfSpecialValues) {
  const struct {
    double value;
    const char* text;
  } cases[] = {
      {0, "  0.00000000E+00"},      {-0.0, " -0.00000000E+00"}, {5e-324, "  4.94065646-324"},
      {2.1e11, "  2.10000000E+11"}, {nan, "             NaN"},  {-infinity, "       -Infinity"},
  };
  for (const auto& c : cases) {
    char field[16];
    editCard16(field, c.value);
    EXPECT_EQ(std::string(field, 16), c.text);
  }
}

// Numbers in the usual form of cards, and some that only look like it, have the value of any
// reader.
TEST(NumberEditing, CardFieldsAgreeWithStrtod) {
  std::mt19937 random(7);
  for (int i = 0; i < 200000; ++i) {
    // Blank, sign, digit, point, eight decimals and a four-column exponent make 16 columns, plus
    // the terminator.
    char field[17];
    const unsigned digits = random() % 1000000000u;
    std::snprintf(field, sizeof field, " %c%u.%08uE%c%02u", random() % 2 == 0 ? ' ' : '-',
                  digits / 100000000u, digits % 100000000u, random() % 2 == 0 ? '+' : '-',
                  static_cast<unsigned>(random() % 100));
    double value = 0;
    ASSERT_EQ(readCardFields(field, {&value, 1}), ioSuccess) << field;
    ASSERT_EQ(value, std::strtod(field, nullptr)) << field;
    // Columns 4 to 11 hold the decimals. "/" and ":" are the neighbours of "0" and "9" in ASCII,
    // so a digit check that is off by one is caught here.
    field[4 + random() % 8] = "/:;x"[random() % 4];
    ASSERT_NE(readCardFields(field, {&value, 1}), ioSuccess) << field;
  }
}

TEST(NumberEditing, ACardFieldHoldsOneNumber) {
  double value = 0;
  for (const std::string_view field :
       {"1       25      ", "  1 2.5         ", " 1.0 -2         ", "1. 5            "})
    EXPECT_EQ(readCardField(field.data(), 16, value), ioInputConversion) << field;
  // Blanks may follow the sign, precede the exponent or stand for its plus sign. The second field
  // has 17 columns, so the width comes from the text.
  for (const std::string_view field :
       {"25              ", "   2.50000000E 01", "         2.5 E+1", "+ 25            "}) {
    EXPECT_EQ(readCardField(field.data(), static_cast<int>(field.size()), value), ioSuccess);
    EXPECT_EQ(value, 25) << field;
  }
}

// Overflow is judged on the whole value, not on the exponent alone: 0.0001E312 is 1e308.
// 9007199254740993 is 2**53 + 1, half-way between two doubles, and goes to the even one.
TEST(NumberEditing, ReadsReals) {
  const struct {
    const char* text;
    int decimals;
    double value;
  } cases[] = {
      {"", 0, 0},
      {"      ", 3, 0},
      {"  12", 0, 12},
      {"1 2 . 5 ", 0, 12.5},
      {"+1.5", 0, 1.5},
      {"-.5", 0, -0.5},
      {"5.", 0, 5},
      {"1.5E+02", 0, 150},
      {"1.5e2", 0, 150},
      {"1.5D-02", 0, 0.015},
      {"1.5-150", 0, 1.5e-150},
      {"1+3", 0, 1000},
      {"1.5E 02", 0, 150},
      {"12345", 2, 123.45},  // places that are not written
      {"12345E1", 2, 1234.5},
      {"123.45", 1, 123.45},  // a point that is written holds
      {"1E999", 0, infinity},
      {"-1D99999999999", 0, -infinity},
      {"0.0001E312", 0, 1e308},
      {"1E-999", 0, 0},
      {"0E999", 0, 0},
      {"4.94065646-324", 0, 5e-324},
      {"9007199254740993", 0, 9007199254740992.0},
      {"12345678901234567890123", 0, 12345678901234567890123.0},
      {"00000000000000000000000.50000000000000000000", 0, 0.5},
  };
  for (const auto& c : cases) {
    double value = -1;
    EXPECT_EQ(readReal(c.text, value, c.decimals), ioSuccess) << c.text;
    EXPECT_EQ(value, c.value) << c.text;
  }
  for (const char* text : {"A", ".", "-", "+-1", "1.2.3", "1E", "1E+", "E5", "1.5X", "NAN", "INF",
                           "-Infinity", "0x10", "1,5", "1E5.0", "1\t2"}) {
    // The -1 shows that a refused field leaves the caller's value untouched.
    double value = -1;
    EXPECT_EQ(readReal(text, value), ioInputConversion) << text;
    EXPECT_EQ(value, -1) << text;
  }
}

TEST(NumberEditing, RoundsSinglePrecisionOnce) {
  // Half-way from 1 to the next float stands 1.000000059604644775390625, an exact double.
  const float next = 1.00000012F;
  // Going through double would drop the last digits of 1.00000005960464477539062501, see a tie and
  // give 1 instead of the next float. 16777217 and 16777219 are true ties and go to the even
  // neighbour, one down and one up.
  const std::pair<const char*, float> cases[] = {
      {"1.000000059604644775390625", 1.0F},
      {"1.00000005960464477539062501", next},
      {"1.00000005960464477539062499", 1.0F},
      {"100000005960464477539062501-26", next},
      {"16777217", 16777216.0F},
      {"16777219", 16777220.0F},
      {"0.3", 0.3F},
      {"340282356779733661637539395458142568448", static_cast<float>(infinity)},  // half-way
      {"3.4028235677973362E38", 3.40282347E38F},
      {"1.4E-45", 1.4E-45F},
      {"-1E-60", 0.0F},
      {"1000000000000000000000000000000000000000000000000000000000000E-10",
       static_cast<float>(infinity)},
  };
  for (const auto& [text, expected] : cases) {
    float value = -1;
    EXPECT_EQ(readReal(text, value), ioSuccess) << text;
    EXPECT_EQ(value, expected) << text;
  }
}

// The limit depends on the sign: 9223372036854775808 is accepted only with a minus. A point or an
// exponent is refused even where the value would be whole, as in 1.0 or 1E3.
TEST(NumberEditing, ReadsIntegers) {
  const std::pair<const char*, std::int64_t> cases[] = {
      {"    ", 0}, {"  42", 42}, {" - 4 2 ", -42}, {"+7", 7}, {"-9223372036854775808", INT64_MIN}};
  for (const auto& [text, expected] : cases) {
    std::int64_t value = -1;
    EXPECT_EQ(readInteger(text, value), ioSuccess) << text;
    EXPECT_EQ(value, expected) << text;
  }
  for (const char* text : {"1.0", "A", "+", "+-1", "9223372036854775808", "1E3"}) {
    std::int64_t value = -1;
    EXPECT_EQ(readInteger(text, value), ioInputConversion) << text;
    EXPECT_EQ(value, -1) << text;
  }
}

}  // namespace
}  // namespace quandel
