/*
 * Checks where lines, messages, boxes and the wind-up arrive, through entries such as OUTLIN and
 * MsgBoxText. The fixture starts the message library on listing unit 41, connects the output and
 * opens the message window and the listing in a temporary folder. The tests then compare the
 * window's text, the files read back, HOSTSCREEN's boxes and the run's exit status with what they
 * expect.
 */
#include "shell/output_lines.h"

#include "cmdinput/input_state.h"
#include "cmdinput/journal_echo.h"
#include "foundation/messages/message_library.h"
#include "foundation/messages/run_outcome.h"
#include "foundation/shell_services.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/record_files.h"
#include "platform/windows.h"
#include "shell/text_windows.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class OutputLines : public TemporaryFolder {
 protected:
  static constexpr int listing = 41;
  OutputLines() {
    int stars = 3, highest = 2;
    MELDIN(listing, stars, highest);
    connectOutput();
    OpenMsgWin("QUANDEL", 1);
    (void)openUnit(listing, "listing", OpenMode::New, RecordForm::Formatted);
  }
  static std::string window() { return hostWindow(TEXTWINS.windows[0].window)->text; }
  // The listing is still open, so its lines must reach the file before it is read.
  static std::string listed() {
    (void)flushUnit(listing);
    return read("listing");
  }
};

TEST_F(OutputLines, LineReachesWindowListingAndJournal) {
  // Static, since a lambda without captures can reach it only so.
  static std::vector<std::string> journal;
  SHELLSERVICES.journalComment = [](int kind, std::string_view text) {
    journal.push_back(std::to_string(kind).append(":").append(text));
  };
  const std::string longLine(200, 'x');
  OUTLIN(-1, 2, longLine);
  OUTLIN(-1, -1, "A\n\nB  ");
  OUTLIN(-1, -1, "   ");
  OUTLIN(-2, 2, "nothing");
  // The window cuts the line of 200 after 127 characters, while the listing keeps it whole behind
  // a blank. The text with two line ends gives three lines, the blank one an empty line, and kind
  // -2 nothing.
  std::string shown(127, 'x'), written(longLine);
  EXPECT_EQ(window(), shown += "\r\nA\r\n\r\nB\r\n\r\n");
  EXPECT_EQ(listed(), written.insert(0, " ") += "\n A\n \n B\n \n");
  // Level -1 keeps the other lines out of the journal.
  ASSERT_EQ(journal.size(), 1U);
  EXPECT_EQ(journal[0].substr(2), longLine);
}

TEST_F(OutputLines, MessageStandsInTheListingAndAsACommentInTheJournal) {
  constexpr int journal = 28;
  CMIINI(3, 2147482624, 5, 6);
  MSGJNLSET(1, 1);
  ASSERT_EQ(openUnit(journal, "journal", OpenMode::New, RecordForm::Formatted), 0);
  SETJNL(journal);
  JNLON();
  // The four signs make a field that 12 fills from the right: two blanks and the digits.
  MSGPUT("NODE $$$$");
  MSGSETINT(12);
  MSGPUT("IS MISSING");
  MSGUSE(asError);
  MSGPUT("DONE");
  MSGUSE(asText);  // below the lowest level that the journal takes
  endJournalledCommand(CommandEnd::Done);
  EXPECT_EQ(read("journal"), "%%  ** NODE   12\n%%     IS MISSING\n");
  EXPECT_EQ(listed(), "  ** NODE   12\n     IS MISSING\n     DONE\n");
}

TEST_F(OutputLines, AnErrorIsAFailureWhateverItsTextAndALoudWarningIsNone) {
  say(asLoudWarning, "Member removed");
  EXPECT_EQ(listed(), "  ** Member removed\n");
  EXPECT_EQ(RUNOUTCOME.exitStatus, 0);
  say(asError, "{} IS NOT READABLE", "INFO.KIF");
  EXPECT_EQ(RUNOUTCOME.exitStatus, 1);
}

TEST_F(OutputLines, ErrorBoxShowsTheFirstLineOfItsMessage) {
  const auto message = [](std::string_view first, int lines, int end) {
    OUTLIN(-1, -1, first);
    for (int i = 1; i < lines; ++i) OUTLIN(-1, -1, "more");
    OUTLIN(end, -1, " ");
  };
  for (const int end : {0, 1, 2, 100, 101, 110}) message("no box", 2, end);
  EXPECT_TRUE(HOSTSCREEN.boxes.empty());

  // With 30 lines the message is longer than the 24 that are kept, and its first one still makes
  // the box.
  message("* THE REASON *  ", 30, 102);
  ASSERT_EQ(HOSTSCREEN.boxes.size(), 1U);
  const ShownBox& box = HOSTSCREEN.boxes[0];
  EXPECT_EQ(box.caption, "Error");
  EXPECT_EQ(box.text, "* THE REASON *\r\n");
  EXPECT_EQ(box.icon, "error");
  EXPECT_TRUE(box.beep);
  EXPECT_TRUE(KEPTLINES.lines.empty());
}

TEST_F(OutputLines, BoxesHaveTheirCaptionsAndIcons) {
  const struct {
    int kind;
    std::string caption, icon;
  } cases[] = {{100, "Information", "information"},
               {101, "Warning", "exclamation"},
               {102, "Error", "error"},
               {110, "Help", "question"},
               {7, "", "error"}};
  // Kind 7 stands for one that the table of boxes lacks.
  for (const auto& one : cases) {
    MsgBoxText(one.kind, "Text \r\n ");
    const ShownBox& box = HOSTSCREEN.boxes.back();
    EXPECT_EQ(box.caption, one.caption);
    EXPECT_EQ(box.icon, one.icon);
    EXPECT_EQ(box.text, "Text\r\n");
    EXPECT_EQ(box.beep, one.kind == 102);
  }
}

TEST_F(OutputLines, WindUpSavesOnceAndEndsTheProgramWhenItFails) {
  (void)openUnit(STDUNITS.output, "log", OpenMode::New, RecordForm::Formatted);
  WINDUP();
  EXPECT_EQ(read("log"),
            " ***** WINDUP ROUTINE FOR QUANDEL CALLED\n"
            " QUANDEL FILES SAVED BY \"QUANDEL:WINDUP\"\n");
  // This second call runs in a child process, as it ends with status 1; the text is looked for in
  // its standard error output.
  EXPECT_EXIT(WINDUP(), testing::ExitedWithCode(1), "ERROR WHEN SAVING MODEL FILE");
}

}  // namespace
}  // namespace quandel
