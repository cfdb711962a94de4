/*
 * Takes pointer tables from their creation to the integers that stand on the file, and reads them
 * back from there. The fixture opens file 1 as new; groups are made with create, filled with enter
 * and asked with recordAt, which go through extendTable, entryNumber, writeEntry and readEntry in
 * the order that storing needs. To show that a table reached the file, a test compares raw
 * integers or drops the entries from memory before it reads again, which works only after a save.
 * The tests of group headers use no data base: they write to a scratch unit and compare its
 * records.
 */
#include "database/results/pointer_tables.h"

#include "database/results/result_status.h"
#include "database/results/table_header.h"
#include "database/storage/flush_and_checks.h"
#include "database/storage/md_file_table.h"
#include "database/storage/md_files.h"
#include "database/storage/space_allocation.h"
#include "database/storage/word_transfer.h"
#include "platform/record_files.h"
#include "testing/captured_output.h"
#include "testing/result_data_base.h"

namespace quandel {
namespace {

// Fills up to three extents, so a test can leave out those it does not need: {20} becomes {20, 0,
// 0}, and 0 counts as not known.
int create(std::string_view name, std::vector<int> extents, int code) {
  extents.resize(3);
  return PTAB73(name, extents, code);
}

// Groups keep their place in memory when others are added, so a test may hold the reference across
// later calls of create.
DataGroup& groupNamed(std::string_view name) {
  const KnownGroup known = IDGW73(name);
  EXPECT_EQ(known.status, 0) << name;
  return dataGroup(known.IND);
}

// Enters a record that is not there, by its number alone.
int enter(DataGroup& group, References references, std::int64_t record) {
  bool extended = false;
  const int status = extendTable(group, references, extended);
  if (status != 0) return status;
  // The entry number is worked out after extendTable, because a longer row renumbers the entries:
  // {2, 1} is entry 3 in rows of two and entry 5 in rows of four.
  writeEntry(group, entryNumber(group, references), record);
  // A table that had to grow is a success with a positive status; what extendTable refuses has
  // already gone back as a negative one.
  return extended ? referenceOutsideTable : 0;
}
std::int64_t recordAt(DataGroup& group, References references) {
  return readEntry(group, entryNumber(group, references));
}

struct PointerTablesTest : testing::Test {
  CapturedOutput output;
  ResultDataBase files;
  void SetUp() override { EXPECT_EQ(files.open(1, "NEW"), "EMPTY"); }

