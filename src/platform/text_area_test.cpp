/*
 * Plays scripted mouse, key and window events to a memory display and checks what they leave in
 * HostWindow, on the canvas and on the clipboard. Of the two host windows that SetUp makes, only
 * the second gets text, so number 2 of HOSTSCREEN is window 1 of the display. The host windows
 * outlive each display that meet opens, so scroll places and counters carry over from one meet to
 * the next.
 */
#include "platform/text_area.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/display.h"
#include "platform/windows.h"

namespace quandel {
namespace {

using Kind = WindowEvent::Kind;

// A window of 4 lines of 20 letters, each 7 pixels wide and 13 high, with one button below.
class TextAreaTest : public testing::Test {
 protected:
  static constexpr int bar = 17;
  static constexpr Point buttonPlace{10, 80};

  // host() counts on number 2, so HOSTSCREEN must hold no windows yet.
  void SetUp() override {
    (void)createHostWindow("QUANDEL: System window", {0, 768, 100, 500});
    hostWindow(1)->visible = true;
    HostWindow& window = *hostWindow(createHostWindow("Message", {10, 20, 208, 171}));
    // characterSize turns this into letters of 7 by 13 pixels at 96 pixels per inch.
    window.editFont = {"Courier New", 8};
    window.editPlace = {0, 0, 20 * 7 + bar, 4 * 13 + bar};
    window.buttons = {{" Clear ", "Remove", [this] { ++pressed; }, {0, 70, 60, 20}}};
    window.onResize = [this] { ++resized; };
  }
  static HostWindow& host() { return *hostWindow(2); }
  static void add(std::string_view text) {
    host().text += text;
    host().visible = true;
  }
  // The window is the first one of its display.
  static bool meet(const std::vector<WindowEvent>& events) {
    std::deque<ScriptedEvent> script;
    for (const WindowEvent& event : events) script.push_back({1, event});
    // False when no memory display could be opened; the callers then skip.
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, std::move(script))) return false;
    while (waitForEvent(-1) == Waited::Event) (void)dispatchEvent();
    return true;
  }

  int pressed = 0, resized = 0;
};

TEST_F(TextAreaTest, WindowsAppearWithTheirFirstTextAndGoWhenClosed) {
  if (!meet({})) GTEST_SKIP() << displayProblem();
  EXPECT_EQ(windowCanvas(1), nullptr) << "neither an empty one nor the one without text";
  add("XXXX\r\n");
  refreshWindows();
  ASSERT_NE(windowCanvas(1), nullptr);
  // The contents lie inside a frame of 4 and below a caption of 23: 10 + 4, 20 + 4 + 23, 208 - 8,
  // 171 - 8 - 23.
  EXPECT_EQ(clientPlace(1), (ScreenRectangle{14, 47, 200, 140}));
  const auto hasInk = [](int line) {
    for (int y = 13 * line; y < 13 * (line + 1); ++y)
      for (int x = 0; x < 4 * 7; ++x)
        if (windowCanvas(1)->at({x, y}).red < 100) return true;
    return false;
  };
  EXPECT_TRUE(hasInk(0));
  EXPECT_FALSE(hasInk(1));
  add("YYYY");
  EXPECT_FALSE(hasInk(1)) << "drawn at the next look, not with each line";
  refreshWindows();
  EXPECT_TRUE(hasInk(1));

  destroyHostWindow(2);
  refreshWindows();
  EXPECT_EQ(windowCanvas(1), nullptr);
}

