// HP-GL plots: what the plotter is sent, worked out by hand, and what it answers.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <termios.h>

#include <array>
#include <cstdlib>
#include <string>
#include <vector>

#include "graphics/drivers/hpgl/hpgl_state.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/shown_picture.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Drives the HP-GL plotters through the public plotting calls and compares the bytes in the output
// file with commands worked out by hand. The fixture opens the file, starts a device that is told
// to answer nothing, and hands each test the text added since it last looked. After begin the
// coordinates are plotter units, so the numbers in an expected string follow from the moves and
// draws above it. A few tests leave this path: one decodes replies directly, one plays the plotter
// at the far end of a terminal line, and one looks at the rendered page.
enum Device {
  plotter7475 = 4,
  plotter7470 = 9,
  plotter7580 = 18,
  plotter7550 = 80,
  plotter7440 = 83
};

// A test goes through start or begin, its orders, end, and often RLSDEV. The options are set
// before NITDEV, since the driver reads them when it starts.
class HpglPlot : public TemporaryFolder {
 protected:
  HpglPlot() {
    PLOV();
    handle = OpenOutFile("plot.hgl");
  }
  // On a plotter that answers nothing. Answers what the start wrote.
  std::string start(int device, int paper = 0, int model = 0, int sameDashes = 0) {
    setDeviceOption(1, handle);
    setDeviceOption(3, 1);
    setDeviceOption(4, paper);
    setDeviceOption(5, model);
    setDeviceOption(6, sameDashes);
    NITDEV(device);
    return written();
  }
  // The user's coordinates are then plotter units.
  void begin(int device, float side, int sameDashes = 0) {
    // The side must be the shorter side of the paper that the start chose, 11040 on a 7475 and
    // 10870 on a 7550, because the driver scales both axes by it.
    start(device, 0, 0, sameDashes);
    ORDGEN(4, 11, {side, side / 2, side, side / 2, 1, 0.5F});
    ORDSUB(10, 1);
  }
  std::string end() {
    // Ending the picture raises the pen and flushes the output, so the file is complete when it is
    // read.
    ORDSUB(10, 0);
    return written();
  }
  std::string written() {
    const std::string all = read("plot.hgl");
    // Remembers how far the file was read, so the next call answers what was added after this one.
    return all.substr(std::exchange(seen, all.size()));
  }
  int handle = 0;
  std::size_t seen = 0;
};

// Coordinates are cut to whole units.
void position(int sub, float x, float y) { ORDGEN(5, sub, {x + 0.5F, y + 0.5F, 0}); }
void move(float x, float y) { position(1, x, y); }
void draw(float x, float y) { position(3, x, y); }

TEST_F(HpglPlot, WholePlotOfA7475) {
  EXPECT_EQ(start(plotter7475), "\x1b.(\x1b.I30;;17:\x1b.N;19;:\x1b.M;0;10:DFDT\aVS;");
  ORDSUB(10, 1);
  ORDGEN(5, 1, {0.1F, 0.1F, 0});
  ORDGEN(5, 3, {0.2F, 0.1F, 0});
  ORDGEN(5, 3, {0.2F, 0.2F, 0});
  ORDGEN(5, 5, {0.3F, 0.2F, 0});
  ORDGEN(5, 9, {0.2F, 0.22F, 0});
  TXTORD(7, 1, "AB");
  // Positions are shares of the shorter side of 11040 units: 0.1 is 1104. The pen first goes to
  // 0,0 to fetch pen 1, then steps on from there with PR.
  EXPECT_EQ(end(), "PA0,0SP1PR1104,1104LTPDPR1104,0,0,1104CS32PUSI.925,.276DI127.0,.0LBAB\aPU;");
  RLSDEV(plotter7475);
  // The label left the pen at an unknown place, so the way home is written with PA.
  EXPECT_EQ(written(), "SPPA0,0;\x1b.)");
}

