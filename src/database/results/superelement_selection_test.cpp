/*
 * Checks the saving, selecting, releasing and deleting of superelements on data base files, and
 * the keywords of the selection mode. The usual path stores records into groups, saves them with
 * PSEL73, reopens the file and selects with CSEL73, so that the comparison shows what has reached
 * the file. The groups in memory, DATAGROUPS, are shared by these calls, so each step of a test
 * builds on what the step before has left. Two tests go below this interface: one reads the words
 * of the file, the other overwrites them.
 */
#include "database/results/superelement_selection.h"

#include <algorithm>

#include "database/results/delete_records.h"
#include "database/results/result_status.h"
#include "database/results/table_header.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/word_transfer.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

struct SuperelementSelectionTest : testing::Test {
  ResultDataBase files;
  void SetUp() override { files.open(1, "NEW"); }

  // The parameter is a copy because CSEL73 may write the number it has selected back into its
  // argument. Tests that need this number call CSEL73 themselves.
  static int choose(int reference) { return CSEL73(reference); }
  void reopen() {
    ResultDataBase::close();
    EXPECT_EQ(files.open(1, "OLD"), "RESULTS");
  }
  // Names in the order of their places. A place that a release has emptied shows as an empty name,
  // so the result also tells whether groups have moved.
  static std::vector<std::string> groups() {
    std::vector<std::string> names;
    for (const DataGroup& group : DATAGROUPS.groups) names.push_back(group.name);
    return names;
  }
  // A record begins with its own length: number(2, 6) is {3, 2, 6}, filed under reference 2.
  static std::vector<double> number(int reference, double value) {
    return {3, 1.0 * reference, value};
  }
};

using Names = std::vector<std::string>;

TEST_F(SuperelementSelectionTest, EverySuperelementFindsItsOwnGroups) {
  for (int superelement = 1; superelement <= 30;
       ++superelement) {  // more keys than the head has room for
    // HIERARCH outlives each release, as the check at the end of this loop shows, so its thirty
    // records gather in one group. The other groups start afresh for each superelement.
    storeNumbers("HIERARCH", {3, 1.0 * superelement, 9});
    storeNumbers("GNODE", {5, 5, 1, 0, 1.0 * superelement});
    if (superelement % 2 == 0) storeNumbers("BNLOAD", {7, 1, 1, 1, 1, 2, 0.5 * superelement});
    ASSERT_EQ(PSEL73(superelement), 0);
    ASSERT_EQ(RSEL73(), 0);
    EXPECT_EQ(groups(), Names{"HIERARCH"});
  }
  for (const bool isReopened : {false, true}) {
    if (isReopened) reopen();
    // Superelement 1 has to come last: the check of HIERARCH behind this loop needs the one with
    // which it was saved.
    for (const int superelement : {30, 7, 8, 1}) {
      SCOPED_TRACE(superelement);
      ASSERT_EQ(choose(superelement), 0);
      EXPECT_EQ(inputFile().selectedSuperelement, superelement);
      EXPECT_EQ(storedNumbers("GNODE", {1}), (std::vector<double>{5, 5, 1, 0, 1.0 * superelement}));
      // An odd superelement has no BNLOAD. Seven numbers here would be left over from the even one
      // selected before it.
      EXPECT_EQ(storedNumbers("BNLOAD", {1, 2}).size(), superelement % 2 == 0 ? 7u : 0u);
    }
    EXPECT_EQ(storedNumbers("HIERARCH", {30}), (std::vector<double>{3, 30, 9}))
        << "saved with superelement 1";
  }
  int first = 0;
  EXPECT_EQ(CSEL73(first), 0);
  EXPECT_EQ(first, 1);
  // A selection that fails has already given up the former one: GNODE of superelement 1 is gone
  // and the file has no selection.
  EXPECT_EQ(choose(31), referenceNotFound);
  EXPECT_EQ(groups(), Names{"HIERARCH"});
  EXPECT_FALSE(inputFile().hasSelection);
}

