#include "database/results/record_changes.h"

#include "database/results/delete_records.h"
#include "database/results/store_part.h"
#include "database/results/superelement_selection.h"
#include "testing/result_data_base.h"
#include "testing/stored_records.h"

namespace quandel {
namespace {

constexpr std::string_view group = "RDRESREF";

class RecordChanges : public testing::Test {
 protected:
  ResultDataBase files;
  FollowedGroup followed;

  RecordChanges() {
    files.open(1, "NEW");
    for (int superelement = 1; superelement <= 2; ++superelement) {
      store(1);
      store(2);
      EXPECT_EQ(PSEL73(superelement), 0);
      EXPECT_EQ(RSEL73(), 0);
    }
    choose(1);
    EXPECT_EQ(told(), "all");
  }
  static void choose(int superelement) { EXPECT_EQ(CSEL73(superelement), 0); }
  static void store(int reference) {
    EXPECT_EQ(storeNumbers(group, {5, 1.0 * reference, 1, 7, 0}), 0);
  }
  std::string told() {
    std::set<int> changed;
    if (!followed.follow(group, changed)) return "all";
    std::string text;
    for (const int reference : changed) text += std::to_string(reference) + " ";
    return text;
  }
};

TEST_F(RecordChanges, AreToldOnceWhereverTheyWereMade) {
  EXPECT_EQ(told(), "");
  store(4);
  int released = 0;
  EXPECT_EQ(DREC73(group, released, std::array{1}, 1), 0);
  choose(2);
  store(9);  // is nobody's business here
  choose(1);
  std::array<double, 1> number{8};
  int count = 1;
  EXPECT_EQ(PREM73_D(group, 5, std::array{2}, 1, 4, number, count), 7304);
  EXPECT_EQ(told(), "1 2 4 ");
  EXPECT_EQ(told(), "");
  for (int reference = 10; reference < 300; ++reference) store(reference);  // its table moves
  choose(2);
  choose(1);
  EXPECT_EQ(told().substr(0, 9), "10 11 12 ");
}

TEST_F(RecordChanges, WhatWasGivenUpIsNeverTakenForKnown) {
  // The group goes as releaseWorkingFile lets it go, and what was stored with it.
  store(5);
  EXPECT_EQ(told(), "5 ");
  for (int k = 1; k <= std::ssize(DATAGROUPS.groups); ++k) forgetGroup(tablePosition(k));
  choose(1);
  EXPECT_EQ(storedNumbers(group, {5}).size(), 0U);
  EXPECT_EQ(told(), "all");

  // Another file under the same number, with the same places.
  choose(2);
  ResultDataBase::close();
  files.open(1, "OLD");
  choose(1);
  EXPECT_EQ(told(), "all");

  // Another group under the name.
  EXPECT_GE(DTAB73(group), 0);
  EXPECT_EQ(told(), "all");  // there is none
  EXPECT_EQ(told(), "");
  store(1);
  EXPECT_EQ(told(), "all");

  // A group of a new file takes the place that this one had in the table of groups.
  ResultDataBase::close();
  files.open(1, "NEW");
  store(1);
  EXPECT_EQ(told(), "all");
}

}  // namespace
}  // namespace quandel
