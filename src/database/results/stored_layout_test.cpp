// What stands in a data base file, typed by hand: files of earlier runs must be read, and later
// ones must read those of today.
#include <bit>

#include "database/results/head_packets.h"
#include "database/results/result_status.h"
#include "database/results/superelement_selection.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/word_transfer.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

using HalfWords = std::vector<std::int32_t>;
using Integers = std::vector<std::int64_t>;

// Takes the four characters as they lie in memory. The parameter counts the closing zero, so a
// literal of another length doesn't compile.
std::int32_t text(const char (&four)[5]) {
  std::int32_t half = 0;
  std::memcpy(&half, four, sizeof half);
  return half;
}
std::int32_t real(float number) { return std::bit_cast<std::int32_t>(number); }

// Each test begins with a new file 1, whose half words can be read and written directly, past the
// tables and records.
struct StoredLayoutTest : testing::Test {
  ResultDataBase files;
  void SetUp() override { ASSERT_EQ(files.open(1, "NEW"), "EMPTY"); }

  static HalfWords halfWords(std::int64_t from, std::int64_t count) {
    HalfWords read(count);
    HalfWordPosition at(from);
    MARS02(1, at, count, read);
    EXPECT_EQ(DHSPAR.IERR, 0);
    return read;
  }
  static void write(std::int64_t from, const HalfWords& halves) {
    HalfWordPosition at(from);
    MAWS02(1, at, std::ssize(halves), halves);
    EXPECT_EQ(DHSPAR.IERR, 0);
  }
};

