// Views of a model in the picture window: directions, zooming, dragging, and what is read back.
#include "graphics/picwin/views.h"

#include <gtest/gtest.h>

#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/position_readout.h"
#include "graphics/picwin/segment_boxes.h"
#include "graphics/plov.h"
#include "testing/drawn_orders.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

// The tolerance is in model units and leaves room for the single precision of the matrices.
void expectPoint(const SpaceVector<double>& point, double x, double y, double z) {
  constexpr double tolerance = 2e-3;
  EXPECT_NEAR(point[0], x, tolerance);
  EXPECT_NEAR(point[1], y, tolerance);
  EXPECT_NEAR(point[2], z, tolerance);
}

// Three views along x with z up, so that y points to the right; the model is a box of
// 3 x 4 x 12, whose diagonal is 13.
class ModelViewing : public testing::Test {
 protected:
  // Declared first, so typed input and captured output are in place before the constructor body
  // runs.
  TypedInput input{{}};

  ModelViewing() {
    PLOV();
    PICSTA(screenDevice, std::array{1.0F, 0.0F, 0.0F, 1.0F, 0.0F, 0.0F, 1.0F, 0.0F, 0.0F}, {}, {},
           std::array{3, 3, 3}, {});
    NITVEW(std::array{3, 3, 3});
    useOneViewport();
  }
  // Viewport 1 is 0.8 wide and high; 2 and 3 lie side by side in its lower half and share the edge
  // x = 0.5. Only 1 is shown at first, so it alone can be hit.
  static void useOneViewport() {
    VWPTAB.areas[1] = {0.1F, 0.9F, 0.1F, 0.9F};
    VWPTAB.areas[2] = {0.1F, 0.5F, 0.1F, 0.5F};
    VWPTAB.areas[3] = {0.5F, 0.9F, 0.1F, 0.5F};
    VWPTAB.isShown = {};
    VWPTAB.isShown[1] = true;
  }
  // Two opposite corners are enough for the box, whose centre is (1.5, 2, 6). No drawing is
  // needed, because FITVEW reads only the extents.
  static void showModel() {
    MODELVIEWS.extents.add({0, 0, 0});
    MODELVIEWS.extents.add({3, 4, 12});
    FITVEW();
  }
  static void openPlotFile() {
    setDeviceOption(1, OpenOutFile("/dev/null"));
    DSPSEL(95);
    INIDEV();
    // Set again after INIDEV, so that the positions typed in the tests refer to the same areas.
    useOneViewport();
  }
  // A screen on which viewport 1 is the whole picture window, but for the margin.
  static void openScreen() {
    // The skip leaves only this helper, so each test that calls it has to ask IsSkipped itself.
    if (!openMemoryDisplay({{0, 0, 1024, 768}, 96}, {})) GTEST_SKIP() << displayProblem();
    WINSIZ(1);
    ASSERT_TRUE(CMDWINSTATE.active);
    VWPTAB.isShown[1] = true;
    // The pixel sums in the tests rest on this width: 561 pixels are 560 steps across the surface.
    ASSERT_EQ(WSSTAT.at(pictureWindow).width, 561);
  }
  // Only queues the event. A test queues a whole gesture first and then calls the routine that
  // consumes it.
  static void happens(WindowEvent::Kind kind, Point at, int value = 1) {
    WSSTAT.events.push_back({pictureWindow, {kind, at, value}});
  }
};

TEST_F(ModelViewing, DirectionsBecomeRotations) {
  struct Case {
    SpaceVector<float> direction;
    int up;
    SpaceVector<float> right, above;  // on the screen
  };
  // The cases cover a level view, a direction that is not of unit length, one along the up axis,
  // and two with a negative axis up.
  for (const Case& c : std::vector<Case>{{{1, 0, 0}, 3, {0, 1, 0}, {0, 0, 1}},
                                         {{0, 3, 4}, 3, {-1, 0, 0}, {0, -0.8F, 0.6F}},
                                         {{0, 0, 1}, 3, {0, 1, 0}, {-1, 0, 0}},
                                         {{2, 0, 0}, -1, {0, 0, -1}, {0, 1, 0}},
                                         {{0, 1, 0}, -3, {1, 0, 0}, {0, 0, -1}}}) {
    TransformMatrix m;
    // With tolerance 0 the case along the up axis still takes the substitute, because its cross
    // product is exactly 0 and the comparison includes equality.
    ASSERT_TRUE(AXONY(c.direction, 0, c.up, m));
    for (std::size_t axis = 0; axis < 3; ++axis) {
      EXPECT_FLOAT_EQ(m[4 * axis], c.right[axis]) << c.up << " " << axis;
      EXPECT_FLOAT_EQ(m[4 * axis + 1], c.above[axis]) << c.up << " " << axis;
      EXPECT_FLOAT_EQ(m[4 * axis + 2], unit(c.direction)[axis]) << c.up << " " << axis;
    }
  }
  SETVEW(1, {0, 0, 0}, 3);  // refused: the view stays
  EXPECT_TRUE(input.output.has("DIRECTION IS ZERO"));
  EXPECT_EQ(PICLAYER.views[0].direction, (SpaceVector<float>{1, 0, 0}));
}

