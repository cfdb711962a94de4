// What the drawing routines send to a device, worked out by hand.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>
#include <vector>

#include "graphics/kernel/colours.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Orders = std::vector<std::string>;

class Drawing : public TemporaryFolder {
 protected:
  Drawing() { EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0); }
  std::string report() {
    // The unit stays open, so its lines must be flushed before the file is read.
    EXPECT_EQ(flushUnit(6), 0);
    return read("report");
  }
  DrawnOrders orders;
};

// Window and clipping are set before the picture, so order 4.11 comes ahead of "10 1". It holds
// extent and centre for each axis: 10 and 5 for a window from 0 to 10.
void beginInWindow(const std::array<float, 4>& window, int clipped) {
  WINDW(window);
  CLICTL(clipped);
  BGNPIC(1);
}

TEST_F(Drawing, ThePenMovesOnlyWhereItJumps) {
  LINE(9, 9, 0);  // before the picture: reported, and no start for it
  BGNPIC(7);
  LINE(1, 0, 1);
  LINE(1, 1, 4);
  // Two moves in a row: only the second reaches the device, and not before LINE3 draws from it.
  LINE(5, 5, 0);
  LINE(2, 2, 0);
  LINE3(3, 2, 1, 4);
  LINE(3, 3, 1);  // stays at the height of the last point
  ENDPIC();
  // A line style goes out only when it changes: none before the first line, 8.1 4 before the
  // second, none for LINE3, which stays with 4, and 8.1 1 at the end. The first line starts from
  // the origin, as no move came before it.
  EXPECT_EQ(orders.texts(), (Orders{"10 7", "5.1 0 0 0", "5.3 1 0 0", "8.1 4", "5.3 1 1 0",
                                    "5.1 2 2 0", "5.3 3 2 1", "8.1 1", "5.3 3 3 1", "10 0"}));
}

TEST_F(Drawing, PointsThatAreNoNumbersAreLeftOutAndReportedOnceAPicture) {
  const float none = std::nanf(""), infinite = HUGE_VALF;
  BGNPIC(1);
  LINE(1, 1, 0);
  LINE(2, 1, 1);
  LINE(none, 1, 1);
  LINE(3, infinite, 1);
  // The first good point after a gap arrives as a move, 5.1 4 1 0, so nothing is drawn across the
  // gap.
  LINE(4, 1, 1);  // the line goes on from here
  LINE(5, 1, 1);
  // The area loses the corner that is no number and is closed as a triangle of the other three.
  POLY(std::array{0.0F, none, 9.0F, 9.0F}, std::array{0.0F, 0.0F, 0.0F, 9.0F}, 1);
  // After this there is no position, so the text and the marker that follow are left out. The draw
  // to (6, 6) then serves as a move, and the one after it loses the position again, with the
  // second marker.
  LINE(none, none, 0);
  CHARC("NOWHERE");
  ORDATR(Order::marker, 3);
  ORDGEN(Order::draw, {6, 6, 0});
  ORDGEN(Order::draw, {7, 6, none});
  ORDATR(Order::marker, 3);
  LINE(7, 7, 0);
  LINE(8, 7, 1);
  ENDPIC();
  EXPECT_FALSE(allWasDrawn());
  EXPECT_EQ(orders.texts(),
            (Orders{"10 1", "5.1 1 1 0", "5.3 2 1 0", "5.1 4 1 0", "5.3 5 1 0",    //
                    "8.11 1", "5.1 0 0 0", "5.3 9 0 0", "5.3 9 9 0", "5.3 0 0 0",  //
                    "8.11 0", "5.1 6 6 0", "5.1 7 7 0", "5.3 8 7 0", "10 0"}));
  const std::string said = report();
  // First and last place are the same when the words do not repeat, though several points were
  // left out.
  EXPECT_EQ(said.find("no number"), said.rfind("no number")) << said;
}