TEST_F(TextAreaTest, WheelKeysAndBarsScroll) {
  for (int i = 0; i < 10; ++i) add("a line of thirty letters, full\r\n");  // and an empty one
  const Point thumb{20 * 7 + 5, 3}, trough{20 * 7 + 5, 50};
  // Page Down then Up gives 4 - 1 = 3; End then Down, or a thumb dragged far down, stops at 7. The
  // last case drags the horizontal bar: the text ends at y 52.
  const struct {
    std::vector<WindowEvent> events;
    int line, column;
  } cases[] = {
      {{{Kind::Wheel, {}, -1}}, 3, 0},
      {{{Kind::Wheel, {}, -1}, {Kind::Wheel, {}, 1}, {Kind::Wheel, {}, 1}}, 0, 0},
      {{{Kind::Key, {}, keyEnd}, {Kind::Key, {}, keyDown}}, 7, 0},
      {{{Kind::Key, {}, keyPageDown}, {Kind::Key, {}, keyUp}, {Kind::Key, {}, keyRight}}, 3, 1},
      {{{Kind::Press, trough, 1}, {Kind::Release, trough, 1}}, 4, 0},
      {{{Kind::Press, thumb, 1}, {Kind::Move, {0, 500}}, {Kind::Release, {0, 500}, 1}}, 7, 0},
      {{{Kind::Press, {3, 60}, 1}, {Kind::Move, {500, 60}}, {Kind::Release, {}, 1}}, 0, 10},
  };
  for (const auto& one : cases) {
    host().firstVisibleLine = host().firstVisibleColumn = 0;
    if (!meet(one.events)) GTEST_SKIP() << displayProblem();
    EXPECT_EQ(host().firstVisibleLine, one.line) << &one - cases;
    EXPECT_EQ(host().firstVisibleColumn, one.column) << &one - cases;
  }
}

TEST_F(TextAreaTest, MouseSelectsWhatIsCopied) {
  add("one\r\ntwo\r\nthree\r\n");
  // From behind the "w" to behind the "th", backwards.
  const std::vector<WindowEvent> events = {{Kind::Press, {2 * 7, 30}, 1},
                                           {Kind::Move, {2 * 7 + 1, 15}},
                                           {Kind::Release, {2 * 7 + 1, 15}, 1},
                                           {Kind::Character, {}, 3}};
  if (!meet(events)) GTEST_SKIP() << displayProblem();
  EXPECT_EQ(clipboardText(), "o\nth");
  // The press at y 30 is in row 30 / 13 = 2, the release at y 15 in row 1, both behind two
  // letters. That marks offsets 7 to 12, in rising order although the mouse went upwards.
  EXPECT_EQ(host().text.substr(host().selectionFrom, host().selectionTo - host().selectionFrom),
            "o\r\nth");
  add("four\r\n");
  refreshWindows();
  EXPECT_GT(host().selectionTo, 0U) << "added text leaves it";
  host().text.erase(0, 5);
  ++host().textVersion;
  refreshWindows();
  EXPECT_EQ(host().selectionTo, 0U) << "it would mark other words";
}

TEST_F(TextAreaTest, ButtonsActWhenReleasedInside) {
  add("text");
  if (!meet({{Kind::Press, buttonPlace, 1}, {Kind::Release, {0, 0}, 1}}))
    GTEST_SKIP() << displayProblem();
  EXPECT_EQ(pressed, 0);
  meet({{Kind::Press, buttonPlace, 2}, {Kind::Release, buttonPlace, 2}});
  EXPECT_EQ(pressed, 0) << "the right mouse button";
  meet({{Kind::Press, buttonPlace, 1}, {Kind::Release, buttonPlace, 1}});
  EXPECT_EQ(pressed, 1);
}

TEST_F(TextAreaTest, UserResizesAndClosesIt) {
  add("text");
  if (!meet({})) GTEST_SKIP() << displayProblem();
  ScreenRectangle closedAt;
  host().onDestroy = [&] { closedAt = host().place; };
  // As the display does it: the contents have their new place before the event comes.
  const auto tell = [](Kind kind) {
    // The first dispatchEvent takes the Move, so placeWindow has moved the window before the
    // second one takes the event under test.
    const ScreenRectangle place = clientPlace(1);
    openMemoryDisplay({{0, 0, 1024, 768}, 96}, {{1, {Kind::Move}}, {1, {kind}}});
    refreshWindows();
    (void)dispatchEvent();
    placeWindow(1, {place.left + 30, place.top, place.width + 100, place.height});
    (void)dispatchEvent();
  };
  tell(Kind::Resized);
  EXPECT_EQ(host().place, (ScreenRectangle{40, 20, 308, 171}));
  EXPECT_EQ(resized, 1);
  tell(Kind::CloseAsked);
  // CloseAsked brings a place along as well: 40 + 30 and 308 + 100, already stored when onDestroy
  // runs.
  EXPECT_EQ(closedAt, (ScreenRectangle{70, 20, 408, 171}));
  EXPECT_EQ(hostWindow(2), nullptr);
  EXPECT_EQ(windowCanvas(1), nullptr);
}

}  // namespace
}  // namespace quandel
