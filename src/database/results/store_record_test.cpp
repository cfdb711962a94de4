/*
 * Checks storing of whole records and of parts against a real data base file. Each test starts
 * with a new, empty file 1, stores through the small wrappers that choose one of the three
 * members, and reads the result back through the pointer table and the links of a chain. Two tests
 * look at the bytes in the file itself, after closing or flushing it. Statuses and printed reports
 * are compared as numbers and text, so a change in either shows up here.
 */
#include "database/results/store_record.h"

#include <fstream>
#include <iterator>

#include "database/results/pointer_tables.h"
#include "database/results/record.h"
#include "database/results/result_status.h"
#include "database/results/store_part.h"
#include "database/storage/flush_and_checks.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;
// The values are used as numbers too: member + 1 gives a file number or a reference, and the chain
// test stores the value itself to tell the records apart.
enum Member { Base, Single, Double };

// Stores as one of the three members; `recordLength` as long as the record unless said otherwise.
int store(Member member, std::string_view name, const Numbers& record, int recordLength = -1) {
  if (recordLength < 0) recordLength = static_cast<int>(record.size());
  const int NW = record.size();
  if (member == Double) {
    // The members take spans of numbers that are not const, so each call gets a copy of its own.
    // For the float members the copy also rounds, which matters for values such as 0.1.
    Numbers copy = record;
    return PRES73_D(name, NW, copy, recordLength);
  }
  std::vector<float> copy(record.begin(), record.end());
  return member == Base ? PRES73(name, NW, copy, recordLength)
                        : PRES73_R(name, NW, copy, recordLength);
}
// `place` counts from 1. `referenceCount` is the size of `references` unless given; 0 is given for
// groups without references, where the one number passed is a running number.
int storePart(Member member, std::string_view name, int recordLength, std::vector<int> references,
              int place, const Numbers& part, int referenceCount = -1) {
  if (referenceCount < 0) referenceCount = static_cast<int>(references.size());
  int NWR = part.size();
  if (member == Double) {
    Numbers copy = part;
    return PREM73_D(name, recordLength, references, referenceCount, place, copy, NWR);
  }
  std::vector<float> copy(part.begin(), part.end());
  return member == Base
             ? PREM73(name, recordLength, references, referenceCount, place, copy, NWR)
             : PREM73_R(name, recordLength, references, referenceCount, place, copy, NWR);
}

DataGroup& groupNamed(std::string_view name) {
  const KnownGroup known = IDGW73(name);
  EXPECT_EQ(known.status, 0) << name;
  return dataGroup(known.IND);
}

// What stands behind the entry of these references, record after record of a chain; empty when
// nothing.
std::vector<Numbers> stored(std::string_view name, References references) {
  DataGroup& group = groupNamed(name);
  std::vector<Numbers> records;
  // Follows the links until one is not positive. A record outside a chain must therefore give no
  // link, or more than one record would come back.
  for (std::int64_t at = readEntry(group, entryNumber(group, references)); at > 0;
       at = readLink(group, at)) {
    // The first number is read alone because it tells how many there are; then the record is read
    // again in full. At least one number is kept, so a count of 0 still shows up in the
    // comparison.
    Numbers record(1);
    EXPECT_TRUE(readNumbers(group, at, 1, std::span(record)));
    record.resize(std::max(nearestInteger(record[0]), 1));
    EXPECT_TRUE(readNumbers(group, at, 1, std::span(record)));
    records.push_back(record);
  }
  return records;
}
using Records = std::vector<Numbers>;

// counted(5, 2) gives {5, 2, 2.5, 3.5, 4.5}. Halves of this size are exact in float as well, so
// one expected record serves all members. The count must be at least 2.
Numbers counted(std::size_t count, double second) {  // a record of so many numbers
  Numbers record(count);
  for (std::size_t i = 0; i < count; ++i) record[i] = static_cast<double>(i) + 0.5;
  record[0] = static_cast<double>(count);
  record[1] = second;
  return record;
}

