/*
 * Tests copying between two results files, source and destination, always in superelement 2. Most
 * tests call COPDGR through the fixture's copy and read the destination back; the last one goes
 * through COPMOD to see that a refused case leaves no trace.
 */
#include "operations/copy/data_group_copy.h"

#include "operations/copy/copy_portions.h"
#include "operations/copy/copy_test_files.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

class DataGroupCopy : public CopyFiles {
 protected:
  // COPDGR sets it anew at each call, so it tells of the last copy, not of a sum.
  int copied = 0;

  // Returns nothing because ASSERT macros need a void function. A failure leaves this helper only,
  // and the test goes on.
  static void select(int file, int superelement) {
    ASSERT_FALSE(useSuperelement(file, superelement));
  }
  static void createTable(int file, std::string_view name, int code) {
    ASSERT_FALSE(useFiles(file, file));
    ASSERT_EQ(PTAB73(name, std::array{0, 0, 0}, code), 0);
  }
  // The size of `wanted` becomes NREF, so `renewed` must be as long.
  int copy(std::string_view name, std::vector<int> wanted, const std::vector<int>& renewed) {
    select(destination, 2);
    select(source, 2);
    const int status =
        COPDGR(name, static_cast<int>(wanted.size()), wanted, renewed, source, destination, copied);
    EXPECT_GE(PSEL73(2), 0);
    return status;
  }
};

// The case may be any of the references, and its records need not begin with 1 in the others.
TEST_F(DataGroupCopy, CaseIsFoundWhicheverReferenceNamesIt) {
  store(destination, 2, model());
  store(source, 2, model());
  createTable(source, "W1MOTION", 2);
  createTable(source, "W1PANPRE", 3);
  // Three bodies and three waves give 9 records of W1MOTION and 18 of W1PANPRE. One wave therefore
  // has 3 and 6 of them, the counts expected below.
  for (const double body : {1, 2, 4}) {
    for (const double wave : {2, 3, 5}) {
      store(source, 2,
            {{"W1MOTION", {body, wave, 10 * body + wave}},
             {"W1PANPRE", {body, wave, 7, body}},
             {"W1PANPRE", {body, wave, 9, wave}}});
    }
  }
  EXPECT_EQ(copy("W1MOTION", {0, 3}, {0, 8}), groupCopied) << output.text();
  EXPECT_EQ(copied, 3);
  EXPECT_EQ(stored(destination, 2, "W1MOTION", {4, 8}), (Numbers{4, 8, 43}));
  EXPECT_EQ(stored(destination, 2, "W1MOTION", {4, 3}), Numbers());
  EXPECT_EQ(copy("W1PANPRE", {0, 5, 0}, {0, 6, 0}), groupCopied) << output.text();
  EXPECT_EQ(copied, 6);
  // The last number stays 5, the old wave, because only references are renewed.
  EXPECT_EQ(stored(destination, 2, "W1PANPRE", {2, 6, 9}), (Numbers{2, 6, 9, 5}));
  // Wave 4 lies between waves that exist and wave 6 behind the last; neither may yield a
  // neighbour's records.
  EXPECT_EQ(copy("W1MOTION", {0, 4}, {0, 8}), nothingToCopy);
  EXPECT_EQ(copy("W1MOTION", {0, 6}, {0, 8}), nothingToCopy);
  EXPECT_EQ(copy("W2MOTDIF", {0, 6}, {0, 8}), groupAbsent);
}

TEST_F(DataGroupCopy, NumbersKeepTheirPrecision) {
  store(destination, 2, model());
  store(source, 2, model());
  createTable(source, "RVNODDIS", 202);
  // Has more digits than a float holds, so a detour through single precision would fail the exact
  // comparison.
  constexpr double exact = 0.1234567890123456;
  store(source, 2, {{"RVNODDIS", {1, 1, 1, exact}}});
  EXPECT_EQ(copy("RVNODDIS", {1, 0}, {2, 0}), groupCopied) << output.text();
  EXPECT_EQ(stored(destination, 2, "RVNODDIS", {2, 1}), (Numbers{2, 1, 1, exact}));
}

TEST_F(DataGroupCopy, CaseThatCannotBeCopiedWholeLeavesNothing) {
  for (const int file : {source, destination}) {
    storeHierarchy(file);
    store(file, 2, model());
  }
  createTable(destination, "RVNODDIS", 1);  // where both nodes would take one place
  store(destination, 2, {{"RVNODDIS", {9, 1, 1, 0}}});
  select(destination, 1);
  store(source, 2, staticCase(1, 1, 1, 0.25));
  int records = 0;
  EXPECT_EQ(COPMOD({resultCasePortion, source, 2, destination, 2, 1, 1, 1}, records),
            portionNotUnderstood);
  EXPECT_TRUE(output.has("Illegal NREF specified for RVNODDIS")) << output.text();
  EXPECT_EQ(records, 0);
  // Nothing of the case may remain, while the model and the hierarchy stay as they were.
  EXPECT_EQ(stored(destination, 2, "RDRESREF", {1}), Numbers());
  EXPECT_EQ(stored(destination, 2, "GCOORD", {2}), (Numbers{2, 2.5, 0, 0}));
  EXPECT_EQ(stored(destination, 1, "HIERARCH", {2}), (Numbers{2, 11, 1, 1, 0, 1, 0}));
}

}  // namespace
}  // namespace quandel