TEST_F(Drawing, WhatIsRefusedWasNotDrawn) {
  // Each case starts the kernel anew, and the check before the drawing shows that no refusal is
  // left from the case before.
  const auto isRefused = [](auto draw) {
    PLOV();
    NITDEV(1);
    BGNPIC(1);
    EXPECT_TRUE(allWasDrawn());
    draw();
    return !allWasDrawn();
  };
  EXPECT_TRUE(isRefused([] { CHARC("scale *10"); }));
  // With the picture closed, the line has nothing to go into.
  EXPECT_TRUE(isRefused([] {
    ENDPIC();
    LINE(1, 1, 0);
  }));
  // The window has no height, 7 to 7.
  EXPECT_TRUE(isRefused([] { WINDW({0, 5, 7, 7}); }));
  EXPECT_TRUE(isRefused([] {  // drawn, but for the corner that lacks its y
    POLY(std::array{0.0F, 1.0F, 1.0F, 0.0F}, std::array{0.0F, 0.0F, 1.0F}, 1);
  }));
  EXPECT_FALSE(isRefused([] { BGNPIC(2); })) << "the open picture is closed, and whole";
}

TEST_F(Drawing, MarkersAndArcsBeginWhereLineHasMovedTo) {
  beginInWindow({0, 10, 0, 10}, 1);
  LINE(1, 2, 0);
  ORDATR(Order::marker, 3);
  // This move is never sent: the marker that would need it lies outside, so neither appears among
  // the orders.
  LINE(11, 2, 0);
  ORDATR(Order::marker, 4);  // outside the window
  LINE(5, 5, 0);
  // The first auxiliary point is the end of the arc and the second its centre: from (5, 5) around
  // (4, 5) to (3, 5). The move to the start is sent only before the arc itself, after both points.
  ORDGEN(Order::firstAuxiliary, {3, 5, 0});
  ORDGEN(Order::secondAuxiliary, {4, 5, 0});
  ORDATR(Order::arc, 0);
  LINE(4, 5, 1);  // from the arc's end
  ORDGEN(Order::move, {7, 7, 0});
  ORDATR(Order::marker, 5);
  ENDPIC();
  EXPECT_EQ(orders.texts(),
            (Orders{"4.11 10 5 10 5 1 0.5", "10 1", "5.1 1 2 0", "8.0 3", "5.5 3 5 0", "5.9 4 5 0",
                    "5.1 5 5 0", "8.8 0", "5.1 3 5 0", "5.3 4 5 0", "5.1 7 7 0", "8.0 5", "10 0"}));
}

// Devices know centres and angles too coarsely for them.
TEST_F(Drawing, ArcsOfHundredsOfPagesAreLines) {
  beginInWindow({0, 1, 0, 1}, 0);
  // The start lies 500 from the centre (0, 0), as 300 and 400 are the short sides of a 3-4-5
  // triangle, while the window is 1 wide.
  LINE(300, 400, 0);
  ORDGEN(Order::firstAuxiliary, {300, -400, 0});
  ORDGEN(Order::secondAuxiliary, {0, 0, 0});
  ORDATR(Order::arc, 1);
  LINE(0, 0, 1);
  ENDPIC();
  float farthestRight = 0;
  int points = 0;
  const Orders sent = orders.texts();
  for (const std::string& order : sent) {
    EXPECT_FALSE(order.starts_with("8.8")) << order;
    float x = 0, y = 0;
    // Only drawn points count. The origin is passed over, because the last line goes there and it
    // is not on the arc.
    if (std::sscanf(order.c_str(), "5.3 %f %f", &x, &y) != 2 || (x == 0 && y == 0)) continue;
    EXPECT_NEAR(std::hypot(x, y), 500, 0.01);
    farthestRight = std::max(farthestRight, x);
    ++points;
  }
  // Clockwise from (300, 400) to (300, -400) leads through (500, 0); the other way round x would
  // not get beyond 300.
  EXPECT_NEAR(farthestRight, 500, 0.01) << "clockwise from the upper right";
  // The arc covers about 106 degrees and is some 927 long, so more than 500 points keep the steps
  // below 2 on average.
  EXPECT_GT(points, 500);
  ASSERT_GE(sent.size(), 3U);
  // Behind the arc's exact end there are only the line to the origin and the end of the picture.
  EXPECT_EQ(sent[sent.size() - 3], "5.3 300 -400 0");
}