  // Integers of the closed file from a position on.
  std::vector<std::int64_t> stored(IntegerPosition from, std::size_t count) const {
    const std::vector<std::int64_t> words = files.words(1);
    // Positions on the file count from 1, the vector from 0: position 8 is words[7].
    const auto first = static_cast<std::size_t>(from.value - 1);
    EXPECT_LE(first + count, words.size());
    const auto start = words.begin() + static_cast<std::ptrdiff_t>(first);
    return {start, start + static_cast<std::ptrdiff_t>(count)};
  }
};

// Bytes that are not given stay zero. The 12 bytes of a name record end in the middle of the
// second integer, which is why text("RESS", "") fills just its first half.
std::int64_t text(std::string_view low, std::string_view high) {  // eight bytes as a 64-bit integer
  std::int64_t word = 0;
  std::memcpy(&word, low.data(), low.size());
  std::memcpy(reinterpret_cast<char*>(&word) + 4, high.data(), high.size());
  return word;
}

TEST_F(PointerTablesTest, ATableIsStoredWithItsExactExtents) {
  ASSERT_EQ(create("RVSTRESS", {-1, -1}, 102), 0);
  DataGroup& group = groupNamed("RVSTRESS");
  // The extents are still unknown here. PTCL73 below stores the largest references entered, 3 and
  // 3.
  EXPECT_EQ(group.NWALL(), -1);
  EXPECT_EQ(enter(group, {2, 3}, 5001), 0);
  EXPECT_EQ(enter(group, {1, 1}, 5101), 0);
  EXPECT_EQ(enter(group, {3, 2}, 5201), 0);
  ASSERT_EQ(PTCL73("RVSTRESS"), 0);
  const IntegerPosition header = group.header;
  files.close();

  // The name as a text record of 12 bytes in 3 integers; the block: length, code without its class,
  // position of entry 0, used extents 3 x 3, extents 3 x 3; entry 0; three rows.
  const std::int64_t IPTAB = header.value + 8;
  // Two extents share one integer, 3 * 100000 + 3 = 300003. Behind entry 0 the entries run row by
  // row: {2, 3} is entry (2 - 1) * 3 + 3 = 6 and {3, 2} is entry 8.
  const std::vector<std::int64_t> expected{text("\x03\x08", "RVST"),
                                           text("RESS", ""),
                                           0,
                                           5,
                                           2,
                                           IPTAB,
                                           300003,
                                           300003,
                                           0,
                                           5101,
                                           0,
                                           0,
                                           0,
                                           0,
                                           5001,
                                           0,
                                           5201,
                                           0};
  EXPECT_EQ(stored(header, expected.size()), expected);
}

// A second extent of 100000 no longer fits into the five digits it has in the packed form, so the
// block takes 7 integers instead of 5 and entry 0 moves to header + 10.
TEST_F(PointerTablesTest, LargeExtentsStandInNumbersOfTheirOwn) {
  ASSERT_EQ(create("RVFORCES", {10, 100000}, 202), 0);
  DataGroup& group = groupNamed("RVFORCES");
  EXPECT_EQ(enter(group, {7, 99}, 5001), 0);
  ASSERT_EQ(saveTable(group), 0);
  const IntegerPosition header = group.header;
  EXPECT_EQ(enter(group, {2, 100}, 5101), 0);  // only the used extents change
  files.close();
  // The extents stand in pairs of used and allocated: 7 of 10, then 100 of 100000. The 100 comes
  // from the record entered after the save, so closing the file must have brought the header up to
  // date.
  EXPECT_EQ(stored(header, 11),
            (std::vector<std::int64_t>{text("\x03\x08", "RVFO"), text("RCES", ""), 0, 7, 202,
                                       header.value + 10, 7, 10, 100, 100000, 0}));
}

// The cases stand on both sides of the limits. With two references the short form ends at 21473
// for the first and 99999 for the second; with three at 2147 for the first and 999 for the others.
// A single extent keeps it even at 2000000000.
TEST(TableHeaderTest, TheFormFollowsTheExtents) {
  const struct {
    int code;
    References extents;
    std::int64_t length;
  } cases[] = {{0, {3000000}, 5},    {1, {2000000000}, 5}, {2, {21473, 99999}, 5},
               {2, {21474, 5}, 7},   {2, {10, 100000}, 7}, {3, {2147, 999, 999}, 5},
               {3, {2148, 1, 1}, 9}, {3, {1, 1000, 1}, 9}, {203, {1, 1, 1000}, 9}};
  for (const auto& c : cases)
    EXPECT_EQ(headerLength(c.code, c.extents), 3 + c.length) << c.code << " " << c.extents[0];
}

// Forgets what is in memory of a saved table.
void reread(DataGroup& group) {
  // The header comes from the file, so a table that was not saved before would lose its entries
  // here. Later reads have to fetch them from the file.
  TableHeader header;
  ASSERT_EQ(readTableHeader(group.IFTAB, group.header, header), HeaderState::Good);
  useStoredTable(group, group.header, header);
}

TEST_F(PointerTablesTest, EveryReferenceFindsItsRecordWhileTheTableGrows) {
  struct Case {
    const char* name;
    int code;
    References extents;
  };
  // The codes give tables of zero to three references. LOADS and MATRIX are long in the last
  // reference, where growth renumbers the entries of later rows; TALL and WIDE are long in the
  // first, where growth adds rows at the end.
  const Case cases[] = {{"ORDER", 20, {200, 1, 1}}, {"NODES", 31, {5000, 1, 1}},
                        {"LOADS", 52, {6, 300, 1}}, {"TALL", 2, {300, 6, 1}},
                        {"MATRIX", 3, {5, 9, 40}},  {"WIDE", 203, {40, 9, 5}}};
  for (const Case& c : cases) {
    for (const int declared : {-1, 2}) {  // unknown extents; a table that is too small
      SCOPED_TRACE(std::string(c.name) + " " + std::to_string(declared));
      // The two passes need groups of their own: NODES is declared too small, NODEST has unknown
      // extents.
      const std::string name = c.name + std::string(declared > 0 ? "" : "T");
      ASSERT_EQ(create(name, {declared, declared, declared}, c.code), 0);
      DataGroup& group = groupNamed(name);
      // Every reference once, in no order.
      const std::int64_t count = c.extents[0] * c.extents[1] * c.extents[2];
      // 7919 is prime and divides none of the counts, so i * 7919 % count meets each entry once.
      // With 200 entries the first three are 1, 120 and 39. The final extents turn the number into
      // references, whatever extents the growing table has at that time.
      const auto references = [&](std::int64_t i) {
        return TableLayout{c.extents[1], c.extents[2]}.references(i * 7919 % count + 1);
      };
      for (std::int64_t i = 0; i < count; ++i) {
        ASSERT_GE(enter(group, references(i), 100 + i), 0);
        // From here on the table grows while its earlier entries are on the file and no longer in
        // memory; an extension has to carry them over to their new numbers.
        if (i == count / 2) {
          ASSERT_EQ(saveTable(group), 0);
          reread(group);
        }
      }
      ASSERT_EQ(saveTable(group), 0);
      reread(group);
      for (std::int64_t i = 0; i < count; ++i)
        ASSERT_EQ(recordAt(group, references(i)), 100 + i) << i;
      EXPECT_EQ(entryCount(group), count) << "exact extents";
    }
  }
}

// A table that was saved grows by further cases, and has to move when something stands behind it.
TEST_F(PointerTablesTest, ATableThatMovesKeepsWhatIsOnTheFileAlone) {
  constexpr int cases = 45, elements = 3000;
  std::vector<std::vector<std::int64_t>> expected(cases + 1, std::vector<std::int64_t>(elements));
  ASSERT_EQ(create("RVSTRESS", {-1, -1}, 102), 0);
  DataGroup& group = groupNamed("RVSTRESS");
  const auto enterRecord = [&](int one, int element) {
    expected[one][element - 1] = 10000 * one + element;
    EXPECT_GE(enter(group, {one, element}, expected[one][element - 1]), 0);
  };
  // Drops what agrees with the file and marks the entries in memory as incomplete, so that a gap
  // in memory is looked up on the file and not taken for an empty entry.
  const auto leaveOnFile = [&] {
    group.entries.dropUnchanged();
    group.entries.complete = false;
  };
  int moves = 0;
  for (int first = 1; first <= cases; first += 9) {
    for (int one = first; one < first + 9; ++one) {
      // Fills every fifth element, shifted by the case: case 1 has 2, 7, 12 and case 5 has 1, 6,
      // 11. The elements between stay 0 in `expected` and are compared too, so leftovers of an old
      // area would show.
      for (int element = one % 5 + 1; element <= elements; element += 5) enterRecord(one, element);
    }
    // In the second round this is case 5, element 20, in a row that was saved and dropped from
    // memory. The save must combine it with neighbours that stand on the file alone.
    if (first > 1) enterRecord(first / 2, 2 * first);  // in front of them
    const IntegerPosition before = group.header;
    ASSERT_EQ(saveTable(group), 0);
    // The first save finds no header yet and is not counted as a move.
    moves += before && group.header != before ? 1 : 0;
    std::int64_t file = 1;
    // Takes space after each save, so that the next nine cases cannot simply be appended to the
    // table where it stands.
    ASSERT_TRUE(IAMS03(file, 1000));
    leaveOnFile();
    for (int one = 1; one < first + 9; ++one) {
      for (int element = 1; element <= elements; ++element)
        ASSERT_EQ(recordAt(group, {one, element}), expected[one][element - 1]) << one;
    }
    // The comparison has read entries back into memory; they are dropped again so that the next
    // round starts from the file.
    leaveOnFile();
  }
  EXPECT_GE(moves, 1);
}

TEST_F(PointerTablesTest, ASequencePassesOverWhatWasNeverStored) {
  for (const int references : {1, 2, 3}) {
    ASSERT_EQ(create("SPARSE" + std::to_string(references), {-1, -1, -1}, references), 0);
    DataGroup& group = groupNamed("SPARSE" + std::to_string(references));
    // The last record lies millions of entries behind the others. With three references the
    // extents become 3 x 2 x 7000000 and {3, 1, 7000000} is entry 35000000.
    const References wild = references == 1   ? References{30000000}
                            : references == 2 ? References{1, 40000000}
                                              : References{3, 1, 7000000};
    ASSERT_EQ(enter(group, {1, 1, 1}, 11), 0);
    ASSERT_EQ(enter(group, {1, 2, 1}, 12), 0);
    ASSERT_EQ(enter(group, wild, 13), 0);
    std::vector<std::int64_t> records;
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
      records.push_back(readEntry(group, entry));
      // Entry numbers and references must convert both ways without loss, even at these distances.
      EXPECT_EQ(entryNumber(group, entryReferences(group, entry)), entry);
    }
    // With one reference {1, 1, 1} and {1, 2, 1} are the same entry, so 12 has replaced 11.
    EXPECT_EQ(records, references == 1 ? (std::vector<std::int64_t>{12, 13})
                                       : (std::vector<std::int64_t>{11, 12, 13}));
    // Memory follows the filled entries, not the extents: three records need at most three pages.
    EXPECT_LE(group.entries.pageCount(), 3u);
    // On the file it takes no more room, nor more time.
    ASSERT_EQ(saveTable(group), 0);
    reread(group);
    std::vector<std::int64_t> readAgain;
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;) {
      readAgain.push_back(readEntry(group, entry));
    }
    EXPECT_EQ(readAgain, records);
  }
  // But one that is nearly empty could fill any disk.
  ASSERT_GE(enter(groupNamed("SPARSE1"), {70000000}, 14), 0);
  // Entering is accepted, since it costs little memory; the save refuses to spread three records
  // over 70000000 entries.
  EXPECT_EQ(saveTable(groupNamed("SPARSE1")), -referenceTooLarge);
  EXPECT_TRUE(output.has("HAVE REFERENCES UP TO 70000000")) << output.text();
  // Beyond what any file can hold.
  EXPECT_EQ(enter(groupNamed("SPARSE2"), {1000000, 1}, 14), -referenceTooLarge);
  EXPECT_EQ(enter(groupNamed("SPARSE2"), {0, 1}, 14), -referenceNotPositive);
  // The refused references have left the table as it was. Rows of 40000000 entries would have made
  // a million rows 4 * 10^13 entries.
  EXPECT_EQ(recordAt(groupNamed("SPARSE2"), {1, 2}), 12);
}

