// The first layer of the picture windows, on a display in memory.
#include "graphics/picwin/window_layer.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/plov.h"
#include "platform/window_server.h"
#include "testing/captured_output.h"

namespace quandel {
namespace {

// Starts the layer with the screen as the first device, but opens nothing. Tests that need windows
// call openWindow; the others work on the tables and devices directly.
class PictureWindows : public testing::Test {
 protected:
  CapturedOutput output;

  PictureWindows() {
    int stars = 3, highest = 2;
    MELDIN(0, stars, highest);
    PLOV();
    // Three reals of direction go with one mode, so the layer has a single view.
    PICSTA(screenDevice, std::array{1.0F, 0.5F, 0.5F}, {}, {}, std::array{3}, {});
    WINTITLE = {"QUANDEL", "8.4-00"};
  }
  // A failed ASSERT leaves this function alone, not the test that called it.
  static void openWindow(int width, int height) {
    ASSERT_TRUE(openMemoryDisplay({{0, 0, width, height}, 96}, {})) << displayProblem();
    WINSIZ(1);
    ASSERT_TRUE(CMDWINSTATE.active);
  }
  // Asks the window on the display, not PWDTAB, so the tests see where windows really ended up.
  // Here y counts downwards, while the table counts it upwards.
  static ScreenRectangle shownAt(int window) { return clientPlace(WSSTAT.at(window).window); }
  static Colour colourOf(int window) { return windowCanvas(WSSTAT.at(window).window)->at({2, 2}); }
  // Every window lies in its parent, and those of the first row don't overlap.
  static void expectAllFit() {
    const ScreenRectangle whole = shownAt(wholeWindow);
    int right = 0;
    // The order matters: from left to right, each window must begin where the one before it ended.
    for (const int window : {pictureWindow, menuColumn, alternativesWindow}) {
      const ScreenRectangle place = shownAt(window);
      EXPECT_EQ(place.left, right) << window;
      EXPECT_EQ(place.top, 0) << window;
      EXPECT_EQ(place.bottom(), shownAt(promptWindow).top) << window;
      right = place.right();
    }
    EXPECT_LE(right, whole.width);
    // The row may end one pixel short, which leaves room for rounding.
    EXPECT_GE(right, whole.width - 1);
    EXPECT_EQ(shownAt(promptWindow).bottom(), whole.height);
    EXPECT_EQ(shownAt(menuEntries).left, shownAt(menuHeadings).right());
    EXPECT_LE(shownAt(menuEntries).right(), shownAt(menuColumn).width);
  }
};
using PictureWindowsDeathTest = PictureWindows;

// Skipping in SetUp keeps the test body from running where the desktop module cannot be had.
struct ShownPictureWindows : PictureWindows {
  void SetUp() override {
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
  }
};

// Follows the sizes through the layout. The prompt is 10 units high, 54 pixels, which leaves 615 -
// 54 = 561 for the square picture window. The menu is 30 units wide, 163 pixels, and the
// alternatives get the remaining 160.
TEST_F(ShownPictureWindows, AScreenOfUsualSize) {
  openWindow(1024, 768);
  // 10 to 125 % of 768 wide (76 to 960), 20 to 100 % high (153 to 768).
  EXPECT_EQ(shownAt(wholeWindow).width, 884);
  EXPECT_EQ(shownAt(wholeWindow).height, 615);
  // From the first row of pixels to the last are 162.5 mm: a unit is 884 / 162.5 = 5.442 pixels.
  EXPECT_EQ(shownAt(promptWindow), (ScreenRectangle{0, 561, 884, 54}));
  EXPECT_EQ(shownAt(pictureWindow), (ScreenRectangle{0, 0, 561, 561}));
  EXPECT_EQ(shownAt(menuColumn), (ScreenRectangle{561, 0, 163, 561}));
  expectAllFit();
  EXPECT_EQ(colourOf(pictureWindow), (Colour{0, 0, 0}));
  EXPECT_EQ(colourOf(alternativesWindow), (Colour{191, 191, 191}));
  EXPECT_EQ(output.text(), "");
}

// Takes an almost square, a tall, a flat and a tiny window in turn, each laid out anew from the
// same definitions.
TEST_F(ShownPictureWindows, NarrowWindowsKeepRoomForTheAlternatives) {
  openWindow(1600, 1200);
  constexpr std::array<std::array<int, 2>, 4> sizes = {
      {{960, 1010}, {300, 1000}, {1500, 200}, {40, 40}}};
  for (const auto& [width, height] : sizes) {
    SCOPED_TRACE(width);
    RSZDWI(wholeWindow, width, height, 1);
    PWDSIZ();
    expectAllFit();
    // The same limit as in the layout, a third of the width or 40 mm, here with 150 pixels for the
    // latter. A window 300 wide must leave 100, one 960 wide 150.
    EXPECT_GE(shownAt(alternativesWindow).width, std::min(width / 3, 150));
    // Each viewport is a part of the picture window, whose shorter side is 1.
    const ScreenRectangle picture = shownAt(pictureWindow);
    const float side = static_cast<float>(std::min(picture.width, picture.height));
    EXPECT_GE(VWPTAB.at(1).left, 0);
    EXPECT_LE(VWPTAB.at(1).right, static_cast<float>(picture.width) / side);
    EXPECT_LE(VWPTAB.at(1).top, static_cast<float>(picture.height) / side);
  }
}

// 150 is taken as 100, which gives 5 to 144 % of the shorter side. The screen ends at 133 %, so
// the right edge moves there, and the left one stops at 0 because 139 % don't fit. 133 % of 768
// are 1021 pixels.
TEST_F(ShownPictureWindows, TheWindowStaysOnTheScreen) {
  ASSERT_EQ(ParseArgString("/WINDOW-SIZE=150"), 0);
  openWindow(1024, 768);
  const ScreenRectangle place = shownAt(wholeWindow);
  EXPECT_EQ(place.height, 768);
  EXPECT_GE(place.left, 0);
  EXPECT_LE(place.right(), 1024);
  EXPECT_GT(place.width, 1000);
}

TEST_F(ShownPictureWindows, WindowSizeIsTheHeightInPercent) {
  ASSERT_EQ(ParseArgString("/WINDOW-SIZE=30"), 0);  // taken as 40: 2 to 58 and 30 to 70 %
  openWindow(1000, 1000);
  EXPECT_EQ(shownAt(wholeWindow), (ScreenRectangle{20, 300, 560, 400}));
}

// Opening a second time must give the same sizes and windows that can be drawn in. The buffers of
// the first time are kept, as WINSIZ makes them only while windowBuffer is 0.
TEST_F(ShownPictureWindows, ClosedAndOpenedAgain) {
  openWindow(1024, 768);
  WINSIZ(0);
  EXPECT_FALSE(CMDWINSTATE.active);
  EXPECT_FALSE(WSSTAT.exists(1));
  WINSIZ(1);
  EXPECT_TRUE(CMDWINSTATE.active);
  EXPECT_EQ(shownAt(pictureWindow).width, 561);
  BGNPIC(3);  // still can be drawn in
  SETCOL(17);
  POLY(std::array{0.2F, 0.8F, 0.8F, 0.2F}, std::array{0.2F, 0.2F, 0.8F, 0.8F}, 1);
  ENDPIC();
  // The square covers 0.2 to 0.8 of a window 561 pixels wide, so pixel 280 lies in its middle.
  EXPECT_EQ(windowCanvas(WSSTAT.at(pictureWindow).window)->at({280, 280}), (Colour{255, 0, 0}));
  EXPECT_EQ(output.text(), "");
}

// INIDEV falls back to the null device, and WINSIZ then returns before it sets the window active.
// Closing, opening and clearing once more must be harmless in that state.
TEST_F(PictureWindows, WithoutADisplayTheNullDeviceTakesItsPlace) {
  unsetenv("DISPLAY");
  WINSIZ(1);
  EXPECT_FALSE(CMDWINSTATE.active);
  EXPECT_EQ(IGDEV(), nullDevice);
  EXPECT_TRUE(output.has("Cannot open display")) << output.text();
  EXPECT_TRUE(output.has("Using dummy device for display"));
  WINSIZ(0);
  WINSIZ(1);
  PICCLR();
  EXPECT_FALSE(CMDWINSTATE.active);
}

TEST_F(PictureWindows, OneDeviceIsCurrent) {
  DSPSEL(90);  // in place of the screen, which never was opened
  EXPECT_EQ(IGDEV(), 90);
  EXPECT_EQ(DSPTAB.slots[0].code, 90);
  // Set by hand, as if the device had been opened, so that the test needs no real output.
  DSPTAB.slots[0].state = DisplaySlot::shown;
  DSPSEL(35);
  // 235 and 35 are the same device modulo 100, so the new code replaces the old one in its slot.
  DSPSEL(235);  // another variant
  EXPECT_EQ(DSPTAB.slots[1].code, 235);
  EXPECT_EQ(DSPTAB.slots[1].state, DisplaySlot::chosen);
  EXPECT_EQ(DSPTAB.slots[0].state, DisplaySlot::opened);
  DSPSEL(90);  // the open one is taken again, the other was never opened
  EXPECT_EQ(DSPTAB.slots[0].state, DisplaySlot::shown);
  EXPECT_EQ(DSPTAB.slots[1].state, DisplaySlot::unused);

  // With 90 still open, these three fill the four slots. The next device finds none, and 95 stays
  // current.
  for (const int code : {35, 93, 95}) {
    DSPSEL(code);
    for (DisplaySlot& slot : DSPTAB.slots) {
      if (slot.isCurrent()) slot.state = DisplaySlot::shown;
    }
  }
  DSPSEL(6);
  EXPECT_TRUE(output.has("MAXIMUM NUMBER OF ACTIVE DEVICES IS 4."));
  EXPECT_EQ(IGDEV(), 95);
}

// With 4 as the highest index the table is soon full. Black and white have 0 and 1, and three more
// colours take 2 to 4 in the order of their first use. After that a colour must share an index.
// Numbers outside the table give white.
TEST_F(PictureWindows, ColoursAreDefinedWhenTheyAreFirstUsed) {
  const int file = OpenOutFile("/dev/null");
  setDeviceOption(1, file);
  DSPSEL(95);
  INIDEV();
  DSPTAB.slots[0].colours = 4;
  BGNPIC(1);
  const auto indexOf = [](int colour) {
    SETCOL(colour);
    return KRNSTA.picture.colour;
  };
  EXPECT_EQ(indexOf(21), 0);
  EXPECT_EQ(indexOf(19), 1);
  EXPECT_EQ(indexOf(17), 2);
  EXPECT_EQ(indexOf(4), 3);
  EXPECT_EQ(indexOf(17), 2);
  // If asking had defined the colour, index 4 would be gone before the next line needs it.
  EXPECT_EQ(colourIndex(7), 3);  // not defined by asking
  EXPECT_EQ(indexOf(8), 4);
  EXPECT_EQ(indexOf(18), 2);  // no room: another red
  EXPECT_EQ(indexOf(10), 4);  // no yellow: the last colour
  EXPECT_EQ(indexOf(-5), 1);
  EXPECT_EQ(indexOf(999), 1);
  ENDPIC();
  RLSDEV(95);
  EXPECT_EQ(CloseFd(file), 0);
  ICLTAB(false, DisplaySlot::sixteenColours);
  EXPECT_EQ(colourIndex(17), 2);
  EXPECT_EQ(colourIndex(19), 1);
}

// The rows build on each other, so their order matters. "B7" is unknown and leaves A3, "X" leaves
// the paper lying while A5 takes effect, and the empty name only turns that A5 upright.
TEST_F(PictureWindows, PaperSizes) {
  struct Case {
    std::string_view orientation, name;
    int width, height;
  };
  for (const auto& [orientation, name, width, height] :
       std::array<Case, 7>{{{"L", "A4", 297, 210},
                            {"L", "A4", 297, 210},
                            {"L", "A3", 420, 297},
                            {"L", "B7", 420, 297},
                            {"X", "A5", 210, 148},
                            {"P", "", 148, 210},
                            {"P", "US-LETTER", 199, 279}}}) {
    PAPSIZ(orientation, name);
    EXPECT_EQ(PICLAYER.paper.width, width) << orientation << name;
    EXPECT_EQ(PICLAYER.paper.height, height) << orientation << name;
  }
}

TEST_F(PictureWindows, MarginsViewportsAndTexts) {
  VWPTAB.areas[1] = {0.1F, 1.3F, 0, 0.9F};
  SCLPIC();
  // The area is 1.3 - 0.1 = 1.2 wide and 0.9 high; the margin is a thousandth of the 1.2.
  EXPECT_FLOAT_EQ(PICLAYER.margin, 0.0012F);
  VWPTAB.developMode = true;
  VWPTAB.isWanted[2] = VWPTAB.isWanted[3] = true;
  EXPECT_TRUE(showWantedViewports());
  // In develop mode the pair wanted as 2 and 3 is shown as 9 and 10.
  EXPECT_TRUE(VWPTAB.isShown[9] && VWPTAB.isShown[10] && !VWPTAB.isShown[2]);
  for (std::size_t area = 4; area <= 7; ++area) VWPTAB.isWanted[area] = true;
  VWPTAB.isWanted[2] = VWPTAB.isWanted[3] = false;
  EXPECT_FALSE(showWantedViewports());
  EXPECT_TRUE(output.has("ONLY 1 OR 2 VIEWPORTS ALLOWED IN DEVELOP MODE"));
  EXPECT_EQ(shownText("a@b@"), "a@@b@@");
  PICMSG(-1008);
  EXPECT_EQ(MSGCOM.NLINES, 0);
  PICMSG(-1012);
  EXPECT_EQ(MSGCOM.NLINES, 2);
}

// EXPECT_EXIT runs each statement in a child process, so the test itself goes on after the program
// has ended there.
TEST_F(PictureWindowsDeathTest, MisuseEndsTheProgram) {
  SHELLSERVICES = {};
  const auto ends = testing::ExitedWithCode(1);
  EXPECT_EXIT(PICMSG(-1014), ends, "");
  EXPECT_EXIT(SCLPIC(), ends, "");
  EXPECT_EXIT((void)GRATIO(3), ends, "");
  EXPECT_EXIT(SCRSIZ(0, 1), ends, "");
  // Window 1 has parent 0, not 2, so it cannot be the sibling of a window in 2.
  EXPECT_EXIT(PWDDEF(3, {.parent = 2, .sibling = 1}), ends, "");
}

}  // namespace
}  // namespace quandel
