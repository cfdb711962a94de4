/*
 * Checks the deletion of records and groups against a new data base file, which each test opens
 * through ResultDataBase. The tests store records, delete them and then look at three things: the
 * status, the numbers reported as released, and the place where the next area would go. When that
 * place is the same as before, the space has really been given back. The last test damages links
 * and entries on purpose and expects a status instead of an endless walk.
 */
#include "database/results/delete_records.h"

#include "database/results/record_space.h"
#include "database/results/result_status.h"
#include "database/storage/md_file_table.h"
#include "database/storage/space_allocation.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

struct DeleteRecordsTest : testing::Test {
  ResultDataBase files;
  void SetUp() override { files.open(1, "NEW"); }

  static void create(std::string_view name, int code, std::array<int, 3> extents = {-1, -1, -1}) {
    ASSERT_EQ(PTAB73(name, extents, code), 0);
  }
  static std::int64_t extent(std::string_view name) {
    const DataGroup* group = IDGR73(name).group;
    return group != nullptr ? group->NWTAB() : -1;
  }
  // Where the next area of the file goes: what is free below shows that space was given back.
  static std::int64_t nextArea() {
    // The probe takes an area of 2 and gives it back at once, so that asking does not change the
    // answer of the next call.
    std::int64_t file = 1;
    const HalfWordPosition area = IAMS03(file, 2);
    REMS03(1, area, 2);
    return area.value;
  }
};

int deleteRecord(std::string_view name, std::vector<int> references, int& numbers) {
  return DREC73(name, numbers, references, static_cast<int>(references.size()));
}

TEST_F(DeleteRecordsTest, ARecordGoesWithItsSpace) {
  const std::int64_t before = nextArea();
  create("GCOORD", 21);
  create("RVFORCES", 202, {3, 4, 0});
  int numbers = 0;
  // The first number is the record's length and the second its reference. Entries 1 and 3 get
  // filled, so 2 is empty inside the table and 4 lies outside.
  storeNumbers("GCOORD", {5, 1, 10, 20, 30});
  storeNumbers("GCOORD", {5, 3, 11, 21, 31});
  storeNumbers("RVFORCES", {6, 2, 3, 0.1, 0.2, 0.3});

  EXPECT_EQ(deleteRecord("GCOORD", {2}, numbers), recordNotEstablished);
  EXPECT_EQ(deleteRecord("GCOORD", {0}, numbers), referenceOutsideTable);
  EXPECT_EQ(deleteRecord("GCOORD", {4}, numbers), referenceOutsideTable);
  EXPECT_EQ(deleteRecord("GSETMEMB", {4}, numbers), noPointerTable);
  EXPECT_EQ(numbers, 0);
  EXPECT_EQ(deleteRecord("GCOORD", {1}, numbers), 0);
  EXPECT_EQ(numbers, 5);
  EXPECT_EQ(extent("GCOORD"), 3);
  EXPECT_EQ(deleteRecord("GCOORD", {3}, numbers), 0);
  EXPECT_EQ(extent("GCOORD"), 2) << "the last one lowers the used extent";

  // One value too few: the group has two. The missing one is 0 and finds nothing.
  EXPECT_EQ(deleteRecord("RVFORCES", {2}, numbers), referenceOutsideTable);
  EXPECT_TRUE(files.printed.has(
      "     Wrong number of Reference values. IDGR:RVFORCES NIREF:   1 NREF:   2\n"));
  EXPECT_EQ(deleteRecord("RVFORCES", {2, 3}, numbers), 0);
  EXPECT_EQ(numbers, 6);
  EXPECT_EQ(nextArea(), before);
}

TEST_F(DeleteRecordsTest, AChainGoesWhole) {
  // Gives the codes 51 and 251: the same chained type with one reference, in two precision classes
  // whose links differ in length.
  for (const int precision : {0, 200}) {
    SCOPED_TRACE(precision);
    const std::int64_t before = nextArea();
    const std::string name = precision == 0 ? "BNMASS" : "CHAINED";
    create(name, precision + 51);
    storeNumbers(name, {4, 7, 1, 2});
    storeNumbers(name, {5, 7, 3, 4, 5});
    storeNumbers(name, {3, 7, 6});
    EXPECT_EQ(storedNumbers(name, {7}), (std::vector<double>{4, 7, 1, 2, 5, 7, 3, 4, 5, 3, 7, 6}));
    int numbers = 0;
    EXPECT_EQ(deleteRecord(name, {7}, numbers), 0);
    EXPECT_EQ(numbers, precision == 0 ? 5 : 4) << "the last one and its link";
    EXPECT_EQ(nextArea(), before);
    // Storing at the same reference again must begin a new chain. An end remembered from the
    // deleted one would lead into released space.
    storeNumbers(name, {3, 7, 8});
    EXPECT_EQ(storedNumbers(name, {7}), (std::vector<double>{3, 7, 8}));
    EXPECT_EQ(DTAB73(name), recordNotEstablished) << "six entries are empty";
  }
}

