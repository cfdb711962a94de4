// Lines, dashes and areas that lead far out: what a driver gets of them.
#include "graphics/drivers/contract/far_positions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <utility>
#include <vector>

namespace quandel {
namespace {

// A driver that reaches from -100 to 100 in both directions.
struct Driver {
  PositionMapping mapping;
  FarPositions far;
  DevicePoint pen;
  DrawnAs how;
  std::vector<std::pair<Order, DevicePoint>> drawn;

  // Puts the position into words 3 and 4 of ORDBLK, where pass() reads it, and records what comes
  // back.
  void go(Order kind, float x, float y) {
    ORDBLK.setReal(3, x);
    ORDBLK.setReal(4, y);
    far.pass(
        kind, mapping, 100, pen, how.dashPeriod > 0, [this] { return how; },
        [this](Order part, DevicePoint point) {
          // The next pass() compares this with the place where it left the driver; a stale pen
          // would make it forget the position outside.
          pen = point;
          drawn.emplace_back(part, point);
        });
  }
  // What was drawn, without the moves that nothing was drawn from.
  std::vector<std::pair<DevicePoint, DevicePoint>> lines() const {
    std::vector<std::pair<DevicePoint, DevicePoint>> all;
    // Starts at 1 because a line needs the entry before it as its beginning, whether that was a
    // move or a draw.
    for (std::size_t i = 1; i < drawn.size(); ++i) {
      if (drawn[i].first == Order::draw) all.emplace_back(drawn[i - 1].second, drawn[i].second);
    }
    return all;
  }
};
using Lines = std::vector<std::pair<DevicePoint, DevicePoint>>;

TEST(FarPositions, LinesAreCutAndNotTurned) {
  Driver driver;
  driver.go(Order::move, -1000, -500);
  driver.go(Order::draw, 1000, 500);
  driver.go(Order::draw, 1000, 5000);  // nowhere near
  // The line runs through the origin and rises 5 for each 1 in x, so it meets y = 100 at x = 20
  // and y = -100 at x = -20.
  driver.go(Order::draw, -1000, -5000);
  driver.go(Order::draw, 0, 0);
  driver.go(Order::draw, 10, 20);
  EXPECT_EQ(driver.lines(), (Lines{{{-100, -50}, {100, 50}},
                                   {{20, 100}, {-20, -100}},
                                   {{-20, -100}, {0, 0}},
                                   {{0, 0}, {10, 20}}}));
  driver.drawn.clear();
  // Only the record was cleared: the pen is still at (10, 20). The line rises as fast as it runs,
  // so it reaches y = 100 after 80, at x = 90. The huge end also checks that the lengths do not
  // overflow.
  driver.go(Order::draw, 3e38F, 3e38F);
  driver.how.dots = true;
  driver.go(Order::draw, -3e38F, 0);
  driver.go(Order::draw, 5, 5);
  ASSERT_EQ(driver.drawn.size(), 4U);
  EXPECT_EQ(driver.drawn[0], (std::pair{Order::draw, DevicePoint{90, 100}}));
  EXPECT_EQ(driver.drawn[2].first, Order::move) << "no dot where nothing ends";
  EXPECT_EQ(driver.drawn[3], (std::pair{Order::draw, DevicePoint{5, 5}}));
}

TEST(FarPositions, DashesKeepTheirPlace) {
  Driver driver;
  driver.how.dashPeriod = 7;
  driver.go(Order::move, 10, 0);
  driver.go(Order::draw, 1010, 0);
  driver.go(Order::draw, 1010, 10);
  driver.go(Order::draw, -1000, 10);
  // The middle line lies wholly beyond x = 100 and gives only a move.
  ASSERT_EQ(driver.lines().size(), 2U);
  // 1000 and 10 were drawn when the last line begins.
  const float start = driver.lines()[1].first.x;
  // The start is put off by less than one period from the border at 100, hence the range from 93
  // to 100.
  EXPECT_LE(start, 100);
  EXPECT_GT(start, 93);
  // The way along the whole path to the start, 1010 before this line and 1010 - start on it, must
  // be a multiple of 7. A start at 95 gives 1925, which is 275 periods.
  EXPECT_NEAR(std::remainder(1010 + 1010 - start, 7), 0, 1e-3);
}

TEST(FarPositions, AreasRunAlongTheBorder) {
  Driver driver;
  driver.how.area = true;
  driver.go(Order::move, 0, 0);
  driver.go(Order::draw, 1000, 0);
  // This edge passes x = 100 at y = 900 and y = 100 at x = 900; both points are laid onto the
  // corner (100, 100).
  driver.go(Order::draw, 0, 1000);
  driver.go(Order::draw, 0, 0);
  std::vector<DevicePoint> corners;
  for (const auto& [kind, point] : driver.drawn) {
    // Points laid onto the same place follow each other, so repeats are dropped before comparing.
    if (corners.empty() || !(corners.back() == point)) corners.push_back(point);
  }
  EXPECT_EQ(corners, (std::vector<DevicePoint>{{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}}));
}

}  // namespace
}  // namespace quandel