TEST_F(ModelViewing, TheModelFillsTheViewportsWhateverTheDirection) {
  // Nothing has been added to the extents, so the view keeps size 0.
  FITVEW();
  EXPECT_EQ(PICLAYER.views[0].size, 0);
  showModel();  // a cube of 14.3 around (1.5, 2, 6) is 0.8 wide
  expectPoint(modelPoint(1, {0.5F, 0.5F}), 1.5, 2, 6);
  // From the middle to the right edge is 0.4, or 0.4 * 14.3 / 0.8 = 7.15 units, and 2 + 7.15 =
  // 9.15.
  expectPoint(modelPoint(1, {0.9F, 0.5F}), 1.5, 9.15, 6);
  // Viewport 3 is 0.4 wide, so the same cube is drawn at half the scale; its corner lies 7.15
  // units left of and above the centre.
  expectPoint(modelPoint(3, {0.5F, 0.5F}), 1.5, -5.15, 13.15);  // its upper left corner
  // A new direction leaves the scaling alone. Seen from z the upward direction is -x, so the top
  // edge is at 1.5 - 7.15 = -5.65.
  SETVEW(1, {0, 0, 1}, 3);
  expectPoint(modelPoint(1, {0.5F, 0.9F}), -5.65, 2, 6);
}

TEST_F(ModelViewing, TypedPositionsZoom) {
  EXPECT_EQ(ZOMTWO(1), nothingDisplayed);
  EXPECT_TRUE(input.output.has("PLEASE DISPLAY FIRST."));
  openPlotFile();
  showModel();
  input.type({"0.3 0.3 0.7 0.5"});  // half as wide as the viewport
  EXPECT_EQ(ZOMTWO(1), 0);
  EXPECT_FLOAT_EQ(PICLAYER.views[0].size, 7.15F);
  // The square lies around (0.5, 0.4), which is 0.1 below the middle of the viewport, so only z
  // changes.
  expectPoint(modelPoint(1, {0.5F, 0.5F}), 1.5, 2, 6 - 0.1 * 14.3 / 0.8);
  input.type({"0.3 0.3 0.7 0.5"});
  EXPECT_EQ(ZOMTWO(2), 0);
  // Zooming out with the same positions doubles 7.15 again.
  EXPECT_FLOAT_EQ(PICLAYER.views[0].size, 14.3F);
  EXPECT_TRUE(MODELVIEWS.isZoomed[1]);

  VWPTAB.isShown[1] = false;
  VWPTAB.isShown[2] = VWPTAB.isShown[3] = true;
  struct Case {
    std::string typed;
    int status;
    std::string message;
  };
  for (const Case& c :
       std::vector<Case>{{"0.95 0.3 0.7 0.4", outsideViewports,
                          "CROSS-HAIR INDICATED POINT OUTSIDE CURRENT VIEWPORT"},
                         {"0.2 0.3 0.7 0.4", differentViewports, "BE INSIDE SAME VIEWPORT."},
                         {"0.2 0.3 0.2 0.3", positionsCoincide, "DEGENERATE TO ONE POINT"}}) {
    TypedInput typed({c.typed});
    EXPECT_EQ(ZOMTWO(1), c.status) << c.typed;
    EXPECT_TRUE(typed.output.has(c.message)) << typed.output.text();
    EXPECT_EQ(QINSTATE.ECHOLN, "") << c.typed;  // all four can be typed again
  }
  TypedInput typed({"0.2 .."});
  EXPECT_EQ(ZOMTWO(1), 0);
  // View 2 still has the size from FITVEW: the zooms of view 1, the refusals and the ended entry
  // left it alone.
  EXPECT_FLOAT_EQ(PICLAYER.views[1].size, 14.3F);
}