struct StoreRecordTest : testing::Test {
  ResultDataBase files;
  void SetUp() override { EXPECT_EQ(files.open(1, "NEW"), "EMPTY"); }
  // The last digit of the code is the number of references, and in these tests codes with 200
  // added keep double precision: 51 and 251 are both chained with one reference. Missing extents
  // are filled with 0.
  static int declare(std::string_view name, int code, std::vector<int> extents = {-1, 0, 0}) {
    extents.resize(3);
    return PTAB73(name, extents, code);
  }
};

// Where the references stand depends on the type: GNODE has its one in the third number, BNLOAD
// has 2 and 4 in the second and sixth, AMDSTIFF has three in a row from the second. ASTR has none,
// so its first record is found under 1.
TEST_F(StoreRecordTest, EveryTypeKeepsItsReferencesInItsOwnWords) {
  const struct {
    std::string_view name;
    Numbers record;
    References references;
  } cases[] = {
      {"HIERARCH", {4, 7, 1, 2}, {7}},
      {"GCOORD", {5, 9, 0.5, 1, 2}, {9}},
      {"GNODE", {5, 101, 3, 6, 123456}, {3}},
      {"BNLOAD", {7, 2, 8, 8, 8, 4, 8}, {2, 4}},
      {"AMDSTIFF", {5, 1, 2, 3, 0.25}, {1, 2, 3}},
      {"RVSTRESS", {4, 3, 2, 0.1}, {3, 2}},
      {"BRANDNEW", {3, 12, 5}, {12}},
      {"ASTR", {2, 33}, {1}},
      {"GIORH", {3, 1, 2}, {1}},
  };
  for (const Member member : {Base, Single, Double}) {
    // A new file for each member; in a shared one the second member would meet the records of the
    // first and get 7307.
    files.open(member + 1, "NEW");
    ASSERT_EQ(declare("RVSTRESS", 202, {2, 2}), 0);
    for (const auto& c : cases) {
      EXPECT_EQ(store(member, c.name, c.record), 0) << c.name << files.printed.text();
      Numbers expected = c.record;
      // The group keeps double precision, but the float members delivered 0.1 already rounded.
      // Widening does not bring the lost digits back, so 0.1F is expected rather than 0.1.
      if (c.name == "RVSTRESS" && member != Double) expected[3] = 0.1F;  // the digits that came
      EXPECT_EQ(stored(c.name, c.references), Records{expected}) << c.name;
    }
    // Records without references follow each other.
    EXPECT_EQ(store(member, "ASTR", {3, 44, 55}), 0);
    EXPECT_EQ(stored("ASTR", {2}), (Records{{3, 44, 55}}));
  }
}

std::string hexadecimal(std::string_view bytes) {
  std::string text;
  for (const char byte : bytes) {
    constexpr std::string_view digits = "0123456789abcdef";
    // Without the cast a byte from 128 on could be negative and index outside the digits.
    const auto value = static_cast<unsigned char>(byte);
    // Eight digits and a blank make nine characters, so a blank is due whenever the length leaves
    // 8 on division by 9: at 8, 17, 26 and so on.
    if (!text.empty() && text.size() % 9 == 8) text += ' ';
    text += {digits[value / 16], digits[value % 16]};
  }
  return text;
}