TEST_F(HpglPlot, PapersAndModels) {
  struct Case {
    int device, paper, model;
    float width, metres;
    int arcs;
  };
  // The width is the longer side over the shorter one, 16158 / 11040 = 1.463587, and the metres
  // are the shorter side in real size, 11040 x 0.000024875622 = 0.2746. Paper 4030 is 40 by 30 cm.
  // 2000000000 would be a width of 20000000 cm, so it gets the same paper as 0. A 7440 draws arcs
  // when option 4 is 1.
  for (const Case& plot : {Case{plotter7475, 3, 0, 1.463587F, 0.2746269F, 1},
                           Case{plotter7475, 4, 0, 1.429866F, 0.1920646F, 1},
                           Case{plotter7580, 0, 7585, 1.394737F, 0.817F, 1},
                           Case{plotter7580, 0, 0, 1.383803F, 0.568F, 1},
                           Case{plotter7580, 4030, 0, 1.333333F, 0.3F, 1},
                           Case{plotter7580, 2000000000, 0, 1.383803F, 0.568F, 1},
                           Case{plotter7440, 0, 0, 1.424F, 0.19125F, 0},
                           Case{plotter7440, 1, 0, 1.424F, 0.19125F, 1}}) {
    start(plot.device, plot.paper, plot.model);
    std::array<int, 30> integers{};
    std::array<float, 4> reals{};
    DATDEV(integers, reals);
    EXPECT_NEAR(reals[0], plot.width, 1e-5) << plot.device << ' ' << plot.paper;
    EXPECT_NEAR(reals[3], plot.metres, 1e-6) << plot.device << ' ' << plot.paper;
    EXPECT_EQ(integers[14], plot.arcs) << plot.device << ' ' << plot.paper;
    RLSDEV(plot.device);
  }
}

TEST_F(HpglPlot, LinesAndTheirTypes) {
  begin(plotter7475, 11040, 1);  // a dash and its gap take 2 percent of the diagonal
  move(10, 20);
  draw(15, 20);
  draw(15, 25);
  move(10, 20);
  // Pattern 4 without a length of its own takes the usual 2 percent and goes out as LT2,2.0.
  ORDATR(8, 1, 4);
  draw(15, 20);
  // A scale of 30 tenths makes the same dashes three times as long: LT2,6.0.
  ORDATR(12, 3, 30);
  draw(15, 25);
  // 53 is pattern 3 with a length of 5 percent: LT1,5.0. The scale doesn't touch a length that is
  // given.
  ORDATR(8, 1, 53);
  draw(15, 20);
  ORDATR(8, 1, 2);  // dots at the points
  draw(20, 20);
  // A 7475 holds six pens, so 7 falls back to pen 1. Each change takes the pen to 0,0 first, hence
  // the steps back by -20,-20 and -15,-20.
  for (const int pen : {5, 7}) {
    ORDGEN(11, 0, std::array{pen});
    draw(15, 20);
  }
  EXPECT_EQ(end(),
            "PA0,0SP1PR10,20LTPDPR5,0,0,5PU,-5,-5LT2,2.0PDPR5,0LT2,6.0PR0,5LT1,5.0PR0,-5"
            "LTPUPR5,0PD,0,0"
            "PU,-20,-20SP5PR15,20PD,0,0PU,-15,-20SP1PR15,20PD,0,0PU;");
  RLSDEV(plotter7475);
  begin(plotter7550, 10870);
  move(10, 20);
  // 113 is pattern 3, 1 percent long, plus 100 for dashes that fit the line; the minus in LT-1,1.0
  // stands for the fit.
  ORDATR(8, 1, 113);
  draw(15, 20);
  EXPECT_EQ(end(), "SP1PA10,20LT-1,1.0PDPR5,0PU;");
}

TEST_F(HpglPlot, MarkersAndArcs) {
  begin(plotter7550, 10870);
  move(100, 100);
  ORDATR(8, 0, 3);  // before any size was given
  // A size of nothing brings back the usual one, 0.3 by 0.4 cm, so no second SI is expected.
  ORDGEN(4, 6, {0.0F});
  // There is no marker 99; the first symbol, O, takes its place.
  ORDATR(8, 0, 99);
  EXPECT_EQ(end(), "SP1PA100,100SASI.3,.4DI20.0,.0LBD\aPA100,100LBO\aPU;");
  RLSDEV(plotter7550);

  begin(plotter7475, 11040);
  move(8000, 4000);
  position(5, 8000, 4000);
  position(9, 4000, 4000);
  ORDATR(8, 8, 0);
  ORDGEN(4, 6, {0.0F});  // 80 units: half 40, a step of the grid 20
  ORDATR(8, 0, 3);
  // The arc begins and ends at 8000,4000, so it is a whole turn. AA breaks the list of steps, and
  // the marker therefore starts with PA at 8000,4000 - 40.
  EXPECT_EQ(end(),
            "PA0,0SP1PR8000,4000LTPDAA4000,4000,360.0,2.0"
            "PUPA8000,3960PDPR0,80PU,-40,-40PD,80,0PU;");
}