TEST_F(PointerTablesTest, DeclaredExtentsGrowAndShrinkDownToWhatIsUsed) {
  ASSERT_EQ(create("RDSERIES", {20}, 1), 0);
  DataGroup& group = groupNamed("RDSERIES");
  ASSERT_EQ(enter(group, {10}, 11), 0);
  // Reference 10 is in use, so 5 is too small and the 20 stay. The 12 further down still holds it
  // and is taken.
  EXPECT_EQ(create("RDSERIES", {5}, 1), tableReductionIgnored);
  EXPECT_EQ(create("RDSERIES", {20}, 1), pointerTableExists);
  EXPECT_EQ(group.NWALL(), 20);
  ASSERT_EQ(saveTable(group), 0);
  const IntegerPosition first = group.header;
  EXPECT_EQ(create("RDSERIES", {12}, 1), pointerTableExists);
  ASSERT_EQ(saveTable(group), 0);
  EXPECT_EQ(group.NWALL(), 12);
  std::int64_t file = 1;
  // Name, block, entry 0 and 20 entries make 29 integers. A request of just that size gets the old
  // position, which shows that the smaller table was written elsewhere and the old area released.
  EXPECT_EQ(IAMI03(file, 3 + 5 + 1 + 20), first) << "the old area is free again";

  // A record behind the extents is told, and the table holds it.
  EXPECT_EQ(enter(group, {13}, 12), referenceOutsideTable);
  EXPECT_EQ(create("RDSERIES", {-1}, 1), pointerTableExists);
  EXPECT_EQ(group.NWALL(), -1);
  ASSERT_EQ(PTCL73("RDSERIES"), 0);
  EXPECT_EQ(group.NWALL(), 18) << "half as much again as the 12 on the file";
  EXPECT_EQ(recordAt(group, {10}), 11);

  ASSERT_EQ(create("RVSTRESS", {4, 5}, 2), 0);
  ASSERT_EQ(enter(groupNamed("RVSTRESS"), {2, 3}, 12), 0);
  // Each extent is compared with its own used one. {9, 2} fails because the second reference
  // reaches 3, though the first has grown; {2, 9} covers the used {2, 3}.
  EXPECT_EQ(create("RVSTRESS", {9, 2}, 2), tableReductionIgnored);
  EXPECT_EQ(create("RVSTRESS", {2, 9}, 2), pointerTableExists);
  EXPECT_EQ(recordAt(groupNamed("RVSTRESS"), {2, 3}), 12);
}

