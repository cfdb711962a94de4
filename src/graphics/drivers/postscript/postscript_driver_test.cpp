// PostScript files: what stands in them, worked out by hand, and what a viewer makes of it.
//
// The window has the size of the picture in device units, so that user coordinates are device
// units.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "testing/shown_picture.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

// Options count when the device is started, so a test sets them before begin(). The file is read
// back after end(), when the bounding box in the header has been filled in.
class PostScriptFile : public TemporaryFolder {
 protected:
  PostScriptFile() {
    PLOV();
    handle = OpenOutFile("plot.ps");
    setDeviceOption(1, handle);
  }
  // The shorter side of A4 inside the usual margins is 555 points, or 2312 units of 1/300 inch, so
  // this window makes one user unit one device unit.
  void begin() {
    NITDEV(90);
    WINDW({0, 2312, 0, 2312});
    BGNPIC(1);
  }
  // Releasing the device writes the trailer, so it comes before closing. That CloseFd succeeds
  // shows that the driver left the handle open for the caller.
  void end() {
    ENDPIC();
    RLSDEV(90);
    EXPECT_EQ(CloseFd(handle), 0);
  }
  // The file from the first line that begins so.
  static Lines linesFrom(const std::string& first) {
    std::istringstream file(read("plot.ps"));
    Lines lines;
    for (std::string line; std::getline(file, line);) {
      if (!lines.empty() || line.starts_with(first)) lines.push_back(line);
    }
    return lines;
  }
  // What was drawn on the only page, without the attributes that every picture begins with.
  Lines drawn() {
    // Closes the file, so a test calls it once, as its last step. The width is the last attribute
    // written when a picture begins, which is why the drawing starts on the line after it.
    end();
    Lines lines = linesFrom("1.5 SlW");
    const auto pageEnd = std::find(lines.begin(), lines.end(), "PgEnd");
    EXPECT_NE(pageEnd, lines.end());
    return {lines.begin() + 1, pageEnd};
  }
  // As it stands in the header.
  static std::string boundingBox() {
    // The driver pads the line with blanks to have room for the numbers, and they are cut off
    // here. Had it failed to fill them in, this would give "(atend)".
    const std::string start = "%%BoundingBox: ", line = linesFrom(start).front();
    return line.substr(start.size(), line.find_last_not_of(' ') + 1 - start.size());
  }
  int handle = 0;
};

// The first point is reached with mode 0, a move; the mode of the others is their line type.
void polyline(const std::vector<std::array<float, 2>>& points, int mode = 1) {
  for (std::size_t i = 0; i < points.size(); ++i)
    LINE(points[i][0], points[i][1], i == 0 ? 0 : mode);
}

TEST_F(PostScriptFile, HasHeaderPagesAndTrailer) {
  begin();
  polyline({{100, 200}, {1000, 500}});
  ENDPIC();
  // Starts a second page without ending the document. Its attributes are written again although
  // nothing changed, because startPage forgets them.
  CLRDEV(90, 1);
  BGNPIC(2);
  end();
  const Lines header = linesFrom("%!");
  EXPECT_EQ(header[0], "%!PS-Adobe-2.0 EPSF-1.2");
  EXPECT_EQ(header[2], "%%Creator: KAVEL(PLOV-F)");
  // 816 is the lower margin of 25 plus the 791 points that the long side of A4 keeps between its
  // margins.
  EXPECT_EQ(header[10], "/PgSta{/pvag save def 20 816 translate -90 rotate");
  EXPECT_EQ(header[11], "0.24 dup scale}def/PgEnd{pvag restore showpage}def");
  // Without option 5 a pixel is 2 units wide, which makes 150 to the inch.
  EXPECT_EQ(header[92], "/PxR 300 150 div def");
  EXPECT_EQ(header[122], "%%EndProlog");
  // The turned page: x 100 to 1000 lies 24 to 240 points below 816, y 200 to 500 48 to 120 right
  // of 20; the line is 0.36 points wide.
  EXPECT_EQ(boundingBox(), "67 575 141 793");
  EXPECT_EQ(linesFrom("%%Page: "),
            (Lines{"%%Page: ? 1", "PgSta", "0 SlC 0 SlJ 2.613 SmL", "0 Gv", "Lt1", "1.5 SlW",
                   "100 200 PvS", "1 900 300 1 PvV", "PgEnd", "%%Page: ? 2", "PgSta",
                   "0 SlC 0 SlJ 2.613 SmL", "0 Gv", "Lt1", "1.5 SlW", "PgEnd", "%%Trailer",
                   "Pv$End Pv$Ps restore", "%%Pages: 2"}));
}