TEST_F(ModelViewing, ThePointerZoomsToABoxOrToTwoClicks) {
  using enum WindowEvent::Kind;
  openScreen();
  if (IsSkipped()) return;
  showModel();
  happens(Press, {140, 140});
  happens(Release, {420, 420});  // half of the surface; the viewport has 0.998 of it
  EXPECT_EQ(ZOMTWO(3), 0);
  EXPECT_NEAR(PICLAYER.views[0].size, 14.3 * 280 / 560 / 0.998, 1e-3);
  const float size = PICLAYER.views[0].size;
  // Each click is pressed and released on the same pixel, and the two mark the corners of the box
  // above, so zooming out undoes that zoom.
  for (const Point at : {Point{140, 140}, Point{420, 420}}) {
    happens(Press, at);
    happens(Release, at);
  }
  EXPECT_EQ(ZOMTWO(4), 0);
  EXPECT_NEAR(PICLAYER.views[0].size, 14.3, 1e-3);
  EXPECT_LT(size, PICLAYER.views[0].size);
  happens(Press, {10, 10}, 2);  // the right button ends it
  happens(Release, {10, 10}, 2);
  EXPECT_EQ(ZOMTWO(3), 0);
  // The ended zoom answers 0 like a successful one; only the unchanged size tells them apart.
  EXPECT_NEAR(PICLAYER.views[0].size, 14.3, 1e-3);
  // Repeated pointer zooms must not list the alternatives window again.
  EXPECT_TRUE(std::ranges::count(WSSTAT.inputWindows, alternativesWindow) == 1);
}

TEST_F(ModelViewing, DraggingMovesAndTurnsTheModel) {
  using enum WindowEvent::Kind;
  openScreen();
  if (IsSkipped()) return;
  ROTDRG();  // nothing to turn yet
  showModel();
  // A move before the button is pressed must not count: the expected shift is just the 56 pixels
  // from 280 to 336.
  happens(Move, {5, 5});
  happens(Press, {280, 280});
  happens(Move, {336, 280});
  happens(Release, {336, 280});
  ZOMDRG();
  // What was in the middle is 56 pixels farther to the right now.
  expectPoint(modelPoint(1, {0.5F, 0.5F}), 1.5, 2 - 14.3 * 56 / 560 / 0.998, 6);

  happens(Press, {280, 280});
  // The step in between must not be counted twice; the turn corresponds to the 115 pixels from the
  // press to the last position.
  happens(Move, {300, 280});
  happens(Move, {395, 280});  // 115 pixels are 90.4 degrees
  happens(Resized, {}, 0);    // ends it, and is left for the command window
  ROTDRG();
  const SpaceVector<float>& direction = PICLAYER.views[0].direction;
  EXPECT_NEAR(direction[0], 0, 0.01);  // x, which was in front, points to the right
  EXPECT_NEAR(direction[1], -1, 0.01);
  EXPECT_NEAR(direction[2], 0, 0.01);
  ASSERT_EQ(WSSTAT.events.size(), 1U);
  EXPECT_EQ(WSSTAT.events.front().event.kind, Resized);
  // The outline is gone.
  const Canvas& picture = *windowCanvas(WSSTAT.at(pictureWindow).window);
  // Row 280 passes through the point where the drag began, so a leftover of the outline would show
  // there as a pixel that is not black.
  for (int x = 0; x < picture.width(); ++x) {
    ASSERT_EQ(picture.at({x, 280}), (Colour{0, 0, 0})) << x;
  }
}

TEST_F(ModelViewing, MarkedPositionsBecomeCoordinates) {
  SCLTRN(8, {10, 20, 30}, 1);  // 0.1 a unit
  std::vector<std::string> lines;
  // The corners of viewport 1, each 0.4 from its middle and so 4 units from (20, 30) in y and z.
  // The last line expected equals the mean of the four.
  const std::array x = {0.1F, 0.9F, 0.9F, 0.1F}, y = {0.1F, 0.1F, 0.9F, 0.9F};
  EXPECT_EQ(CRDTXT(x, y, lines), 0);
  EXPECT_EQ(lines, (std::vector<std::string>{"4", "10.0                16.0                26.0",
                                             "10.0                24.0                26.0",
                                             "10.0                24.0                34.0",
                                             "10.0                16.0                34.0",
                                             "10.0                20.0                30.0"}));
  // The positions are (17, 27) and (20, 31) in y and z; their differences 3 and 4 give the
  // distance 5.
  EXPECT_EQ(DISTXT({{{0.2F, 0.2F}, {0.5F, 0.6F}}}, lines), 0);
  EXPECT_EQ(lines,
            (std::vector<std::string>{"10.0                17.0                27.0",
                                      "10.0                20.0                31.0",
                                      "0.0                 3.0                 4.0", "5.0"}));
  EXPECT_EQ(CRDTXT(std::span(x).first(2), y, lines), wrongPointCount);
  // A refusal also has to empty the lines left by the call before.
  EXPECT_EQ(DISTXT({{{0.2F, 0.2F}, {0.95F, 0.6F}}}, lines), outsideViewports);
  EXPECT_TRUE(lines.empty());
}