TEST_F(Drawing, LinesAreClippedWhereTheyLeaveTheWindow) {
  beginInWindow({0, 10, 0, 10}, 1);
  LINE(5, 5, 0);
  LINE(15, 5, 1);   // leaves at (10, 5)
  LINE(15, 20, 1);  // wholly outside
  LINE(5, 0, 1);    // comes back through (15 - 5, 10)
  LINE(-5, 5, 0);
  LINE(5, -5, 1);  // touches the corner alone
  LINE(-10, 5, 0);
  LINE(5, -20, 1);  // past the corner
  ENDPIC();
  // The line that touches the corner goes out as a move and a line to the same point, (0, 0). The
  // last one passes x = 0 at about y = -11.7 and sends nothing.
  EXPECT_EQ(orders.texts(), (Orders{"4.11 10 5 10 5 1 0.5", "10 1", "5.1 5 5 0", "5.3 10 5 0",
                                    "5.1 10 10 0", "5.3 5 0 0", "5.1 0 0 0", "5.3 0 0 0", "10 0"}));
}

// The line y = x + 8, and the area above it.
TEST_F(Drawing, FarEndsChangeNothingInTheWindow) {
  // This is 2 to the power of 25, where neighbouring floats are 4 apart, so far + 8 is still exact
  // and the line really is y = x + 8. In the window it runs from (0, 8) to (2, 10).
  constexpr float far = 33554432;
  beginInWindow({0, 10, 0, 10}, 1);
  LINE(-far, -far + 8, 0);
  LINE(far, far + 8, 1);
  LINE(-1E30F, -1E30F, 0);
  LINE(1E30F, 1E30F, 1);
  // Of this huge triangle only the window's upper left corner is left: (0, 8), (2, 10) and (0,
  // 10).
  POLY(std::array{-far, far, -far}, std::array{-far + 8, far + 8, far}, 1);
  ENDPIC();
  EXPECT_EQ(orders.texts(), (Orders{"4.11 10 5 10 5 1 0.5", "10 1", "5.1 0 8 0", "5.3 2 10 0",
                                    "5.1 0 0 0", "5.3 10 10 0", "8.11 1", "5.1 0 8 0", "5.3 2 10 0",
                                    "5.3 0 10 0", "5.3 0 8 0", "8.11 0", "10 0"}));
}

TEST_F(Drawing, AreasStayClosedWhenClippedAndDrawingGoesOnAtTheirFirstCorner) {
  beginInWindow({0, 10, 0, 10}, 1);
  POLY(std::array{4.0F, 14.0F, 14.0F, 4.0F}, std::array{2.0F, 2.0F, 6.0F, 6.0F}, 1);
  // Starts at (4, 2), the first corner of the area, and not at the corner given last.
  LINE(4, 9, 1);
  // Wholly outside: nothing but the opening and closing 8.11 goes out.
  POLY(std::array{20.0F, 30.0F, 30.0F}, std::array{2.0F, 2.0F, 6.0F}, 1);
  ENDPIC();
  EXPECT_EQ(orders.texts(), (Orders{"4.11 10 5 10 5 1 0.5", "10 1", "8.11 1", "5.1 4 2 0",
                                    "5.3 10 2 0", "5.3 10 6 0", "5.3 4 6 0", "5.3 4 2 0", "8.11 0",
                                    "5.1 4 2 0", "5.3 4 9 0", "8.11 1", "8.11 0", "10 0"}));
}

// Its last edge leaves the window: the corner there is the last one.
TEST_F(Drawing, AnAreaThatBeginsOutsideKeepsAllItsCorners) {
  beginInWindow({0, 10, 0, 10}, 1);
  // The first edge enters at (0, 2), and the last one, from (5, 8) back to (-5, 2), leaves at (0,
  // 5). Both points must be among the corners.
  POLY(std::array{-5.0F, 5.0F, 5.0F}, std::array{2.0F, 2.0F, 8.0F}, 1);
  ENDPIC();
  EXPECT_EQ(orders.texts(),
            (Orders{"4.11 10 5 10 5 1 0.5", "10 1", "8.11 1", "5.1 0 2 0", "5.3 5 2 0", "5.3 5 8 0",
                    "5.3 0 5 0", "5.3 0 2 0", "8.11 0", "10 0"}));
}

