/*
 * Checks that a list too long for one message still shows each name in one piece.
 */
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

TEST_F(NamedRowsTest, NoNameIsBrokenOrLost) {
  NamedRows rows;
  // Twelve names of four digits fill a row, which makes 84 rows and so five messages.
  for (int i = 1000; i < 2000; ++i) rows.add(std::to_string(i));
  rows.tell(asHarmless, {"ALL {}:"}, {"OF THEM"});
  const std::string text = output.text();
  for (int i = 1000; i < 2000; ++i) ASSERT_NE(text.find(std::to_string(i)), std::string::npos) << i;
}

}  // namespace
}  // namespace quandel