// Users keep their files: what stands in one, four bytes at a time.
TEST_F(StoreRecordTest, RecordsByteForByte) {
  const struct {
    std::string_view name;
    int code;
    Numbers record;
    std::string_view bytes;
  } cases[] = {
      {"RVNEW", 1, {4, 7, 0.5, -1}, "00008040 0000e040 0000003f 000080bf"},
      {"GCOORD", 21, {5, 7, 1, 2, 3}, "0000a040 0000e040 0000803f 00000040 00004040"},
      {"GNODE", 31, {5, 101, 7, 6, 123456}, "0000a040 0000ca42 0000e040 0000c040 0020f147"},
      {"RVWIDE", 201, {3, 7, 0.5}, "00000000 00000840 00000000 00001c40 00000000 0000e03f"},
      // With the link in front of them, 0 at the last record.
      {"BLDEP", 51, {3, 7, 0.5}, "00000000 00000000 00004040 0000e040 0000003f"},
      {"BLWIDE", 251, {2, 7}, "00000000 00000000 00000000 00000040 00000000 00001c40"},
  };
  for (const Member member : {Base, Single, Double}) {
    files.open(member + 1, "NEW");
    std::vector<std::int64_t> places;
    for (const auto& c : cases) {
      ASSERT_EQ(declare(c.name, c.code), 0);
      ASSERT_EQ(store(member, c.name, c.record), 0);
      DataGroup& group = groupNamed(c.name);
      const std::int64_t size = group.isDouble() ? 8 : 4;
      // Positions count from 1 in numbers of the group's own precision, and the link stands in
      // front of the position. At position 101 with a link of two floats the bytes start at 4 *
      // (101 - 2 - 1) = 392. Each record here has reference 7.
      places.push_back(size * (readEntry(group, 7) - linkLength(group) - 1));
    }
    // The places are collected first because the tables are needed for that; closing then brings
    // the contents to the disk before the file is read as plain bytes.
    files.close();
    std::ifstream file(files.name(member + 1), std::ios::binary);
    const std::string all{std::istreambuf_iterator<char>(file), {}};
    for (std::size_t i = 0; i < places.size(); ++i) {
      const auto at = static_cast<std::size_t>(places[i]);
      // A text of n words has 9n - 1 characters. For 35 characters this gives 36 / 9 * 4 = 16
      // bytes.
      EXPECT_EQ(hexadecimal(all.substr(at, (cases[i].bytes.size() + 1) / 9 * 4)), cases[i].bytes)
          << cases[i].name;
    }
  }
}

// The link is the position of the next record in the same count that readEntry uses, and it takes
// eight bytes in either precision.
TEST_F(StoreRecordTest, ALinkLeadsToTheNextRecord) {
  ASSERT_EQ(declare("BLWIDE", 251), 0);
  for (const std::string_view name : {"BLDEP", "BLWIDE"}) {
    for (const double value : {1, 2}) ASSERT_EQ(store(Double, name, {3, 7, value}), 0);
    DataGroup& group = groupNamed(name);
    const std::int64_t size = group.isDouble() ? 8 : 4, first = readEntry(group, 7),
                       second = readLink(group, first);
    ASSERT_GT(second, 0);
    // Without the flush the words read from the file could still lack the records or the new link.
    FLSH02(1);
    const std::vector<std::int64_t> words = files.words(1);
    const auto link = [&](std::int64_t record) {
      const std::int64_t byte = size * (record - linkLength(group) - 1);
      std::int64_t next = 0;
      // Copied byte by byte because in a single precision group the link may begin at a multiple
      // of four that is not one of eight.
      std::memcpy(&next, reinterpret_cast<const char*>(words.data()) + byte, sizeof next);
      return next;
    };
    EXPECT_EQ(link(first), second);
    EXPECT_EQ(link(second), 0);
  }
}

TEST_F(StoreRecordTest, TheFirstRecordStaysAndTheSecondIsReported) {
  ASSERT_EQ(store(Base, "GNODE", {3, 101, 7}), 0);
  (void)files.printed.take();
  // The second number differs but the reference, 7, is the same, and that alone decides. Each
  // member prints two lines, which makes the six below; 7307 does not add the lines of an error
  // return.
  for (const Member member : {Base, Single, Double})
    EXPECT_EQ(store(member, "GNODE", {4, 102, 7, 6}), 7307);
  const auto lines = files.printed.take();
  ASSERT_EQ(lines.size(), 6U);
  EXPECT_EQ(lines[0], "     Record is already established. IDGR:GNODE          1       7");
  // Five numbers behind 20 blanks: 20 + 5 * 16 = 100 for the float members, 20 + 5 * 10 = 70 for
  // the double one.
  EXPECT_EQ(lines[1].size(), 100U);
  EXPECT_EQ(lines[5].size(), 70U);
  EXPECT_EQ(stored("GNODE", {7}), (Records{{3, 101, 7}}));
}