TEST_F(PointerTablesTest, WhatCannotBeATableIsRefused) {
  EXPECT_EQ(create("", {3}, 1), -pointerTableNotCreated);
  EXPECT_EQ(create("RVSTRESS", {3}, 7), -pointerTableNotCreated) << "seven references";
  EXPECT_EQ(create("RVSTRESS", {3}, 901), -pointerTableNotCreated);
  // The product of the extents decides: 17179869 * 1001 entries are too many, 17179869 * 1000 are
  // accepted.
  EXPECT_EQ(create("RVSTRESS", {17179869, 1001}, 2), -referenceTooLarge);
  EXPECT_EQ(create("RVSTRESS", {17179869, 1000}, 2), 0);
  // The refused calls must not leave a group behind; the one accepted is removed before the
  // positions are counted.
  EXPECT_TRUE(DATAGROUPS.groups.size() == 1);
  forgetGroup(1);

  // A group of file 2 must not count against the 200 that file 1 may have. The 201st is refused
  // until a position is given up.
  addGroup("G0")->IFTAB = 2;  // other files have as many
  for (int k = 1; k <= 200; ++k) ASSERT_EQ(create("G" + std::to_string(k), {1}, 1), 0);
  EXPECT_EQ(create("G201", {1}, 1), -tooManyPointerTables);
  forgetGroup(tablePosition(77));
  EXPECT_EQ(create("G201", {1}, 1), 0) << "in the position that is free";
  EXPECT_EQ(groupNamed("G201").NWALL(), 1);
}

