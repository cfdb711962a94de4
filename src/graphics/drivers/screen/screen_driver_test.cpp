// The screen driver, on a display in memory.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

#include "cmdinput/command_window.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

// Plots through the public calls into a display held in memory, then reads single pixels back or
// feeds window events in and looks at the input they become. The fixture starts the device for
// each test with window 1 at 400 by 300 pixels, and most expected positions rest on that size.
// Driver state is global, so a test begins from what the start of the device leaves. Pixel rows
// count from the top, while kernel units count from the bottom.
constexpr Colour black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, green{0, 255, 0};

struct Screen : testing::Test {
  void SetUp() override {
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
    PLOV();
    // The options have to be set before NITDEV, because starting the device opens window 1 with
    // them. The seventh, 1, makes the four sides before it pixels.
    NITOPT(std::array{0, 0, 0, 400, 0, 300, 1, 0, 0, 0});
    ASSERT_EQ(NITDEV(72), 0);
  }
  // In kernel units, of which the shorter side has one.
  static Colour at(float x, float y) {
    const Canvas& picture = *windowCanvas(WSSTAT.at(1).window);
    // The shorter side of 300 pixels has 299 steps, and rows are turned over: y = 0.5 gives 299 -
    // 150 = row 149.
    return picture.at({static_cast<int>(x * 299 + 0.5F), 299 - static_cast<int>(y * 299 + 0.5F)});
  }
};

TEST_F(Screen, LinesAreasAndPixelsInColour) {
  BGNPIC(1);
  LINE(0.1F, 0.5F, 0);
  LINE(0.4F, 0.5F, 1);
  COTIND(2);
  POLY(std::array{0.5F, 0.7F, 0.7F, 0.5F}, std::array{0.1F, 0.1F, 0.3F, 0.3F}, 1);
  COTIND(3);
  LINE(0.1F, 0.8F, 0);
  LINE(0.4F, 0.8F, 1);
  ENDPIC();
  EXPECT_EQ(at(0.25F, 0.5F), white);  // on black
  EXPECT_EQ(at(0.25F, 0.6F), black);
  EXPECT_EQ(at(0.6F, 0.2F), red);
  EXPECT_EQ(at(0.25F, 0.8F), green);
  // Sides given in pixels are kept exactly.
  EXPECT_EQ(windowCanvas(WSSTAT.at(1).window)->width(), 400);
}

// What is drawn keeps its background until the next page.
TEST_F(Screen, APageHasTheBackgroundThatWasSetBeforeItsFirstPicture) {
  const auto setBackground = [](float grey) {
    // Two entries from index 0 on: the background becomes grey and the foreground black.
    COTRGB(0, std::array{grey, 0.0F}, std::array{grey, 0.0F}, std::array{grey, 0.0F});
  };
  const auto drawLine = [] {
    BGNPIC(1);
    LINE(0.1F, 0.5F, 0);
    LINE(0.4F, 0.5F, 1);
    ENDPIC();
  };
  setBackground(1);
  drawLine();
  EXPECT_EQ(at(0.25F, 0.6F), white);
  EXPECT_EQ(at(0.25F, 0.5F), black);
  // The window has been drawn on, so neither its background nor its line may change.
  setBackground(0.2F);
  EXPECT_EQ(at(0.25F, 0.6F), white);
  EXPECT_EQ(at(0.25F, 0.5F), black);
  // Clearing makes the window fresh, so the next colour table repaints it at once: 0.6 * 255 =
  // 153.
  CLRDEV(72, 0);
  setBackground(0.6F);
  drawLine();
  EXPECT_EQ(at(0.25F, 0.6F), (Colour{153, 153, 153}));
}