TEST_F(HpglPlot, TextsInTheLettersOfTheModel) {
  begin(plotter7470, 7649);
  const auto text = [](const std::string& characters) {
    move(100, 100);
    position(9, 100, 300);
    position(5, 500, 100);
    TXTORD(7, 1, characters);
  };
  text("[_]\xC5");  // the last two are the same letter
  // The language is held to 11, whose character set on this model is 2: hence CS2.
  ORDATR(8, 12, 127);
  // A bell ends a label on the plotter, so the expected label has a blank in its place.
  text("no\a~");
  position(5, 500, 100);
  // Neither this text nor the empty one may write anything: the expected string ends with the
  // label before them.
  TXTORD(7, 1, "no length");
  TXTORD(7, 1, "");
  EXPECT_EQ(end(),
            "PA0,3820SP1CS3PR100,-3720SI.168,.25DI127.0,.0LB\\ _A|A|\a"
            "CS2PA100,100LBno u}\aPU;");
}

// Nobody knows how wide the plotter's letters are.
TEST_F(HpglPlot, ASignThatThePlotterLacksFollowsItsLetters) {
  begin(plotter7470, 7649);
  move(100, 100);
  position(9, 100, 300);
  position(5, 1300, 100);
  // The literal is split because b is a hexadecimal digit and would be read as part of \xB1.
  TXTORD(7, 1,
         "a\xB1"
         "b");
  const std::string plot = end();
  const std::size_t first = plot.find("LBa\a"), second = plot.find("LBb\a");
  // Stops here when a label is missing, since the positions below would be meaningless.
  ASSERT_TRUE(first != plot.npos && second != plot.npos) << plot;
  EXPECT_EQ(plot.substr(first + 4, 2), "PR") << "steps from where it stands";
  EXPECT_EQ(plot.substr(first, second - first).find("PA"), plot.npos) << plot;
}

TEST_F(HpglPlot, PagesOfA7550) {
  begin(plotter7550, 10870);
  ORDATR(8, 4, 0);  // nothing was drawn: the page goes on
  move(10, 20);
  draw(15, 20);
  EXPECT_EQ(end(), "SP1PA10,20LTPDPR5,0PU;");
  ORDATR(8, 4, 0);
  ORDSUB(10, 2);
  move(10, 20);
  draw(15, 20);
  // Pen 1 is still in the holder, so SP1 isn't repeated; LT is, because a new sheet may change the
  // length of the dashes.
  EXPECT_EQ(end(), "PG1;PA10,20LTPDPR5,0PU;");
  RLSDEV(plotter7550);
  EXPECT_EQ(written(), "SPPG;\x1b.)");
}

// All pages on one sheet would show none of them.
TEST_F(HpglPlot, APlotterThatCannotChangeItsPaperDrawsTheFirstPage) {
  // The warning about missing pages goes to unit 6; a file there lets the test read it.
  EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
  begin(plotter7475, 11040);
  const auto page = [] {
    ORDSUB(10, 1);
    move(10, 20);
    draw(15, 20);
    ORDSUB(10, 0);
  };
  page();
  const std::string first = written();
  EXPECT_FALSE(first.empty());
  ORDATR(8, 4, 0);
  EXPECT_EQ(flushUnit(6), 0);
  EXPECT_EQ(read("report"), "") << "nothing is missing yet";
  page();
  // The request after a page that was dropped must write nothing either.
  ORDATR(8, 4, 0);
  page();
  EXPECT_EQ(written(), "");
  EXPECT_EQ(flushUnit(6), 0);
  // Two pages were lost, but the user is told once.
  EXPECT_EQ(read("report"), " The plotter cannot change its paper: only the first page is drawn\n");
}