TEST_F(PointerTablesTest, AnOverwrittenHeaderIsReported) {
  ASSERT_EQ(create("RDSERIES", {3}, 1), 0);
  DataGroup& group = groupNamed("RDSERIES");
  ASSERT_EQ(saveTable(group), 0);
  // The second integer of the header holds the last four letters of the name, so the name on the
  // file no longer agrees with that of the group.
  IntegerPosition at = group.header + 1;
  MAWI02(1, at, 1, std::array<std::int64_t, 1>{text("IALS", "")});
  // Without a change saveTable would have nothing to write and would not come upon the damaged
  // header.
  ASSERT_EQ(enter(group, {2}, 11), 0);
  EXPECT_EQ(saveTable(group), -pointerTableCorrupted);
  EXPECT_TRUE(
      files.printed.has("     Pointer table is empty or corrupted, IDGR:RDSERIES\n"
                        "         IATAB         0\n"));
}

TEST_F(PointerTablesTest, TablesAreOnTheFileOnceItWasFlushedOrClosed) {
  ASSERT_EQ(create("GNODE", {-1}, 1), 0);
  ASSERT_EQ(enter(groupNamed("GNODE"), {3}, 77), 0);
  // No table is saved explicitly in this test: the flush has to write it, and further down the
  // closing of the file.
  FLSH02(1);
  const DataGroup& group = groupNamed("GNODE");
  // IPTAB is the place of entry 0, so reference 3 stands three integers behind it.
  EXPECT_EQ(stored(group.IPTAB, 4), (std::vector<std::int64_t>{0, 0, 0, 77}));
  ASSERT_EQ(enter(groupNamed("GNODE"), {2}, 66), 0);
  MACL02(1);
  EXPECT_EQ(DHSPAR.IERR, 0);
  EXPECT_EQ(stored(group.IPTAB, 4), (std::vector<std::int64_t>{0, 0, 66, 77}));
}

