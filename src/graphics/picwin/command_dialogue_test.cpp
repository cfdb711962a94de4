// The command window asks, on a display in memory.
#include "graphics/picwin/command_dialogue.h"

#include <gtest/gtest.h>

#include "foundation/messages/message_library.h"
#include "foundation/system/named_entries.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/list_windows.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/picwin/prompt_window.h"
#include "graphics/picwin/views.h"
#include "graphics/picwin/window_drawing.h"
#include "graphics/plov.h"
#include "platform/interrupt.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Kind = WindowEvent::Kind;

// Puts events into the queue of a display in memory and checks what the command window answers to
// them. A test typically describes a question in CMDWINREQ, queues clicks and keys in
// WSSTAT.events, and calls ask(), which goes through GRCMDW to readWindowLine. Events wait in the
// queue until a question or CheckAbortKey reads them, so they must be queued before that call. The
// question stays in force until offer() or askForText() replaces it, while an answer uses up just
// the events it needs.
class CommandDialogue : public testing::Test {
 protected:
  CapturedOutput output;

  void SetUp() override {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    PLOV();
    // PICSTA empties the tables of devices, windows and viewports and makes the screen the chosen
    // device, so nothing of the test before is left in them.
    PICSTA(screenDevice, std::array{1.0F, 0.5F, 0.5F}, {}, {}, std::array{3}, {});
    WINTITLE = {"QUANDEL", "8.4-00"};
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
    WINSIZ(1);
    ASSERT_TRUE(CMDWINSTATE.active);
    CMDWINSTATE.readLine = readWindowLine;
  }
  void TearDown() override { EXPECT_EQ(output.text(), ""); }

  static void offer(std::vector<std::string> alternatives, int standard) {
    CMDWINREQ = {};
    CMDWINREQ.prompt = "TYPE OF INTERFACE FILE?";
    CMDWINREQ.message = "READ";
    CMDWINREQ.alternativesMode = CMDWINREQ.list = true;
    // Counts from 1 in the order given here, not in the order shown; -1 means that there is no
    // default.
    CMDWINREQ.defaultAlternative = standard;
    // Must stand before the move below, after which the size of alternatives is no longer known.
    CMDWINREQ.markers.resize(alternatives.size());
    CMDWINREQ.alternatives = std::move(alternatives);
  }
  static void askForText(const std::string& standard) {
    CMDWINREQ = {};
    CMDWINREQ.prompt = "FILE NAME?";
    CMDWINREQ.valueMode = true;
    CMDWINREQ.kindName = "Text";
    CMDWINREQ.defaultAlternative = 0;
    CMDWINREQ.defaultText = standard;
  }
  static ScreenRectangle placeOf(int window) { return clientPlace(WSSTAT.at(window).window); }

  static void click(int window, Point at, int button = 1) {
    WSSTAT.events.push_back({window, {Kind::Press, at, button}});
    WSSTAT.events.push_back({window, {Kind::Release, at, button}});
  }
  // Line 1 is the uppermost; -1 the box at the bottom. There are 35 lines, or fewer where they
  // would be lower than letters of 2 mm with as much between them: 4 mm are 15.1 pixels.
  static void clickLine(int line, int window = alternativesWindow) {
    const int height = placeOf(window).height;
    const double lineHeight = std::max(height / 35.0, 15.1);
    click(window, {40, line < 0 ? height - 8 : static_cast<int>((line - 0.5) * lineHeight)});
  }
  static void resize(int width, int height) {
    RSZDWI(wholeWindow, width, height, 1);
    WSSTAT.events.push_back({wholeWindow, {Kind::Resized, {}}});
  }
  static void type(std::string_view text) {
    for (const char code : text) {
      WSSTAT.events.push_back(
          {wholeWindow, {Kind::Character, {}, static_cast<unsigned char>(code)}});
    }
  }
  struct Answered {
    int status = 0;
    std::string line;
    friend bool operator==(const Answered&, const Answered&) = default;
    friend void PrintTo(const Answered& a, std::ostream* out) { *out << a.status << ' ' << a.line; }
  };
  static Answered ask() {
    Answered answered;
    answered.status = GRCMDW(CMDWINSTATE.terminalUnit, answered.line);
    return answered;
  }
};