// Bars from the left and the right that are joined outside the window.
TEST_F(Screen, NothingIsDrawnBetweenThePiecesOfAnArea) {
  CLICTL(1);
  for (const int mode : {1, 3}) {
    CLRDEV(72, 0);
    BGNPIC(1);
    // One outline with two bars, at the left for y from 0.1 to 0.3 and at the right from 0.7 to
    // 0.9. The edges that join them run outside the window and must not leave a trace between
    // them.
    POLY(std::array{-1.F, .2F, .2F, -1.F, -1.F, 2.F, 2.F, .8F, .8F, 3.F, 3.F, -2.F, -2.F},
         std::array{.1F, .1F, .3F, .3F, 2.F, 2.F, .9F, .9F, .7F, .7F, 3.F, 3.F, .1F}, mode);
    ENDPIC();
    int drawnBetween = 0;
    // Steps of 0.002 are about 0.6 pixels, so no row or column is passed over.
    for (float x = 0.22F; x < 0.78F; x += 0.002F)
      for (float y = 0; y < 1; y += 0.002F) drawnBetween += at(x, y) == black ? 0 : 1;
    EXPECT_EQ(drawnBetween, 0) << "mode " << mode;
    // Without this a run that draws nothing at all would pass.
    EXPECT_TRUE(mode != 1 || (at(0.1F, 0.2F) == white && at(0.9F, 0.8F) == white));
  }
}

TEST_F(Screen, CirclesAreDrawn) {
  BGNPIC(1);
  // The arc starts where its first auxiliary point lies, and the second is the centre, so it
  // becomes a full circle of radius 0.25 about the middle.
  ORDGEN(Order::move, {0.75F, 0.5F, 0});
  ORDGEN(Order::firstAuxiliary, {0.75F, 0.5F, 0});
  ORDGEN(Order::secondAuxiliary, {0.5F, 0.5F, 0});
  ORDATR(Order::arc, 0);
  ENDPIC();
  for (const auto& [x, y] : {std::pair{0.5F, 0.75F}, {0.25F, 0.5F}, {0.5F, 0.25F}})
    EXPECT_EQ(at(x, y), white) << x << " " << y;
  EXPECT_EQ(at(0.5F, 0.5F), black);
}

// Whoever draws a frame around all that can be drawn on sees its four sides.
TEST_F(Screen, TheSurfaceEndsWithTheLastPixels) {
  std::array<float, 2> size{};
  DATDEV({}, size);
  // Window and viewport both equal the size of the surface, so the coordinates below are kernel
  // units and the largest ones must hit column 399 and row 0.
  WINDW({0, size[0], 0, size[1]});
  VPORT({0, size[0], 0, size[1]});
  BGNPIC(1);
  LINE(0, 0, 0);
  LINE(size[0], 0, 1);
  LINE(size[0], size[1], 1);
  LINE(0, size[1], 1);
  LINE(0, 0, 1);
  ENDPIC();
  const Canvas& picture = *windowCanvas(WSSTAT.at(1).window);
  for (const Point side : {Point{0, 150}, {399, 150}, {200, 0}, {200, 299}})
    EXPECT_EQ(picture.at(side), white) << side.x << " " << side.y;
  // The neighbour of the right side stays black: the line is one pixel wide and lies on the last
  // column.
  EXPECT_EQ(picture.at({398, 150}), black);
}

TEST_F(Screen, KeptPicturesAreErasedAndHighlightedInTheirColours) {
  int buffer = 0;
  ALOBUF(4000, 4000, 10, buffer);
  RETAIN(1);
  const auto drawBar = [](int picture, int colour, float y) {
    BGNPIC(picture);
    // The first picture names no colour, so it depends on the usual colour, which erasing and
    // drawing anew have to set correctly.
    if (colour != 1) COTIND(colour);
    POLY(std::array{0.1F, 0.4F, 0.4F, 0.1F}, std::array{y, y, y + 0.1F, y + 0.1F}, 1);
    ENDPIC();
  };
  drawBar(1, 1, 0.1F);
  drawBar(2, 2, 0.5F);
  HGHPIC(1, 3);
  EXPECT_EQ(at(0.2F, 0.15F), green);
  // Erasing draws picture 1 in the background colour; the bar of picture 2 must stay as it is.
  VISPIC(1, 0);
  EXPECT_EQ(at(0.2F, 0.15F), black);
  EXPECT_EQ(at(0.2F, 0.55F), red);
  VISPIC(1, 1);
  EXPECT_EQ(at(0.2F, 0.15F), white);  // not in the colour that was used last
}