// The legs of a "U" whose lower part lies outside.
TEST_F(Drawing, PiecesOfAnAreaStandAlone) {
  constexpr std::array x = {1.0F, 9.0F, 9.0F, 7.0F, 7.0F, 3.0F, 3.0F, 1.0F},
                       y = {-5.0F, -5.0F, 5.0F, 5.0F, -2.0F, -2.0F, 5.0F, 5.0F};
  beginInWindow({0, 10, 0, 10}, 1);
  POLY(x, y, 1);
  // Fill 1 got both legs between one pair of 8.11 orders, joined along the edge y = 0; fill 2 gets
  // a pair of its own for each leg.
  POLY(x, y, 2);
  ENDPIC();
  const Orders right = {"5.1 9 0 0", "5.3 9 5 0", "5.3 7 5 0", "5.3 7 0 0", "5.3 9 0 0"},
               left = {"5.1 3 0 0", "5.3 3 5 0", "5.3 1 5 0", "5.3 1 0 0", "5.3 3 0 0"};
  Orders expected = {"4.11 10 5 10 5 1 0.5", "10 1", "8.11 1"};
  const auto add = [&](const Orders& more) {
    expected.insert(expected.end(), more.begin(), more.end());
  };
  add(right);
  add({"5.1 3 0 0", "5.3 3 0 0"});  // a line there for devices that pass over the move
  // The first order of the left leg is skipped, as the joining line has just led to (3, 0).
  add({left.begin() + 1, left.end()});
  add({"5.1 9 0 0", "5.3 9 0 0", "8.11 0", "8.11 2"});  // and back
  add(right);
  add({"8.11 0", "8.11 2"});
  add(left);
  add({"8.11 0", "10 0"});
  EXPECT_EQ(orders.texts(), expected);
}

// Two bars that reach into the window from the left and the right, and are joined outside.
TEST_F(Drawing, NothingIsHatchedBetweenThePiecesOfAnArea) {
  constexpr std::array x = {-5.0F, 4.0F,  4.0F,   -5.0F,  -5.0F, 105.0F, 105.0F,
                            96.0F, 96.0F, 110.0F, 110.0F, -9.0F, -9.0F},
                       y = {2.0F, 2.0F, 3.0F, 3.0F,   110.0F, 110.0F, 8.0F,
                            8.0F, 7.0F, 7.0F, 120.0F, 120.0F, 2.0F};
  // Without the flag for filling patterns the kernel has to draw the hatch lines itself; the
  // second picture below has it set.
  KRNSTA.device.current().flags = trueColour;
  beginInWindow({0, 100, 0, 100}, 1);  // lines 1 apart
  POLY(x, y, 6);                       // 0 degrees
  ENDPIC();
  KRNSTA.device.current().flags = trueColour | fillsPatterns | prefersPatterns;
  BGNPIC(2);
  POLY(x, y, 4);
  ENDPIC();
  const Orders sent = orders.texts();
  const auto second = std::ranges::find(sent, "10 2");
  // Each bar is 1 high and so gets one line, on its upper edge: y = 8 on the right and y = 3 on
  // the left. The lower edges at 7 and 2 get none, and no line runs through the gap from 4 to 96.
  EXPECT_EQ(Orders(sent.begin() + 3, sent.begin() + 8),
            (Orders{"5.1 96 8 0", "5.3 100 8 0", "5.1 4 3 0", "5.3 0 3 0", "10 0"}));
  const auto isMove = [](const std::string& order) { return order.starts_with("5.1 "); };
  EXPECT_EQ(std::count_if(second, sent.end(), isMove), 3) << "to each piece, and back";
}

TEST_F(Drawing, AnAreaThatIsNotClippedGoesToTheDeviceAsItIs) {
  BGNPIC(1);
  LINE(0, 0, 0);
  // Leaves style 3 behind; the area sets it back to 1 for its outline, after the move to its first
  // corner.
  LINE(1, 1, 3);
  POLY(std::array{4.0F, 14.0F, 14.0F}, std::array{2.0F, 2.0F, 6.0F}, 2);
  ENDPIC();
  EXPECT_EQ(orders.texts(),
            (Orders{"10 1", "5.1 0 0 0", "8.1 3", "5.3 1 1 0", "8.11 2", "5.1 4 2 0", "8.1 1",
                    "5.3 14 2 0", "5.3 14 6 0", "5.3 4 2 0", "8.11 0", "10 0"}));
}

