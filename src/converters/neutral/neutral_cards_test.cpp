#include "converters/neutral/neutral_cards.h"

#include <gtest/gtest.h>

#include <array>
#include <bit>
#include <cmath>
#include <limits>

#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 41;

class NeutralCards : public TemporaryFolder {
 protected:
  void open(const std::string& text) {
    write("file", text);
    ASSERT_EQ(openUnit(unit, "file", OpenMode::Old, RecordForm::Formatted), 0);
  }
  CardReader cards{unit};
  PacketHeader header;
};

TEST_F(NeutralCards, ReadsPacketsAsOtherProgramsWriteThem) {
  open(
      " 1      12       0       2\r\n"
      "-1.234567890E+00-9.876543210E-01 2.5d+02\r\n"
      "1G       6       0       3  110010\r\n"
      " 2       7\n"
      "       1-12345673000000040000000       5       6       7       8       9      10\n"
      "      11      12\n"
      "99\n"
      "\x1A");
  ASSERT_EQ(cards.readHeader(header), 0);
  EXPECT_EQ(header.numbers(), (std::array<int, 9>{1, 12, 0, 2}));
  std::array<float, 3> position{};
  cards.reals(position);
  EXPECT_EQ(position, (std::array<float, 3>{-1.23456789F, -0.987654321F, 250}));
  ASSERT_TRUE(cards.next());
  EXPECT_EQ(cards.integer(1), 1);
  EXPECT_EQ(cards.text(1), "G");
  EXPECT_EQ(cards.integer(), 6);
  EXPECT_EQ(cards.integer(), 0);
  EXPECT_EQ(cards.integer(), 3);
  cards.skip(2);
  for (const int flag : {1, 1, 0, 0, 1, 0}) EXPECT_EQ(cards.integer(1), flag);
  EXPECT_EQ(cards.taken(), 2);

  ASSERT_EQ(cards.readHeader(header), 0);
  EXPECT_EQ(header.ID, 7);
  std::array<int, 9> first{};
  std::array<int, 3> rest{};
  cards.integers(first);
  cards.moreIntegers(rest);
  EXPECT_EQ(first, (std::array<int, 9>{1, -1234567, 30000000, 40000000, 5, 6, 7, 8, 9}));
  EXPECT_EQ(rest, (std::array<int, 3>{10, 11, 12}));
  EXPECT_EQ(cards.status(), 0);

  ASSERT_EQ(cards.readHeader(header), 0);
  EXPECT_EQ(header.IT, 99);
  EXPECT_EQ(cards.readHeader(header), endOfNeutralFile);
}

TEST_F(NeutralCards, TellsWhichFieldIsNoNumber) {
  const struct {
    std::string card, problem;
  } cases[] = {
      {" 1.000000000E+00     1.2.3", "Line 2, columns 17 to 32: \"1.2.3\" is no number"},
      {"             inf", "Line 2, columns 1 to 16: \"inf\" is no number"},
      {" 1.000000000E+39", "Line 2, columns 1 to 16: \"1.000000000E+39\" is too large"},
  };
  for (const auto& bad : cases) {
    open(" 1       1       0       1\n" + bad.card + "\n 2       2\n");
    CardReader reader(unit);
    ASSERT_EQ(reader.readHeader(header), 0);
    std::array<float, 2> values{};
    reader.reals(values);
    EXPECT_EQ(reader.status(), neutralReadError);
    EXPECT_EQ(reader.problem(), bad.problem);
    EXPECT_EQ(reader.integer(), 0);  // nothing more of this packet
    EXPECT_EQ(reader.readHeader(header), 0);
    EXPECT_EQ(header.ID, 2);
    EXPECT_EQ(reader.status(), 0);
  }
  open(" 1     1.5\n");
  CardReader reader(unit);
  EXPECT_EQ(reader.readHeader(header), neutralReadError);
}

TEST_F(NeutralCards, NumberCutOffByTheEndOfTheFileIsNotTaken) {
  open(" 1       1       0       1\n 1.000000000E+00 2.0000");
  ASSERT_EQ(cards.readHeader(header), 0);
  std::array<float, 2> values{};
  cards.reals(values);
  EXPECT_EQ(cards.status(), endOfNeutralFile);
}

TEST_F(NeutralCards, LooksAheadWithoutTakingTheCard) {
  open(" 7       1\n       0000000\n\n 7       2\n");
  ASSERT_EQ(cards.readHeader(header), 0);
  EXPECT_FALSE(cards.nextIsBlank());
  EXPECT_TRUE(cards.next());
  EXPECT_TRUE(cards.nextIsBlank());
  cards.reals(std::span<float>());  // an empty list is a card, too
  EXPECT_EQ(cards.taken(), 2);
  EXPECT_FALSE(cards.nextIsBlank());
  EXPECT_EQ(cards.readHeader(header), 0);
  EXPECT_EQ(header.ID, 2);
}

TEST_F(NeutralCards, WritesColumnsAsTheyAreKnown) {
  ASSERT_EQ(openUnit(unit, "out", OpenMode::New, RecordForm::Formatted), 0);
  CardWriter writer(unit);
  writer.header({1, 12, 0, 2});
  const std::array<float, 6> numbers{0.3F, -1234.5F, 0, 1e-20F, 7850, 1};
  writer.reals(numbers);
  const std::array<int, 11> integers{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, -11};
  writer.integers(integers);
  writer.reals({});
  writer.integer(0, 1);
  writer.text("G", 1);
  writer.real(2.5, 16, 6, 1);
  writer.end();
  EXPECT_EQ(writer.unfit(), 0);
  writer.integer(123456789);
  writer.real(std::numeric_limits<float>::infinity());
  writer.end();
  EXPECT_EQ(writer.unfit(), 2);
  EXPECT_EQ(writer.status(), 0);
  ASSERT_EQ(closeUnit(unit), 0);
  EXPECT_EQ(read("out"),
            " 1      12       0       2       0       0       0       0       0\n"
            " 0.300000012E+00-0.123450000E+04 0.000000000E+00 0.999999968E-20 0.785000000E+04\n"
            " 0.100000000E+01\n"
            "       1       2       3       4       5       6       7       8       9      10\n"
            "     -11\n"
            "\n"
            "0G    2.500000E+00\n"
            "************************\n");
}

TEST_F(NeutralCards, EveryNumberHasTheDigitsOfItsFormat) {
  ASSERT_EQ(openUnit(unit, "out", OpenMode::New, RecordForm::Formatted), 0);
  CardWriter writer(unit);
  std::string wanted;
  std::uint32_t bits = 12345;
  for (int i = 0; i < 20000; ++i) {
    bits = bits * 1664525U + 1013904223U;
    const float number = i == 0 ? -0.0F : i == 1 ? 0.99999999F : std::bit_cast<float>(bits);
    if (!std::isfinite(number)) continue;
    writer.reals(std::array{number});
    wanted += exponentColumns(number, 16, 9) + "\n";
  }
  ASSERT_EQ(closeUnit(unit), 0);
  EXPECT_TRUE(read("out") == wanted);
}

}  // namespace
}  // namespace quandel