TEST_F(CommandDialogue, AlternativesAreClicked) {
  offer({"EXIT", "ADD", "END", "COPY", "RUN 2"}, 4);  // shown: ADD, COPY, RUN 2, END, EXIT
  clickLine(1);
  EXPECT_EQ(ask(), (Answered{1, "ADD"}));
  clickLine(3);
  EXPECT_EQ(ask(), (Answered{1, "'RUN 2'"}));
  clickLine(5);
  EXPECT_EQ(ask(), (Answered{1, "EXIT"}));
  clickLine(2);  // the default
  EXPECT_EQ(ask(), (Answered{1, ""}));
  for (const int below : {6, 20, -1}) {  // all of the box takes it, too
    clickLine(below);
    EXPECT_EQ(ask(), (Answered{1, ""})) << below;
  }
  click(pictureWindow, {100, 100});
  click(pictureWindow, {100, 100}, 2);
  EXPECT_EQ(ask(), (Answered{1, ".."}));
  EXPECT_EQ(ask(), (Answered{0, ""}));  // no more events
}

TEST_F(CommandDialogue, ADoubleClickAnswersOneQuestion) {
  offer({"ADD", "COPY"}, 2);
  clickLine(1);
  clickLine(1);
  // Each click is a press and a release, so events 2 and 3 are the second click. Marked this way
  // they must be dropped, or the next question would get ADD instead of the default.
  for (std::size_t i = 2; i < 4; ++i) WSSTAT.events[i].event.isSecond = true;
  clickLine(2);
  EXPECT_EQ(ask(), (Answered{1, "ADD"}));
  EXPECT_EQ(ask(), (Answered{1, ""}));
}

// The large box is what Return is, the others are what they say.
TEST_F(CommandDialogue, WhatWasTypedIsTheAnswerOfTheLargeBox) {
  askForText("1.0");
  for (const auto& [line, answer] : {std::pair{-1, "1.35"}, {2, ""}}) {
    type("1.35");
    clickLine(line);
    EXPECT_EQ(ask(), (Answered{1, answer})) << line;
  }
}

TEST_F(CommandDialogue, LinesAreTyped) {
  struct Case {
    std::string_view keys, line;
  };
  askForText("OLD");
  // Backspace and \177 both delete a letter and do nothing on an empty line: A\177\177B gives B. A
  // tab becomes a blank. \233 is 155, one of the control codes from 128 to 159, so it is dropped,
  // while \345 stays. A bare Return gives an empty line and not OLD.
  for (const auto& [keys, line] : std::array<Case, 7>{{
           {"AB\bD\r", "AD"},
           {"A\177\177B\n", "B"},
           {"\r", ""},
           {"A\tB C\r", "A B C"},
           {"\033A\001\014B\r", "AB"},  // other control characters are no letters
           {"\345\233@N'x'\r", "\345@N'x'"},
           {"/a/very/long/path/that/does/not/fit/into/the/window/where/it/is/typed/because/it/has/"
            "more/than/a/hundred/letters/Results_R1.FEM\r",
            "/a/very/long/path/that/does/not/fit/into/the/window/where/it/is/typed/because/it/has/"
            "more/than/a/hundred/letters/Results_R1.FEM"},
       }}) {
    type(keys);
    EXPECT_EQ(ask(), (Answered{1, std::string(line)}));
  }
}

TEST_F(CommandDialogue, PastedLinesAnswerOneAfterTheOther) {
  askForText("OLD");
  offerClipboard("A \026\003\bB\r\n\nC");  // keys among the text do nothing
  // \026 pastes between x and D. The pasted \r\n ends one line and the next \n an empty one; C has
  // no line end, so it stays in the line being typed and becomes CD.
  type("x\026D\r");
  EXPECT_EQ(ask(), (Answered{1, "xA B"}));
  EXPECT_EQ(ask(), (Answered{1, ""}));
  EXPECT_EQ(ask(), (Answered{1, "CD"}));
}