TEST_F(PostScriptFile, OptionsChooseThePaper) {
  struct Case {
    std::array<int, 9> options;  // 2 to 10
    const char* pageStart;
    float width;  // by the shorter side
  };
  // A3 landscape: 1190 - 50 = 1140 points, so the origin is at 25 + 1140 = 1165 and the width is
  // 1140 / 801. The square of 100 mm with margins of 25 mm: 283 - 2 * 71 = 141, and 71 + 141 =
  // 212. The last two cases leave no room and fall back to A4 landscape, the huge margin taking
  // its harmless neighbour with it.
  for (const Case& paper :
       {Case{{0, 0, 1}, "/PgSta{/pvag save def 20 25 translate", 1},              // A4
        Case{{0, 0, 2}, "/PgSta{/pvag save def 20 1165 translate -90", 1.4232F},  // A3
        Case{{0, 0, 0, 0, 100, 100, 25, 25}, "/PgSta{/pvag save def 71 212 ", 1},
        Case{{0, 0, 0, 0, 10, 10}, "/PgSta{/pvag save def 20 816 ", 1.4252F},  // less than margins
        Case{{0, 0, 0, 0, 0, 0, 2000000000, 1}, "/PgSta{/pvag save def 20 816 ", 1.4252F}}) {
    setDeviceOption(1, handle);
    for (int option = 2; option <= 10; ++option) {
      setDeviceOption(option, paper.options[option - 2]);
    }
    // All these documents go into one file, so each search starts where the file ended before.
    const std::size_t before = read("plot.ps").size();
    NITDEV(90);
    std::array<float, 2> shape{};
    DATDEV({}, shape);
    RLSDEV(90);
    EXPECT_NE(read("plot.ps").find(paper.pageStart, before), std::string::npos) << paper.pageStart;
    EXPECT_NEAR(shape[0], paper.width, 0.0001) << paper.pageStart;
  }
}

TEST_F(PostScriptFile, LinesAreStepsTheLastOneFirst) {
  begin();
  // Places are rounded to tenths and steps are taken between the rounded ones: 250.06 becomes
  // 250.1, and 250.1 - 300 gives -49.9, so errors don't add up along the line.
  polyline({{100, 100}, {200, 100}, {200, 300}, {150.04F, 250.06F}});
  // Starts relative to the end of the line before: 10 - 150 = -140 and 20 - 250.1 = -230.1.
  polyline({{10, 20}, {30, 20}});
  COTIND(2);
  // Drawn 1.5 long around its place: it starts at 5 - 0.75 = 4.25, written as 4.3.
  polyline({{5, 5}, {5, 5}});  // a dot as wide as the line
  polyline({{50, 5}, {50, 6}});
  polyline({{5, 50}, {6, 90}});
  EXPECT_EQ(drawn(), (Lines{"100 100 PvS", "0 -50 -49.9 0 200 100 0 3 PvV",
                            "1 20 0 1 -140 -230.1 PvR", "0.3 Gv", "4.3 5 PvS", "0 1.5 0 1 PvV",
                            // 1 long, drawn 1.4: both ends go 0.2 outwards
                            "0 0 1.4 1 44.2 -0.2 PvR", "1 1 40 1 -45 43.8 PvR"}));
}