TEST_F(SuperelementSelectionTest, GroupsOfAllKindsComeBackFromTheFile) {
  // The last digit of a code is the number of references and the one before it the kind: 251 gives
  // 1 and 5. Code 20 has no references; its records are found by their running number.
  const std::vector<std::pair<const char*, int>> kinds = {
      {"SEQUENCE", 20}, {"ONE", 1},     {"TWO", 2},      {"THREE", 3},    {"TYPE3", 31},
      {"CHAIN", 51},    {"CHAIN2", 52}, {"DOUBLE", 202}, {"DCHAIN", 251}, {"DTHREE", 203}};
  // The second and third number run against each other, from (1, 6) to (6, 1), so tables with
  // several references are filled across their rows and not only along the first.
  const auto record = [](int i) {
    return std::vector<double>{8, 1.0 * i, 1.0 * (7 - i), 2, 4, 1.0 * i, 0.5, 0.25};
  };
  const auto references = [&](int code, int i) {
    return recordReferences(code % 10, code % 100 / 10, std::span<const double>(record(i)));
  };
  for (const auto& [name, code] : kinds) {
    ASSERT_EQ(PTAB73(name, std::array<int, 3>{-1, -1, -1}, code), 0);
    for (int i = 1; i <= 6; ++i) ASSERT_EQ(storeNumbers(name, record(i)), 0) << name;
  }
  ASSERT_EQ(PSEL73(5), 0);
  reopen();
  ASSERT_EQ(choose(5), 0);
  for (const auto& [name, code] : kinds) {
    for (int i = 1; i <= 6; ++i) {
      EXPECT_EQ(storedNumbers(name, code == 20 ? References{i} : references(code, i)), record(i))
          << name << " " << i;
    }
  }
}

TEST_F(SuperelementSelectionTest, TheHeadLeadsToTheStoreAndTheStoreToTheHeaders) {
  storeNumbers("RDSERIES", number(1, 5));
  ASSERT_EQ(PSEL73(3), 0);
  // Both positions are known only while the file is open, so they are taken before the close.
  const IntegerPosition header = dataGroup(1).header, store = outputFile().selectionHeader;
  const std::vector<HeadPacket> packets = readHeadChain(1).packets;
  ASSERT_EQ(packets.back().keyword, "RESULTS");
  const HalfWordPosition key = packets.back().start;
  ResultDataBase::close();

  const std::vector<std::int64_t> words = files.words(1);
  // The head is laid out in half words of four bytes, two to each word of the file. Positions
  // count from 1, hence the subtraction below.
  std::vector<std::int32_t> halves(2 * words.size());
  std::memcpy(halves.data(), words.data(), 4 * halves.size());
  const auto at = halves.begin() + (key.value - 1);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(&at[1]), 8), "RESULTS ");
  const auto position = static_cast<std::int32_t>(store.value);
  // The 5 counts itself and the four half words behind it: superelement 3, the position of the
  // store and two zeros. The packet takes 8 half words, so the keyword of the next one is found at
  // 9.
  EXPECT_EQ(std::vector<std::int32_t>(at + 3, at + 8),
            (std::vector<std::int32_t>{5, 3, position, 0, 0}));
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(&at[9]), 8), "IEND    ");
  // Name, block, entry 0 with the superelement, and one group.
  const auto stored = words.begin() + (store.value - 1);
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(&*stored) + 4, 8), "PTAB    ");
  // The header of the store takes 8 words, so its table begins at store + 8: first entry 0 with
  // superelement 3, then the position of the header of RDSERIES.
  EXPECT_EQ(std::vector<std::int64_t>(stored + 3, stored + 10),
            (std::vector<std::int64_t>{5, 1, store.value + 8, 1, 1, 3, header.value}));
}

TEST_F(SuperelementSelectionTest, ALaterSaveReplacesTheEarlierOne) {
  storeNumbers("RDSERIES", number(1, 5));
  ASSERT_EQ(PSEL73(1), 0);
  storeNumbers("RDSERIES", number(2, 6));
  storeNumbers("RVSTRESS", number(1, 7));
  EXPECT_EQ(PSEL73(1), superelementExists);
  // Counted after one replacement and compared after another: saving again must turn the key that
  // is there, not lengthen the chain with each save.
  const std::size_t packets = readHeadChain(1).packets.size();
  EXPECT_EQ(PSEL73(1), superelementExists);
  EXPECT_EQ(readHeadChain(1).packets.size(), packets);
  reopen();
  ASSERT_EQ(choose(1), 0);
  EXPECT_EQ(storedNumbers("RDSERIES", {2}), number(2, 6));
  EXPECT_EQ(storedNumbers("RVSTRESS", {1}), number(1, 7));
}