TEST_F(CommandDialogue, AnAbortedCommandLeavesNoAnswersBehind) {
  askForText("OLD");
  offerClipboard("WRITE\nA\nB\n");
  type("\026");
  EXPECT_EQ(ask(), (Answered{1, "WRITE"}));
  COMMANDDIALOGUE.waiting = {"OF A BUTTON"};
  raiseInterrupt();
  EXPECT_EQ(CheckAbortKey(), 1);
  type("C\r");
  EXPECT_EQ(ask(), (Answered{1, "C"}));
}

// It ends the command as it does without a window.
TEST_F(CommandDialogue, CtrlCIsLeftToTheReaderOfTheTerminal) {
  askForText("OLD");
  raiseInterrupt();
  EXPECT_EQ(ask(), (Answered{0, ""}));
  // The question leaves the interrupt pending for the caller; it has to be taken here, or the next
  // question would answer 0 for the old one.
  EXPECT_TRUE(takeInterrupt());
  // \003 throws away the letters before it and raises the interrupt, while those after it stay for
  // the next question.
  type("typed in the window\003next\r");
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_TRUE(takeInterrupt());
  EXPECT_EQ(ask(), (Answered{1, "next"}));
}

// A command that runs is told at once, and nothing that was typed before answers the next one.
TEST_F(CommandDialogue, CtrlCInTheWindowEndsWhatRuns) {
  askForText("OLD");
  type("typed ahead\003next\r");
  // Cleared so that CheckAbortKey looks at the events now, however short a time has passed since
  // the last look.
  WSSTAT.lastLook = {};
  EXPECT_GT(CheckAbortKey(), 0);
  WSSTAT.lastLook = {};
  EXPECT_EQ(CheckAbortKey(), 0);
  EXPECT_EQ(ask(), (Answered{1, "next"}));
}

// Shift+Esc at a question, and Return at the box.
TEST_F(CommandDialogue, TheAbortKeyAsksAtOnce) {
  askForText("OLD");
  // The script below must name the window of the box before that exists. This window is made to
  // learn its number, which the box gets once the display is opened afresh.
  const int box = createWindow({"The next window", {0, 0, 10, 10}, 0, nullptr});
  WINSIZ(0);
  const ScriptedEvent shiftEscape{0, {}, true}, yes{box, {Kind::Character, {}, '\r'}};
  ASSERT_TRUE(openMemoryDisplay({{0, 0, 1024, 768}, 96}, {shiftEscape, yes}));
  WINSIZ(1);
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_TRUE(takeInterrupt());
}

TEST_F(CommandDialogue, ClicksWhileACommandRunsAnswerNothing) {
  offer({"ADD", "COPY"}, -1);
  clickLine(1);
  WSSTAT.lastLook = {};
  EXPECT_EQ(CheckAbortKey(), 0);  // as every command calls it after an answer, and in long loops
  clickLine(2);
  EXPECT_EQ(ask(), (Answered{1, "COPY"}));
}

TEST_F(CommandDialogue, OnlyTheMouseClicks) {
  offer({"ADD", "COPY"}, -1);
  for (const int key : {1, 35, 38}) {  // F1, right, end
    WSSTAT.events.push_back({alternativesWindow, {Kind::Key, {60, 8}, key}});
  }
  WSSTAT.events.push_back({alternativesWindow, {Kind::Character, {60, 8}, 1}});
  clickLine(-1);  // there is no default
  EXPECT_EQ(ask(), (Answered{0, ""}));
}

TEST_F(CommandDialogue, TheDefaultOfAValueIsTakenWhole) {
  askForText("/home/somebody/models/a-bridge-with-a-long-name/Results_R1.FEM");
  clickLine(2);
  EXPECT_EQ(ask(), (Answered{1, ""}));
  CMDWINREQ.defaultAlternative = -1;  // none, though a text is there
  clickLine(2);
  clickLine(-1);
  EXPECT_EQ(ask(), (Answered{0, ""}));
}

