/*
 * Compares storeRun with PRES73, which stores one record at a time. The first test writes the same
 * random records to two files, one in each way, and then reads both by reference; the second hands
 * over single records that storeRun must refuse. As in real use, an answer of 0 is followed by
 * PRES73 for the next record, and the rest of the array moves on by what was taken.
 */
#include "database/results/store_run.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>
#include <vector>

#include "database/results/superelement_selection.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

constexpr std::string_view name = "RVNODDIS";
constexpr std::array notKnown = {-1, -1, 0};

int storeOne(std::span<float> record) {
  int length = static_cast<int>(record.size());
  return PRES73(name, length, record, length);
}

// Some are there already, references leave gaps, fall or come in no order, and lengths differ.
TEST(StoreRun, StoresWhatEachRecordByItselfWouldBe) {
  ResultDataBase files;
  // A fixed seed, so that each run of the test meets the same records.
  std::mt19937 random(3);
  std::vector<std::vector<float>> records;
  for (int one = 1; one <= 40; ++one) {
    for (int node = 1; node <= 200; node += 1 + static_cast<int>(random() % 3)) {
      // Mostly 4 to 15 numbers, and now and then 2000.
      const std::size_t length = random() % 200 == 0 ? 2000 : 4 + random() % 12;
      // Eighths below 125 are exact in single precision, so the files can be compared for
      // equality.
      std::vector<float> record(length, static_cast<float>(random() % 1000) / 8);
      record[0] = static_cast<float>(length);
      record[1] = static_cast<float>(one);
      // About one in 50 gets a reference out of order, which may also be that of another record.
      record[2] = static_cast<float>(random() % 50 == 0 ? 1 + random() % 300 : node);
      records.push_back(record);
    }
    // The records of this first reference begin here and reach to the end; turning them round for
    // every third one gives falling runs.
    const auto own = std::ranges::find(records, float(one), [](const auto& r) { return r[1]; });
    if (one % 3 == 0) std::reverse(own, records.end());
  }
  std::size_t together = 0;
  for (const int file : {1, 2}) {
    files.open(file, "NEW");
    ASSERT_EQ(PTAB73(name, notKnown, 2), 0);
    // Stored in both files beforehand, so a run of first reference 7 that comes to 20 has to stop
    // there.
    std::vector<float> early = {4, 7, 20, -1};
    ASSERT_EQ(storeOne(early), 0);
    std::vector<float> all;
    for (const auto& record : records) all.insert(all.end(), record.begin(), record.end());
    for (std::span<float> rest = all; !rest.empty();) {
      // File 1 is the pattern and gets its records from PRES73 alone.
      std::size_t taken = file == 1 ? 0 : storeRun(name, rest);
      together += taken;
      if (taken == 0) {
        taken = static_cast<std::size_t>(rest[0]);
        (void)storeOne(rest.first(taken));  // 7307 where there is one
      }
      rest = rest.subspan(taken);
    }
    ASSERT_EQ(PSEL73(1), 0);
    // Without this the test would pass even if storeRun refused everything and PRES73 did the
    // work.
    EXPECT_GE(together, file == 1 ? 0 : all.size() * 3 / 4);
  }
  // One beyond the largest references, 40 and 300, so pairs without a record are compared as well.
  for (int one = 1; one <= 41; ++one) {
    for (int node = 1; node <= 301; ++node) {
      // storedNumbers reads from the selected file, so each selection has to come right before its
      // reading.
      ResultDataBase::select(1, 1);
      const std::vector<double> expected = storedNumbers(name, {one, node, 0});
      ResultDataBase::select(2, 2);
      ASSERT_EQ(storedNumbers(name, {one, node, 0}), expected) << one << " " << node;
    }
  }
}

TEST(StoreRun, LeavesToOthersWhatIsOutOfTheOrdinary) {
  ResultDataBase files;
  files.open(1, "NEW");
  ASSERT_EQ(PTAB73(name, notKnown, 2), 0);
  std::vector<float> there = {4, 1, 1, 5};
  ASSERT_EQ(storeOne(there), 0);
  // The first case passes findRun and fails at its entry, which is taken. Zero, negative, broken
  // and NaN numbers already end the search in plainNumber, and the length 9 is more than the 4
  // numbers there are.
  for (const std::vector<float>& record :
       std::vector<std::vector<float>>{{4, 1, 1, 7},  // is there
                                       {4, 0, 2, 7},  // no reference
                                       {4, 1, -3, 7},
                                       {4, 1, 2.5F, 7},
                                       {4, 1, 1e9F, 7},  // no table has room for it
                                       {9, 1, 2, 7},     // longer than what is there
                                       {-4, 2, 3, 3},    // a header
                                       {0.0F / 0.0F, 1, 2, 7},
                                       {}}) {
    EXPECT_EQ(storeRun(name, record), 0U);
  }
  EXPECT_EQ(storeRun("RDRESREF", std::vector<float>{4, 1, 1, 7}), 0U);
  // Still 5, not the 7 that the first case brought for the same references.
  EXPECT_EQ(storedNumbers(name, {1, 1, 0}), (std::vector<double>{4, 1, 1, 5}));
}

}  // namespace
}  // namespace quandel