TEST_F(Screen, AnOpenPictureStaysInItsWindowWhenAnotherIsDrawnAnew) {
  int buffer = 0;
  ALOBUF(4000, 4000, 10, buffer);
  RETAIN(1);
  // Window 2 is a child of 100 by 100 pixels in the lower right corner of window 1.
  NITOPT(std::array{0, 0, 300, 400, 0, 100, 1, 0, 0, 0});
  NITDWI(2, 2, 1);
  BGNPIC(7);
  LINE(0, 0, 0);
  LINE(1, 1, 1);
  ENDPIC();
  SELDWI(1);
  RETAIN(0);  // it is drawn while it is open
  BGNPIC(8);
  LINE(0.1F, 0.2F, 0);
  LINE(0.4F, 0.2F, 1);
  // Erasing picture 7 draws in window 2 while picture 8 is open in window 1. The next line must
  // continue there from (0.4, 0.2), with the mapping of window 1.
  VISPIC(7, 0);
  LINE(0.4F, 0.6F, 1);
  ENDPIC();
  EXPECT_EQ(at(0.25F, 0.2F), white);
  EXPECT_EQ(at(0.4F, 0.4F), white);
  // Column 50 and row 49 lie on the diagonal, which has been erased.
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({50, 49}), black);
}

TEST_F(Screen, WindowsInWindows) {
  NITOPT(std::array{0, 2, 100, 200, 100, 150, 1, 0, 0, 0});
  NITDWI(2, 2, 1);
  // The top is 300 - 150 = 150, and the height 150 - 100 = 50.
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window), (ScreenRectangle{100, 150, 100, 50}));
  MOVDWI(2, 10, 20, 1, 1);  // from the lower left corner
  // The top is 300 - 20 - 50 = 230.
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window), (ScreenRectangle{10, 230, 100, 50}));
  RSZDWI(2, 60, 40, 1);
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window).width, 60);
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({5, 5}), red);
  // Growing from 60 by 40 to 120 by 80 must paint the new parts at the right and below in the
  // window's own colour, index 2.
  RSZDWI(2, 120, 80, 1);
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({115, 5}), red);
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({5, 75}), red);
  constexpr int scrollWindow = 912;
  // Window 2 was opened last and so is the selected one, in which this picture is drawn.
  BGNPIC(1);
  POLY(std::array{0.0F, 1.0F, 1.0F, 0.0F}, std::array{0.0F, 0.0F, 1.0F, 1.0F}, 1);
  ENDPIC();
  // Moves the contents of window 2 down by 20 rows. Rows 0 to 19 are then background, and row 20
  // is the former top row of the white area.
  WRITOL(scrollWindow, std::array{2, 20}, {});
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({5, 19}), red);
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({5, 20}), white);
}

TEST_F(Screen, ClicksAndKeysAreInputAndTheEndOfTheDisplayIsNone) {
  const int window = WSSTAT.at(1).window;
  using Kind = WindowEvent::Kind;
  constexpr int anyKey = 211;
  std::array<int, 4> event{};
  std::array<float, 4> position{};
  for (const WindowEvent& one :
       {WindowEvent{Kind::Press, {150, 150}, 1}, WindowEvent{Kind::Release, {150, 150}, 1},
        WindowEvent{Kind::Character, {0, 0}, 'x'}}) {
    takeScreenEvent(1, one);
  }
  // Press and release together make one input; the second call already gets the key.
  EXPECT_EQ(INWAIT(-1, std::array{anyKey}, event, position), anyKey);
  EXPECT_EQ(event, (std::array{1, 1, 0, 0}));
  EXPECT_NEAR(position[0], 0.5F, 0.01);
  EXPECT_NEAR(position[1], 0.5F, 0.01);
  int from = 0;
  READWI(from);
  EXPECT_EQ(from, 1);
  EXPECT_EQ(INWAIT(-1, std::array{anyKey}, event, position), anyKey);
  EXPECT_EQ(event[0], 'x');
  EXPECT_EQ(event[1], 2);
  // With the queue empty and the display at its end, waiting has to give -1 instead of blocking,
  // and do so repeatedly.
  for (int again = 0; again < 2; ++again)
    EXPECT_EQ(INWAIT(-1, std::array{anyKey}, event, position), -1) << "nothing can come any more";
  EXPECT_GT(window, 0);
}

