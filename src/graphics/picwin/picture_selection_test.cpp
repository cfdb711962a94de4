// Parts of pictures, positions and lists answer questions, on a display in memory.
#include "graphics/picwin/picture_selection.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "foundation/messages/message_library.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/command_dialogue.h"
#include "graphics/picwin/menu_column.h"
#include "graphics/plov.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

using Kind = WindowEvent::Kind;

// The tests queue events of the mouse and then let ask read a command, as if a program were
// waiting at the prompt. Three squares lie in the picture window, all parts of item 1 of the menu
// column.
class PicturePicking : public testing::Test {
 protected:
  CapturedOutput output;
  static constexpr int pictureSide = 561;

  void SetUp() override {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    PLOV();
    PICSTA(screenDevice, std::array{1.0F, 0.5F, 0.5F}, {}, {}, std::array{3}, {});
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
    WINSIZ(1);
    // pixel works with this width, so another size would send the clicks elsewhere.
    ASSERT_EQ(clientPlace(WSSTAT.at(pictureWindow).window).width, pictureSide);
    CMDWINSTATE.readLine = readWindowLine;
    CMDWINREQ.prompt = "BEAM?";
    MENUCOLUMN.items = {{.text = "Beams", .isOn = true, .isToggled = true, .colour = 17}};
    // From the left, the second one in part over the first.
    drawPart(100, 0.1F, 'A');
    drawPart(101, 0.2F, 'B');
    drawPart(102, 0.6F, 'C');
  }
  // A square of 0.2 that is item 1 and has a letter for its text.
  static void drawPart(int picture, float left, int letter) {
    constexpr int oneText = 2, blanks = 0x20202020;
    SELBUF(PICLAYER.pictureBuffer);
    SELDWI(pictureWindow);
    WINDW({0, 1, 0, 1});
    VPORT({0, 1, 0, 1});
    RETAIN(1);
    BGNPIC(picture);
    BGNNAM(1);
    POLY(std::array{left, left + 0.2F, left + 0.2F, left}, std::array{0.4F, 0.4F, 0.6F, 0.6F}, 1);
    ENDNAM();
    ENDPIC();
    RETAIN(0);
    LPSPIC(picture, 1);
    PICLAYER.items.itemOfName[{picture, 1}] = picture;
    // The key is the picture plus 500. The letter sits in the lowest byte, which is read first: A
    // makes 0x20202041, and the blanks are trimmed away later.
    PICLAYER.items.items[picture] = {
        oneText, 17, 17, picture + 500, letter | 0x20202000, blanks, blanks, 0, 0, 0, 0};
  }
  static Point pixel(double x, double y) {
    // Pixels count downwards from the top: (0.25, 0.5) is pixel (140, 280).
    return {static_cast<int>(x * pictureSide), static_cast<int>((1 - y) * pictureSide)};
  }
  static void press(Point at, int button = 1, int window = pictureWindow) {
    WSSTAT.events.push_back({window, {Kind::Press, at, button}});
  }
  static void release(Point at, int button = 1, int window = pictureWindow) {
    WSSTAT.events.push_back({window, {Kind::Release, at, button}});
  }
  static void click(Point at, int button = 1, int window = pictureWindow) {
    press(at, button, window);
    release(at, button, window);
  }
  static std::string ask() {
    std::string line;
    const int status = GRCMDW(CMDWINSTATE.terminalUnit, line);
    // A status other than 1 becomes text, so that a test compares a line and its absence in the
    // same way.
    return status == 1 ? line : "status " + std::to_string(status);
  }
};

TEST_F(PicturePicking, AClickTakesThePartUnderThePointer) {
  click(pixel(0.5, 0.5));  // nothing there
  click(pixel(0.7, 0.5));
  EXPECT_EQ(ask(), "C");
  // A reaches from 0.1 to 0.3 and B from 0.2 to 0.4, so both lie here. C is still highlighted and
  // is not among them, so the first of the two is taken.
  click(pixel(0.25, 0.5));
  const std::string first = ask();
  click(pixel(0.25, 0.5));  // what lies below
  const std::string second = ask();
  // Which of the two comes first is left open.
  EXPECT_EQ(std::min(first, second) + std::max(first, second), "AB");
  click(pixel(0.7, 0.5), 3);  // the middle button only tells
  EXPECT_EQ(ask(), "status 0");
  // Two tellings move the highlight to the first part and on to the second; the left click then
  // stays there.
  click(pixel(0.25, 0.5), 3);
  click(pixel(0.25, 0.5), 3);  // tells what lies below, which is taken then
  click(pixel(0.25, 0.5));
  EXPECT_EQ(ask(), second);
  MENUCOLUMN.items[0].isToggled = false;
  click(pixel(0.7, 0.5));
  EXPECT_EQ(ask(), "status 0");
  EXPECT_EQ(output.text(), "");
}

TEST_F(PicturePicking, WhatADragPassesIsShownAndNotTaken) {
  press(pixel(0.5, 0.5));
  WSSTAT.events.push_back({pictureWindow, {Kind::Move, pixel(0.7, 0.5)}});
  release(pixel(0.7, 0.5));
  EXPECT_EQ(ask(), "status 0");
  press(pixel(0.7, 0.5));
  // Three pixels of movement still count as a click on the part.
  WSSTAT.events.push_back({pictureWindow, {Kind::Move, {pixel(0.7, 0.5).x + 3, 280}}});
  release(pixel(0.7, 0.5));
  EXPECT_EQ(ask(), "C");
}

TEST_F(PicturePicking, ABoxTakesAllPartsInIt) {
  PICTURESELECTION.readOut = PictureSelection::partsWithin;
  PICTURESELECTION.begin = "ONLY";
  PICTURESELECTION.end = "END";
  // The box holds A and B whole; C begins at 0.6 and is cut by the right edge at 0.7.
  press(pixel(0.05, 0.3));
  release(pixel(0.7, 0.7));  // C is only touched
  const std::string first = ask();
  EXPECT_TRUE(first == "ONLY A" || first == "ONLY B") << first;
  // One box answers several questions, a line for each.
  EXPECT_EQ(ask(), first == "ONLY A" ? "B" : "A");
  EXPECT_EQ(ask(), "END");
  click(pixel(0.7, 0.5));  // no box
  EXPECT_EQ(ask(), "status 0");
  // The keys of A and B; C has 602.
  EXPECT_EQ(PICLAYER.items.selected, (std::set<int>{600, 601}));
}

TEST_F(PicturePicking, PositionsAreReadOut) {
  NITVEW(std::array{3});
  SETVEW(1, {0, 0, 1}, 2);
  VWPTAB.isWanted[1] = VWPTAB.isShown[1] = true;
  SCLTRN(10, {0, 0, 0}, 1);
  PICTURESELECTION.readOut = PictureSelection::distance;
  press(pixel(0.2, 0.5));
  release(pixel(0.7, 0.5));
  // Three lines come before the one with the distance.
  for (int line = 1; line <= 3; ++line) EXPECT_NE(ask(), "status 0") << output.text();
  EXPECT_NEAR(std::atof(ask().c_str()), 5, 0.05);  // half of the window, which shows 10
  PICTURESELECTION.readOut = PictureSelection::coordinates;
  press(pixel(0.2, 0.2));
  release(pixel(0.4, 0.6));
  // The first line matches the four corners of the box.
  EXPECT_EQ(ask(), "4");
}

}  // namespace
}  // namespace quandel
