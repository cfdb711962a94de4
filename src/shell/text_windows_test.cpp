/*
 * Checks the text windows from the plain joining of strings up to printed pages. Many cases work
 * on the host windows directly: they read texts and places, press buttons through their actions
 * and close windows as a user would. Cases that need a display open one in memory and are skipped
 * where that fails. The last case puts shell scripts in place of the printing commands and looks
 * at what reaches them.
 */
#include "shell/text_windows.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "foundation/messages/message_library.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/display.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// The windows are looked up at each call, because a closed one comes back as another host window.
// The indexes 0 and 1 rest on the order in openBoth, and the window asked for must exist.
class TextWindowsTest : public testing::Test {
 protected:
  // Not 0, since no window is opened for owner 0.
  static constexpr int owner = 99;
  static HostWindow& messageWindow() { return *hostWindow(TEXTWINS.windows[0].window); }
  static HostWindow& printWindow() { return *hostWindow(TEXTWINS.windows[1].window); }
  static void openBoth() {
    OpenMsgWin("QUANDEL  8.4-00", owner);
    OpenPrintWin("QUANDEL  8.4-00", owner);
    LayoutTextWins();
  }
};

// Covers each branch of TextWinAppend. The text of exactly 20 characters shows that reaching the
// limit is enough to replace the content; in the last case 10 + 4 exceeds 12 and no line end is
// found, so all old text goes.
TEST_F(TextWindowsTest, TextIsReplacedAppendedOrTrimmedFromItsMiddle) {
  const struct {
    std::string content, added;
    std::size_t limit;
    std::string result;
  } cases[] = {
      {"", "a\nb\r\n", 20, "a\r\nb\r\n"},
      {"old\r\n", "new\n", 20, "old\r\nnew\r\n"},
      {"old\r\n", "as long as the limit", 20, "as long as the limit"},
      {"old\r\n", "", 0, ""},
      {"old\r\n", "no limit is set here\n", 0, "old\r\nno limit is set here\r\n"},
      // The first line end at or behind the middle (5) ends what is dropped.
      {"a\r\nbb\r\nccc", "dddd\n", 12, "cccdddd\r\n"},
      {"aaaaaaaaaa", "bbbb", 12, "bbbb"},
  };
  for (const auto& one : cases) {
    std::string content = one.content;
    TextWinAppend(content, one.added, one.limit);
    EXPECT_EQ(content, one.result) << one.content << " + " << one.added;
  }
}

// Follows the Message window from a line sent too early, through a second opening that changes
// only the title, to a text that outgrows its limit.
TEST_F(TextWindowsTest, MessageWindowKeepsTheNewestLines) {
  EXPECT_EQ(MsgWinLine("lost"), 0);
  OpenMsgWin("T", 0);
  EXPECT_EQ(TEXTWINS.message, -1) << "no window without an owner";
  openBoth();
  EXPECT_EQ(messageWindow().title, "QUANDEL  8.4-00    Message");
  OpenMsgWin("T", owner);
  EXPECT_EQ(messageWindow().title, "T    Message");
  EXPECT_EQ(TEXTWINS.windows.size(), 2U);

  // The lines have 39 to 42 characters with CR LF, 40893 in all, so the limit of 30000 is passed
  // and the older half is dropped on the way.
  for (int i = 1; i <= 1000; ++i) {
    EXPECT_EQ(MsgWinLine("line " + std::to_string(i) + std::string(31, '.')), 1);
    ASSERT_LE(messageWindow().text.size(), 30000U);
  }
  const std::string& text = messageWindow().text;
  // After a cut nearly half of the limit is left, so less than this would mean that too much was
  // dropped.
  EXPECT_GT(text.size(), 14000U);
  EXPECT_TRUE(text.starts_with("line ")) << "whole lines are dropped";
  EXPECT_TRUE(text.ends_with("line 1000" + std::string(31, '.') + "\r\n"));
  // The last line can be seen: 8 rows fit.
  const auto lines = 1 + static_cast<int>(std::count(text.begin(), text.end(), '\n'));
  // The count includes the empty line behind the last line end, as the one in append does.
  EXPECT_EQ(messageWindow().firstVisibleLine, lines - 8);

  MsgWinLine(std::string(31000, 'x'));
  // The reference still names the window's text, which now holds 31000 letters and CR LF.
  EXPECT_EQ(text.size(), 31002U) << "a longer text than the window takes replaces all";
}

// The place is taken over when the window is destroyed, so it has to be moved before that. Its old
// text is gone afterwards; only the new line is there.
TEST_F(TextWindowsTest, ClosedWindowComesBackAtItsPlaceWithTheNextLine) {
  openBoth();
  MsgWinLine("before");
  const ScreenRectangle moved{30, 40, 500, 300};
  const int number = TEXTWINS.windows[0].window;
  moveHostWindow(number, moved);
  destroyHostWindow(number);
  EXPECT_EQ(hostWindow(number), nullptr);
  EXPECT_EQ(MsgWinLine("after"), 1);
  EXPECT_EQ(messageWindow().place, moved);
  EXPECT_TRUE(messageWindow().visible);
  EXPECT_EQ(messageWindow().text, "after\r\n");
}