TEST_F(Drawing, NamesLeftOpenAreClosedWithThePicture) {
  BGNPIC(5);
  // Ten names can be open at once, so the eleventh is refused and sends nothing.
  for (int name = 1; name <= 11; ++name) BGNNAM(name);
  for (int name = 1; name <= 8; ++name) ENDNAM();
  BGNPIC(6);  // closes picture 5
  ENDPIC();
  const Orders drawn = orders.texts();
  // In order: the picture's start, ten names, eight ends, the two ends that BGNPIC(6) adds, the
  // end of picture 5, and picture 6 with start and end.
  ASSERT_EQ(drawn.size(), 1 + 10 + 8 + 2 + 1 + 2U);
  EXPECT_EQ(drawn[10], "3 10");
  EXPECT_EQ(Orders(drawn.end() - 5, drawn.end()), (Orders{"3 0", "3 0", "10 0", "10 6", "10 0"}));
  // Too deep, a picture is open, names are open.
  const std::string told = report();
  for (const char* error : {"ERROR           21", "ERROR            7", "ERROR           16"}) {
    EXPECT_NE(told.find(error), std::string::npos) << error << "\n" << told;
  }
}

TEST_F(Drawing, ColoursGoToTheDeviceInOrdersOfThirtyNine) {
  const std::vector<float> red(40, 1.0F), green(40, 0.5F), blue(40, 0.0F);
  COTRGB(2, red, green, blue);
  // Index 9 was among the forty just defined; the new colour, pure red from hue 0, goes out as an
  // order of its own.
  COTHLS(9, std::array{0.0F}, std::array{0.5F}, std::array{1.0F});
  BGNPIC(1);
  COTIND(9);
  ENDPIC();
  std::string thirtyNine = "11.1 2", one = "11.1 41 255 127 0";
  for (int i = 0; i < 39; ++i) thirtyNine += " 255 127 0";
  EXPECT_EQ(orders.texts(), (Orders{thirtyNine, one, "11.1 9 255 0 0", "10 1", "11.0 9", "10 0"}));
}

TEST_F(Drawing, APlotterHasOnePenForEachOfEightColours) {
  // Without the flag for true colour the table holds pens: index 7 becomes blue with pen 20. Index
  // 9 is beyond the eight pens and falls back to 1, whose pen is still 0.
  KRNSTA.device.current().flags = 0;
  COTRGB(7, std::array{0.0F, 1.0F}, std::array{0.0F, 0.0F}, std::array{1.0F, 0.0F});
  BGNPIC(1);
  COTIND(7);
  COTIND(9);
  EXPECT_EQ(KRNSTA.picture.colour, 1);
  ENDPIC();
  EXPECT_EQ(orders.texts(), (Orders{"10 1", "8.3 20", "8.3 0", "10 0"}));
}

TEST_F(Drawing, AWindowSetWithinAPictureReachesTheDevice) {
  VPORT({0, 0.5F, 0, 1});
  BGNPIC(1);
  WINDW({0, 100, 0, 50});
  ENDPIC();
  // Character sizes follow the window until CSIZES sets them: 1.25 is an eightieth of the width
  // 100 and a fortieth of the height 50.
  EXPECT_FLOAT_EQ(KRNSTA.character.width, 1.25F);
  EXPECT_FLOAT_EQ(KRNSTA.character.height, 1.25F);
  CSIZES(0.5F, 1);
  // The valid x range is taken all the same, and the width set by CSIZES no longer follows it.
  WINDW({0, 10, 3, 3});  // no height: reported, the window in y stays
  EXPECT_FLOAT_EQ(KRNSTA.character.width, 0.5F);
  std::array<float, 6> bounds{};
  DATWIN(bounds);
  EXPECT_EQ(bounds, (std::array<float, 6>{0, 10, 0, 50, 0, 1}));
  float x = 0, y = 0, z = 0;
  // 0.25 is the middle of a viewport that ends at 0.5, hence x = 5 in the window from 0 to 10; y =
  // 25 is half of the kept 50.
  NDCWIN(0.25F, 0.5F, 0, x, y, z);
  EXPECT_EQ(x, 5);
  EXPECT_EQ(y, 25);
  EXPECT_EQ(orders.texts(),
            (Orders{"4.9 0.5 0.25 1 0.5 1 0.5", "10 1", "4.11 100 50 50 25 1 0.5", "10 0"}));
}

