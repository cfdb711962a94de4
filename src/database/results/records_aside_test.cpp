/*
 * Stores records under three references, takes out those that share one value in one place, and
 * puts them back. The table is compared with the expected references after both steps, so each
 * round starts from the full table again.
 */
#include "database/results/records_aside.h"

#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

// Wherever the reference stands, all records with it go, in the order of the table, and no others.
TEST(RecordsAsideTest, RecordsWithOneReferenceGoAndComeBack) {
  ResultDataBase files;
  files.open(1, "NEW");
  std::vector<References> all;
  for (std::int64_t first : {1, 2, 3, 40, 41, 900}) {  // few rows, and far ones between none
    for (std::int64_t second : {1, 2, 70})
      for (std::int64_t third : {2, 5}) {
        // Row 2 of first reference 2 stays empty, a gap inside the table besides the far ones
        // between first references.
        if (first != 2 || second != 2) all.push_back({first, second, third});
      }
  }
  ASSERT_EQ(PTAB73("W2EXFORC", std::array{0, 0, 0}, 3), 0);
  // Each record begins with its length of 4 and carries its references as contents.
  for (const References& at : all)
    ASSERT_EQ(storeNumbers("W2EXFORC", {4, double(at[0]), double(at[1]), double(at[2])}), 0);
  DataGroup& group = *IDGR73("W2EXFORC").group;
  const auto there = [&] {
    std::vector<References> found;
    for (std::int64_t entry = 0; (entry = nextFilledEntry(group, entry + 1)) != 0;)
      found.push_back(entryReferences(group, entry));
    return found;
  };
  for (const std::size_t place : {0, 1, 2}) {
    // Values such as 0 and 901 belong to no record: nothing may leave the table then, and the call
    // still succeeds.
    for (const std::int64_t value : {0, 1, 2, 5, 70, 71, 900, 901}) {
      std::vector<RecordAside> records;
      ASSERT_TRUE(setAside(group, place, value, records));
      std::vector<References> gone, left;
      // Both lists keep the order of `all`, which is that of the table.
      for (const References& at : all) (at[place] == value ? gone : left).push_back(at);
      EXPECT_EQ(there(), left) << place << " " << value;
      ASSERT_EQ(records.size(), gone.size()) << place << " " << value;
      for (std::size_t i = 0; i < gone.size(); ++i) EXPECT_EQ(records[i].references, gone[i]);
      ASSERT_TRUE(putBack(group, records));
      EXPECT_EQ(there(), all) << place << " " << value;
    }
  }
}

}  // namespace
}  // namespace quandel