// Each step is 1 to the right, so counting "1 0 " counts the steps. All 700 must be there, none
// lost or doubled where the line is split in two.
TEST_F(PostScriptFile, LongLinesGoOnWithoutANewStart) {
  begin();
  LINE(0, 0, 0);
  for (int i = 1; i <= 700; ++i) LINE(static_cast<float>(i), 0, 1);
  int starts = 0, strokes = 0, steps = 0;
  for (const std::string& line : drawn()) {
    starts += line.ends_with("PvS");
    strokes += line.starts_with("1 1 0");
    for (std::size_t at = 0; (at = line.find("1 0 ", at)) != std::string::npos; at += 4) ++steps;
  }
  EXPECT_EQ(starts, 2) << "a new one after more than 500 points";
  EXPECT_EQ(strokes, 2);
  EXPECT_EQ(steps, 700);
}

TEST_F(PostScriptFile, AttributesAreWrittenWhenTheyChange) {
  begin();
  polyline({{10, 10}, {50, 10}}, 2);
  polyline({{10, 20}, {50, 20}}, 5);
  polyline({{10, 30}, {50, 30}}, 1);
  ORDATR(8, 2, 255);
  ORDATR(12, 3, 2);                   // dashes of a fifth of their length
  polyline({{10, 40}, {90, 40}}, 3);  // wider than the distance of its dots
  // 64 / 128 of the usual 1.5 units is 0.75.
  ORDATR(8, 2, 64);
  polyline({{10, 50}, {90, 50}}, 6);
  EXPECT_EQ(drawn(), (Lines{"1 SlC", "10 10 PvS", "40 0 1 Pv2", "0 SlC", "5 30 Ldef", "10 20 PvS",
                            "1 40 0 1 PvV", "Lt1", "10 30 PvS", "1 40 0 1 PvV", "12 SlW",
                            "3 12 Ldef", "10 40 PvS", "1 80 0 1 PvV", "0.75 SlW", "4 3 Ldef",
                            "10 50 PvS", "1 80 0 1 PvV"}));
}

// The round cap that the dots needed is still in force during the patterned area and is taken back
// only before the second one.
TEST_F(PostScriptFile, AreasAreFilledWhateverTheLineBefore) {
  begin();
  polyline({{10, 10}, {50, 10}}, 2);
  // The path starts at the second corner, (16, 0), and steps up, left and down from there.
  POLY(std::array{0.0F, 16.0F, 16.0F, 0.0F}, std::array{0.0F, 0.0F, 16.0F, 16.0F}, 3);
  POLY(std::array{0.0F, 30.0F, 0.0F}, std::array{0.0F, 0.0F, 20.0F}, 1);
  EXPECT_EQ(drawn(), (Lines{"1 SlC", "10 10 PvS", "40 0 1 Pv2", "0 <7f00817f> 4 UdP", "16 0 PvS",
                            // the first corner closes the area and arrives twice
                            "0 0 0 0 -16 -16 0 0 16 4 PvP", "ClP 5 0 20 0 2 11 Fudf", "0 SlC",
                            "30 0 PvS", "1 0 -20 -30 20 2 PvP"}));
}

TEST_F(PostScriptFile, TextsAreFittedIntoTheirBox) {
  SOFCHA(0);
  CSIZES(20, 40);
  CFONT(1);
  begin();
  LINE(100, 50, 0);
  // Eight letters of 20 units each, so the next text starts at 100 + 160 = 260. Brackets and the
  // backslash are special in PostScript strings or stand for national letters here, and come out
  // escaped or as octal codes.
  CHARC("a(b)\\ [|");
  CHARC("on");
  ORDGEN(5, 9, {300, 90, 0});
  ORDGEN(5, 5, {340, 50, 0});
  TXTORD(7, 1, "no");  // without a move: where the letters before it ended
  CSIZES(0.5F, 40);
  // Nothing is drawn, but the place moves on: 16 letters of 0.5 units lead from 300 to 308, where
  // the last text stands.
  CHARC("too small to see");
  CSIZES(20, 40);
  // In this language the same bracket stays a bracket.
  CLANG(1);
  CHARC("[");
  // Letters 14 wide and 20 high: 14 x 1.37174 / 0.7 and 20 x 1.37174.
  EXPECT_EQ(drawn(), (Lines{"/Helvetica /PfB 1 Cfont", "[27.43 0 0 27.43 0 0] 1 Sfont",
                            "(a\\(b\\)\\330 \\306\\370) 0 100 50 GtX", "(on) 0 260 50 GtX",
                            "(no) 0 0 Gtx2", "([) 0 308 50 GtX"}));
}