// What is changed in a superelement that was selected is there when it is selected again, saved or
// not.
TEST_F(SuperelementSelectionTest, ChangesOfSavedGroupsAreKept) {
  // Both superelements get a group of the same name and reference; only the value tells them
  // apart.
  for (const int superelement : {1, 2}) {
    storeNumbers("RDSERIES", number(1, superelement));
    ASSERT_EQ(PSEL73(superelement), 0);
    ASSERT_EQ(RSEL73(), 0);
  }
  ASSERT_EQ(choose(2), 0);
  for (int i = 2; i <= 500; ++i) storeNumbers("RDSERIES", number(i, i));  // its table moves
  ASSERT_EQ(PTAB73("RDSERIES", std::array<int, 1>{-1}, 1),
            pointerTableExists);  // and has no extents again
  storeNumbers("RDSERIES", number(501, 501));
  // Superelement 2 has not been saved since its table grew. The change of selection alone has to
  // bring its 501 records to the file.
  ASSERT_EQ(choose(1), 0);
  EXPECT_EQ(storedNumbers("RDSERIES", {1}), number(1, 1));
  EXPECT_TRUE(storedNumbers("RDSERIES", {2}).empty());
  reopen();
  ASSERT_EQ(choose(2), 0);
  EXPECT_EQ(storedNumbers("RDSERIES", {1}), number(1, 2));
  EXPECT_EQ(storedNumbers("RDSERIES", {501}), number(501, 501));

  ASSERT_EQ(DTAB73("RDSERIES"), 0);
  ASSERT_EQ(choose(2), 0);
  EXPECT_EQ(groups(), Names{}) << "a deleted group does not come back";
}

// As earlier versions have saved that of old results files.
TEST_F(SuperelementSelectionTest, AHierarchyOfReference0BelongsToTheTopOne) {
  storeNumbers("HIERARCH", number(1, 0));
  ASSERT_EQ(PSEL73(0), 0);
  EXPECT_TRUE(
      files.printed.has("  ** Superelement reference   0 should not be used.\n"
                        "     it may not be uniquely restored.\n"));
  storeNumbers("GNODE", {5, 1, 1, 0, 0});
  ASSERT_EQ(PSEL73(4), 0);
  reopen();
  ASSERT_EQ(choose(4), 0);
  EXPECT_EQ(groups(), Names{"GNODE"});
  // The key with reference 0 is the first in the head and is read as that of superelement 1, so
  // the selection answers 1 and not 0.
  int first = 0;
  ASSERT_EQ(CSEL73(first), 0);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(groups(), Names{"HIERARCH"});

  // A model of one superelement has its data beside, and needs no hierarchy.
  ResultDataBase::close();
  files.open(1, "NEW");
  storeNumbers("HIERARCH", number(1, 0));
  ASSERT_EQ(PSEL73(0), 0);
  storeNumbers("GNODE", {5, 1, 1, 0, 0});
  ASSERT_EQ(PSEL73(1), 0);
  reopen();
  // Now superelement 1 has a key of its own, which wins over the one with reference 0. HIERARCH
  // therefore does not come back.
  first = 0;
  ASSERT_EQ(CSEL73(first), 0);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(groups(), Names{"GNODE"});
}

TEST_F(SuperelementSelectionTest, ReleaseAndDeletionStayWithTheirFiles) {
  for (const int file : {1, 2}) {
    if (file == 2) files.open(2, "NEW");
    for (const char* name : {"HIERARCH", "HSUPSTAT", "GNODE"})
      storeNumbers(name, {5, 1, 1, 0, 1.0 * file});
    ASSERT_EQ(PTAB73("RVSTRESS", std::array<int, 3>{2, 2, 0}, 2), 0);
    storeNumbers("RVSTRESS", {4, 1, 2, 0.5});
    ASSERT_EQ(PSEL73(1), 0);
  }
  EXPECT_EQ(DSEL73(), endOfDataGroup);
  // The first four are those of file 1, untouched. Of file 2 only HIERARCH is left.
  EXPECT_EQ(groups(), (Names{"HIERARCH", "HSUPSTAT", "GNODE", "RVSTRESS", "HIERARCH"}));
  ASSERT_EQ(choose(1), 0);
  EXPECT_EQ(storedNumbers("GNODE", {1}), std::vector<double>{})
      << "no header of a deleted group is restored";
  files.select(1, 1);
  ASSERT_EQ(RSEL73(), 0);
  // Released places stay empty instead of closing up, so HIERARCH of file 2 keeps the fifth place.
  // The next selection fills the gaps again.
  EXPECT_EQ(groups(), (Names{"HIERARCH", "", "", "", "HIERARCH"}));
  ASSERT_EQ(choose(1), 0);
  EXPECT_EQ(groups(), (Names{"HIERARCH", "HSUPSTAT", "GNODE", "RVSTRESS", "HIERARCH"}))
      << "in the order of the store";
}

