/*
 * Checks the texts of the statuses and the exact layout of the printed error lines, columns
 * included. The second test sets the storage layer's global flag by hand to reach the two-line
 * form of the report.
 */
#include "database/results/result_status.h"

#include <gtest/gtest.h>

#include "testing/printed_lines.h"

namespace quandel {
namespace {

// The cases cover both signs, the last table entry, a gap inside the table (7320) and codes on
// either side of it.
TEST(ResultStatusTest, EveryCodeHasATextAndUndefinedOnesShowTheirNumber) {
  const struct {
    int code;
    std::string text;
  } cases[] = {
      {7301, "End of result file."},
      {-7304, "Data group longer than buffer."},
      {7356, "Record is empty or destroyed."},
      {7320, "ERROR MESSAGE NOT DEFINED,      7320"},
      {-7399, "ERROR MESSAGE NOT DEFINED,     -7399"},
      {7300, "ERROR MESSAGE NOT DEFINED,      7300"},
      {7400, "ERROR MESSAGE NOT DEFINED,      7400"},
      {0, "ERROR MESSAGE NOT DEFINED,         0"},
  };
  for (const auto& c : cases) {
    std::string text;
    ETXT73(c.code, text);
    EXPECT_EQ(text, c.text);
  }
}

// The same function is called with and without a storage failure, since the flag alone decides
// between one line and two.
TEST(ResultStatusTest, ReportsNameTheRoutineAndTheStorageFailure) {
  PrintedLines printed;
  EXPECT_EQ(errorReturn("GRES73", -7308), -7308);
  EXPECT_EQ(errorLine("CLOS73", -7311, "Scratch array not located."), -7311);
  DHSPAR.IERR = -3;
  EXPECT_TRUE(storageFailed());
  EXPECT_EQ(errorLine("CHNK73", -7318, "Error in allocation of result file record."), -7318);
  // The flag is global and would otherwise stay set for whatever runs next in this process.
  clearStorageError();
  EXPECT_FALSE(storageFailed());
  EXPECT_EQ(printed.text(),
            " *** ERROR RETURN FROM GRES73, ERROR FLAG = -7308\n"
            " *** ERROR CLOS73, FLAG= -7311 Scratch array not located.\n"
            " *** ERROR CHNK73, FLAG= -7318 DHS ERROR FLAG=    -3\n"
            "     Error in allocation of result file record.\n");
}

}  // namespace
}  // namespace quandel
