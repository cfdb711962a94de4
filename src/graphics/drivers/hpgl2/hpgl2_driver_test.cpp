// HP-GL/2 files: what stands in them, worked out by hand, and what a viewer makes of it.
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "graphics/plov.h"
#include "testing/shown_picture.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Between pictures the user's coordinates are those of the plotter: units of 0.025 mm.
class Hpgl2File : public TemporaryFolder {
 protected:
  // The values are those of option 5.
  enum Colours { greys = 0, colours = 1, pens = 2 };

  Hpgl2File() {
    PLOV();
    handle = OpenOutFile("plot.hgl");
  }
  // Options 2 to 8. Answers what the start wrote.
  std::string start(const std::vector<int>& options) {
    setDeviceOption(1, handle);
    // The first element is option 2, so the element at index 3 is option 5, the colours.
    for (std::size_t i = 0; i < options.size(); ++i) {
      setDeviceOption(static_cast<int>(i) + 2, options[i]);
    }
    NITDEV(93);
    return written();
  }
  // Starts without PCL on A4 and opens a picture. 7800 is the shorter side of that paper, so a
  // user's unit becomes a plotter unit. What the start wrote is dropped here, and end() answers
  // the picture alone.
  void begin(Colours model = colours) {
    start({0, 1, 0, model});
    ORDGEN(4, 11, {7800, 3900, 7800, 3900, 1, 0.5F});
    ORDSUB(10, 1);
  }
  std::string end() {
    ORDSUB(10, 0);
    return written();
  }
  // Answers what was added to the file since the last call and remembers the new end. A call whose
  // result is ignored skips that part.
  std::string written() {
    const std::string all = read("plot.hgl");
    return all.substr(std::exchange(seen, all.size()));
  }
  int handle = 0;
  std::size_t seen = 0;
};

// Coordinates are cut to whole units.
void position(int sub, float x, float y) {
  // Half a unit away from zero protects against rounding: 110 goes in as 110.5 and -3 as -3.5, and
  // the cut gives 110 and -3.
  const auto inside = [](float value) { return value + (value < 0 ? -0.5F : 0.5F); };
  ORDGEN(5, sub, {inside(x), inside(y), 0});
}
void move(float x, float y) { position(1, x, y); }
void draw(float x, float y) { position(3, x, y); }
void triangle() {
  move(0, 0);
  draw(10, 0);
  draw(10, 10);
  draw(0, 0);
}
// The type opens the area, the triangle gives its corners, and the 0 ends and fills it.
void area(int type) {
  ORDATR(8, 11, type);
  triangle();
  ORDATR(8, 11, 0);
}

TEST_F(Hpgl2File, StartsForPrintersAndPlotters) {
  struct Case {
    std::vector<int> options;  // 2 to 8
    std::string begins;
    float width;  // by the shorter side
  };
  const std::string palette =
      "PC0,255,255,255PC1,0,0,0PC2,255,0,0PC3,0,255,0PC4,0,0,255PC5,0,255,255PC6,255,0,255"
      "PC7,255,255,0PC8,219,147,112PC9,35,107,142PC10,255,127,0PC11,219,112,219PC12,204,127,50"
      "PC13,204,50,50PC14,142,35,107PC15,165,42,42";
  // A4 is 11200 by 7800 units: 11200 * 0.709 + 0.5 is cut to 7941, and 180 more make 8121. 300 by
  // 200 mm give 11400 by 7400 units, a ratio of 1.5405. In the last case 10 mm are all margin (400
  // - 600 is below 0), so A4 is taken and turned.
  for (const Case& plot : {Case{{},
                                "\x1b"
                                "E\x1b&l26a1o1h0E\x1b*p0x0Y\x1b*c8121x5710y0T\x1b%0BINTR0AC;DT\a",
                                1.4359F},
                           Case{{1, 0, 0, 2},
                                "\x1b"
                                "E\x1b&l26a1o2h0E\x1b*p0x0Y\x1b*c7582x5710y0T\x1b%0BINNP8;DT\a",
                                1.3385F},
                           Case{{0, 1, 0, 1, 300, 200}, "INNP256TR0AC;DT\a" + palette, 1.5405F},
                           Case{{0, 1, 0, 0, 10, 200, 1}, "INRO90;IP;TR0AC;DT\a", 0.6964F}}) {
    EXPECT_EQ(start(plot.options), plot.begins);
    // A turned surface has width 1 and a height above 1, hence the inverse for ratios below 1.
    std::array<float, 2> shape{};
    DATDEV({}, shape);
    EXPECT_NEAR(plot.width < 1 ? 1 / shape[1] : shape[0], plot.width, 0.0001);
    // The end of this plot goes to the same file and has to be skipped before the next start is
    // compared.
    RLSDEV(93);
    written();
  }
}