TEST_F(PostScriptFile, AlignedTextsHaveTheirOwnPlace) {
  begin();
  const auto text = [](float end) {  // letters of 14 by 20 in cells of 20 by 40
    ORDGEN(5, 9, {end - 40, 90, 0});
    ORDGEN(5, 5, {end, 50, 0});
    TXTORD(7, 1, "on");
  };
  // Parts of the cell that a letter fills: 0.7 * 20 = 14 wide and 0.5 * 40 = 20 high.
  ORDGEN(4, 7, {0.7F, 0.5F});
  // One move is enough: each later text begins where the one before it ended, at 140 and 180.
  ORDGEN(5, 1, {100, 50, 0});
  text(140);
  ORDGEN(4, 4, {0.5F});
  text(180);
  ORDGEN(4, 4, {0.0F});
  text(220);
  // The letters without the space behind them take 20 + 14: their middle is 17 from the start.
  EXPECT_EQ(drawn(), (Lines{"/Courier /PfA 0 Cfont", "[34.31 0 0 34.31 0 0] 0 Sfont",
                            "(on) 0 100 50 GtX", "(on) 0 0.5 157 50 GtxJ", "(on) 0 180 50 GtX"}));
}

TEST_F(PostScriptFile, CirclesAndArcs) {
  begin();
  // The start is (200, 100), the centre comes last, and the order 8, 8 draws. Radius 100 and
  // angles 0 and 90 follow from the points.
  const auto arc = [](std::array<float, 2> end, int clockwise) {
    LINE(200, 100, 0);
    ORDGEN(5, 1, {200, 100, 0});
    ORDGEN(5, 5, {end[0], end[1], 0});
    ORDGEN(5, 9, {100, 100, 0});
    ORDATR(8, 8, clockwise);
  };
  arc({100, 200}, 0);
  arc({100, 200}, 1);
  arc({200, 100}, 1);  // a whole circle
  // Centre and start are the same, so the radius is 0 and no arc is written. The pen still goes to
  // the end, and the next line starts there, at (300, 100).
  ORDGEN(5, 5, {300, 100, 0});
  ORDGEN(5, 9, {200, 100, 0});
  ORDATR(8, 8, 0);  // round its start: nothing
  ORDGEN(5, 3, {300, 150, 0});
  EXPECT_EQ(drawn(), (Lines{"100 100 100 0 90 0 1 PcA", "PvE", "100 100 100 0 90 1 1 PcA", "PvE",
                            "100 100 100 0 -360 1 1 PcA", "PvE", "300 100 PvS", "1 0 50 1 PvV"}));
}