TEST_F(Drawing, SavedMatricesComeBackInReverseOrder) {
  KRNSTA.view.matrixActive = true;
  // Each depth is marked in one element of the matrix. The stack holds ten, so the eleventh is not
  // saved and the first ENDTRN brings back 10.
  for (int depth = 1; depth <= 11; ++depth) {
    KRNSTA.view.matrix[12] = static_cast<float>(depth);
    BGNTRN();
  }
  std::array<float, 16> matrix{};
  ENDTRN();
  SAVTRN(matrix);
  EXPECT_EQ(matrix[12], 10);
  // Only nine are left by now; the two calls too many leave the first matrix in place.
  for (int i = 0; i < 11; ++i) ENDTRN();
  SAVTRN(matrix);
  EXPECT_EQ(matrix[12], 1);
  IDEN();
  EXPECT_FALSE(KRNSTA.view.matrixActive);
}

TEST_F(Drawing, DeviceWindowsAreOrdersOfTheirOwn) {
  MOVDWI(2, 10, 20, 1, 4);
  NITDWI(3, 1, 0);
  // Moving window 2 did not select it; opening window 3 does.
  EXPECT_EQ(KRNSTA.device.current().window, 3);
  RDRDWI(2);
  EXPECT_EQ(orders.texts(), (Orders{"2.7 2 10 20 1 4", "2.0 3 1 0", "2.5 2"}));
}

constexpr std::array squareX = {0.0F, 4.0F, 4.0F, 0.0F}, squareY = {0.0F, 0.0F, 3.0F, 3.0F};

TEST_F(Drawing, AreasThatTheDeviceCannotFillGetHatchLines) {
  KRNSTA.device.current().flags = trueColour;
  WINDW({0, 100, 0, 100});  // lines 1 apart
  BGNPIC(1);
  // Lines stand at y = 3, 2 and 1 and run in turn to the right and to the left, which saves pen
  // travel; the lower edge at 0 gets none. The line that follows starts from the first corner, (0,
  // 0).
  POLY(squareX, squareY, 6);  // 0 degrees
  LINE(9, 9, 1);
  ENDPIC();
  EXPECT_EQ(orders.texts(), (Orders{"4.11 100 50 100 50 1 0.5", "10 1", "12.1 1", "5.1 0 3 0",
                                    "5.3 4 3 0", "5.1 4 2 0", "5.3 0 2 0", "5.1 0 1 0", "5.3 4 1 0",
                                    "5.1 0 0 0", "5.3 9 9 0", "10 0"}));
}

TEST_F(Drawing, HatchLinesOfADiagramStandAsOnTheDevice) {
  KRNSTA.device.current().flags = trueColour;
  WINDW({0, 0.125F, 0, 500e6F});  // strains and stresses
  BGNPIC(1);
  // The distance is a hundredth of the window's height, here 5e6, and not 1 in the units of the
  // axis. An area 12e6 high is therefore crossed at 1e7 and 5e6.
  POLY(std::array{0.0F, 0.125F, 0.125F, 0.0F}, std::array{0.0F, 0.0F, 12e6F, 12e6F}, 6);
  POLY(std::array{0.0F, 0.125F, 0.125F, 0.0F}, std::array{1e6F, 1e6F, 500e6F, 500e6F}, 5);
  ENDPIC();
  const Orders sent = orders.texts();
  EXPECT_EQ(Orders(sent.begin() + 3, sent.begin() + 7),
            (Orders{"5.1 0 1e+07 0", "5.3 0.125 1e+07 0", "5.1 0.125 5e+06 0", "5.3 0 5e+06 0"}));
  // From corner to corner there are 1.41 widths.
  EXPECT_NEAR(static_cast<double>(sent.size()), 9 + 2 * 141, 4);
}