TEST_F(Hpgl2File, PrintersAreToldTheirPaper) {
  struct Case {
    std::vector<int> options;  // 2 to 8
    std::string page;          // 26 A4, 27 A3; turned to landscape or not
  };
  // 400 by 200 mm is too long for A4 and gets A3. 279 by 216 mm is Letter, code 2, wider than
  // high.
  for (const Case& plot :
       {Case{{0, 0, 3}, "27a1o"}, Case{{0, 0, 2}, "28a1o"}, Case{{0, 0, 3, 0, 0, 0, 1}, "27a0o"},
        Case{{0, 0, 0, 0, 420, 297}, "27a1o"}, Case{{0, 0, 0, 0, 210, 297}, "26a0o"},
        Case{{0, 0, 0, 0, 400, 200}, "27a1o"}, Case{{0, 0, 0, 0, 279, 216}, "2a1o"}}) {
    // The five characters before the page are the reset and the beginning of the next PCL command.
    EXPECT_EQ(start(plot.options).substr(5, plot.page.size()), plot.page);
    RLSDEV(93);
    written();
  }
}

// A point drawn twice at the start makes a dot. Repeated within a line it adds nothing, nor do
// moves that lead back to where the pen stands.
TEST_F(Hpgl2File, LinesAreSteps) {
  begin();
  move(0, 0);
  draw(0, 0);  // a dot
  move(100, 0);
  draw(110, -3);
  draw(110, -3);
  move(110, 0);
  move(110, -3);
  draw(115, -3);
  EXPECT_EQ(end(), "SP1LTPW.2PA0,0PE7__<Ge___sfi_;PU;");
}

TEST_F(Hpgl2File, AttributesAreWrittenWhenTheyChange) {
  begin();
  move(0, 0);
  draw(5, 0);
  // The pen stands at 5, and the loop goes to 0 and 5 in turn, so each change is followed by a
  // step of 5 units whose sign alternates.
  float x = 0;
  std::string expected = "SP1LTPW.2PA0,0PE7i_";
  struct Case {
    int orderClass, sub, value;
    const char* commands;
  };
  for (const Case& change :
       {Case{8, 1, 4, ";LT2,5.0,1PE7"}, Case{8, 1, 45, ";LT5,4.0,0PE7"},
        Case{8, 1, 3, ";LA1,4LT1,2.5,1PW.36PE7"}, Case{8, 1, 3, ""},  // a dotted line stays as wide
        Case{8, 1, 53, ";LA1,4LT1,2.5,0PE7"}, Case{8, 1, 108, ";LALT-6,10.0,1PW.2PE7"},
        Case{12, 3, 20, ";LT-6,20.0,1PE7"}, Case{12, 2, 400, ";PW5.0PE7"}}) {
    ORDATR(change.orderClass, change.sub, change.value);
    draw(x, 0);
    expected += std::string(change.commands) + (x == 0 ? "j_" : "i_");
    x = 5 - x;
  }
  ORDATR(8, 1, 2);  // a dot at each point
  draw(5, 0);
  draw(10, 0);
  expected += ";LA1,4LTPE7__<i___";
  EXPECT_EQ(end(), expected + ";PU;");
}

TEST_F(Hpgl2File, AreasArePolygons) {
  const std::string polygon = "PA0,0PMPE7s__stt;PM2FP";
  begin();
  // Dashes are wanted from here on, yet LT2 is expected only after the areas: their outlines are
  // solid.
  ORDATR(8, 1, 4);
  area(1);
  ORDATR(8, 11, 1);  // all of it was clipped away: the one before must not be filled again
  ORDATR(8, 11, 0);
  ORDATR(8, 11, 1);  // corners alone, as other devices take them
  draw(0, 0);
  draw(10, 0);
  draw(10, 10);
  draw(0, 0);
  ORDATR(8, 11, 0);
  // Shade 9 is pen 9 / 7 + 1 = 2 with level 15. The first pen has to come back for the line that
  // follows.
  area(128 + 9);  // the third shade of the second pen
  move(0, 0);
  draw(10, 0);  // as before the areas: dashed, with the first pen
  // The second solid area has no FT of its own because the fill is still the same.
  EXPECT_EQ(end(), "SP1LTPW.2FT1" + polygon + "PU" + polygon + "SP2FT10,15PU" + polygon +
                       "SP1LT2,5.0,1PUPA0,0PE7s_;PU;");
}