TEST_F(CommandDialogue, ANumberLeftOverIsNoAlternative) {
  offer({"1", "2"}, 1);
  CMDWINREQ.numberField = true;
  CMDWINREQ.defaultText = "                       0";
  clickLine(2);
  EXPECT_EQ(ask(), (Answered{1, "2"}));
  CMDWINREQ.defaultAlternative = 0;  // now the number is the default
  clickLine(2);
  EXPECT_EQ(ask(), (Answered{1, "1"}));
  clickLine(1);
  EXPECT_EQ(ask(), (Answered{1, ""}));
}

TEST_F(CommandDialogue, MoreAlternativesThanLines) {
  std::vector<std::string> types;
  for (int i = 101; i <= 192; ++i) types.push_back("TYPE-" + std::to_string(i));
  offer(types, -1);
  clickLine(34);
  EXPECT_EQ(ask(), (Answered{1, "TYPE-134"}));
  clickLine(35);  // to 135 and so on
  clickLine(35);  // to 169 and so on
  clickLine(24);
  EXPECT_EQ(ask(), (Answered{1, "TYPE-192"}));
  // A new question starts at the first page again; three steps lead over 135 and 169 back to 101.
  for (int page = 1; page <= 3; ++page) clickLine(35);  // and round
  clickLine(1);
  EXPECT_EQ(ask(), (Answered{1, "TYPE-101"}));
}

TEST_F(CommandDialogue, ResizingLaysOutAgain) {
  std::vector<std::string> types;
  for (int i = 101; i <= 140; ++i) types.push_back("TYPE-" + std::to_string(i));
  offer(types, -1);
  type("AB");
  resize(700, 400);
  type("C\r");
  EXPECT_EQ(ask(), (Answered{1, "ABC"}));
  // 334 pixels have room for 22 lines.
  EXPECT_EQ(placeOf(alternativesWindow).height, 334);
  clickLine(22);
  clickLine(1);
  EXPECT_EQ(ask(), (Answered{1, "TYPE-122"}));
  for (const auto& [width, height] : {std::pair{30, 20}, {300, 60}, {1900, 1000}}) {
    resize(width, height);
  }
  // Handles the queued sizes first, because clickLine measures the window when it is called.
  EXPECT_EQ(ask(), (Answered{0, ""}));
  clickLine(3);
  EXPECT_EQ(ask(), (Answered{1, "TYPE-103"}));
}

TEST_F(CommandDialogue, AClosedWindowIsTheEndOfInput) {
  askForText("");
  WSSTAT.events.push_back({wholeWindow, {Kind::CloseAsked, {}}});
  type("A\r");
  EXPECT_EQ(ask(), (Answered{-1, ""}));
  EXPECT_EQ(ask(), (Answered{-1, ""}));
  std::string line;
  EXPECT_EQ(GRCMDW(CMDWINSTATE.terminalUnit + 1, line), 0);
}

TEST_F(CommandDialogue, AButtonLearnsAndPlaysCommands) {
  MENUCOLUMN.buttons.push_back({.kind = MenuButton::learn, .name = learnName, .text = "Learn"});
  // The prompt # marks a question for a command, whose answer starts a new line of the button; the
  // answer to another prompt is added to the line before.
  CMDWINREQ.prompt = "#";
  clickLine(3, menuHeadings);
  type("twice\r");
  type("SET\r");
  EXPECT_EQ(ask(), (Answered{1, "SET"}));
  askForText("OLD");
  type("\r");
  EXPECT_EQ(ask(), (Answered{1, ""}));
  CMDWINREQ.prompt = "#";
  type("PRINT\r");
  EXPECT_EQ(ask(), (Answered{1, "PRINT"}));
  clickLine(3, menuHeadings);
  clickLine(4, menuHeadings);
  EXPECT_EQ(ask(), (Answered{1, "SET ,"}));  // a comma takes a default
  EXPECT_EQ(ask(), (Answered{1, "PRINT"}));
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_EQ(MENUCOLUMN.buttons.back().text, "twice");

  COMMANDDIALOGUE.learnedLines.clear();
  learnAnswer(std::string(70, 'A'), true);
  learnAnswer("BBBBBBBBB", false);  // 80 with the blank between them
  // Would make 82 with its blank, so it starts a new line although it is no command.
  learnAnswer("C", false);
  EXPECT_EQ(COMMANDDIALOGUE.learnedLines,
            (std::vector<std::string>{std::string(70, 'A') + " BBBBBBBBB", "C"}));
}

