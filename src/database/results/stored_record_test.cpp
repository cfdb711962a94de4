// Records of data base files: in sequence, by their references and in parts.
#include "database/results/stored_record.h"

#include <numeric>

#include "database/results/fetch_part.h"
#include "database/results/fetch_record.h"
#include "database/results/read_in_sequence.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/text_groups.h"
#include "database/storage/text_record.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

// Puts records into the file without PRES73, so that tests can also store what is wrong or build a
// chain by hand.
struct StoredRecordTest : testing::Test {
  ResultDataBase files;
  void SetUp() override { files.open(1, "NEW"); }

  static void create(std::string_view name, int code) {
    ASSERT_EQ(PTAB73(name, std::array<int, 3>{-1, -1, -1}, code), 0);
  }
  static DataGroup& group(std::string_view name) {
    // Goes through the name each time, so tests needn't know at which position a group stands.
    const KnownGroup known = IDGW73(name);
    EXPECT_EQ(known.status, 0) << name;
    return dataGroup(known.IND);
  }
  // Puts a record behind those that have the same references.
  static std::int64_t store(std::string_view name, const References& references,
                            const Numbers& record) {
    DataGroup& to = group(name);
    bool extended = false;
    // The table has to reach the references before their entry is read or written below.
    EXPECT_EQ(extendTable(to, references, extended), 0);
    const std::int64_t place = takeRecordArea(to, std::ssize(record), references[0]);
    EXPECT_TRUE(writeNumbers(to, place, 1, std::span<const double>(record)));
    const std::int64_t entry = entryNumber(to, references);
    // An entry of 0 means that there is no record yet. Otherwise the entry stays with the first
    // record and the new one is linked in behind the last of the chain.
    if (const std::int64_t first = readEntry(to, entry); first > 0) {
      EXPECT_TRUE(appendToChain(to, first, place));
    } else {
      writeEntry(to, entry, place);
    }
    EXPECT_EQ(DHSPAR.IERR, 0);
    return place;
  }
  // A record of `length` numbers: its length, the references, then 1.1, 1.2 ...
  static Numbers record(int length, Numbers references) {
    // Number n is 1 + (n - 1) / 10, so a number tells where in the record it stood: 1.7 is the
    // eighth. References take the places of the first ones, so with one reference the row begins
    // with 1.2.
    Numbers numbers{static_cast<double>(length)};
    numbers.insert(numbers.end(), references.begin(), references.end());
    while (std::ssize(numbers) < length)
      numbers.push_back(1 + static_cast<double>(numbers.size()) / 10);
    return numbers;
  }

  // Number `tag` of each record up to the end of the group.
  static std::string sequence(std::string name, std::size_t tag) {
    std::string tags;
    std::vector<float> record(20);
    // The bound on the text ends the loop if the end of the group is never reported.
    for (int status = 0; status != endOfDataGroup && tags.size() < 200;) {
      int NW = 0, LREC = 20;
      status = GREC73(name, NW, record, LREC);
      if (status == endOfDataGroup) break;
      EXPECT_GE(status, 0);
      tags += (tags.empty() ? "" : " ") + std::to_string(nearestInteger(record[tag - 1]));
    }
    return tags;
  }
};