TEST_F(ModelViewing, SegmentsHaveBoxes) {
  SCLTRN(8, {0, 0, 0}, 1);
  beginSegment(1, 7);
  addToSegment({1, 2, 3});
  addToSegment({-1, 4, 0});
  endSegment();
  addToSegment({99, 99, 99});  // belongs to none
  beginSegment(2, 7);
  endSegment();  // without a point
  EXPECT_FALSE(segmentOnScreen(2, 7));
  // Adding points to a segment does not touch the extents; after segmentOnScreen has found the box
  // of segment 1, they are expected to hold it.
  EXPECT_FALSE(MODELVIEWS.extents.isKnown());
  const auto place = segmentOnScreen(1, 7);  // y 2 to 4 to the right, z 0 to 3 up
  ASSERT_TRUE(place);
  EXPECT_FLOAT_EQ(place->left, 0.7F);
  EXPECT_FLOAT_EQ(place->right, 0.9F);
  EXPECT_FLOAT_EQ(place->bottom, 0.5F);
  EXPECT_FLOAT_EQ(place->top, 0.8F);
  EXPECT_EQ(MODELVIEWS.extents.most, (SpaceVector<float>{1, 4, 3}));

  beginSegment(3, 7);
  addSegmentBox(1, 7);
  addToSegment({0, 0, 9});
  endSegment();
  // The open segment takes over the box of segment 1, and its own point only raises z from 3 to 9.
  EXPECT_EQ(SEGMENTBOXES.boxes.at({3, 7}).most, (SpaceVector<float>{1, 4, 9}));
  // Beginning a segment again drops its old box; otherwise the least corner would stay at (-1, 2,
  // 0).
  beginSegment(1, 7);  // anew
  addToSegment({5, 5, 5});
  endSegment();
  EXPECT_EQ(SEGMENTBOXES.boxes.at({1, 7}).least, (SpaceVector<float>{5, 5, 5}));
  clearSegments();
  EXPECT_FALSE(segmentOnScreen(1, 7));
}

TEST_F(ModelViewing, LinesEndAtTheEdgeOfTheViewport) {
  VWPTAB.areas[1] = {0, 1, 0, 1};
  // One unit is as long as the viewport is wide, and the centre falls on its middle, so no
  // conversion is needed to read the orders.
  SCLTRN(1, {0, 0.5F, 0.5F}, 1);  // y and z are the coordinates in the picture
  DrawnOrders orders;
  BGNPIC(1);
  drawModelPoint(0, 0.5F, 0.5F, 0);
  drawModelPoint(0, 1.5F, 0.5F, 1);   // leaves
  drawModelPoint(0, 1.5F, 1.5F, 1);   // outside
  // Both ends lie outside, so a test of the ends alone would lose the visible piece. The line
  // falls by 2 for each 1 to the left.
  drawModelPoint(0, 0.5F, -0.5F, 1);  // passes through the corner region: (1, 0.5) to (0.75, 0)
  drawModelPoint(0, 0.5F, 0.25F, 1);  // comes in
  ENDPIC();
  std::vector<std::string> positions;
  for (const std::string& order : orders.texts()) {
    if (order.starts_with("5.")) positions.push_back(order);
  }
  EXPECT_EQ(positions, (std::vector<std::string>{"5.1 0.5 0.5 0", "5.3 1 0.5 0", "5.1 1 0.5 0",
                                                 "5.3 0.75 0 0", "5.1 0.5 0 0", "5.3 0.5 0.25 0"}));
  // The extents take the points as given, before clipping, so that a later FITVEW can bring in
  // what was cut off.
  EXPECT_EQ(MODELVIEWS.extents.most, (SpaceVector<float>{0, 1.5F, 1.5F}));
}

}  // namespace
}  // namespace quandel