TEST_F(Hpgl2File, PatternsMayTakeSeveralOrders) {
  begin();
  // 256 keeps the command open for the next order. The height of 100 is limited to 64, and in the
  // second order the pens 999 and -1 become 1.
  ORDGEN(11, 2, std::array{3 + 256, 2, 100, 1, 0});
  ORDGEN(11, 2, std::array{3, 2, 100, 999, -1});
  ORDGEN(11, 2, std::array{2, 2, 2, 1, 1, 1, 1});   // none of the driver's
  ORDGEN(11, 2, std::array{11, 2, 2, 1, 1, 1, 1});  // nor this
  area(3);
  EXPECT_EQ(end(), "RF1,2,64,1,0,1,1;SP1LTPW.2FT11,1PA0,0PMPE7s__stt;PM2FPPU;");
}

// A move after some corners begins another piece with PM1. Both pieces show the same steps because
// these are relative to the PA before them. The last piece has one corner and leaves no trace.
TEST_F(Hpgl2File, AreasMayHavePieces) {
  begin();
  ORDATR(8, 11, 1);
  triangle();
  move(100, 0);
  draw(100, 0);
  draw(110, 0);
  draw(110, 10);
  draw(100, 0);
  move(0, 0);
  draw(0, 0);  // a corner alone
  ORDATR(8, 11, 0);
  EXPECT_EQ(end(), "SP1LTPW.2FT1PA0,0PMPE7s__stt;PM1PUPA100,0PE7s__stt;PM2FPPU;");
}

TEST_F(Hpgl2File, ColoursAsTheDeviceHasThem) {
  struct Case {
    Colours model;
    const char* commands;
  };
  // Red leaves 70 of a full grey of 100. With eight pens there is neither a palette nor a fill,
  // and the triangle is drawn as lines.
  for (const Case& plot : {Case{greys, "SP1LTPW.2FT10,70"},
                           Case{colours, "PC2,255,0,0SP2LTPW.2FT1"}, Case{pens, "SP2LTPW.2"}}) {
    begin(plot.model);
    ORDGEN(11, 1, std::array{2, 255, 0, 0});
    // An index far outside the palette must be ignored in all three models.
    ORDGEN(11, 1, std::array{2000000000, 255, 0, 0});
    ORDGEN(11, 0, std::array{2});
    area(1);
    // The comparison stops at the P that PM, for a polygon, and PE, for plain lines, have in
    // common.
    EXPECT_TRUE(end().starts_with(std::string(plot.commands) + "PA0,0P"));
    RLSDEV(93);
    written();
  }
}

// Five letters on 400 units have 80 each. 0.67 of that is 53.6 units of 0.0025 cm, or .134, and
// half of the height of 200 is .25.
TEST_F(Hpgl2File, TextsAreFittedIntoTheirBox) {
  begin();
  move(0, 0);
  position(9, 0, 200);
  position(5, 400, 0);
  // Letters of the language, and what would end the label.
  TXTORD(7, 1, "A\xC6u[\a");
  // The first text has moved the current point to the end of its base line, so this one begins and
  // ends at the same place and is not written.
  TXTORD(7, 1, "no length");
  position(5, 401, 0);
  TXTORD(7, 1, "narrow");  // a size of 0 would be an error
  ORDATR(8, 13, 7);
  ORDATR(8, 12, 127);
  // The base line is again 400 long with five letters and 200 high, so the size isn't sent a
  // second time.
  move(300, 0);
  position(9, 100, 200);
  position(5, 300, 400);
  TXTORD(7, 1, "12345");
  // Upwards, slanted by 200 along to 200 across.
  EXPECT_EQ(end(),
            "SP1LTPW.2PA0,0SD1,4,2,1,5,0,6,0,7,48SSSI.134,.25DI127.0,.0ES.045LBA[u[ \a"
            "PA300,0SD1,19,2,0,5,0,6,0,7,3SSDI.0,127.0SL1.0LB12345\a");
}

