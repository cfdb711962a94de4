// The screen driver, on a display in memory.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>

#include "graphics/drivers/screen/screen_state.h"
#include "graphics/plov.h"

namespace quandel {
namespace {

constexpr Colour black{0, 0, 0}, white{255, 255, 255}, red{255, 0, 0}, green{0, 255, 0};

struct Screen : testing::Test {
  void SetUp() override {
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
    PLOV();
    NITOPT(std::array{0, 0, 0, 400, 0, 300, 1, 0, 0, 0});
    ASSERT_EQ(NITDEV(72), 0);
  }
  // In kernel units, of which the shorter side has one.
  static Colour at(float x, float y) {
    const Canvas& picture = *windowCanvas(WSSTAT.at(1).window);
    return picture.at({static_cast<int>(x * 300), 299 - static_cast<int>(y * 300)});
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
  EXPECT_EQ(windowCanvas(WSSTAT.at(1).window)->width(), 400);
}

TEST_F(Screen, WindowsInWindows) {
  NITOPT(std::array{0, 2, 100, 200, 100, 150, 1, 0, 0, 0});
  NITDWI(2, 2, 1);
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window), (ScreenRectangle{100, 150, 100, 50}));
  MOVDWI(2, 10, 20, 1, 1);  // from the lower left corner
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window), (ScreenRectangle{10, 230, 100, 50}));
  RSZDWI(2, 60, 40, 1);
  EXPECT_EQ(clientPlace(WSSTAT.at(2).window).width, 60);
  EXPECT_EQ(windowCanvas(WSSTAT.at(2).window)->at({5, 5}), red);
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
    WSSTAT.events.push_back({1, one});
  }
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
  EXPECT_EQ(INWAIT(-1, std::array{anyKey}, event, position), 0);
  EXPECT_GT(window, 0);
}

}  // namespace
}  // namespace quandel