// Each record carries its references as the digits of a tag, so the tags in a row show the order
// of reading. The orders 1 to 3 tell which reference runs fastest.
TEST_F(StoredRecordTest, AGroupIsReadInItsOrder) {
  create("ONE", 1);
  for (const int i : {1, 4, 300}) store("ONE", {i}, record(3, {static_cast<double>(i)}));
  create("TWO", 2);
  // Stored as 21, 11, 13, 23: the order of reading must come from the references and not from the
  // place in the file.
  for (const int i : {21, 11, 13, 23})
    store("TWO", {i / 10, i % 10}, record(4, {i / 10 + 0.0, i % 10 + 0.0, i + 0.0}));
  create("THREE", 3);
  for (const int i : {111, 112, 121, 211, 222}) {
    store("THREE", {i / 100, i / 10 % 10, i % 10},
          record(5, {i / 100 + 0.0, i / 10 % 10 + 0.0, i % 10 + 0.0, i + 0.0}));
  }
  const struct {
    const char* name;
    int order;
    std::size_t tag;
    const char* expected;
  } cases[] = {
      {"ONE", 1, 2, "1 4 300"},
      {"ONE", 2, 2, "1 4 300"},
      {"TWO", 1, 4, "11 13 21 23"},
      {"TWO", 2, 4, "11 21 13 23"},
      {"TWO", 3, 4, "11 13 21 23"},            // an order that it does not have
      {"THREE", 1, 5, "111 112 121 211 222"},  // the third runs fastest, then the second
      {"THREE", 2, 5, "111 112 211 121 222"},  // the third, then the first
      {"THREE", 3, 5, "111 211 121 112 222"},  // the first, then the second
  };
  // The first round reads the tables as they were created, the second one after PTCL73 has been
  // called for each group.
  for (const bool isTemporary : {true, false}) {
    for (const auto& c : cases) {
      SCOPED_TRACE(std::string(c.name) + " " + std::to_string(c.order) +
                   (isTemporary ? " temporary" : ""));
      ASSERT_EQ(SFIR73(c.name, c.order), 0);
      EXPECT_EQ(sequence(c.name, c.tag), c.expected);
      EXPECT_EQ(sequence(c.name, c.tag), c.expected) << "it begins anew behind the end";
    }
    for (const char* name : {"ONE", "TWO", "THREE"}) ASSERT_EQ(PTCL73(name), 0);
  }
  // A group with a table but no record is at its end at once, while a name without a table is an
  // error of its own.
  create("EMPTY", 1);
  EXPECT_EQ(SFIR73("EMPTY", 0), endOfDataGroup);
  EXPECT_EQ(SFIR73("GNODE", 0), noPointerTable);
  EXPECT_EQ(SFIR73("NOTHING", 0), noPointerTable);
  EXPECT_EQ(sequence("EMPTY", 1), "");
}

// Three records share the references {1, 7} and a fourth has {2, 7}. The same is done in single
// (52) and double precision (252).
TEST_F(StoredRecordTest, ChainedRecordsFollowEachOther) {
  for (const char* name : {"BNLOAD", "WIDELOAD"}) {
    SCOPED_TRACE(name);
    create(name, name[0] == 'B' ? 52 : 252);
    std::vector<std::int64_t> places;
    for (const int tag : {1, 2, 3})
      places.push_back(store(name, {1, 7}, record(9, {1, 0, 0, 0, 7, tag + 0.0})));
    store(name, {2, 7}, record(9, {2, 0, 0, 0, 7, 4}));

    std::vector<float> read(20);
    std::string group_ = name;
    // Two records with others behind them, the last of the chain, the single record as a chain of
    // one, the end of the group, and the first record again.
    for (const int expected : {7351, 7351, 7352, 7352, 7303, 7351}) {
      int NW = 0, LREC = 20;
      EXPECT_EQ(GREC73(group_, NW, read, LREC), expected);
    }
    int NW = 0, NREC = 0, NREF = 0;
    const std::array<int, 2> IREF{1, 7};
    // Fetching by reference gives the first of the chain and also moves the reading in sequence
    // there, so 2 3 4 are left.
    EXPECT_EQ(GRES73(name, NW, IREF, 2, read, 20), 7351);
    EXPECT_EQ(read[6], 1);
    EXPECT_EQ(sequence(name, 7), "2 3 4");
    std::array<int, 3> extents{};
    EXPECT_EQ(GNRC73(name, NREC, extents, NREF), 0);
    // Records of a chain are counted one by one: three and one.
    EXPECT_EQ(NREC, 4);
    EXPECT_EQ(extents, (std::array<int, 3>{2, 7, 0}));

    // A part is one of the record that was read last.
    for (const int tag : {1, 2, 3}) {
      int LREC = 5, NWR = 20;
      // With room for 5 of the 9 numbers the status is 7304, although the record also belongs to a
      // chain.
      EXPECT_EQ(GREC73(group_, NW, read, LREC), recordLongerThanBuffer);
      // The references are the same for all three, so the tag shows that the part comes from the
      // record just read and not from the first one. Number 6 is the reference 7, and the tag
      // follows it.
      EXPECT_EQ(GREM73(name, NW, IREF, 2, 6, read, NWR), 0);
      EXPECT_EQ(read[0], 7);
      EXPECT_EQ(read[1], tag);
    }

    // The last record leads back to the first one.
    writeLink(group(name), places[2], places[0]);
    ASSERT_EQ(SFIR73(name, 0), 0);
    int status = 0;
    for (int i = 0; i < 50 && status >= 0; ++i) {
      int LREC = 20;
      status = GREC73(group_, NW, read, LREC);
    }
    EXPECT_EQ(status, -recordDestroyed);
    // Counting the records has to come to an end in spite of the ring, too.
    EXPECT_EQ(GNRC73(name, NREC, extents, NREF), 0);
  }
}

