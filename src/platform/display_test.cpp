/*
 * Checks the window layer against a display held in memory that plays back scripted events, and at
 * the end against a real X server. A memory test opens the display with its script, creates
 * windows whose callbacks note what they hear, and pulls the events with dispatchEvent, while
 * askBox works through them by itself. Opening again brings a new script, so one test can run
 * several in turn. The X test lets xdotool act instead and polls until the expected kind of event
 * has arrived.
 */
#include "platform/display.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

#include "testing/x_server.h"

namespace quandel {
namespace {

constexpr Colour red{255, 0, 0}, blue{0, 0, 255}, white{255, 255, 255};
using Kind = WindowEvent::Kind;

struct MemoryDisplay : testing::Test {
  void SetUp() override {
    // Skipping here keeps the body of the test from running without a display. The script is
    // empty; a test that needs events calls open again before it creates its windows.
    if (!open({})) GTEST_SKIP() << displayProblem();
  }
  bool open(std::deque<ScriptedEvent> events) {
    return openMemoryDisplay({{0, 0, 1024, 768}, 96}, std::move(events));
  }
};

// The copy lays the picture over itself 20 rows lower, so the red of (5, 5) turns up again at (5,
// 25). Edges count too: the fill of width 10 ends before x = 10, while the line and the outline of
// the polygon include their last points at x = 30 and x = 50. What the window gains by growing
// from 100 to 200, as at (150, 5), has to be white.
TEST_F(MemoryDisplay, PicturesKeepWhatWasDrawnWhenTheyGrow) {
  const int window = createWindow({"A", {10, 10, 100, 50}, 0, nullptr});
  Canvas& picture = *windowCanvas(window);
  picture.fill({0, 0, 10, 10}, red);
  picture.line(std::array{Point{20, 5}, Point{30, 5}}, {blue});
  picture.polygon(std::array{Point{40, 0}, Point{50, 0}, Point{50, 10}, Point{40, 10}}, red, blue);
  picture.pixels({60, 3}, std::array{red, blue});
  picture.copy(picture, {0, 20});
  placeWindow(window, {10, 10, 200, 80});
  const Canvas& grown = *windowCanvas(window);
  const std::pair<Point, Colour> expected[] = {
      {{5, 5}, red},    {{10, 5}, white}, {{20, 5}, blue}, {{30, 5}, blue},
      {{25, 6}, white}, {{45, 5}, red},   {{40, 5}, blue}, {{50, 5}, blue},
      {{60, 3}, red},   {{61, 3}, blue},  {{5, 25}, red},  {{150, 5}, white}};
  for (const auto& [at, colour] : expected) EXPECT_EQ(grown.at(at), colour) << at.x << " " << at.y;
}

TEST_F(MemoryDisplay, LettersOfTheTypewriterHaveOneWidth) {
  const int window = createWindow({"A", {0, 0, 100, 50}, 0, nullptr});
  const Canvas& picture = *windowCanvas(window);
  const Lettering letters{Face::Courier, 20, false, false};
  EXPECT_EQ(picture.measure("iiii", letters).width, picture.measure("WWWW", letters).width);
  // 20 * 833 / 1133 is about 14.7, for which a whole 15 is expected.
  EXPECT_EQ(picture.measure("A", letters).ascent, 15);  // 833 of 1133 parts of the line
}

TEST_F(MemoryDisplay, AreasGetTheMouseEventsOverThem) {
  std::vector<std::string> heard;
  const auto listen = [&](std::string name) {
    return [&heard, name](const WindowEvent& event) {
      heard.push_back(name + " " + std::to_string(static_cast<int>(event.kind)) + " " +
                      std::to_string(event.at.x) + " " + std::to_string(event.at.y));
    };
  };
  // A pressed area keeps the mouse until the button is released.
  open({{1, {Kind::Press, {15, 25}, 1}},
        {1, {Kind::Release, {5, 5}, 1}},
        {1, {Kind::Press, {5, 5}, 1}},
        {1, {Kind::Character, {}, 'a'}}});
  const int window = createWindow({"A", {10, 10, 100, 50}, 0, listen("A")});
  // The area covers x 10 to 39 and y 20 to 39 of its parent, and its events count from its own
  // corner. The press at (15, 25) is thus (5, 5) for B, and the release at (5, 5), though outside,
  // still goes to B as (-5, -15). With the button up, a press at that same point belongs to A.
  const int area = createWindow({"B", {10, 20, 30, 20}, window, listen("B")});
  EXPECT_EQ(waitForEvent(-1), Waited::Event);
  while (dispatchEvent()) {
  }
  EXPECT_EQ(heard, (std::vector<std::string>{"B 0 5 5", "B 1 -5 -15", "A 0 5 5", "A 4 0 0"}));
  // Once the script is used up, the wait answers Lost instead of blocking.
  EXPECT_EQ(waitForEvent(-1), Waited::Lost);
  destroyWindow(window);
  EXPECT_EQ(windowCanvas(area), nullptr);
}

TEST_F(MemoryDisplay, BoxesAreAnsweredByMouseKeyOrTheirEnd) {
  const Box box{"Question", "Stop the command?\nIt has not finished.", {"Yes", "No"}};
  // With no event left to come, the box answers 1, its last button, just as it does for CloseAsked
  // below.
  EXPECT_EQ(askBox(box), 1);  // nobody answers
  open({{1, {Kind::Character, {}, '\r'}}});
  EXPECT_EQ(askBox(box), 0);
  open({{1, {Kind::Character, {}, 'n'}},
        {1, {Kind::Character, {}, 'o'}},
        {1, {Kind::Character, {}, '\r'}}});
  EXPECT_EQ(askBox(box), 1);
  open({{1, {Kind::CloseAsked}}});
  EXPECT_EQ(askBox(box), 1);
  open({{1, {Kind::Character, {}, '\r'}}});
  // The fourth member moves the answer that Return gives to 1; the boxes without it gave 0.
  EXPECT_EQ(askBox({"Question", "Lose the model?", {"Yes", "No"}, 1}), 1);
}

TEST_F(MemoryDisplay, NothingElseIsClickedWhileABoxIsOpen) {
  open({{1, {Kind::Press, {5, 5}, 1}},
        {1, {Kind::Release, {5, 5}, 1}},
        {1, {Kind::CloseAsked}},
        {1, {Kind::Character, {}, '\r'}},  // the keyboard may still be with the other window
        {1, {Kind::Press, {5, 5}, 1}}});
  int heard = 0;
  createWindow({"A", {10, 10, 100, 50}, 0, [&](const WindowEvent&) { ++heard; }});
  // The box uses up the first four events. The click and the close request for the window behind
  // it are dropped, Return answers the box although it was sent to that window, and the last press
  // stays in the script for dispatchEvent.
  EXPECT_EQ(askBox({"Error", "There is no default printer.", {"OK", "Help"}}), 0);
  EXPECT_EQ(heard, 0);
  EXPECT_TRUE(dispatchEvent());
  EXPECT_EQ(heard, 1);
}

TEST_F(MemoryDisplay, WhatIsTypedInAWindowOfTextAnswersTheQuestion) {
  open({{1, {Kind::Character, {}, 'a'}}, {1, {Kind::Character, {}, 3}}, {1, {Kind::Wheel, {}, 1}}});
  std::vector<int> beside, typed;
  createWindow({.title = "Messages",
                .place = {10, 10, 100, 50},
                .onEvent = [&](const WindowEvent& event) { beside.push_back(event.value); },
                .role = WindowRole::Beside});
  createWindow({.title = "Commands",
                .place = {10, 10, 100, 50},
                .onEvent = [&](const WindowEvent& e) { typed.push_back(e.value); }});
  while (dispatchEvent()) {
  }
  // The script addresses the window created first, Messages. As its role is Beside, the letter is
  // handed on to Commands, while Ctrl-C and the wheel stay with it.
  EXPECT_EQ(typed, std::vector<int>{'a'});
  EXPECT_EQ(beside, (std::vector<int>{3, 1}));  // Ctrl-C copies there
}

TEST_F(MemoryDisplay, AbortKeyIsTakenOnce) {
  open({{0, {}, true}});
  EXPECT_TRUE(dispatchEvent());
  EXPECT_TRUE(takeAbortKey());
  EXPECT_FALSE(takeAbortKey());
}

TEST(XDisplay, ClicksAndKeysArriveAndItsEndIsTold) {
  if (!XServer::isInstalled()) GTEST_SKIP() << "Xvfb or xdotool is not installed";
  XServer server;
  if (!openDisplay()) GTEST_SKIP() << displayProblem();
  std::vector<WindowEvent> heard;
  const int window = createWindow(
      {"Test", {100, 50, 300, 200}, 0, [&](const WindowEvent& event) { heard.push_back(event); }});
  windowCanvas(window)->fill({0, 0, 300, 200}, red);
  showWindow(window, Shown::Normal);
  // One that accompanies it never lies on top.
  const int beside =
      createWindow({.title = "Messages", .place = {100, 50, 300, 200}, .role = WindowRole::Beside});
  // It is shown last and at the same place, so a plain window would cover the first one and take
  // the click at (120, 60).
  showWindow(beside, Shown::Normal);
  // Dispatches at most one event a round, so it stops while the wanted kind is still the last
  // entry of `heard`. 100 rounds of up to 100 ms bound the wait to about ten seconds.
  const auto hear = [&](Kind kind) {
    for (int i = 0; i < 100; ++i) {
      if (waitForEvent(100) == Waited::Event) (void)dispatchEvent();
      if (!heard.empty() && heard.back().kind == kind) return true;
    }
    return false;
  };
  (void)waitForEvent(500);
  ASSERT_EQ(std::system("xdotool mousemove 120 60 click 3 key a >/dev/null 2>&1"), 0);
  ASSERT_TRUE(hear(Kind::Character));
  EXPECT_EQ(heard.back().value, 'a');
  // Third from the end, as the release and the character follow it. Button 3 of X arrives as 2,
  // and (120, 60) on the screen is (20, 10) in a window at (100, 50).
  const WindowEvent press = heard[heard.size() - 3];
  EXPECT_EQ(press.kind, Kind::Press);
  EXPECT_EQ(press.value, 2);
  EXPECT_EQ(press.at, (Point{20, 10}));

  heard.clear();
  ASSERT_EQ(std::system("xdotool click --repeat 3 --delay 50 1 >/dev/null 2>&1 &&"
                        "xdotool key Caps_Lock Prior Delete >/dev/null 2>&1"),
            0);
  std::vector<bool> second;
  std::vector<int> keys;
  while (keys.size() < 2 && hear(Kind::Key)) {
    for (const WindowEvent& event : heard) {
      if (event.kind == Kind::Press) second.push_back(event.isSecond);
      if (event.kind == Kind::Key) keys.push_back(event.value);
    }
    // hear looks at the last entry, so a key left here would be counted again in the next round.
    heard.clear();
  }
  // Of three quick clicks the second completes a double click, and the third starts afresh.
  EXPECT_EQ(second, (std::vector<bool>{false, true, false}));
  EXPECT_EQ(keys, (std::vector<int>{33, 46}));
  EXPECT_EQ(modifierKeys(), 2);

  server.stop();
  // The end of the server has to reach the window as an event, and destroying the window
  // afterwards must still work.
  EXPECT_TRUE(hear(Kind::Closed));
  EXPECT_FALSE(displayIsOpen());
  destroyWindow(window);
}

}  // namespace
}  // namespace quandel