TEST_F(StoreRecordTest, ReferencesMustBePositive) {
  EXPECT_EQ(store(Base, "GNODE", {3, 101, 0}), -7336);
  EXPECT_EQ(files.printed.text(),
            "     Reference is zero or negative. IDGR:GNODE     NREF:       1  IREF:       0\n"
            " *** ERROR RETURN FROM PRES73, ERROR FLAG = -7336     0\n"
            "     Pointer table error. IDGR:GNODE          1       0\n");
  EXPECT_EQ(store(Base, "", {3, 101, 1}), -7312);
}

TEST_F(StoreRecordTest, GroupHeadersOfInterfaceFilesAreNoRecordsForTheSingleMember) {
  ASSERT_EQ(store(Base, "HIERARCH", {4, 7, 1, 2}), 0);
  // The status is 0 although nothing is stored, so the empty entry has to be checked as well.
  EXPECT_EQ(store(Single, "HIERARCH", {-3, 9, 1}), 0);
  EXPECT_TRUE(stored("HIERARCH", {9}).empty());
  EXPECT_EQ(store(Double, "HIERARCH", {-3, 9, 1}), 0);
  EXPECT_EQ(stored("HIERARCH", {9}).size(), 1U);
  // A group without references has no headers to pass over, so here the same member stores a
  // record that begins with a negative number.
  EXPECT_EQ(store(Single, "ASTR", {-3, 9, 1}), 0);
  EXPECT_EQ(stored("ASTR", {1}).size(), 1U);
}

TEST_F(StoreRecordTest, RecordsWithTheSameReferencesAreChained) {
  ASSERT_EQ(declare("BIGLOADS", 251, {3}), 0);
  for (const std::string_view name : {"BLDEP", "BIGLOADS"}) {  // single and double precision
    for (const Member member : {Base, Single, Double}) {
      // The third number is the member, so the comparison below also shows that the chain keeps
      // the order of storing and that the members can share one chain.
      EXPECT_EQ(store(member, name, {3, 2, static_cast<double>(member)}), 0) << name;
    }
    EXPECT_EQ(stored(name, {2}), (Records{{3, 2, 0}, {3, 2, 1}, {3, 2, 2}})) << name;
  }
}

// A record longer than its array is stored in parts; what no part has written reads as 0.
TEST_F(StoreRecordTest, LongRecordsComeInParts) {
  for (const Member member : {Base, Single, Double}) {
    for (const auto& [name, code] :
         {std::pair{"RVLONG", 1}, std::pair{"RVDOUBLE", 201}, std::pair{"BNLONG", 51}}) {
      // The members work on the same groups in one file, so these are declared once and each
      // member uses references of its own.
      if (member == Base) {
        ASSERT_EQ(declare(name, code), 0);
      }
      const int reference = member + 1;
      const Numbers whole = counted(3000, reference);
      ASSERT_EQ(store(member, name, counted(5, reference)), 0);
      const bool isChained = code == 51;
      // In a chain the long record gets the reference of the short one and comes second. Elsewhere
      // that would be refused with 7307, so 11, 12 and 13 are used.
      const int last = isChained ? reference : reference + 10;
      Numbers record = whole;
      record[1] = last;
      // Of 3000 numbers 1028 are taken, then 1024 from place 1029 and 948 from place 2053: 1028 +
      // 1024 + 948 = 3000. The status stays 7304 until the last part.
      ASSERT_EQ(store(member, name, record, 1028), 7304) << name;
      const Numbers rest(record.begin() + 1028, record.begin() + 2052);
      EXPECT_EQ(storePart(member, name, 1024, {last}, 1029, rest), 7304) << name;
      Numbers expected = record;
      std::fill(expected.begin() + 2052, expected.end(), 0);
      EXPECT_EQ(stored(name, {last}).back(), expected) << name;
      // The part ends exactly at number 3000, so nothing is left and the status turns to 0.
      EXPECT_EQ(
          storePart(member, name, 948, {last}, 2053, Numbers(record.begin() + 2052, record.end())),
          0);
      EXPECT_EQ(stored(name, {last}).back(), record) << name;
      EXPECT_EQ(stored(name, {reference}).front(), counted(5, reference))
          << "the other record of the chain";
    }
  }
}