// Both groups are read into both kinds of arrays. Numbers such as 1.1 have no exact form, so a
// wrong conversion would show.
TEST_F(StoredRecordTest, NumbersComeInThePrecisionOfTheArray) {
  const Numbers stored = record(3000, {1});
  create("SINGLE", 1);
  create("DOUBLE", 201);
  store("SINGLE", {1}, stored);
  store("DOUBLE", {1}, stored);
  std::vector<float> singles(3000);
  std::vector<double> doubles(3000);
  int NW = 0, LREC = 10240;
  for (std::string name : {"SINGLE", "DOUBLE"}) {
    ASSERT_EQ(GREC73_R(name, NW, singles, LREC), 0);
    EXPECT_EQ(NW, 3000);
    EXPECT_EQ(singles, std::vector<float>(stored.begin(), stored.end()));
    // The group has one record, which has just been read, so the sequence is set back to it.
    ASSERT_EQ(SFIR73(name, 0), 0);
    ASSERT_EQ(GREC73_D(name, NW, doubles, LREC), 0);
    // From single precision come the rounded numbers, widened; double precision gives back exactly
    // what was stored.
    EXPECT_EQ(doubles, name == "DOUBLE" ? stored : Numbers(singles.begin(), singles.end()));
    EXPECT_EQ(GRES73_R(name, NW, std::array<int, 1>{1}, 1, singles, 10240), 0);
  }
  EXPECT_EQ(singles[2999], static_cast<float>(stored[2999]));
}

TEST_F(StoredRecordTest, ARecordIsFoundByItsReferences) {
  create("GNODE", 31);
  create("RVSTRESS", 2);
  store("GNODE", {7}, {5, 70, 7, 6, 123456});
  // The third number says 9 although the entry is that of 8.
  store("GNODE", {8}, {5, 80, 9, 6, 123456});  // as it should not be
  store("RVSTRESS", {3, 2}, record(25, {3, 2}));
  const struct {
    const char* name;
    std::vector<int> references;
    int LREC, status, NW;
  } cases[] = {
      {"GNODE", {7}, 10, 0, 5},           {"GNODE", {8}, 10, -7356, 5},
      {"GNODE", {8}, 2, 7304, 2},         {"GNODE", {6}, 10, 7306, 0},
      {"GNODE", {9}, 10, 7305, 0},        {"GNODE", {0}, 10, 7305, 0},
      {"RVSTRESS", {3, 2}, 10, 7304, 10}, {"RVSTRESS", {3, 2}, 30, 0, 25},
      {"RVSTRESS", {2, 2}, 30, 7306, 0},  {"RVSTRESS", {3}, 30, 7305, 0},
      {"RVSTRESS", {3, 3}, 30, 7305, 0},  {"GCOORD", {1}, 30, 7309, 0},
      {"UNKNOWN", {1}, 30, 7309, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.name) + " " + std::to_string(c.references[0]));
    // The filling shows below whether anything was written behind the last number delivered.
    std::vector<float> read(30, -77);
    // Begins at -1 so that the 0 of a failed call is seen to have been set.
    int NW = -1;
    EXPECT_EQ(GRES73(c.name, NW, c.references, static_cast<int>(c.references.size()), read, c.LREC),
              c.status);
    EXPECT_EQ(NW, c.NW);
    if (c.status >= 0) {
      EXPECT_EQ(read[c.NW], -77) << "written behind the record";
    }
  }
  EXPECT_TRUE(files.printed.has("     Record is empty or destroyed. IDGR:GNODE   \n"))
      << files.printed.text();
  EXPECT_TRUE(files.printed.has(
      "     Wrong number of Reference values. IDGR:RVSTRESS NIREF:   1 NREF:   2\n"));

  int NREC = 0, NREF = 0;
  std::array<int, 3> extents{};
  EXPECT_EQ(GNRC73("GNODE", NREC, extents, NREF), 0);
  // Two records, though the extent is 8: entries without a record don't count.
  EXPECT_EQ(NREC, 2);
  EXPECT_EQ(extents[0], 8);
  EXPECT_EQ(GNRC73("GCOORD", NREC, extents, NREF), 7309);
  // The number of references is told for GCOORD even though it has no table here; UNKNOWN has a
  // status of its own.
  EXPECT_EQ(NREF, 1);
  EXPECT_EQ(GNRC73("UNKNOWN", NREC, extents, NREF), 7331);
}

