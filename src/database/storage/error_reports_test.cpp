/*
 * Checks the printed lines of the report routines, blank lines and column widths included, by
 * collecting them in PrintedLines.
 */
#include "database/storage/error_reports.h"

#include <gtest/gtest.h>

#include "testing/printed_lines.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

TEST(ErrorReports, LongLinesAreCutWithAWarning) {
  PrintedLines printed;
  std::string text(132, 'x');
  PRLN00(text);
  EXPECT_EQ(text, "");
  EXPECT_EQ(printed.take(), Lines{std::string(132, 'x')});
  // 140 is the first length tried above the limit, so the warning and the cut appear together.
  text.assign(140, 'y');
  PRLN00(text);
  EXPECT_EQ(printed.take(),
            (Lines{"", "", "", " ** WARNING ** From print routine. ",
                   " Next line has  140 characters - truncated to 132", std::string(132, 'y')}));
}

TEST(ErrorReports, TextHeldInWordsIsBounded) {
  PrintedLines printed;
  const std::int64_t words[] = {0x44434241, 0x48474645, 0x4C4B4A49};  // ABCD EFGH IJKL
  CMSP00(9, words);
  EXPECT_EQ(printed.take().at(1), " ABCDEFGH" + std::string(112, ' '));
  CMSP00(1000, words);  // more than there are: what is there
  EXPECT_EQ(printed.take().at(1), " ABCDEFGHIJKL" + std::string(108, ' '));
}

TEST(ErrorReports, ErrorReturn) {
  PrintedLines printed;
  DHSPAR.IERR = -7;
  printErrorReturn("IBXX02");
  EXPECT_EQ(printed.take(),
            (Lines{"", "", "", " *** ERROR RETURN FROM IBXX02 ***", "", "     ERROR FLAG = -7"}));
}

}  // namespace
}  // namespace quandel