// Ten columns, of which the user clicks on the fifth after pulling the window to another size.
TEST_F(Screen, WhatIsSeenIsPickedInAWindowOfAnotherSize) {
  using Kind = WindowEvent::Kind;
  constexpr int hits = 3, pointer = 201, windowEvents = 911;
  int buffer = 0;
  ALOBUF(4000, 4000, 10, buffer);
  // Does what a user does by pulling the border: the window gets its size first, then the event
  // tells of it.
  const auto resize = [](int width, int height) {
    const int window = WSSTAT.at(1).window;
    const ScreenRectangle place = clientPlace(window);
    placeWindow(window, {place.left, place.top, width, height});
    takeScreenEvent(1, {Kind::Resized});
  };
  const auto columnAt = [&](Point place) {
    takeScreenEvent(1, {Kind::Release, place, 1});
    std::array<int, 4> event{};
    EXPECT_EQ(INWAIT(-1, std::array{pointer}, event, {}), pointer);
    std::array<int, 4> names{};
    int count = 0;
    SMPHIT(hits, names, count);
    // A hit consists of two names, the second being that of the column; 0 stands for no such hit.
    return count == 2 ? names[1] : 0;
  };
  const auto drawColumn = [](int name, float height) {
    BGNNAM(name);
    const float x = 0.1F * static_cast<float>(name);
    POLY(std::array{x - 0.04F, x + 0.04F, x + 0.04F, x - 0.04F},
         std::array{0.0F, 0.0F, height, height}, 1);
    ENDNAM();
  };
  RETAIN(1);
  BGNPIC(1);
  for (int name = 1; name <= 10; ++name) drawColumn(name, 0.2F);
  ENDPIC();
  LPSPIC(1, 1);
  // In kernel units this is about (0.50, 0.06), inside column 5, which spans 0.46 to 0.54 and is
  // 0.2 high.
  const Point fifth = {150, 280};
  EXPECT_EQ(columnAt(fifth), 5);
  // Without a redraw the columns keep their scale at the top of the window, larger or smaller, so
  // the same pixel must still pick column 5.
  for (const auto& [width, height] : {std::pair{800, 600}, std::pair{300, 285}}) {
    resize(width, height);
    EXPECT_EQ(columnAt(fifth), 5) << width;
    HGHPIC(1, 3);  // lies on the picture
    // The bars end at row 239, so row 242 is inside and row 236 just above.
    EXPECT_EQ(windowCanvas(WSSTAT.at(1).window)->at({150, 242}), green) << width;
    EXPECT_EQ(windowCanvas(WSSTAT.at(1).window)->at({150, 236}), black) << width;
  }
  resize(800, 600);
  REDRAW();
  // Drawn anew, the shorter side has 599 steps, and column 300 is again at about 0.5.
  EXPECT_EQ(columnAt({300, 580}), 5);
  ECHTOL(windowEvents, std::array{1}, {});  // the program goes by the new size itself
  resize(400, 300);
  std::array<int, 4> event{};
  EXPECT_EQ(INWAIT(-1, std::array{pointer}, event, {}), pointer);
  EXPECT_EQ(event[1], 11);
  // Picks now go by the new size although nothing was redrawn: 300 / 299 is about 1.0, where
  // column 10 stands.
  EXPECT_EQ(columnAt({300, 280}), 10);
}