// Parts begin at number IPREC and have up to NWR numbers. From 5 on, 4 of the 10 leave a rest, so
// the status is 7304; from 9 on, 2 are left and it is 0. A beginning at 0 or 11 is outside the
// record, and NW then holds its length, 10.
TEST_F(StoredRecordTest, PartsOfARecordAreFetched) {
  create("RDSERIES", 1);
  store("RDSERIES", {2}, record(10, {2}));
  store("RDSERIES", {3}, record(4, {3}));
  const struct {
    int IPREC, NWR, status, NW;
  } cases[] = {{5, 4, 7304, 4}, {9, 4, 0, 2}, {1, 10, 0, 10}, {11, 4, 7332, 10}, {0, 4, 7332, 10}};
  const std::array<int, 1> IREF{2};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.IPREC);
    std::vector<double> read(12, -77);
    int NW = 0, NWR = c.NWR;
    EXPECT_EQ(GREM73_D("RDSERIES", NW, IREF, 1, c.IPREC, read, NWR), c.status);
    EXPECT_EQ(NW, c.NW);
    if (c.status == 7332) continue;
    // The last number delivered is number IPREC + NW - 1 of the record. For 5 and 4 that is the
    // eighth, 1.7, and 17 = 10 + 5 + 4 - 2.
    EXPECT_EQ(nearestInteger(10 * read[c.NW - 1]), 10 + c.IPREC + c.NW - 2);
    EXPECT_EQ(read[c.NW], -77);
  }
  EXPECT_EQ(sequence("RDSERIES", 2), "3") << "reading goes on behind the record";
}

// What a damaged file leaves of a record is a failure, not a record.
TEST_F(StoredRecordTest, DamagedRecordsAreReported) {
  create("RDSERIES", 1);
  DataGroup& series = group("RDSERIES");
  const std::int64_t place = store("RDSERIES", {1}, record(10, {1}));
  std::vector<float> read(20);
  std::string name = "RDSERIES";
  int NW = 0, LREC = 20, NWR = 20;
  const std::array<int, 1> IREF{1};
  // Each length is written over the first number of the same record; the entry and the other
  // numbers stay intact.
  for (const double length : {0.0, -3.0, static_cast<double>(NAN)}) {
    SCOPED_TRACE(length);
    ASSERT_TRUE(writeNumbers(series, place, 1, std::span<const double>(&length, 1)));
    // The three ways of fetching, in sequence, by reference and in parts, must agree on the
    // failure.
    EXPECT_EQ(GREC73(name, NW, read, LREC), -recordDestroyed);
    EXPECT_EQ(GRES73(name, NW, IREF, 1, read, LREC), -recordDestroyed);
    EXPECT_EQ(GREM73(name, NW, IREF, 1, 2, read, NWR), -recordDestroyed);
    // Sets the sequence back to the record, so that GREC73 meets it again with the next length.
    ASSERT_EQ(SFIR73(name, 0), 0);
  }
  // Behind the end of the file.
  const double length = 1e30;
  ASSERT_TRUE(writeNumbers(series, place, 1, std::span<const double>(&length, 1)));
  EXPECT_EQ(GREC73(name, NW, read, LREC), -recordNotRead);
  // The error stays set until it is cleared, and the next call would fail because of it and not
  // because of its own entry.
  clearStorageError();
  // Now the record is in order as far as the table knows, but its entry leads to a position far
  // behind the end of the file.
  writeEntry(series, 1, std::int64_t{1} << 40);
  EXPECT_EQ(GRES73(name, NW, IREF, 1, read, LREC), -recordNotRead);
  clearStorageError();
}

