/*
 * Checks both directions of the conversion, the exact message texts and what the output lists hold
 * after a failure. The fixture captures the output and sets up the message library for each test.
 */
#include "foundation/elements/result_components.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Names = std::vector<std::string>;
using Numbers = std::vector<int>;

class ResultComponents : public testing::Test {
 protected:
  // The members are built before this body runs, so output already exists when MELDIN is called.
  ResultComponents() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
  }
  CapturedOutput output;
  Names names;
  Numbers numbers;
};

// The numbers include the last stress, 33, and the last stress resultant, 19, so a name added or
// lost before them would show.
TEST_F(ResultComponents, NamesAndNumbersBelongTogether) {
  struct {
    int type;
    Numbers numbers;
    Names names;
  } cases[] = {{2, {1, 6}, {"X", "RZ"}},
               {4, {6, 24, 33}, {"TAUYZ", "SIGRR", "SIGP3"}},
               {5, {26, 1}, {"HOOP", "EPSXX"}},
               {6, {10, 19}, {"MXX", "NXXE"}},
               {7, {4}, {"MX"}}};
  for (const auto& c : cases) {
    EXPECT_EQ(CMPNAM(c.type, c.numbers, names), 0);
    EXPECT_EQ(names, c.names);
    EXPECT_EQ(COMPNO(c.type, c.names, numbers), 0);
    EXPECT_EQ(numbers, c.numbers);
  }
  EXPECT_EQ(output.text(), "");
}

TEST_F(ResultComponents, UnknownComponentsEndTheConversion) {
  EXPECT_EQ(CMPNAM(7, Numbers{1, 9, 2}, names), -2);
  // Component 2 behind the bad one is valid but no longer converted, which leaves its name empty.
  EXPECT_EQ(names, (Names{"FX", "COMP9", ""}));
  EXPECT_EQ(output.text(),
            "  * TYPKAT::CMPNAM WARNING: Comp. 9, result type 7 is out of range [1, 6].\n"
            "    Dummy component name generated: COMP9\n");
  // Without this the next comparison would also see the CMPNAM warning.
  output.clear();
  EXPECT_EQ(COMPNO(7, Names{"FY", "SIGXX"}, numbers), -2);
  EXPECT_EQ(numbers, (Numbers{2, -2}));
  EXPECT_EQ(output.text(),
            " ** ERROR IN \"COMPNO\": SPECIFIED COMPONENT NAME:\n"
            "    SIGXX    IS UNKNOWN FOR RESULT TYPE:        7,\n");
}

TEST_F(ResultComponents, UnknownResultTypes) {
  EXPECT_EQ(CMPNAM(8, Numbers{1}, names), -1);
  EXPECT_EQ(output.text(),
            " ** SPECIFIED RESULT TYPE:        8 IS UNKNOWN,\n"
            "    IT SHOULD BE IN THE REGION [1,7].\n"
            "    REPORTED BY ROUTINE \"CMPNAM\".\n");
  // The output was not cleared, so the check looks only for the line that names COMPNO.
  EXPECT_EQ(COMPNO(0, Names{"X"}, numbers), -1);
  EXPECT_TRUE(output.has("REPORTED BY ROUTINE \"COMPNO\"."));
}

}  // namespace
}  // namespace quandel