TEST_F(Screen, TheNextTextBeginsBehindTheLettersOfTheLastOne) {
  const auto lastColumn = [] {  // of what is white
    const Canvas& canvas = *windowCanvas(WSSTAT.at(1).window);
    int last = 0;
    for (int x = 0; x < canvas.width(); ++x)
      for (int y = 0; y < canvas.height(); ++y)
        if (canvas.at({x, y}) == white) last = x;
    return last;
  };
  SOFCHA(0);
  // Four cells are only about 24 pixels wide. If the second text began after the cells instead of
  // the letters, it would overlap the first and end too far left.
  CSIZES(0.02F, 0.1F);  // cells much narrower than the letters
  BGNPIC(1);
  LINE(0.1F, 0.5F, 0);
  CHARC("HHHH");
  CHARC("HHHH");
  ENDPIC();
  const int inTwo = lastColumn();
  // The first result has to go, or its last column would be found again.
  CLRDEV(72, 0);
  BGNPIC(1);
  LINE(0.1F, 0.5F, 0);
  CHARC("HHHHHHHH");
  ENDPIC();
  EXPECT_NEAR(inTwo, lastColumn(), 2);
}

TEST_F(Screen, TheAbortKeyIsConfirmedInABox) {
  EXPECT_EQ(CheckAbortKey(), 0);
  const std::pair<WindowEvent, int> answers[] = {
      {{WindowEvent::Kind::Character, {}, '\r'}, 27},  // Yes
      {{WindowEvent::Kind::CloseAsked}, 0}};
  for (const auto& [answer, expected] : answers) {
    // Each answer gets a display of its own, whose second scripted event is that answer.
    openMemoryDisplay({{0, 0, 1024, 768}, 96}, {{0, {}, true}, {1, answer}});
    EXPECT_TRUE(dispatchEvent());
    // askToAbort does nothing within 50 ms of its last look, so the time is set back before each
    // call.
    WSSTAT.lastLook = {};
    EXPECT_EQ(CheckAbortKey(), expected);
    WSSTAT.lastLook = {};
    // The first call has used up the key press, whatever the answer was.
    EXPECT_EQ(CheckAbortKey(), 0) << "once for each time it was pressed";
  }
}

// "while (pressed) follow the pointer", as programs draw with the mouse.
TEST_F(Screen, SamplesTellWhatHasHappenedMeanwhile) {
  using Kind = WindowEvent::Kind;
  constexpr int pointer = 201, leftButton = 401, rightButton = 402, reportPress = 11;
  std::array<int, 4> event{};
  const auto isHeld = [](int button) {
    int tool = 0, state = 0;
    SMPBUT(button, tool, state);
    return state == 1;
  };
  // Asks for presses to be reported as well as releases.
  ECHTOL(pointer, std::array{reportPress, 1}, {});
  takeScreenEvent(1, {Kind::Press, {10, 10}, 1});
  EXPECT_EQ(INWAIT(-1, std::array{pointer}, event, {}), pointer);
  EXPECT_TRUE(isHeld(leftButton));
  EXPECT_FALSE(isHeld(rightButton));
  takeScreenEvent(1, {Kind::Move, {299, 0}, 0, true});
  float x = 0, y = 0;
  // Sampling has to take in the waiting move by itself, without INWAIT. Pixel (299, 0) is the
  // point (1, 1).
  SMPLOC(pointer, x, y);
  EXPECT_FLOAT_EQ(x, 1);
  EXPECT_FLOAT_EQ(y, 1);
  EXPECT_TRUE(isHeld(leftButton));

  takeScreenEvent(1, {Kind::Release, {299, 0}, 1, true});
  takeScreenEvent(1, {Kind::Press, {20, 10}, 1});
  takeScreenEvent(1, {Kind::Release, {20, 10}, 1, true});
  takeScreenEvent(1, {Kind::Character, {}, 'x'});
  // The question takes in events only up to the release. Had it read on, the later press and key
  // would be lost to INWAIT.
  EXPECT_FALSE(isHeld(leftButton));
  // The release is known now. The click and the key behind it are still to come.
  for (const std::array<int, 4>& expected :
       {std::array{1, 1, 0, 1}, std::array{1, 1, 0, 0}, std::array<int, 4>{'x', 2, 0, 0}}) {
    EXPECT_EQ(INWAIT(-1, std::array{pointer}, event, {}), pointer);
    // Only the low byte is compared.
    event[0] &= 255;
    EXPECT_EQ(event, expected);
  }
}

}  // namespace
}  // namespace quandel
