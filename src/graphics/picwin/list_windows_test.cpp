// The list windows, on a display in memory.
#include "graphics/picwin/list_windows.h"

#include <gtest/gtest.h>

#include "graphics/drivers/screen/screen_state.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/pictures/picture_hits.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/window_server.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

// Drives the lists through their public functions and reads the state back from LISTWINDOWS. The
// tests are skipped where the desktop module is not available.
class Lists : public testing::Test {
 protected:
  TypedInput input{{}};
  ListWindow& list = LISTWINDOWS.lists[0];

  void SetUp() override {
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
  }
  void openWithLines(int count, int width = 1024, int height = 768) {
    ASSERT_TRUE(openMemoryDisplay({{0, 0, width, height}, 96}, {})) << displayProblem();
    PLOV();
    PICSTA(screenDevice, std::array{1.0F, 0.5F, 0.5F}, {}, {}, std::array{3}, {});
    WINSIZ(1);
    ASSERT_TRUE(CMDWINSTATE.active);
    list.title = "BEAMS";
    for (int line = 1; line <= count; ++line) {
      list.lines.push_back("BEAM " + std::to_string(100 + line));
    }
    // Makes the window first: openLists passes over a list that is still planned. The list keeps
    // anyItem, so item 3 opens it like any other.
    LSTWIN(0);
    openLists(3);
  }
  static ScreenRectangle placeOf(int number) { return clientPlace(WSSTAT.at(7 + number).window); }
  // The names under a point of the first list's window, in pixels from its upper left corner.
  static std::vector<int> hitAt(int x, int y) {
    constexpr int window = 8;
    const ScreenRectangle place = placeOf(1);
    // Positions are in units of the shorter side, with y upwards: in a window of 200 by 320
    // pixels, (40, 10) becomes (0.2, 1.55).
    const auto side = static_cast<float>(std::min(place.width, place.height));
    SELDWI(window);
    ORDBLK.integer(1) = window;
    ORDBLK.setAnswer(1, static_cast<float>(x) / side);
    ORDBLK.setAnswer(2, static_cast<float>(place.height - y) / side);
    ORDBLK.setAnswer(3, 1 / side);
    ORDBLK.setAnswer(4, 1 / side);
    startHitSearch();
    return {ORDBLK.integer(2), ORDBLK.integer(3), ORDBLK.integer(4)};
  }
  // LSTPCK reads the list and the part; the picture number 9 plays no role.
  int pick(int part, float y = 0) {
    const std::array hit = {9, listName, 1, part};
    return LSTPCK(hit, y, text);
  }
  std::string text;
};

TEST_F(Lists, ScrollWithArrowsAndBar) {
  openWithLines(25);
  ASSERT_EQ(list.state, ListWindow::shown);
  for (int click = 0; click < 20; ++click) EXPECT_EQ(pick(downArrowPart), 0);
  EXPECT_EQ(list.visible.front(), "BEAM 116");
  EXPECT_EQ(list.visible.back(), "BEAM 125");
  EXPECT_EQ(pick(upArrowPart), 0);
  EXPECT_EQ(pick(2), 1);
  EXPECT_EQ(text, "BEAM 116");
  const ScreenRectangle place = placeOf(1);
  const float top = static_cast<float>(place.height) / static_cast<float>(place.width);
  EXPECT_EQ(pick(scrollBarPart, top), 0);
  EXPECT_EQ(text, "");
  EXPECT_EQ(list.visible.front(), "BEAM 101");
  EXPECT_EQ(pick(scrollBarPart, top / 2), 0);  // 12 lines above, of which 4 are shown
  EXPECT_EQ(list.visible.front(), "BEAM 108");
  EXPECT_EQ(pick(scrollBarPart, 0), 0);
  EXPECT_EQ(list.visible.front(), "BEAM 116");
  EXPECT_EQ(pick(77), 0);

  // The middle of the scroll bar, which spans 4 to 22 pixels from the right edge. The arrows span
  // 8 to 20 from the upper and lower edges, so 14 hits them.
  const int right = place.width - 13;
  EXPECT_EQ(hitAt(40, 10), (std::vector{listName, 1, 1}));
  EXPECT_EQ(hitAt(40, place.height - 10), (std::vector{listName, 1, 10}));
  EXPECT_EQ(hitAt(right, 14), (std::vector{listName, 1, int{upArrowPart}}));
  EXPECT_EQ(hitAt(right, place.height - 14), (std::vector{listName, 1, int{downArrowPart}}));
  EXPECT_EQ(hitAt(right, place.height / 2), (std::vector{listName, 1, int{scrollBarPart}}));

  list.lines.resize(8);  // became shorter meanwhile
  // firstShown still is 16 and has to fall back to 1. Part 9 then has no line.
  LSTWIN(1);
  EXPECT_EQ(list.visible.front(), "BEAM 101");
  EXPECT_EQ(pick(9), 0);
}

TEST_F(Lists, BelongToItemsAndLieSideBySide) {
  openWithLines(8);
  ListWindow& second = LISTWINDOWS.lists[1];
  second = {.title = "PLATES", .lines = {"PLATE 1"}, .item = 4};
  LSTWIN(0);
  openLists(3);
  EXPECT_EQ(second.state, ListWindow::hidden);
  openLists(4);
  EXPECT_EQ(second.state, ListWindow::shown);
  // Pixels count downwards, so the second window ends where the first begins.
  EXPECT_EQ(placeOf(2).bottom(), placeOf(1).top);
  EXPECT_GE(placeOf(2).top, 0);
  hideLists();
  EXPECT_EQ(list.state, ListWindow::hidden);
  EXPECT_EQ(pick(1), 0);  // shows it
  EXPECT_EQ(list.state, ListWindow::shown);
  WINSIZ(0);  // the screen's windows go
  LSTWIN(0);
  WINSIZ(1);
  // A window made anew starts hidden, although the list was shown when the screen went.
  LSTWIN(0);
  EXPECT_EQ(list.state, ListWindow::hidden);
  EXPECT_EQ(input.output.text(), "");
}

}  // namespace
}  // namespace quandel