TEST_F(TextWindowsTest, WindowsStandAboveEachOtherWithRoomForTheirTextAndButtons) {
  openBoth();
  const ScreenRectangle first = messageWindow().place, second = printWindow().place;
  EXPECT_EQ(first.bottom(), HOSTSCREEN.desktop.bottom());
  // The Print window is second in the stack, so its top is two of its own heights above the lower
  // edge.
  EXPECT_EQ(second.top, HOSTSCREEN.desktop.bottom() - 2 * second.height);
  const CharacterSize letter = characterSize(messageWindow().editFont);
  EXPECT_GE(messageWindow().editPlace.width, 80 * letter.width);
  EXPECT_GE(messageWindow().editPlace.height, 8 * letter.height);
  // Without buttons the text fills the whole client area.
  EXPECT_EQ(messageWindow().editPlace.height, clientArea(messageWindow()).height);

  ASSERT_EQ(printWindow().buttons.size(), 4U);
  // The first button begins after a gap of 4, and each further one 4 behind the one before, as
  // layOutControls places them.
  int left = 4;
  for (const HostButton& button : printWindow().buttons) {
    EXPECT_EQ(button.place.left, left) << button.label;
    EXPECT_EQ(button.place.top, printWindow().editPlace.bottom() + 4);
    EXPECT_LE(button.place.bottom(), clientArea(printWindow()).height);
    left += button.place.width + 4;
  }
  // Too low for buttons: the text has it all.
  moveHostWindow(TEXTWINS.windows[1].window, {0, 0, 600, 100});
  // Moving the window runs its onResize, which lays out the controls again and empties the places
  // of the buttons.
  EXPECT_EQ(printWindow().editPlace.height, clientArea(printWindow()).height);
  EXPECT_EQ(printWindow().buttons[0].place, ScreenRectangle{});
}

// The desktop reaches from 24 to 600. Two heights of the Print window are more than that, so its
// top is held at 24, while the Message window still stands on the lower edge.
TEST_F(TextWindowsTest, TextIsSeenOnALowScreen) {
  HOSTSCREEN.desktop = {0, 24, 800, 576};
  openBoth();
  EXPECT_EQ(printWindow().place.top, 24);
  EXPECT_EQ(messageWindow().place.bottom(), 600);
}

// The screen is set before the windows are opened, because they get their letters when they are
// created.
TEST_F(TextWindowsTest, LettersSuitTheScreen) {
  HOSTSCREEN.desktop.height = 1200;
  HOSTSCREEN.pixelsPerInch = 120;
  openBoth();
  EXPECT_EQ(messageWindow().editFont.name, "Courier New");
  EXPECT_EQ(messageWindow().editFont.points, 7);
  EXPECT_EQ(messageWindow().buttonFont.name, "MS Sans Serif");
  EXPECT_EQ(messageWindow().buttonFont.points, 9);
}

TEST_F(TextWindowsTest, PrintButtonsPrintClearAndStop) {
  // In the order of printButtons: the values serve as indexes of the buttons.
  enum { clear, stop, printAll, printSelected };
  openBoth();
  const auto press = [](std::size_t button) { printWindow().buttons[button].action(); };
  printWindow().text = "one\r\ntwo\r\n\r\nfour";

  press(printAll);
  EXPECT_TRUE(HOSTSCREEN.printed.empty()) << "there is no default printer";
  HOSTSCREEN.printer.defaultDevice = "Laser,,LPT1:";
  press(printAll);
  EXPECT_TRUE(HOSTSCREEN.printed.empty()) << "it has no driver";

  HOSTSCREEN.printer.defaultDevice = "Laser,driver,LPT1:";
  // One dot more than three lines need: the rest must not count as a fourth line.
  HOSTSCREEN.printer.pageHeight = 3 * characterSize(printWindow().editFont).height + 1;
  press(printSelected);
  EXPECT_TRUE(HOSTSCREEN.printed.empty()) << "nothing is selected";
  press(printAll);
  ASSERT_EQ(HOSTSCREEN.printed.size(), 1U);
  EXPECT_EQ(HOSTSCREEN.printed[0].title, "Print");
  // The blank line takes up a place on the first page, which moves "four" to the second.
  const std::vector<std::vector<std::string>> pages = {{"one", "two", ""}, {"four"}};
  EXPECT_EQ(HOSTSCREEN.printed[0].pages, pages);

  // "one" and its CR LF take the characters 0 to 4, so 5 up to 8 is "two".
  printWindow().selectionFrom = 5;
  printWindow().selectionTo = 8;
  press(printSelected);
  ASSERT_EQ(HOSTSCREEN.printed.size(), 2U);
  EXPECT_EQ(HOSTSCREEN.printed[1].pages, (std::vector<std::vector<std::string>>{{"two"}}));

  HOSTSCREEN.printer.mostPages = 1;
  press(printAll);
  EXPECT_EQ(HOSTSCREEN.printed[2].pages.size(), 1U) << "no second page can be started";

  press(clear);
  EXPECT_EQ(printWindow().text, "");
  press(stop);
  EXPECT_TRUE(TEXTWINS.printStopped);
}