TEST_F(SuperelementSelectionTest, TwoHundredGroupsCanBeSaved) {
  for (int k = 1; k <= 200; ++k) storeNumbers("G" + std::to_string(k), number(1, k));
  EXPECT_EQ(DATAGROUPS.groups.size(), 200u);
  ASSERT_EQ(PSEL73(1), 0);
  reopen();
  ASSERT_EQ(choose(1), 0);
  EXPECT_EQ(storedNumbers("G200", {1}), number(1, 200));
  EXPECT_EQ(DATAGROUPS.groups.size(), 200u);
}

TEST_F(SuperelementSelectionTest, DamagedStoresEndInAStatus) {
  storeNumbers("RDSERIES", number(1, 5));
  storeNumbers("GNODE", {5, 1, 1, 0, 0});
  ASSERT_EQ(PSEL73(1), 0);
  // The damage below adds up and goes from the inside out: header of a group, entry of the store,
  // name of the store, chain of the head. The positions are taken while everything can still be
  // read.
  const IntegerPosition series = dataGroup(1).header, store = outputFile().selectionHeader;
  const HeadPacket key = readHeadChain(1).packets.back();
  const auto overwrite = [](IntegerPosition at, std::int64_t value) {
    MAWI02(1, at, 1, std::array<std::int64_t, 1>{value});
  };
  // Emptying DATAGROUPS first makes the selection take the headers from the damaged file. Whatever
  // the status, no storage error may be left for the next caller.
  const auto chooseAfresh = [] {
    DATAGROUPS = {};
    const int status = choose(1);
    EXPECT_EQ(DHSPAR.IERR, 0);
    return status;
  };
  overwrite(series + 7,
            2000000000);  // its extent: the table would lie far behind the end of the file
  EXPECT_EQ(chooseAfresh(), pointerTableCorrupted);
  EXPECT_EQ(groups(), Names{"GNODE"});
  overwrite(series, 0);
  EXPECT_EQ(chooseAfresh(), pointerTableCorrupted);
  EXPECT_TRUE(files.printed.has(
      " *** Pointer table header is empty or destroyed.\n     File:   1 Pointer:"));
  EXPECT_TRUE(files.printed.has("\n     Header:         0"));
  // Word 9 is the first entry of the store, behind its header and entry 0. It now leads to no
  // header, and the status turns negative.
  overwrite(store + 9, 1234567);
  EXPECT_EQ(chooseAfresh(), -pointerTableCorrupted);
  // The first word has part of the name by which a store is recognized.
  overwrite(store, 77);
  EXPECT_EQ(chooseAfresh(), -pointerTableCorrupted);

  // The chain of the head leads back to its own start.
  HalfWordPosition at = key.start;
  const std::array<std::int32_t, 4> toStart{0, 1, 0, 512};
  writeHeadPacket(1, at, "IEXT", toStart);
  EXPECT_EQ(chooseAfresh(), -resultDataNotFound);
  storeNumbers("RDSERIES", number(1, 5));
  EXPECT_EQ(PSEL73(1), -fileKeyTableNotUpdated);
  EXPECT_TRUE(
      files.printed.has("     Impossible to update file key table.\n"
                        " *** ERROR RETURN FROM PSEL73, ERROR FLAG = -7344\n"));
}

TEST(SelectionModeTest, AKeywordAcceptsEveryModeThatHasItsParts) {
  const struct {
    const char* keyword;
    std::vector<int> modes;
  } cases[] = {{"SPLIT", {1, 2, 4, 5}}, {"SPLIT+SUPER", {2, 5}},  {"SPLIT+SUPER+MATRIX", {5}},
               {"MATRIX", {3, 4, 5}},   {"SPLIT+MATRIX", {4, 5}}, {"SUPER", {}}};
  for (const auto& c : cases) {
    // 0 and 6 lie outside the modes, so no keyword may accept them.
    for (std::int64_t mode = 0; mode <= 6; ++mode) {
      std::int64_t kept = mode;
      // PUT answers false even though it keeps the mode; only the answer of GET means something.
      EXPECT_FALSE(SMOD73("PUT", "", kept));
      EXPECT_EQ(SMOD73("GET", c.keyword, kept), std::ranges::count(c.modes, mode) == 1)
          << c.keyword << " " << mode;
      // SUPER alone is no known keyword, which GET shows by setting the mode to 0. A known keyword
      // returns the mode even when it does not accept it.
      EXPECT_EQ(kept, std::string(c.keyword) == "SUPER" ? 0 : mode);
    }
  }
}

}  // namespace
}  // namespace quandel
