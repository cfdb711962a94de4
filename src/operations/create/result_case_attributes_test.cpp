/*
 * Checks the order that SRTRES gives and the attribute that RESATR finds. The fixture stores small
 * RDRESREF records and returns the references of the sorted cases, so that ties and left out cases
 * show in the expected lists. RESATR is tested on a case built in memory.
 */
#include "operations/create/result_case_attributes.h"

#include "testing/toolkit_data.h"

namespace quandel {
namespace {

constexpr int frequency = 1, timeInstant = 2, loadParameter = 4;

class ResultCaseAttributes : public ToolkitData {
 protected:
  // One attribute each: the code, its number and its value.
  static void storeCases(const std::vector<std::array<double, 4>>& cases) {
    for (const auto& [reference, code, number, value] : cases)
      store({{"RDRESREF", {10, reference, 1, reference, 1, 0, 1, code, number, value}}});
  }
  static std::vector<int> sorted(int code, int mode,
                                 std::vector<AttributeCondition> conditions = {}) {
    std::vector<RDRESREF> cases;
    EXPECT_EQ(SRTRES(code, mode, conditions, cases), 0);
    std::vector<int> references;
    for (const RDRESREF& one : cases) references.push_back(one.reference);
    return references;
  }
};

TEST_F(ResultCaseAttributes, CasesAreSortedByValueOrNumber) {
  EXPECT_EQ(sorted(timeInstant, byValue), std::vector<int>{}) << "no result cases at all";
  // Reference 2 is empty, 6 has another attribute, 7 the time of 1. Time steps may begin at 0.
  storeCases({{1, timeInstant, 30, 0.5},
              {3, timeInstant, 0, 0.1},
              {4, timeInstant, 10, 0.3},
              {6, frequency, 1, 0.2},
              {7, timeInstant, 40, 0.5}});
  EXPECT_EQ(sorted(timeInstant, byValue), (std::vector{3, 4, 1, 7}));
  // Going down, the tie of 1 and 7 at 0.5 is turned round with the rest.
  EXPECT_EQ(sorted(timeInstant, byValueDown), (std::vector{7, 1, 4, 3}));
  EXPECT_EQ(sorted(timeInstant, byNumber), (std::vector{3, 4, 1, 7}));
  EXPECT_EQ(sorted(timeInstant, byNumberDown), (std::vector{7, 1, 4, 3}));
  EXPECT_EQ(sorted(frequency, byValue), std::vector{6});
  EXPECT_EQ(sorted(loadParameter, byValue), std::vector<int>{});
  EXPECT_EQ(sorted(timeInstant, byValue, {{timeInstant, 10}}), std::vector{4});
  // Number 0 is compared like any other, as only numbers below 0 mean any.
  EXPECT_EQ(sorted(timeInstant, byValue, {{timeInstant, 0}}), std::vector{3});
  // None of the four has a frequency, but the -1 before that condition ends the check.
  EXPECT_EQ(sorted(timeInstant, byValue, {{timeInstant, -1}, {frequency, 1}}).size(), 4U);
  // A number of -1 still demands the attribute, which no case with a time has.
  EXPECT_EQ(sorted(timeInstant, byValue, {{frequency, -1}}), std::vector<int>{});
}

TEST_F(ResultCaseAttributes, OneIsFoundByCodeOrByNumber) {
  RDRESREF resultCase;
  resultCase.attributes = {{5, 2, 1.5F}, {7, 3, 0.25F}, {7, 4, 0.5F}};
  // {7, 9} takes the first of two attributes with code 7 and overwrites the 9 by 3. {1, 9} finds
  // nothing and clears the number, while {0, 8} keeps its 8.
  const struct {
    int code, number, foundCode, foundNumber;
    float value;
  } cases[] = {{7, 9, 7, 3, 0.25F}, {0, 4, 7, 4, 0.5F}, {1, 9, 1, 0, 0},
               {0, 8, 0, 8, 0},     {0, 0, 0, 0, 0},    {-1, 2, -1, 2, 0}};
  for (const auto& one : cases) {
    int code = one.code, number = one.number;
    // Starts at 77, so that the expected 0 proves that RESATR has written it.
    float value = 77;
    RESATR(code, resultCase, number, value);
    EXPECT_EQ(std::tuple(code, number, value),
              std::tuple(one.foundCode, one.foundNumber, one.value))
        << one.code << " " << one.number;
  }
}

}  // namespace
}  // namespace quandel