// Portrait: (x, y) is at 20 + 0.24 x, 25 + 0.24 y points. Lines are 1.5 wide.
TEST_F(PostScriptFile, TheBoxHoldsAllThatIsDrawn) {
  struct Case {
    const char* what;
    void (*draw)();
    std::string box;
  };
  // Radius 500 round (500, 500), from the right to the top. The quarter ends at 20 + 0.24 *
  // 1000.75 = 260.18, rounded up to 261; the other way round it also reaches -0.75 at the left and
  // the bottom, hence 19 and 24.
  static constexpr auto drawArc = [](int clockwise) {
    ORDGEN(5, 1, {1000, 500, 0});
    ORDGEN(5, 5, {500, 1000, 0});
    ORDGEN(5, 9, {500, 500, 0});
    ORDATR(8, 8, clockwise);
  };
  for (const Case& drawing : {Case{"a quarter of a circle", [] { drawArc(0); }, "140 145 261 266"},
                              Case{"its other three quarters", [] { drawArc(1); }, "19 24 261 266"},
                              Case{"a marker as wide as 200 units",
                                   [] {
                                     LINE(0, 0, 0);  // a move is no drawing
                                     // 0.0865 * 0.5 * 2312 is about 100 units, and 1.12 times that
                                     // is covered around (500, 500): 20 + 0.24 * 388 = 113.1 on
                                     // the left.
                                     ORDGEN(4, 6, {0.0865F});
                                     ORDGEN(5, 1, {500, 500, 0});
                                     ORDATR(8, 0, 5);
                                   },
                                   "113 118 167 172"},
                              Case{"a line of 12 units",
                                   [] {
                                     ORDATR(8, 2, 255);
                                     // The pointed corner reaches half the width outwards both
                                     // ways, to (1106, 494): 285.4 points across and 143.6 up,
                                     // rounded outwards.
                                     polyline({{100, 500}, {1100, 500}, {1100, 1100}});
                                   },
                                   "44 143 286 289"},
                              Case{"a line beyond the paper",
                                   [] {
                                     // Cut at the paper: 0 on the left and 555 + 2 * 20 + 1 = 596
                                     // on the right.
                                     polyline({{-5000, 500}, {1e6F, 500}});
                                   },
                                   "0 144 596 146"}}) {
    // The first case uses the file that the fixture opened; end() has closed it for the others.
    if (handle < 0) handle = OpenOutFile("plot.ps");
    setDeviceOption(1, handle);
    setDeviceOption(4, 1);
    begin();
    drawing.draw();
    end();
    handle = -1;
    EXPECT_EQ(boundingBox(), drawing.box) << drawing.what;
  }
}

TEST_F(PostScriptFile, TheBoxHoldsNationalLetters) {
  setDeviceOption(4, 1);
  SOFCHA(0);
  CFONT(1);
  CSIZES(100, 200);
  begin();
  LINE(0, 500, 0);
  CHARC("[[[[");  // four \306, each as wide as the font's size of 137 units
  end();
  std::istringstream box(boundingBox());
  int left = 0, low = 0, right = 0;
  box >> left >> low >> right;
  // Four letters of 137 units end at 548, which is 20 + 131.5 points, rounded up to 152. Cells of
  // 100 units would give only 116, so the true widths of the letters must be counted.
  EXPECT_GE(right, 152) << box.str();
  EXPECT_LE(right, 180) << "nor much more";
}

TEST_F(PostScriptFile, PixelsAreRunLengthCoded) {
  begin();
  // The first two numbers are the place in pixels, doubled to units in the file. Outside an image
  // such a row is opened and closed by itself.
  ORDGEN(11, 6, std::array{10, -3, 0, 0, 0, 1, 0});
  ORDGEN(11, 4, std::array{0, 0, 300, 2, 1, 1});
  // Two numbers for the place and 100 pixels in each order, so three orders make one row of 300.
  for (int order = 0; order < 3; ++order) {
    std::vector<int> row(102, 0);
    ORDGEN(11, 6, row);
  }
  // One pixel comes and the image ends; the other 299 are filled up like pixels of value 0.
  ORDGEN(11, 6, std::array{0, 0, 1});  // the second row is cut off
  ORDGEN(11, 5, std::vector<int>{});
  // 300 equal pixels: the value, then 127, 127 and 45 more.
  EXPECT_EQ(drawn(), (Lines{"PsS", "20 -6 <7f82007f> 5 PxW", "PxE", "600 2 0 2 300 PhS",
                            "<7fffffad> PhP", "<007fffffac> PhP", "PxE"}));
}

TEST_F(PostScriptFile, ColoursInThreePlanes) {
  setDeviceOption(3, 1);
  begin();
  COTIND(2);
  ORDGEN(11, 6, std::array{0, 0, 2, 2, 2, 6});
  // Colour 2 is the one in use, so its new value is written without another COTIND.
  COTRGB(2, std::array{0.0F}, std::array{0.5F}, std::array{1.0F});
  // An area without corners leaves no filling in the file.
  ORDATR(8, 11, 128 + 24);  // white on red
  ORDATR(8, 11, 0);
  // Red 255 repeats for the last 3 pixels, green too, blue for 2 before it changes.
  EXPECT_EQ(drawn(),
            (Lines{"1 0 0 RGB", "PsS", "0 0 <7f00008383827f> 4 PxW", "PxE", "0 0.5 1 RGB"}));
}