// Starts without a display, where PRINT leaves the window empty, and then opens one.
TEST_F(TextWindowsTest, OnADisplayThePrintWindowShowsWhatPrintSays) {
  openBoth();
  beginPrintText();
  PrintWinLine("without a display\r\n");
  endPrintText();
  EXPECT_EQ(printWindow().text, "");

  if (!openMemoryDisplay({{0, 0, 1600, 1200}, 120}, {})) GTEST_SKIP() << displayProblem();
  beginPrintText();
  PrintWinLine("one\r\n");
  // Does what the Stop button does: "two" is dropped, and the next beginPrintText lifts the stop.
  TEXTWINS.printStopped = true;
  PrintWinLine("two\r\n");
  endPrintText();
  beginPrintText();
  PrintWinLine("three\r\n");
  endPrintText();
  EXPECT_EQ(printWindow().text, "one\r\nthree\r\n") << "it is stopped until the next command";

  // The windows were opened for another screen. Their letters, places and buttons are expected to
  // suit the new one after this call.
  refreshWindows();
  EXPECT_EQ(printWindow().editFont.points, 7) << "the letters suit the display";
  EXPECT_EQ(messageWindow().place.bottom(), 1200);
  EXPECT_EQ(printWindow().buttons[0].place.top, printWindow().editPlace.bottom() + 4);
}

// At 160 dots per inch the letters are large for 768 lines, so windows of their full size would
// cover the menu and the prompt.
TEST_F(TextWindowsTest, OnASmallScreenWithLargeLettersMenuAndPromptStayFree) {
  openBoth();
  if (!openMemoryDisplay({{0, 0, 1024, 768}, 160}, {})) GTEST_SKIP() << displayProblem();
  int stars = 3, highest = 2;
  MELDIN(0, stars, highest);
  PLOV();
  PICSTA(screenDevice, std::array{1.0F, 0.5F, 0.5F}, {}, {}, std::array{3}, {});
  WINSIZ(1);
  beginPrintText();
  PrintWinLine("one\r\n");
  endPrintText();
  MsgWinLine("two");
  refreshWindows();
  const ScreenRectangle command = clientPlace(WSSTAT.at(wholeWindow).window),
                        prompt = clientPlace(WSSTAT.at(promptWindow).window),
                        menu = clientPlace(WSSTAT.at(menuColumn).window);
  EXPECT_GT(printWindow().place.width, 300);
  EXPECT_GT(printWindow().place.height, 300);
  // Menu and prompt are placed within the command window, so its own corner is added to compare
  // them with places on the screen.
  EXPECT_LE(printWindow().place.right(), command.left + menu.left);
  EXPECT_LE(printWindow().place.bottom(), command.top + prompt.top);
  // Only the right edge is checked here: this window does not stay in front, so its height is not
  // limited.
  EXPECT_LE(messageWindow().place.right(), command.left + menu.left);
  EXPECT_TRUE(printWindow().staysInFront);
}

// Printers that are scripts: they come first in the PATH.
class PrintedTexts : public TemporaryFolder {
 protected:
  // The stream is a temporary, so the file is written and closed before it is made executable.
  static void script(const std::string& name, const std::string& command) {
    std::ofstream(name) << "#!/bin/sh\n" << command << "\n";
    std::filesystem::permissions(name, std::filesystem::perms::owner_all);
  }
};

TEST_F(PrintedTexts, GoToThePrinterFromADisplay) {
  if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
  // The folder comes first, so these scripts are found before the system's own commands.
  setenv("PATH", (folder.string() + ":" + std::getenv("PATH")).c_str(), 1);
  setenv("TMPDIR", folder.c_str(), 1);
  script("lpstat", "echo 'system default destination: laser'");
  // The empty loop leaves the last argument, the file to be printed, in "last". The script copies
  // it, so that the test can read it later under a known name.
  script("lp", "echo \"$1 $2 $3 $4\" >words; for last; do :; done; cp \"$last\" page.pdf");
  TextWindow record;
  record.name = "Print";
  std::string text;
  for (int i = 0; i < 200; ++i) text += std::string(127, 'M') + "\r\n";  // more than a page
  HardcopyText(record, text);
  EXPECT_EQ(read("words"), "-d laser -t Print\n");
  EXPECT_TRUE(read("page.pdf").starts_with("%PDF"));
  EXPECT_TRUE(HOSTSCREEN.boxes.empty());

  // Replaces the script by one that fails. What it writes to its error output must appear as the
  // text of the box.
  script("lp", "echo 'lp: out of paper' >&2; exit 1");
  HardcopyText(record, text);
  ASSERT_EQ(HOSTSCREEN.boxes.size(), 1U);
  EXPECT_EQ(HOSTSCREEN.boxes[0].text, "lp: out of paper");
}

}  // namespace
}  // namespace quandel