TEST_F(DeleteRecordsTest, AGroupGoesWithRecordsAndTable) {
  const std::int64_t before = nextArea();
  for (const int code : {0, 1, 2, 3, 31, 51, 52, 202, 252}) {
    SCOPED_TRACE(code);
    create("GROUP", code);
    for (int i = 1; i <= 3; ++i) {
      // The running number i stands where the last reference is: number 2 for one reference, 3 for
      // two or for code 31, and 4 for three. The other references stay 1, so the entries fill
      // without a gap and DTAB73 can return 0.
      storeNumbers("GROUP", {7.0, code % 10 > 1 ? 1.0 : i, code % 10 == 3 ? 1.0 : i, 1.0 * i, 1,
                             1.0 * i, 9});
    }
    EXPECT_EQ(PTCL73("GROUP"), 0);
    EXPECT_EQ(DTAB73("GROUP"), 0);
    EXPECT_EQ(DATAGROUPS.groups.size(), 0u);
    HalfWordPosition chunks;
    EXPECT_EQ(CHNK73("TEST", 0, 0, 0, chunks, 0), 0);
    EXPECT_EQ(nextArea(), before);
  }
  create("GNODE", 31);
  EXPECT_EQ(DTAB73("GNODE"), noPointerTable) << "without records it stays";
  // Under code 31 number 2 is the user's and number 3 the reference, so this record goes to entry
  // 2.
  storeNumbers("GNODE", {5, 1, 2, 0, 0});
  EXPECT_EQ(DTAB73("GNODE"), recordNotEstablished) << "entry 1 was empty";
  EXPECT_EQ(DTAB73("GNODE"), noPointerTable);

  create("HIERARCH", 1);
  storeNumbers("HIERARCH", {3, 1, 2});
  // The status is 0 although nothing is deleted; the next line shows that the record is still
  // there.
  EXPECT_EQ(DTAB73("HIERARCH"), 0);
  EXPECT_EQ(storedNumbers("HIERARCH", {1}), (std::vector<double>{3, 1, 2}));
}

TEST_F(DeleteRecordsTest, OnlyTheOutputFilesGroupIsDeleted) {
  create("GNODE", 31);
  storeNumbers("GNODE", {5, 1, 1, 0, 0});
  files.open(2, "NEW");
  // File 1 becomes the input and file 2 the output. DTAB73 looks in file 2, where the group does
  // not exist, and the one in file 1 stays readable.
  files.select(1, 2);
  EXPECT_EQ(DTAB73("GNODE"), noPointerTable);
  EXPECT_EQ(storedNumbers("GNODE", {1}).size(), 5u);
}

TEST_F(DeleteRecordsTest, DamageEndsInAStatus) {
  create("BNMASS", 51);
  // Three records are chained at reference 1, and one stands alone at reference 2.
  for (const double reference : {1, 1, 1, 2})
    ASSERT_EQ(storeNumbers("BNMASS", {3, reference, 2}), 0);
  int numbers = 0;
  ASSERT_NE(IDGW73("BNMASS").group, nullptr);
  DataGroup& group = *IDGW73("BNMASS").group;
  const std::int64_t first = readEntry(group, 1), third = readLink(group, readLink(group, first));
  writeLink(group, third, first);  // the chain runs in a ring
  std::int64_t record = first;
  // The bound of 20 steps keeps the test from hanging should the ring go unnoticed; nextInChain
  // has to answer -1 before that.
  for (int steps = 0; record > 0 && steps < 20; ++steps) record = nextInChain(group, record);
  EXPECT_EQ(record, -1);
  EXPECT_EQ(deleteRecord("BNMASS", {1}, numbers), 0);
  // A record that lies nowhere, and one without length.
  writeEntry(group, 1, 123456789);
  EXPECT_EQ(deleteRecord("BNMASS", {1}, numbers), -recordNotRead);
  // Written again because the failed DREC73 had already emptied the entry. DTAB73 now meets the
  // unreadable record, goes on to entry 2 and still deletes the group.
  writeEntry(group, 1, 123456789);
  EXPECT_EQ(DTAB73("BNMASS"), recordNotEstablished);
  EXPECT_EQ(DHSPAR.IERR, 0);

  create("GNODE", 31);
  storeNumbers("GNODE", {5, 1, 1, 0, 0});
  // The sign is turned for the two refusals and turned back afterwards; the last read proves that
  // neither call had removed anything.
  mdFile(1)->lengthLimit *= -1;  // as a file that was opened for reading
  EXPECT_EQ(deleteRecord("GNODE", {1}, numbers), -writingNotAllowed);
  EXPECT_EQ(DTAB73("GNODE"), -writingNotAllowed);
  mdFile(1)->lengthLimit *= -1;
  EXPECT_EQ(storedNumbers("GNODE", {1}).size(), 5u);
}

}  // namespace
}  // namespace quandel