TEST_F(StoreRecordTest, AreasThatAreUsedAgainShowNothingOld) {
  ASSERT_EQ(declare("OLD", 1), 0);
  ASSERT_EQ(store(Base, "OLD", counted(400, 1)), 0);
  ASSERT_EQ(storePart(Base, "OLD", 500, {1}, 1, {500, 1}), 7304);  // moves and gives 400 back
  std::vector<float> record{400, 2};
  int LREC = 2;
  // Two numbers are given for a record that claims 400, the size of the area just given back. The
  // other 398 must read as 0, not as what the old record left there. The status is 0 because both
  // numbers asked for were taken.
  ASSERT_EQ(PRES73("OLD", 2, record, LREC), 0);
  Numbers expected(400);
  expected[0] = 400;
  expected[1] = 2;
  EXPECT_EQ(stored("OLD", {2}), Records{expected});
}

TEST_F(StoreRecordTest, AProtectedFileIsNotWritten) {
  ASSERT_EQ(store(Base, "GNODE", {3, 101, 7}), 0);
  files.close();
  ASSERT_EQ(files.open(1, "READ"), "RESULTS");
  // The group exists already, so nothing has to be created and the refusal comes from extendTable.
  // It comes before a write is tried, which is why the storage flag stays clear.
  EXPECT_EQ(store(Base, "GNODE", {3, 101, 8}), -7319);
  EXPECT_TRUE(files.printed.has("     Writing is not allowed on this file."));
  EXPECT_FALSE(storageFailed());
}

TEST_F(StoreRecordTest, WithoutAnOutputFileNothingIsStored) {
  files.close();
  EXPECT_EQ(store(Base, "GNODE", {3, 101, 7}), -7308);
  EXPECT_EQ(storePart(Base, "GNODE", 3, {7}, 1, {3}), -7308);
}

// ---- Parts of records

TEST_F(StoreRecordTest, PartsOverwriteAndLengthenARecord) {
  // Each case starts from a fresh record of 20 numbers. 7332 means that the part begins outside
  // the record: at 0, at 25 of 20, or at 31 of 30. In those cases the record must keep its length
  // and contents.
  const struct {
    int NREC, IPREC;
    Numbers part;
    int status;
    std::size_t length;  // afterwards
  } cases[] = {
      {20, 5, {1, 2, 3, 4}, 7304, 20},  // more follows behind the part
      {20, 15, Numbers(10, 7), 0, 20},  // only six are left
      {30, 21, Numbers(10, 7), 0, 30}, {20, 25, {1}, 7332, 20},      {30, 31, {1}, 7332, 20},
      {20, 0, {1}, 7332, 20},          {5, 1, {24, 1, 9}, 7304, 24},  // the record's own count is
                                                                      // more than the caller asks
                                                                      // for
  };
  for (const int code : {1, 201}) {
    for (const Member member : {Base, Single, Double}) {
      // A group for each code and member lets the references start at 1 every time without meeting
      // an earlier record.
      const std::string name = "RV" + std::to_string(code) + std::to_string(member);
      ASSERT_EQ(declare(name, code), 0);
      int reference = 0;
      for (const auto& c : cases) {
        Numbers expected = counted(20, ++reference);
        ASSERT_EQ(store(member, name, expected), 0);
        EXPECT_EQ(storePart(member, name, c.NREC, {reference}, c.IPREC, c.part), c.status)
            << c.NREC << " " << c.IPREC;
        expected.resize(c.length);
        // The first number follows the new length even if the part does not touch it: the part
        // from 21 to 30 turns the 20 into 30.
        expected[0] = static_cast<double>(c.length);
        if (c.status != 7332) {
          // Stops at the record's end: ten numbers from place 15 of 20 fill places 15 to 20, and
          // four are dropped.
          for (std::size_t i = 0; i < c.part.size() && c.IPREC - 1 + i < c.length; ++i) {
            expected[c.IPREC - 1 + i] = c.part[i];
          }
        }
        EXPECT_EQ(stored(name, {reference}), Records{expected}) << c.NREC << " " << c.IPREC;
      }
    }
  }
}

