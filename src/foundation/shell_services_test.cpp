/*
 * Runs the fallback behaviour that applies without a shell, capturing the standard streams and
 * reading scratch units back. The tests change global state, such as the listing unit, the run
 * mode and the journal routine, and do not restore it.
 */
#include "foundation/shell_services.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/record_files.h"

using namespace quandel;

namespace {

// It is global because the journal routine is a plain function pointer, and a lambda that captures
// cannot become one.
std::string journal;  // what went to the journal

// Rewinding makes earlier output readable; afterwards the unit stands at its end.
std::string contentsOf(int unit) {
  std::string all;
  EXPECT_EQ(rewindUnit(unit), 0);
  for (std::string line; readLine(unit, line) == 0;) all += line + "\n";
  return all;
}

}  // namespace

TEST(ShellServices, AnOutputLineGoesToTerminalJournalAndListing) {
  ASSERT_EQ(openUnit(41, "", OpenMode::Scratch, RecordForm::Formatted), 0);
  MSGCOM.LUNIT = 41;
  SHELLSERVICES.journalComment = [](int kind, std::string_view text) {
    journal += std::to_string(kind) + ":" + std::string(text) + "\n";
  };
  testing::internal::CaptureStdout();
  OUTLIN(-1, 2, "ONE  ");
  OUTLIN(-1, -1, "TWO\nLINES");
  OUTLIN(1, 2, " ");
  // Modes other than -1 write nothing here, so neither this text nor the blank one before it may
  // show up in the three results.
  OUTLIN(-2, 2, "NOTHING");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "ONE\nTWO\nLINES\n");
  EXPECT_EQ(journal, "2:ONE\n");
  EXPECT_EQ(contentsOf(41), " ONE\n TWO\n LINES\n");
}

TEST(ShellServices, TheListingOnStandardOutputShowsNoLineTwice) {
  MSGCOM.LUNIT = 6;
  testing::internal::CaptureStdout();
  OUTLIN(-1, -1, "ONE");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "ONE\n");
}

TEST(ShellServices, InBatchModeOnlyWarningsAndErrorsAppear) {
  ASSERT_EQ(ParseArgString("/RUN-MODE=BATCH"), 0);
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  OUTLIN(-1, -1, "A LINE OF ITS OWN");
  // Levels 0 and 1 must stay silent, while 2 and 5 reach standard error.
  for (const int level : {0, 1, 2, 5}) {
    MSGPUT("LEVEL $");
    MSGSETINT(level);
    MSGUSE(level);
  }
  MsgBoxText(100, "INFORMATION");
  MsgBoxText(102, "ERROR ");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), " ** LEVEL 2\n ** LEVEL 5\nERROR\n");
}

TEST(ShellServicesDeathTest, WithoutAShellTheWindUpSaysThatNothingIsSaved) {
  ASSERT_EQ(openUnit(40, "", OpenMode::Scratch, RecordForm::Formatted), 0);
  STDUNITS.output = 40;
  WINDUP();
  EXPECT_EQ(contentsOf(40),
            " ***** WINDUP ROUTINE FOR QUANDEL CALLED\n"
            " NO FILES SAVED: THE PROGRAM SHELL HAS NOT STARTED\n");
  // The call above has set the stop flag, and the child process inherits it, so this one takes the
  // branch for failed saving.
  EXPECT_EXIT(WINDUP(), testing::ExitedWithCode(1), "ERROR WHEN SAVING MODEL FILE");
  EXPECT_EXIT(STOPRG(3), testing::ExitedWithCode(3), "");
}