TEST_F(Drawing, AFarOffCornerTakesNoEndlessHatch) {
  KRNSTA.device.current().flags = trueColour;
  BGNPIC(1);
  POLY(std::array{0.0F, 1.0F, 1e30F}, std::array{0.0F, 0.0F, 1e30F}, 6);
  ENDPIC();
  // Lines at the usual distance up to 1e30 would never end, so the number of orders must have a
  // bound.
  EXPECT_LT(orders.texts().size(), 1000U);
}

TEST_F(Drawing, DefinitionsOfFillsGoToADeviceOnce) {
  KRNSTA.device.current().flags = trueColour | fillsPatterns | prefersPatterns;
  BGNPIC(1);
  // Definition 11.2 is sent with this area and not with the next, which repeats only 12.1 2 and
  // the outline although it is called by another number.
  POLY(squareX, squareY, 12);  // the same as 4
  POLY(squareX, squareY, 4);
  ENDPIC();
  const Orders outline = {"8.11 4",    "5.1 0 0 0", "5.3 4 0 0", "5.3 4 3 0",
                          "5.3 0 3 0", "5.3 0 0 0", "5.3 0 0 0", "8.11 0"};
  Orders expected = {"10 1", "12.1 2", "11.2 4 2 2 0 1 0 1"};
  expected.insert(expected.end(), outline.begin(), outline.end());
  expected.push_back("12.1 2");
  expected.insert(expected.end(), outline.begin(), outline.end());
  expected.push_back("10 0");
  EXPECT_EQ(orders.texts(), expected);
}

TEST_F(Drawing, ARasterDeviceGetsThePixelsOfThePattern) {
  KRNSTA.device.current().flags = trueColour | drawsPixels | prefersPatterns;
  // The device has 511 by 511 pixels.
  WINDW({0, 511, 0, 511});
  BGNPIC(1);
  // One unit is one pixel here. Each row has five pixels from x = -2, and the cells repeat every
  // four, so a row begins with its third cell: 1000 gives 0 0 1 0 0, and 0101 gives 0 1 0 1 0. The
  // lower edge, row 1, is left out.
  POLY(std::array{-2.0F, 3.0F, 3.0F, -2.0F}, std::array{1.0F, 1.0F, 3.0F, 3.0F}, 6);
  ENDPIC();
  // Rows 3 and 2 are the first and second row of the cells 1000 0101 0010 0000.
  EXPECT_EQ(orders.texts(),
            (Orders{"4.11 511 255.5 511 255.5 1 0.5", "10 1", "12.1 2", "12.0 1",
                    "11.6 -2 3 0 0 1 0 0", "11.6 -2 2 0 1 0 1 0", "12.0 0", "10 0"}));
}

TEST_F(Drawing, ADeviceWithoutRasterGetsTheOutlineOfAPattern) {
  KRNSTA.device.current().flags = trueColour | prefersPatterns;
  BGNPIC(1);
  // Nothing here can show the pattern, so fill 2 takes its place and no definition is sent.
  POLY(squareX, squareY, 9);
  ENDPIC();
  EXPECT_EQ(orders.texts(), (Orders{"10 1", "12.1 2", "8.11 2", "5.1 0 0 0", "5.3 4 0 0",
                                    "5.3 4 3 0", "5.3 0 3 0", "5.3 0 0 0", "8.11 0", "10 0"}));
}

TEST(Colours, HueAndPens) {
  EXPECT_FLOAT_EQ(HLSVAL(0, 1, 30), 0.5F);
  EXPECT_FLOAT_EQ(HLSVAL(0, 1, 120), 1);
  EXPECT_FLOAT_EQ(HLSVAL(0, 1, 210), 0.5F);
  // One turn is added: -90 counts as 270, where the curve is at its lower level.
  EXPECT_FLOAT_EQ(HLSVAL(0, 1, -90), 0);
  EXPECT_EQ(RGBPEN(200, 100, 10), 50);
  // The limits of the steps: 128 is the lowest red and blue that count as full, 63 the highest
  // green that counts as none, which makes magenta.
  EXPECT_EQ(RGBPEN(128, 63, 128), 10);
  // Blue with a middle green is not in the table and so gets 0.
  EXPECT_EQ(RGBPEN(0, 100, 255), 0);
  EXPECT_EQ(RGBPEN(0, 0, 0), 100);
}

}  // namespace
}  // namespace quandel
