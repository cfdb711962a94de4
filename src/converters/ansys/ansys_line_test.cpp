/*
 * Writes lines through AnsysOutput to a scratch unit and compares them with the expected text
 * column by column, first for numbers that fit and then for those that do not.
 */
#include "converters/ansys/ansys_line.h"

#include <gtest/gtest.h>

#include "testing/scratch_lines.h"

namespace quandel {
namespace {

TEST(AnsysOutput, NumbersKeepTheirColumnsWhileTheyFit) {
  ScratchLines lines;
  AnsysOutput file(lines.unit);
  file.text("f,").integer(12, 6).text(",").text("UX", 4).text(",").exponent(-8, 12, 6).end();
  // 0.3 shows with nine digits what a float really holds; the four blanks after it belong to the
  // field.
  file.fixed(0.25F, 12, 6).text(",").general(0.3F, 16, 9).text(",").compact(3.5F, 16).end();
  EXPECT_EQ(file.status(), 0);
  EXPECT_EQ(lines.lines(), (std::vector<std::string>{
                               "f,    12,UX  ,-.800000E+01",
                               "    0.250000, 0.300000012    ,             3.5",
                           }));
}

TEST(AnsysOutput, ANumberIsNeverReplacedByStarsOrCutToNothing) {
  ScratchLines lines;
  AnsysOutput file(lines.unit);
  file.integer(1234567, 5).end();
  file.fixed(250000, 12, 6).end();    // 13 columns
  file.fixed(1.25e-5F, 12, 6).end();  // would be 0.000013
  // The E form keeps its six decimals and takes 12 columns in place of 9.
  file.exponent(-1.5F, 9, 6).end();   // no room for its digits
  EXPECT_EQ(lines.lines(),
            (std::vector<std::string>{"1234567", "0.250000E+06", "0.125000E-04", "-.150000E+01"}));
  EXPECT_EQ(columnsFor(-1, 12345678, 7), 8);
  // Ten characters with the sign and one blank in front exceed the 8 asked for.
  EXPECT_EQ(columnsFor(-123456789, 5, 8, 1), 11);
  EXPECT_EQ(columnsFor(0, 12, 8), 8);
}

}  // namespace
}  // namespace quandel
