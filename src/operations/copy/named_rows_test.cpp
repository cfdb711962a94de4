#include "operations/copy/named_rows.h"

#include <gtest/gtest.h>

#include "testing/captured_output.h"

namespace quandel {
namespace {

class NamedRowsTest : public testing::Test {
 protected:
  CapturedOutput output;
  NamedRowsTest() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    output.clear();
  }
};

TEST_F(NamedRowsTest, CompleteCasesAreToldInRanges) {
  CaseCounts cases;
  for (int number = 1; number <= 92; ++number) cases[{1, number}] = {1, 1};
  cases[{1, 50}] = {8, 3};  // time steps
  cases[{1, 51}] = {1, 0};
  cases[{2, 1}] = {1, 1};
  completeCases(cases, true).tell(asHarmless, {"COMPLETE:"});
  EXPECT_TRUE(output.has("1/1 to 49/1, 3 of 8 of 50/1, 52/1 to 92/1, 1/2")) << output.text();
  completeCases(cases, false).tell(asHarmless, {"COMPLETE:"});
  EXPECT_TRUE(output.has("1 to 49, 3 of 8 of 50")) << output.text();
}

TEST_F(NamedRowsTest, NoNameIsBrokenOrLost) {
  NamedRows rows;
  for (int i = 1000; i < 2000; ++i) rows.add(std::to_string(i));
  rows.tell(asHarmless, {"ALL {}:"}, {"OF THEM"});
  const std::string text = output.text();
  for (int i = 1000; i < 2000; ++i) ASSERT_NE(text.find(std::to_string(i)), std::string::npos) << i;
}

}  // namespace
}  // namespace quandel