int timesDrawn = 0;
void drawTheModel() { ++timesDrawn; }

TEST_F(CommandDialogue, ButtonsChangeTheView) {
  ASSERT_EQ(RegNamedEntry(drawTheModel, "PICT-REDRAW"), 0);
  MODELVIEWS.extents.add({0, 0, 0});
  MODELVIEWS.extents.add({3, 4, 12});
  MENUCOLUMN.buttons = {{.name = fitName, .text = "Fit"},
                        {.name = alongYName, .text = "Y"},
                        {.name = defaultViewName, .text = "Default"}};
  clickLine(2, menuHeadings);
  clickLine(3, menuHeadings);
  type("A\r");
  EXPECT_EQ(ask(), (Answered{1, "A"}));
  EXPECT_EQ(timesDrawn, 2);
  // The corners are 3, 4 and 12 apart, a diagonal of 13; 1.1 times that is 14.3.
  EXPECT_FLOAT_EQ(PICLAYER.views[0].size, 14.3F);
  EXPECT_EQ(PICLAYER.views[0].direction, (std::array{0.0F, 1.0F, 0.0F}));
  clickLine(4, menuHeadings);
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_EQ(PICLAYER.views[0].direction, MODELVIEWS.defaultDirection);
}

TEST_F(CommandDialogue, TheListsOfAChosenItemAreClicked) {
  ListWindow& list = LISTWINDOWS.lists[0];
  list = {.title = "BEAMS", .lines = {}, .item = 1};
  for (int line = 101; line <= 125; ++line) list.lines.push_back("BEAM " + std::to_string(line));
  MENUCOLUMN.items = {{.text = "Beams", .isOn = true}};
  constexpr int listWindow = 8;
  offer({"ADD", "COPY"}, -1);
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_EQ(list.state, ListWindow::hidden);
  clickLine(3, menuHeadings);
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_EQ(list.state, ListWindow::shown);
  const ScreenRectangle place = placeOf(listWindow);
  click(listWindow, {place.width - 13, place.height - 30});  // the lower end of the bar
  click(listWindow, {40, 10});
  EXPECT_EQ(ask(), (Answered{1, "BEAM 116"}));
  clickLine(3, menuHeadings);
  EXPECT_EQ(ask(), (Answered{0, ""}));
  EXPECT_EQ(list.state, ListWindow::hidden);
}

TEST_F(CommandDialogue, PartsOfPicturesHaveTextsAndKeys) {
  // Four letters are packed into an int with the first in the lowest byte; 0x20202000 leaves that
  // byte free for the 1 and fills the rest with blanks.
  constexpr int beam = 'B' | 'E' << 8 | 'A' << 16 | 'M' << 24, blanks = 0x20202020;
  PICLAYER.items.itemOfName[{100, 7}] = 3;
  PICLAYER.items.items[3] = {1, 17, 18, 55, beam, blanks, '1' | 0x20202000, blanks, beam, beam, 0};
  EXPECT_EQ(ITMTXT(std::array{100, 7}), "BEAM 1");
  PICLAYER.items.items[3][itemParts] = 3;
  EXPECT_EQ(ITMTXT(std::array{100, 7}), "BEAM 1 BEAMBEAM");
  EXPECT_EQ(ITMTXT(std::array{100, 8}), "");
  EXPECT_EQ(PICKEY(100, 7), 55);
  EXPECT_EQ(PICKEY(99, 7), 0);
  EXPECT_EQ(PICNUM(headingsKind), 10);
  EXPECT_EQ(PICNUM(12), 100);
  EXPECT_EQ(PICNUM(12), 101);
}

}  // namespace
}  // namespace quandel
