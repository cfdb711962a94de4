/*
 * Checks when two result cases count as the same, how a case is found by a typed name, and which
 * load case number is the highest taken. The first test compares cases in memory alone. The last
 * one stores a hierarchy, two models and their results, and then counts again after one result is
 * gone.
 */
#include "operations/result_cases.h"

#include "database/results/delete_records.h"
#include "operations/copy/copy_test_files.h"
#include "operations/name_question.h"
#include "operations/result_case_numbers.h"

namespace quandel {
namespace {

// Run and number are alike for each case made here, so two of them differ by reference and
// attributes alone.
RDRESREF caseWith(int reference, std::vector<std::pair<int, int>> attributes) {
  RDRESREF one{.reference = reference, .run = 1, .number = 7};
  for (const auto& [code, number] : attributes)
    one.attributes.push_back({.code = code, .number = number});
  return one;
}

TEST(ResultCases, AreTheSameByAllAttributesInAnyOrder) {
  const RDRESREF one = caseWith(1, {{5, 1}, {7, 2}, {5, 3}});
  EXPECT_TRUE(isSameCase(one, caseWith(2, {{5, 3}, {5, 1}, {7, 2}})));
  // Repeated attributes are counted: length and codes agree here, but 5:1 stands twice and 5:3 is
  // gone.
  EXPECT_FALSE(isSameCase(one, caseWith(2, {{5, 1}, {7, 2}, {5, 1}})));
  EXPECT_FALSE(isSameCase(one, caseWith(2, {{5, 1}, {7, 2}})));
}

class CasesOfAFile : public CopyFiles {};

// One of the two has an attribute more.
TEST_F(CasesOfAFile, ANameOfTwoIsNotThatOfTheFirst) {
  ResultCases cases;
  CaseNames names;
  cases.set(caseWith(1, {{5, 1}}));
  cases.set(caseWith(2, {{5, 1}, {7, 2}}));
  names.add(1, "Wind");
  const auto ask = [&] {
    const RDRESREF* found = nullptr;
    (void)run("WIND", [&] {
      std::string name;
      std::string_view refusal;
      EXPECT_TRUE(askCaseText(name, "", "Name"));
      found = caseCalled(name, cases, names, refusal);
      return 0;
    });
    return found;
  };
  EXPECT_EQ(ask(), cases.at(1));
  names.add(2, "wind");
  // Now both cases bear the name, so it settles neither and no case is returned.
  EXPECT_EQ(ask(), nullptr);
}

// Loads that only results name are taken, too, after the highest one went.
TEST_F(CasesOfAFile, LoadsThatResultsNameAreTaken) {
  storeHierarchy(destination);
  store(destination, 2, model());
  // These results name load cases 4 + 3 = 7 and 4 + 6 = 10.
  for (const int one : {1, 2}) store(destination, 2, staticCase(one, one, 4 + 3 * one, 0.5));
  const auto last = [] {
    TakenCaseNumbers taken;
    EXPECT_EQ(readAll(destination, "TEST", taken), 0);
    return taken.lastLoadCase();
  };
  EXPECT_EQ(last(), 10);
  int released = 0, superelement = 2;
  ASSERT_FALSE(useSuperelement(destination, superelement));
  // Takes away the result with reference 2, which named load case 10, and leaves 7 as the highest.
  ASSERT_GE(DREC73("RBLODCMB", released, std::array{2}, 1), 0);
  ASSERT_GE(PSEL73(superelement), 0);
  EXPECT_EQ(last(), 7);
}

}  // namespace
}  // namespace quandel
