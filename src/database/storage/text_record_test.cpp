/*
 * Checks the packed form of texts byte by byte, the way back, and what becomes of headers and
 * options that fit nothing. Most calls go through TXPK01, so that packText and unpackText are
 * checked together with the counts that it hands out; one goes to unpackText itself to see whether
 * a record is accepted.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <vector>

#include "database/storage/text_record.h"

namespace quandel {
namespace {

using Record = std::array<std::int32_t, 32>;

TEST(TextRecord, StoredBytes) {
  // The header is elements + 256 x characters: 8 characters make 3 + 2048 = 2051, and the 80 kept
  // of the 81 in the last case make 21 + 20480 = 20501.
  struct {
    std::string text;
    int elements, header;
    std::string bytes;
  } cases[] = {
      {"ALLOCATE", 3, 2051, "ALLOCATE"},
      {"IEND    ", 3, 2051, "IEND    "},  // blanks behind a text count
      {"DEPTH", 3, 3 + 256 * 5, "DEPTH   "},
      {"", 2, 2, "    "},
      {std::string(79, 'x') + "yz", 21, 20501, std::string(79, 'x') + "y"},
  };
  for (const auto& c : cases) {
    Record record{};
    std::string text = c.text;
    std::int64_t characters = -1, elements = -1;
    TXPK01(text, characters, record, elements, 1);
    EXPECT_EQ(elements, c.elements);
    EXPECT_EQ(characters, std::min<std::int64_t>(80, static_cast<std::int64_t>(c.text.size())));
    EXPECT_EQ(record[0], c.header);
    EXPECT_EQ(std::memcmp(&record[1], c.bytes.data(), c.bytes.size()), 0) << c.text;
    // Packing must not touch the element behind the record.
    EXPECT_EQ(record[c.elements], 0);

    TXPK01(text, characters, record, elements, 2);
    EXPECT_EQ(text, c.text.substr(0, 80));
    EXPECT_EQ(elements, c.elements);
  }
}

TEST(TextRecord, HeadersThatCannotBeOneAreRefused) {
  // Each with more room than it claims, so that only the header can be the reason.
  for (int header :
       {0, -2051, 2, 1 + 256 * 4, 2 + 256 * 5, 4 + 256 * 2, 22 + 256 * 84, 255 + 256 * 300}) {
    std::vector<std::int32_t> record(300, 0x41414141);
    record[0] = header;
    std::string text = "before";
    std::int64_t characters = -1, elements = -1;
    TXPK01(text, characters, record, elements, 2);
    EXPECT_EQ(text, "") << header;
    EXPECT_EQ(characters, 0);
    // The count is handed out although the record is refused, and is negative for a negative
    // header: -2051 % 256 is -3.
    EXPECT_EQ(elements, header % 256);
  }
  // A record that ends before its header says.
  const std::array<std::int32_t, 2> cut{2051, 0x41414141};
  EXPECT_FALSE(unpackText(cut).accepted);
}

TEST(TextRecord, AnotherOptionChangesNothing) {
  Record record{};
  std::string text = "TEXT";
  std::int64_t characters = -1, elements = -1;
  TXPK01(text, characters, record, elements, 3);
  EXPECT_EQ(text, "TEXT");
  EXPECT_EQ(characters, -1);
  EXPECT_EQ(record[0], 0);
}

}  // namespace
}  // namespace quandel