// Files of older systems have integers of 4 bytes; positions of tables then count half-words.
TEST_F(PointerTablesTest, FilesOfShortIntegersKeepTheirForm) {
  mdFile(1)->precision = 1001;
  ASSERT_EQ(create("RVSTRESS", {-1, -1}, 102), 0);
  DataGroup& group = groupNamed("RVSTRESS");
  ASSERT_EQ(enter(group, {1, 2}, 5001), 0);
  ASSERT_EQ(saveTable(group), 0);
  // The value is taken over without conversion, because on such a file the group's position
  // already counts half-words.
  const HalfWordPosition header(group.header.value);
  std::array<std::int32_t, 11> half{};
  HalfWordPosition at = header;
  MARS02(1, at, 11, half);
  std::array<std::int32_t, 3> name{};
  std::memcpy(name.data(), "\x03\x08\0\0RVSTRESS", 12);
  const auto IPTAB = static_cast<std::int32_t>(header.value + 8);
  // The layout is that of long integers: three for the name, five for the block, then entry 0.
  // Used and allocated extents are 1 * 100000 + 2, and {1, 2} is entry 2.
  EXPECT_EQ(half, (std::array<std::int32_t, 11>{name[0], name[1], name[2], 5, 2, IPTAB, 100002,
                                                100002, 0, 0, 5001}));
  reread(group);
  EXPECT_EQ(recordAt(group, {1, 2}), 5001);
}

TEST(GroupHeaderTest, AnInterfaceFileTellsTheReaderOfItsGroups) {
  const PrintedLines printed;
  constexpr int unit = 21;
  ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Formatted), 0);
  int input = 0, output = unit;
  ASSERT_EQ(SRES73(input, "DEFAULT", output, "FORMATTED", 0), 0);
  EXPECT_EQ(create("GNODE", {7}, 31), 0);  // known to every reader
  EXPECT_EQ(create("RDSERIES", {7}, 1), 0);
  // Its header is still written in the old columns. The FORMAT24 record behind it announces 24.16,
  // and RVFORCES then comes in fields of 24 characters with 16 decimals.
  EXPECT_EQ(create("RVSTRESS", {7, 8, 9}, 203), 0);
  EXPECT_EQ(outputFile().fieldWidth, 24);
  EXPECT_EQ(create("RVFORCES", {7, 8}, 2), 0);
  ASSERT_EQ(rewindUnit(unit), 0);
  std::string all, line;
  while (readLine(unit, line) == 0) all += line + "\n";
  // GNODE has no line. The first number is negative and counts the numbers of the header with
  // itself: -6 stands for itself, 203, 7, 8, 9 and 24.16. Four fit on a line, the rest follow
  // without the name.
  EXPECT_EQ(all,
            "RDSERIES -4.00000000E+00  1.00000000E+00  7.00000000E+00  0.00000000E+00\n"
            "RVSTRESS -6.00000000E+00  2.03000000E+02  7.00000000E+00  8.00000000E+00\n"
            "          9.00000000E+00  2.41599998E+01\n"
            "FORMAT24            2.00           24.16\n"
            "RVFORCES -4.0000000000000000E+00  2.0000000000000000E+00"
            "  7.0000000000000000E+00  8.0000000000000000E+00\n");
}

TEST(GroupHeaderTest, UnformattedFilesHaveOneForEveryGroup) {
  const PrintedLines printed;
  constexpr int unit = 21;
  ASSERT_EQ(openUnit(unit, {}, OpenMode::Scratch, RecordForm::Unformatted), 0);
  int input = 0, output = unit;
  ASSERT_EQ(SRES73(input, "DEFAULT", output, "UNFORMATTED", 0), 0);
  EXPECT_EQ(create("GNODE", {7}, 31), 0);
  EXPECT_EQ(create("RVSTRESS", {7, 8, 9}, 203), 0);
  // Builds the expected record from the name and the raw bytes of the numbers, so the comparison
  // is exact to the bit.
  const auto bytes = [](std::string record, std::initializer_list<float> numbers) {
    for (const float number : numbers)
      record.append(reinterpret_cast<const char*>(&number), sizeof number);
    return record;
  };
  ASSERT_EQ(rewindUnit(unit), 0);
  std::vector<std::string> records;
  for (std::vector<std::byte> record; readRecord(unit, record) == 0;) {
    records.emplace_back(reinterpret_cast<const char*>(record.data()), record.size());
  }
  // Here GNODE has a header too. The continuation of RVSTRESS is just two numbers long, without a
  // name and without filling, while FORMAT24 is filled with zeros to four numbers.
  EXPECT_EQ(records, (std::vector<std::string>{
                         bytes("GNODE   ", {-4, 31, 7, 0}), bytes("RVSTRESS", {-6, 203, 7, 8}),
                         bytes("", {9, 24.16F}), bytes("FORMAT24", {2, 24.16F, 0, 0})}));
}

}  // namespace
}  // namespace quandel