TEST_F(HpglPlot, CirclesWithoutArcsAreShortLines) {
  begin(plotter7470, 7649);
  move(3000, 2000);
  position(5, 3000, 2000);
  position(9, 2000, 2000);
  ORDATR(8, 8, 0);
  const std::string circle = end();
  // 72 pieces of 5 degrees: the first one goes from (3000, 2000) to (2996, 2087), the last one
  // back.
  EXPECT_NE(circle.find("PDPR-4,87,"), std::string::npos) << circle;
  EXPECT_TRUE(circle.ends_with(",4,87PU;")) << circle;
  // Two commas belong to the way to 0,3820 and the move to the start, 72 stand inside the pairs of
  // the pieces, and 71 join those pairs.
  EXPECT_EQ(std::count(circle.begin(), circle.end(), ','), 2 + 72 + 71);
}

TEST_F(HpglPlot, SolidAreasAreHatchedClosely) {
  setDeviceOption(1, handle);
  NITDEV(plotter7475);
  written();
  WINDW({0, 11040, 0, 11040});
  BGNPIC(1);
  POLY(std::array{0.0F, 120.0F, 120.0F, 0.0F}, std::array{0.0F, 0.0F, 120.0F, 120.0F}, 1);
  ENDPIC();
  // 3 mm high, a line every 0.3 mm: the pen goes to and fro.
  const std::string area = written();
  // The square is 120 units high and 0.3 mm are about 12 units, so some ten lines are needed; D is
  // counted for the PD of each.
  EXPECT_GE(std::count(area.begin(), area.end(), 'D'), 10) << area;
}

TEST_F(HpglPlot, PlottersOfTwoTypesAtOnce) {
  begin(plotter7475, 11040);
  end();
  const int other = OpenOutFile("other.hgl");
  setDeviceOption(1, other);
  setDeviceOption(3, 1);
  NITDEV(plotter7550);
  const std::string begun = read("other.hgl");
  SELDEV(plotter7475);
  ORDSUB(10, 2);
  move(10, 20);
  draw(15, 20);
  // The first picture drew nothing, so pen 1 is fetched only now, although another type of plotter
  // was started in between.
  EXPECT_EQ(end(), "PA0,0SP1PR10,20LTPDPR5,0PU;");
  EXPECT_EQ(read("other.hgl"), begun);
  RLSDEV(plotter7475);
  // The driver still knows that this pen stands at 15,20 and sends it home with a step.
  EXPECT_EQ(written(), "SPPR-15,-20;\x1b.)");
  RLSDEV(plotter7550);
  EXPECT_EQ(read("other.hgl"), begun + "SPPG;\x1b.)");
}

TEST_F(HpglPlot, RepliesAreDecoded) {
  using hpgl::HPREAD;
  using hpgl::HPSTAT;
  EXPECT_EQ(HPREAD("8"), 8);
  EXPECT_EQ(HPREAD("8,"), 0);
  // The reply is an acknowledgement followed by 8, which must not count as a status. The literal
  // is split so that 8 isn't read as part of \x06.
  EXPECT_EQ(HPREAD("\x06"
                   "8"),
            0);
  EXPECT_EQ(HPREAD("99999999999999999999"), 99999999);
  EXPECT_EQ(HPREAD("1000,-2000,1"), 0);
  EXPECT_EQ(HPSTAT.digitised.x, 1000);
  EXPECT_TRUE(HPSTAT.penIsDown);
  EXPECT_EQ(HPREAD("-10,20,30,40"), 0);
  EXPECT_EQ(HPSTAT.area.lowX, -10);
  EXPECT_EQ(HPSTAT.area.highY, 40);
}

TEST_F(HpglPlot, AFileIsAskedNothing) {
  setDeviceOption(1, handle);
  NITDEV(plotter7475);
  // Option 3 isn't set here: the driver has to see for itself that the handle is a plain file, or
  // OH; would follow.
  EXPECT_EQ(written(), "\x1b.(\x1b.I30;;17:\x1b.N;19;:\x1b.M;0;10:DFDT\aVS;");
  ORDSUB(10, 1);
  ORDGEN(5, 1, {0.1F, 0.1F, 0});
  ORDGEN(5, 3, {0.2F, 0.1F, 0});
  EXPECT_EQ(end(), "PA0,0SP1PR1104,1104LTPDPR1104,0PU;") << "drawn as on the usual paper";
}