TEST_F(StoreRecordTest, TheBaseMemberEstablishesWhatTheOthersRefuse) {
  ASSERT_EQ(declare("ONE", 1), 0);
  ASSERT_EQ(declare("TWO", 2, {2, 2}), 0);
  ASSERT_EQ(declare("THREE", 3, {2, 2, 2}), 0);
  ASSERT_EQ(store(Base, "ONE", {3, 5, 1}), 0);
  ASSERT_EQ(store(Base, "TWO", {3, 1, 1}), 0);
  ASSERT_EQ(store(Base, "THREE", {4, 1, 1, 1}), 0);
  // 7306 is expected where the table has room for the references but holds no record, 7305 where
  // they lie outside it. Of these cases only {2, 3} in TWO makes the base member extend a table;
  // one or three references outside it stay refused.
  const struct {
    std::string_view name;
    std::vector<int> IREF;
    int base, others;
  } cases[] = {
      {"ONE", {0}, -7336, 7305},
      {"ONE", {6}, 7305, 7305},
      {"ONE", {4}, 0, 7306},
      {"TWO", {1, 0}, -7336, 7305},
      {"TWO", {2, 2}, 0, 7306},
      {"TWO", {2, 3}, 0, 7305},
      {"THREE", {1, 1, 3}, 7305, 7305},
      {"THREE", {2, 2, 2}, 0, 7306},
      {"THREE", {1, 1}, 7305, 7305},
      {"NOTHING", {1}, 7309, 7309},
  };
  for (const auto& c : cases) {
    // Base comes last because it may create the record, and the other two must still find it
    // missing.
    for (const Member member : {Single, Double, Base}) {
      EXPECT_EQ(storePart(member, c.name, 4, c.IREF, 1, {4, 9, 9, 9}),
                member == Base ? c.base : c.others)
          << c.name << c.IREF[0] << " " << member;
    }
  }
  // The numbers 9 and 9 stand where the references would be, yet the record is found under 2 and
  // 3: IREF decides the place, not the contents of the part.
  EXPECT_EQ(stored("TWO", {2, 3}), (Records{{4, 9, 9, 9}}));
}

TEST_F(StoreRecordTest, TheRecordStoredLastIsFoundWithoutItsNumber) {
  ASSERT_EQ(declare("ASTR", 0), 0);
  EXPECT_EQ(storePart(Base, "ASTR", 3, {0}, 1, {3, 1, 2}, 0), 7305) << "none yet";
  ASSERT_EQ(store(Base, "ASTR", {3, 1, 2}), 0);
  ASSERT_EQ(store(Base, "ASTR", {3, 3, 4}), 0);
  // Reference 0 means the record stored last, here number 2; a positive one is the running number
  // itself. Before anything is stored, 0 leads to 7305.
  EXPECT_EQ(storePart(Base, "ASTR", 3, {0}, 3, {9}, 0), 0);
  EXPECT_EQ(storePart(Base, "ASTR", 3, {1}, 3, {8}, 0), 0);
  EXPECT_EQ(stored("ASTR", {1}), (Records{{3, 1, 8}}));
  EXPECT_EQ(stored("ASTR", {2}), (Records{{3, 3, 9}}));
}

TEST_F(StoreRecordTest, ChainedRecordsAreNotLengthened) {
  ASSERT_EQ(store(Base, "BLDEP", {3, 2, 1}), 0);
  EXPECT_EQ(storePart(Base, "BLDEP", 4, {2}, 1, {4, 2, 1, 1}), -7353);
  // No record has reference 1, and none is created: a part can overwrite a chained record within
  // its length but neither lengthen nor begin one.
  EXPECT_EQ(storePart(Base, "BLDEP", 4, {1}, 1, {4, 1, 1, 1}), -7353);
  EXPECT_EQ(storePart(Base, "BLDEP", 3, {2}, 3, {8}), 0);
  EXPECT_EQ(stored("BLDEP", {2}), (Records{{3, 2, 8}}));
}

}  // namespace
}  // namespace quandel