// ---- Texts

Numbers textRecord(Numbers head, const std::vector<std::string>& lines) {
  for (const std::string& line : lines) {
    std::array<std::int32_t, maximumTextElements> packed{};
    const int elements = packText(line, packed);
    for (int i = 0; i < elements; ++i) {
      head.emplace_back();
      setTextElement(head.back(), packed[i]);
    }
  }
  head[0] = static_cast<double>(head.size());
  return head;
}

TEST_F(StoredRecordTest, TextsAreFetchedAsLines) {
  create("TDLOAD", 41);
  create("TEXT", 40);
  // The third and fourth numbers give lines and characters as 100 * lines + characters: 109 is one
  // line of 9, "Deck load", and 212 two lines of 12, which is why the texts are filled up with
  // blanks.
  store("TDLOAD", {1}, textRecord({0, 1, 109, 212}, {"Deck load", "in air      ", "in water    "}));
  store("TDLOAD", {2}, textRecord({0, 2, 0, 0}, {}));
  // 512 promises five lines of 12, but one is there. It is delivered all the same, with the status
  // -7335.
  store("TDLOAD", {3}, textRecord({0, 3, 109, 512}, {"Deck load", "cut off     "}));
  // Here the number of lines, 100, and their length, 72, are numbers of their own, so the texts
  // begin one number later.
  store("TEXT", {1},
        textRecord({0, 1, 0, 100, 72}, std::vector<std::string>(100, std::string(72, 'x'))));
  create("GNODE", 31);
  store("GNODE", {1}, {5, 1, 1, 6, 123456});

  // Puts status, NNAME, name, NLINES and lines into one text. Lines are cut to 9 characters and
  // their whole row to 30, so three of the hundred lines are seen. The name begins as "old", which
  // shows where GTXT73 left it alone.
  const auto fetch = [](std::string_view group, int reference, int mostLines) {
    std::string name = "old", all;
    std::vector<std::string> lines;
    int NNAME = -1, NLINES = -1;
    const int status =
        GTXT73(group, std::array<int, 1>{reference}, 1, name, NNAME, mostLines, lines, NLINES);
    for (const std::string& line : lines) all += "|" + line.substr(0, 9);
    return std::to_string(status) + " " + std::to_string(NNAME) + name + " " +
           std::to_string(NLINES) + all.substr(0, 30);
  };
  EXPECT_EQ(fetch("TDLOAD", 1, 10), "0 1Deck load 2|in air|in water");
  EXPECT_EQ(fetch("TDLOAD", 1, 1), "0 1Deck load 1|in air");
  // Without texts NLINES is 0, yet the vector holds one empty line.
  EXPECT_EQ(fetch("TDLOAD", 2, 10), "0 0old 0|");
  EXPECT_EQ(fetch("TDLOAD", 3, 10), "-7335 1Deck load 1|cut off");
  EXPECT_EQ(fetch("TDLOAD", 4, 10), "7305 0old 0");
  EXPECT_EQ(fetch("TDNODE", 1, 10), "7309 0old 0");
  EXPECT_EQ(fetch("TEXT", 1, 200), "0 0old 100|xxxxxxxxx|xxxxxxxxx|xxxxxxxxx")
      << "longer than any buffer";
  // A group that has records, but no texts.
  EXPECT_EQ(fetch("GNODE", 1, 10), "-7301 0old 0");
}

}  // namespace
}  // namespace quandel