// Nobody knows how wide the plotter's letters are.
TEST_F(Hpgl2File, ASignThatThePlotterLacksFollowsItsLetters) {
  // The missing sign is drawn as strokes between two labels. They must follow in steps from the
  // end of the first, without a PA, or a gap or overlap could appear.
  begin();
  move(0, 0);
  position(9, 0, 200);
  position(5, 1200, 0);
  TXTORD(7, 1,
         "a\xB1"
         "b");
  const std::string plot = end();
  const std::size_t first = plot.find("LBa\a"), second = plot.find("LBb\a");
  ASSERT_TRUE(first != plot.npos && second != plot.npos) << plot;
  EXPECT_EQ(plot.substr(first + 4, 3), "PE7") << "steps from where it stands";
  EXPECT_EQ(plot.substr(first, second - first).find("PA"), plot.npos) << plot;
}

TEST_F(Hpgl2File, ArcsAndMarkers) {
  begin();
  // A quarter of a circle about (100, 100) from (200, 100) to (100, 200): 90 degrees one way, 270
  // the other way round, with a minus sign for clockwise.
  for (const int clockwise : {0, 1}) {
    move(200, 100);
    position(5, 100, 200);
    position(9, 100, 100);
    ORDATR(8, 8, clockwise);
  }
  ORDGEN(4, 6, {0.01F});  // 78 units: half 39, a step of the grid 19
  // The current point is the end of the last arc, so the marker is drawn around it.
  ORDATR(8, 0, 3);
  EXPECT_EQ(end(),
            "SP1LTPW.2PA200,100PDAA100,100,90.0,5.0;PUPA200,100PDAA100,100,-270.0,5.0;"
            // from (100, 200) to (99, 161), up 76, by (-38, -38), across 76
            "PE7<bNa___Wc<LaLa__Wc_;PU;");
}

TEST_F(Hpgl2File, PagesAndTheEnd) {
  begin();
  move(0, 0);
  draw(10, 0);
  end();
  ORDATR(8, 4, 0);
  EXPECT_EQ(written(), "PE7<t_;PG;\r\n");  // without a dot in the corner
  ORDSUB(10, 2);
  // A coordinate beyond what the plotter's numbers can hold is limited instead of overflowing.
  move(1e30F, 0);
  draw(5, 0);
  EXPECT_TRUE(end().starts_with("SP1LTPW.2PUPA49999999,0PE7"));
  RLSDEV(93);
  EXPECT_TRUE(written().ends_with(";SPPG;\r\n"));
  // From here on the plot is inside PCL. A new page leaves HP-GL/2 for the form feed and enters it
  // again.
  start({});
  ORDATR(8, 4, 0);
  EXPECT_EQ(written(), "\x1b%0A\f\x1b%0B\r\n");
  // This ends the document with a reset of the printer, so the release below has nothing left to
  // write.
  ORDATR(8, 4, 255);
  EXPECT_EQ(written(),
            "\x1b%0A\x1b"
            "E\r\n");
  RLSDEV(93);
  EXPECT_EQ(written(), "") << "nothing follows the end";
}

TEST_F(Hpgl2File, ShowsInAViewer) {
  if (!ShownPicture::viewerFor("plot.hgl")) GTEST_SKIP() << "hp2xx or ghostscript is missing";
  begin();
  move(0, 0);
  draw(4000, 4000);
  ORDGEN(11, 0, std::array{2});
  ORDATR(8, 11, 1);
  move(3000, 1000);
  draw(4000, 1000);
  draw(4000, 2000);
  draw(3000, 2000);
  draw(3000, 1000);
  ORDATR(8, 11, 0);
  end();
  // The viewer reads the file, so the plot has to be ended and written out first.
  RLSDEV(93);
  const ShownPicture page("plot.hgl");
  ASSERT_TRUE(page.opened()) << page.complaints();
  const auto at = [&](double x, double y) {
    // An inch has 72 points and 25.4 / 0.025 = 1016 plotter units.
    constexpr double pointsOfUnit = 72 / 1016.0;
    return page.colourNear(x * pointsOfUnit, y * pointsOfUnit, 1);
  };
  // The first point lies on the diagonal, the second beside it, and the third in the middle of the
  // filled square.
  EXPECT_EQ(at(2000, 2000), "#000000");
  EXPECT_EQ(at(1000, 2000), "#ffffff");
  EXPECT_EQ(at(3500, 1500), "#ff0000");
}

}  // namespace
}  // namespace quandel