TEST_F(PostScriptFile, NothingFollowsTheEnd) {
  begin();
  // Held to the largest six digit places, 499999 on either side, so the step between them,
  // -999998, has six digits too.
  polyline({{1e30F, 0}, {-1e30F, 0}});
  ENDPIC();
  ORDATR(8, 4, 255);
  const std::string whole = read("plot.ps");
  EXPECT_NE(whole.find("499999 0 PvS\n1 -999998 0 1 PvV"), std::string::npos);
  // The document has ended already: neither a second end nor the release may add to the file.
  ORDATR(8, 4, 255);
  RLSDEV(90);
  EXPECT_EQ(read("plot.ps"), whole);
  setDeviceOption(1, handle + 1);
  // Starting on an unopened handle ends the process, so the check runs it in a child process.
  EXPECT_EXIT(NITDEV(90), testing::ExitedWithCode(1), "") << "no file is open under this handle";
}

TEST_F(PostScriptFile, ShowsInAViewer) {
  if (!ShownPicture::viewerFor("plot.ps")) GTEST_SKIP() << "ghostscript is missing";
  setDeviceOption(3, 1);
  setDeviceOption(4, 1);  // A4 portrait: (x, y) is at 20 + 0.24 x, 25 + 0.24 y points
  begin();
  polyline({{0, 0}, {1000, 1000}});
  // These lines, like the letters and markers below, have no colour check of their own; they are
  // there so that the viewer has to accept their code.
  for (int mode = 2; mode <= 9; ++mode) polyline({{0, 0}, {100, 0}}, mode);
  const std::array<float, 4> x = {1000, 2000, 2000, 1000}, y = {0, 0, 500, 500};
  COTIND(2);
  POLY(x, y, 1);
  for (int mode = 3; mode <= 10; ++mode) {
    POLY(std::array{0.0F, 100.0F, 0.0F}, std::array{1500.0F, 1500.0F, 1600.0F}, mode);
  }
  // An area drawn by orders: opened here, given four corners and closed by 0.
  ORDATR(8, 11, 128 + 25);
  for (std::size_t i = 0; i < 4; ++i) ORDGEN(5, 3, {x[i], y[i] + 1000, 0});
  ORDATR(8, 11, 0);
  SOFCHA(0);
  CSIZES(100, 200);
  for (int font = 0; font < 20; ++font) {
    LINE(0, 2000, 0);
    CHARC("M");
    ORDATR(8, 13, font);
  }
  for (int marker = 0; marker < 9; ++marker) ORDATR(8, 0, marker);
  // One row of 2000 pixels, each 1 wide and 100 high. Its corner (500, 900) is at (1000, 1800) in
  // units, and it reaches up to 2000.
  ORDGEN(11, 4, std::array{500, 900, 2000, 1, 1, 100});
  for (int order = 0; order < 20; ++order) ORDGEN(11, 6, std::vector<int>(102, 4));
  ORDGEN(11, 5, std::vector<int>{});
  // Five pixels from (800, 1800) to 810 in units; the check at (805, 1801) hits the middle one.
  ORDGEN(11, 6, std::array{400, 900, 3, 3, 3, 3, 3});
  end();
  const ShownPicture page("plot.ps");
  ASSERT_TRUE(page.opened()) << page.complaints();
  const auto at = [&](float px, float py, double distance = 0.5) {
    return page.colourNear(20 + 0.24 * px, 25 + 0.24 * py, distance);
  };
  EXPECT_EQ(at(500, 500), "#000000");
  EXPECT_EQ(at(500, 700), "#ffffff");
  EXPECT_EQ(at(1500, 250), "#ff0000");
  EXPECT_EQ(at(1500, 1250, 4), "#ff0000") << "white dots on red";
  EXPECT_EQ(at(1500, 1900), "#0000ff") << "the image";
  EXPECT_EQ(at(805, 1801), "#00ff00") << "the row of pixels";
}

}  // namespace
}  // namespace quandel