// Used and allocated extents stand in the header in three ways. One reference has a plain integer
// for each. RVSTRESS packs three into one: 2, 3, 4 become 2003004. RVFORCES, with an extent of
// 1000, which three digits can't hold, has a pair for each reference: 2 2, 7 1000, 3 3. The used
// ones are the largest of both records, so {1, 3, 2} and {2, 1, 4} give 2, 3, 4.
TEST_F(StoredLayoutTest, HeadersOfAllForms) {
  const struct {
    const char* name;
    int code;
    std::array<int, 3> extents;
    References first, second;  // stored before and after the header was written
    // The last reference runs fastest: {2, 1, 4} in extents 5, 6, 7 is 1 * 42 + 0 * 7 + 4 = 46,
    // and {1, 7, 2} in 2, 1000, 3 is 6 * 3 + 2 = 20.
    std::size_t entry;         // of the second one
    Integers block;            // without IPTAB, its third integer
  } cases[] = {
      {"SEQUENCE", 20, {3, 0, 0}, {1}, {2}, 2, {5, 20, 2, 3}},
      {"RDSERIES", 101, {4, 0, 0}, {3}, {4}, 4, {5, 1, 4, 4}},
      {"RVSTRESS", 3, {5, 6, 7}, {1, 3, 2}, {2, 1, 4}, 46, {5, 3, 2003004, 5006007}},
      {"RVFORCES", 203, {2, 1000, 3}, {2, 1, 3}, {1, 7, 2}, 20, {9, 203, 2, 2, 7, 1000, 3, 3}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ASSERT_EQ(PTAB73(c.name, c.extents, c.code), 0);
    DataGroup& group = DATAGROUPS.groups.back();
    // Saves after each entry, so the second one has to change a header and a table that are
    // already in the file.
    const auto enter = [&](const References& references, std::int64_t record) {
      bool extended = false;
      ASSERT_EQ(extendTable(group, references, extended), 0);
      writeEntry(group, entryNumber(group, references), record);
      ASSERT_EQ(saveTable(group), 0);
    };
    enter(c.first, 5001);
    enter(c.second, 5101);

    const auto length = static_cast<std::size_t>(c.block[0]);
    // Three integers of the name, the block, entry 0 and the entries up to the second one: 3 + 5 +
    // 1 + 46 = 55 for RVSTRESS.
    Integers stored(3 + length + 1 + c.entry);
    IntegerPosition at = group.header;
    MARI02(1, at, std::ssize(stored), stored);
    Integers expected = c.block;
    // IPTAB is the position of entry 0, right behind the block: header + 8 where the block has 5
    // integers. It depends on where the header went, so the table of cases can't have it.
    expected.insert(expected.begin() + 2, group.header.value + 3 + c.block[0]);
    EXPECT_EQ(
        Integers(stored.begin() + 3, stored.begin() + 3 + static_cast<std::ptrdiff_t>(length)),
        expected);
    EXPECT_EQ(stored[3 + length], 0) << "entry 0";
    EXPECT_EQ(stored.back(), 5101);
  }
}

// Two records with the same reference make a chain. The link takes the place of one integer in
// front of the record and holds the position of the next record, or 0 in the last one.
TEST_F(StoredLayoutTest, ALinkStandsInFrontOfAChainedRecord) {
  ASSERT_EQ(PTAB73("BIGLOADS", std::array{3, 0, 0}, 251), 0);
  for (const char* name : {"BNMASS", "BIGLOADS"}) {
    storeNumbers(name, {3, 1, 0.5});
    storeNumbers(name, {3, 1, 0.25});
  }
  // BIGLOADS was created first and has position 1, so BNMASS follows at 2.
  const std::int64_t first = readEntry(dataGroup(tablePosition(2)), 1);
  ASSERT_EQ(dataGroup(tablePosition(2)).name, "BNMASS");
  // The expected link below is this same number; that it is right shows when the second record is
  // found where it leads.
  const std::int64_t second = halfWords(first - 2, 1)[0];
  EXPECT_EQ(halfWords(first - 2, 5),
            (HalfWords{static_cast<std::int32_t>(second), 0, real(3), real(1), real(0.5F)}));
  EXPECT_EQ(halfWords(second - 2, 5), (HalfWords{0, 0, real(3), real(1), real(0.25F)}));

  // Double precision: one word of 8 bytes, and positions that count such words.
  const auto firstWord = static_cast<std::size_t>(readEntry(dataGroup(1), 1));
  ResultDataBase::close();
  const Integers words = files.words(1);
  const auto secondWord = static_cast<std::size_t>(words.at(firstWord - 2));
  EXPECT_EQ(words.at(firstWord + 1), std::bit_cast<std::int64_t>(0.5));
  EXPECT_EQ(words.at(secondWord - 2), 0);
  EXPECT_EQ(words.at(secondWord + 1), std::bit_cast<std::int64_t>(0.25));
}

// Adds packets until the head has no room and an IEXT packet appears that leads on. This is done
// for integers of 8 bytes (type 2) and of 4 bytes (type 1).
TEST_F(StoredLayoutTest, AFullHeadLeadsToItsContinuation) {
  for (const int integerType : {2, 1}) {
    SCOPED_TRACE(integerType);
    // The head of the first round is full, so the second one needs a new file.
    if (integerType == 1) files.open(1, "NEW");
    mdFile(1)->precision = 1000 * integerType + 1;
    HeadPacket leading;
    // Ends with the first packet that went into the continuation, which is therefore the last one
    // of the chain. The limit of 60 keeps a head that never fills from running on.
    for (int count = 0; count < 60 && leading.keyword.empty(); ++count) {
      ASSERT_TRUE(appendHeadPacket(1, "RESULTS", std::array{count + 1, 0, 0, 0}));
      for (const HeadPacket& packet : readHeadChain(1).packets) {
        if (packet.keyword == "IEXT") leading = packet;
      }
    }
    ASSERT_EQ(leading.keyword, "IEXT");
    const auto next = static_cast<std::int32_t>(readHeadChain(1).packets.back().start.value);
    // With 8-byte integers the position takes two half words, the higher one 0, so 512 stands one
    // half word further back than with 4 bytes.
    HalfWords expected{2051, text("IEXT"), text("    "), 5, 0, next, 0, 512};
    if (integerType == 1) expected = {2051, text("IEXT"), text("    "), 5, 0, next, 512, 0};
    EXPECT_EQ(halfWords(leading.start.value, 8), expected);
    EXPECT_EQ(halfWords(next, 3), (HalfWords{2051, text("RESU"), text("LTS ")}));
    // A packet has 8 half words here, so the end mark follows the single packet of the
    // continuation at next + 8.
    EXPECT_EQ(halfWords(next + 8, 8), (HalfWords{2051, text("IEND"), text("    "), 5, 0, 0, 0, 0}));
  }
}

// A superelement as another run left it: its key, its store (whose extent carries a mark in the
// higher bits), a group and two chained records.
TEST_F(StoredLayoutTest, AFileOfAnotherRunIsRead) {
  // Two records with two half words for a link in front of each. The first link is filled in
  // below; the second stays 0 and ends the chain.
  const HalfWords masses{0, 0,       real(3), real(2), real(0.5F), 0,
                         0, real(4), real(2), real(8), real(0.25F)};
  for (const int integerType : {2, 1}) {
    SCOPED_TRACE(integerType);
    if (integerType == 1) files.open(1, "NEW");
    mdFile(1)->precision = 1000 * integerType + 1;
    // Integers of the file from one of its positions on; the name takes 12 bytes, then zeros.
    const auto writeGroup = [&](std::int32_t at, const HalfWords& name, const HalfWords& integers) {
      HalfWords halves = name;
      if (integerType == 2) halves.resize(6);
      for (const std::int32_t integer : integers) {
        halves.push_back(integer);
        if (integerType == 2) halves.push_back(0);
      }
      write(integerType == 2 ? 2 * at - 1 : at, halves);
    };
    // Far enough apart that nothing overlaps, whether the positions of group and store count half
    // words or pairs of them.
    constexpr std::int32_t record = 6003, group = 5001, store = 5101;
    write(record - 2, masses);
    // The first record has 3 half words and the next link 2, so the second record begins 5 further
    // on.
    const std::int32_t nextRecord = record + 5;
    // An 8-byte link fills both half words in front of the record, a 4-byte one just the nearer of
    // them.
    write(integerType == 2 ? record - 2 : record - 1, {nextRecord});
    // Behind the five integers of the block, of which 2 is the used and 3 the allocated extent,
    // come entries 0 to 3; entry 2 leads to the first record.
    writeGroup(group, {2051, text("BNMA"), text("SS  ")},
               {5, 51, group + 8, 2, 3, 0, 0, record, 0});
    // The same form with group positions as entries: entry 1 is empty and entry 2 leads to BNMASS.
    // 8192 is the mark on the used extent of 2.
    writeGroup(store, {2051, text("PTAB"), text("    ")},
               {5, 1, store + 8, 8192 + 2, 2, 7, 0, group});
    // The new key takes the place of the end mark, so another end mark has to follow it.
    const std::int64_t key = readHeadChain(1).last.start.value;
    write(key, {2051, text("RESU"), text("LTS "), 5, 7, store, 0, 0, 2051, text("IEND"),
                text("    "), 5, 0, 0, 0, 0});

    int superelement = 0;
    ASSERT_EQ(CSEL73(superelement), 0) << files.printed.text();
    EXPECT_EQ(superelement, 7);
    // Entry 1 of the store is 0 and makes no group.
    ASSERT_EQ(DATAGROUPS.groups.size(), 1U);
    EXPECT_EQ(DATAGROUPS.groups[0].used[0], 2);
    EXPECT_EQ(DATAGROUPS.groups[0].allocated[0], 3);
    // Both records of the chain, one behind the other.
    EXPECT_EQ(storedNumbers("BNMASS", {2}), (std::vector<double>{3, 2, 0.5, 4, 2, 8, 0.25}));
  }
}

}  // namespace
}  // namespace quandel