// The plotter is the other end of a terminal line; its answers wait there.
TEST_F(HpglPlot, WaitsForNoAnswerToALostQuestion) {
  const int opened = OpenOutFile("/dev/full");  // takes nothing and answers without end
  if (opened < 0) GTEST_SKIP() << "no such device";
  setDeviceOption(1, opened);
  NITDEV(plotter7475);
  RLSDEV(plotter7475);
  // Closing must report that the output was lost.
  EXPECT_EQ(CloseFd(opened), -1);
}

TEST_F(HpglPlot, TalksWithThePlotter) {
  const int plotter = posix_openpt(O_RDWR | O_NOCTTY);
  if (plotter < 0 || grantpt(plotter) != 0 || unlockpt(plotter) != 0) GTEST_SKIP() << "no terminal";
  const std::string line = ptsname(plotter);
  const int kept = open(line.c_str(), O_RDWR | O_NOCTTY);
  termios settings{};
  ASSERT_EQ(tcgetattr(kept, &settings), 0);
  // Without raw mode the terminal would echo the answers and change line ends.
  cfmakeraw(&settings);
  ASSERT_EQ(tcsetattr(kept, TCSANOW, &settings), 0);
  // The area; not ready, ready, and the point that the operator entered when the paper lay there.
  const std::string answers = "0,0,11040,7721\r\n0\r\n4\r\n1,2,0\r\n";
  // The answers lie ready before the driver asks; OH, OS, OS and OD take one line each, in this
  // order.
  ASSERT_EQ(::write(plotter, answers.data(), answers.size()), static_cast<ssize_t>(answers.size()));

  const int opened = OpenOutFile(line);
  setDeviceOption(1, opened);
  NITDEV(plotter7475);
  ORDSUB(10, 1);
  ORDGEN(5, 1, {0.5F, 0, 0});
  ORDGEN(5, 3, {1, 0, 0});
  ORDSUB(10, 0);
  EXPECT_EQ(CloseFd(opened), 0);
  // With the last handle on this end closed, the read below fails once the text is used up, which
  // ends its loop.
  close(kept);
  std::string sent;
  std::array<char, 100> piece{};
  for (ssize_t count = 0; (count = ::read(plotter, piece.data(), piece.size())) > 0;) {
    sent.append(piece.data(), static_cast<std::size_t>(count));
  }
  // The shorter side is now the answered 7721, so 0.5 is cut to 3860 and the step to 7721 is 3861.
  EXPECT_EQ(sent,
            "\x1b.(\x1b.I30;;17:\x1b.N;19;:\x1b.M;0;10:DFDT\aVS;OH;"
            "PA0,0DP;OS;OS;OD;PA0,0SP1PR3860,0LTPDPR3861,0PU;");
  close(plotter);
}

TEST_F(HpglPlot, ShowsInAViewer) {
  if (!ShownPicture::viewerFor("plot.hgl")) GTEST_SKIP() << "hp2xx or ghostscript is missing";
  begin(plotter7475, 11040);
  move(0, 0);
  draw(4000, 4000);
  draw(4000, 0);
  move(0, 2000);
  draw(1000, 2000);
  end();
  RLSDEV(plotter7475);
  const ShownPicture page("plot.hgl");
  ASSERT_TRUE(page.opened()) << page.complaints();
  const auto isDrawn = [&](double x, double y) {
    // An inch has 72 points and 1016 plotter units, so 4000 units are about 283 points.
    constexpr double pointsOfUnit = 72 / 1016.0;
    return page.isDrawn(x * pointsOfUnit, y * pointsOfUnit, 1);
  };
  EXPECT_TRUE(isDrawn(3000, 3000));
  EXPECT_TRUE(isDrawn(4000, 1000));
  EXPECT_TRUE(isDrawn(500, 2000));
  // To the right of the short line and clear of the diagonal: the move to 0,2000 must not have
  // drawn anything.
  EXPECT_FALSE(isDrawn(1500, 2000));
}

}  // namespace
}  // namespace quandel
