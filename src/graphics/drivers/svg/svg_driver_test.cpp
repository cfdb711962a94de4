// SVG documents: what stands in them, worked out by hand, and what a viewer makes of them.
//
// The window has the size of the page in device units, so that user coordinates are device units.
// On the usual page of 150 mm a line is 10.9 units wide, a dash 109 long.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <sstream>
#include <string>
#include <vector>

#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "testing/shown_picture.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Lines = std::vector<std::string>;

// Drives the SVG driver through the public calls and orders of the graphics library, then reads
// the files that it leaves in a temporary folder. Most tests compare elements with strings worked
// out by hand, where a height y appears as 8191 - y because SVG counts downwards. The fixture
// opens the device on plot.svg, and reading the result closes it again, so drawing must be
// complete by then. Other tests look at file names and handles, and the last two compare rendered
// pixels with those of the PostScript driver.
Lines linesOf(const std::string& text) {
  std::istringstream file(text);
  Lines lines;
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  return lines;
}

class SvgFile : public TemporaryFolder {
 protected:
  SvgFile() { PLOV(); }
  // The name has to be set before NITDEV, which opens the file. Options of a single test, such as
  // the page size, must therefore be set before this call too.
  void begin() {
    setDeviceOption(1, std::string_view("plot"));
    NITDEV(95);
    WINDW({0, 8191, 0, 8191});
    BGNPIC(1);
  }
  static void end() {
    ENDPIC();
    RLSDEV(95);
  }
  // What was drawn in the only picture; lines that do not end an element are joined.
  static Lines drawn() {
    // The file is complete only after the device is released, so this can be called once in a
    // test.
    end();
    const Lines lines = linesOf(read("plot.svg"));
    // The width in this line is that of a page whose shorter side is 150 mm; other pages have
    // another one.
    auto line = std::find(lines.begin(), lines.end(), "<g id=\"1\" stroke-width=\"10.9\">");
    EXPECT_NE(line, lines.end());
    Lines elements = {""};
    // The last two lines close the group and the document and are left out.
    for (++line; line < lines.end() - 2; ++line) {
      // A break within an element vanishes without a space, which is why some expected strings
      // have attributes that touch.
      if (elements.back().ends_with('>')) elements.emplace_back();
      elements.back() += *line;
    }
    return elements;
  }
  static std::string allDrawn() {
    std::string all;
    for (const std::string& element : drawn()) all += element;
    return all;
  }
};

void polyline(const std::vector<std::array<float, 2>>& points, int mode = 1) {
  for (std::size_t i = 0; i < points.size(); ++i) {
    // Mode 0 moves to the first point, and the given mode draws to each of the others.
    LINE(points[i][0], points[i][1], i == 0 ? 0 : mode);
  }
}

std::string path(const std::string& outline, const std::string& attributes = "") {
  return "<path fill=\"none\" stroke=\"#000000\"" + attributes + " d=\"" + outline + "\" />";
}

TEST_F(SvgFile, HasAHeaderThatEveryReaderTakes) {
  // The shorter side, 210 mm, gets 8191 units, so the longer has 8191 x 297 / 210 = 11584. The
  // usual line shrinks with the units per mm, from 10.9 to 7.8.
  setDeviceOption(6, 297);
  setDeviceOption(7, 210);
  // The title has each case of its writer: markup and letters above ASCII become references by
  // number, and '^' breaks the line.
  setDeviceOption(2, std::string_view("A<B>^\xC5sen \"&\""));
  begin();
  end();
  EXPECT_EQ(linesOf(read("plot.svg")),
            (Lines{"<?xml version=\"1.0\" standalone=\"no\"?>",
                   "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 1.1//EN\"",
                   "  \"http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd\">",
                   "<svg width=\"297mm\" height=\"210mm\" version=\"1.1\"",
                   "     viewBox=\"0 0 11584 8191\" preserveAspectRatio=\"none\"",
                   "     xmlns=\"http://www.w3.org/2000/svg\">", "<title>A&#60;B&#62;",
                   "&#197;sen &#34;&#38;&#34;</title>",
                   "<rect x=\"0\" y=\"0\" width=\"11584\" height=\"8191\" fill=\"#ffffff\" />",
                   "<g id=\"1\" stroke-width=\"7.8\">", "</g>", "</svg>"}));
}

TEST_F(SvgFile, LinesAreRelativeSteps) {
  begin();
  polyline({{100, 100}, {200, 100}, {200, 300}, {150, 250}});
  // A move without a change of look stays in the same path: from (150, 250) to (200, 250) is the
  // step m50 0.
  polyline({{200, 250}, {200, 200}});
  // Changing the colour and back writes out the path that waits, so that the dot begins a new
  // element.
  COTIND(2);
  COTIND(1);
  // The dot is 10 units long around its point: from 45 to 55, at 8191 - 50 = 8141.
  polyline({{50, 50}, {50, 50}});  // a dot as wide as the line
  // Mode 2 sets a dot at each point but the first: from 195 at (200, 150), then 90 on and 50 down
  // to 295 at (300, 100).
  polyline({{100, 100}, {200, 150}, {300, 100}}, 2);
  polyline({{0, 0}, {100, 0}}, 3);
  polyline({{0, 0}, {100, 0}}, 4);
  polyline({{0, 0}, {100, 0}}, 5);
  polyline({{0, 0}, {100, 0}}, 6);  // solid
  const auto dashes = [](const std::string& values) {
    return " stroke-dasharray=\"" + values + "\"";
  };
  EXPECT_EQ(drawn(), (Lines{path("M100 8091h100v-200l-50 50m50 0v50"), path("M45 8141h10"),
                            path("M195 8041h10m90 50h10"), path("M0 8191h100", dashes("10,99")),
                            path("M0 8191h100", dashes("109,109")),
                            path("M0 8191h100", dashes("109,49,10,49")), path("M0 8191h100")}));
}

TEST_F(SvgFile, WidthsAndDashesFollowTheirOrders) {
  begin();
  // The dot of mode 3 is as long as the line is wide, here 87. The shortened dashes leave no room
  // for a gap, which must come out as 0 and not negative.
  ORDATR(8, 2, 255);  // eight times the usual width
  ORDATR(12, 3, 2);   // a fifth of the usual dashes
  polyline({{0, 0}, {900, 0}}, 3);
  // Argument 0 would give no width at all; the driver holds it at 0.1, the least that one decimal
  // can show.
  ORDATR(8, 2, 0);
  polyline({{0, 0}, {900, 0}});
  EXPECT_EQ(drawn(), (Lines{path("M0 8191h900", " stroke-width=\"87.4\" stroke-dasharray=\"87,0\""),
                            path("M0 8191h900", " stroke-width=\"0.1\"")}));
}

TEST_F(SvgFile, LongLinesStayInOneElement) {
  begin();
  LINE(0, 0, 0);
  // The path must go on however many points it has, with no second element and no new start.
  for (int i = 1; i <= 450; ++i) LINE(static_cast<float>(i), 0, 1);
  const std::string all = allDrawn();
  std::string steps;
  for (int i = 1; i <= 450; ++i) steps += "h1";
  EXPECT_EQ(all, path("M0 8191" + steps));
}

// The start is given as a move, then the end and the centre, which is fixed at (500, 500). The
// last order draws the arc from these, so it has to come after them.
void arc(std::array<float, 2> start, std::array<float, 2> end, int clockwise) {
  LINE(start[0], start[1], 0);
  ORDGEN(5, 1, {start[0], start[1], 0});
  ORDGEN(5, 5, {end[0], end[1], 0});
  ORDGEN(5, 9, {500, 500, 0});
  ORDATR(8, 8, clockwise);
}

TEST_F(SvgFile, ArcsGoTheWayTheyShould) {
  begin();
  // Start and end are the same here, which means the whole circle. SVG leaves out an arc whose
  // ends coincide, hence the two pieces.
  arc({600, 500}, {600, 500}, 0);
  arc({600, 500}, {500, 600}, 0);
  // Draws on from the end of the arc, (500, 600), up to 700: the step v-100.
  ORDGEN(5, 3, {500, 700, 0});
  // Clockwise from the right to the top is three quarters of the circle, so both the large arc
  // flag and the sweep flag are 1.
  arc({600, 500}, {500, 600}, 1);
  arc({600, 500}, {400, 500}, 1);
  const std::string all = allDrawn();
  // A whole circle and a half one in two pieces each; a line goes on from the end of an arc.
  EXPECT_EQ(all, path("M600 7691 A100 100 0 0 0 500 7591A100 100 0 1 0 600 7691"
                      "M600 7691 A100 100 0 0 0 500 7591v-100"
                      "m100 200 A100 100 0 1 1 500 7591"
                      "M600 7691 A100 100 0 0 1 500 7791A100 100 0 0 1 400 7691"));
}

TEST_F(SvgFile, TextsAreFittedIntoTheirBox) {
  SOFCHA(0);
  CSIZES(120, 120);  // letters 84 wide and 60 high: 1.4 / 0.7 times as wide as the font's
  CFONT(1);
  begin();
  LINE(1000, 2000, 0);
  // Viewers run spaces together, so leading ones and the second of a pair must become 160. The '['
  // comes out as 198, the other letter keeps its code.
  CHARC("  a  <[\xE5");
  EXPECT_EQ(drawn(), (Lines{"<g transform=\"translate(1000,6191) scale(2,1)\" >",
                            "<text x=\"0\" y=\"0\" font-family=\"Arial, Helvetica\""
                            "font-size=\"84\"fill=\"#000000\" >",
                            "&#160;&#160;a &#160;&#60;&#198;&#229;</text>", "</g>"}));
}

TEST_F(SvgFile, TextsThatLookAlikeShareAnElement) {
  begin();
  // The box of a text goes from its upper left corner to the end of its base line, with 100 units
  // for each letter.
  const auto text = [](float x, float height, std::string_view letters) {
    ORDGEN(5, 9, {x, 500 + height, 0});
    ORDGEN(5, 5, {x + 100 * static_cast<float>(letters.size()), 500, 0});
    TXTORD(7, 1, letters);
  };
  LINE(0, 500, 0);
  ORDGEN(5, 1, {0, 500, 0});
  text(0, 200, "ab");
  // Begins at 200, where the two letters before it end, and has the same height, so all three
  // share one element.
  text(200, 200, "c");
  text(300, 0, "flat");  // nothing to see
  // The greater height needs another scale and so an element of its own.
  text(700, 300, "d");
  ORDGEN(5, 5, {1000, 500, 0});
  ORDGEN(5, 9, {0, 700, 0});
  // The text that waits must be closed with its group before the path of the arc begins.
  ORDATR(8, 8, 0);  // an arc after a text
  const std::string all = allDrawn();
  EXPECT_NE(all.find(">abc</text></g>"), std::string::npos) << all;
  EXPECT_NE(all.find(">d</text></g><path"), std::string::npos) << all;
}

TEST_F(SvgFile, ALongSlantedTextIsOneElement) {
  begin();
  SOFCHA(0);
  CLANG(1);
  CSIZES(37.3F, 90);
  CSHEA(0.31F);
  LINE(83.7F, 500, 0);
  const std::string text(200, 'i');
  CHARC(text);
  const std::string all = allDrawn();
  // Finding all letters in one run between two tags shows that they were not split, though size,
  // slant and start are not whole numbers.
  EXPECT_NE(all.find('>' + text + '<'), std::string::npos) << all;
}

TEST_F(SvgFile, AreasHaveColoursPatternsAndGradients) {
  begin();
  const std::array x = {0.0F, 30.0F, 0.0F}, y = {0.0F, 0.0F, 20.0F};
  // The dot must be written before the area, in an element of its own.
  polyline({{0, 0}, {100, 0}}, 2);
  POLY(x, y, 1);
  ORDATR(12, 1, 0);
  // Number 130 is pattern 2 in colours 1 and 0. The usual size of 2.5 mm is 136.5 units and is
  // rounded to 137.
  ORDATR(8, 11, 130);
  ORDGEN(5, 3, {0, 0, 0});
  ORDGEN(5, 3, {9, 0, 0});
  ORDATR(8, 11, 0);
  // The same pattern again, without corners: it is not defined a second time, and the element
  // closes without an outline.
  ORDATR(8, 11, 130);
  ORDATR(8, 11, 0);
  ORDATR(12, 1, 4 * 7);  // 7 x 128 + 163 = 1059: from colour 2 to colour 3
  ORDATR(8, 11, 163);
  ORDATR(8, 11, 0);
  EXPECT_EQ(drawn(),
            (Lines{path("M95 8191h10"),
                   "<path fill=\"#000000\" stroke=\"#000000\" d=\"M30 8191l-30 -20v20\" />",
                   "<defs><pattern id=\"p130\" patternUnits=\"userSpaceOnUse\" stroke-width=\"1\""
                   "x=\"0\" y=\"0\" width=\"137\" height=\"137\" viewBox=\"0 0 8 8\" >",
                   "<path fill=\"#ffffff\" d=\"M0 0h8v8h-8z\" />",
                   "<path fill=\"none\" stroke=\"#000000\" d=\"M0 0l8 8m-8 0l8 -8\" />",
                   "</pattern></defs>", "<path fill=\"url(#p130)\" d=\"M0 8191h9\" />",
                   "<path fill=\"url(#p130)\" />", "<defs><linearGradient id=\"lg1059\">",
                   "<stop offset=\"5%\" stop-color=\"#ff0000\" />",
                   "<stop offset=\"95%\" stop-color=\"#00ff00\" />", "</linearGradient></defs>",
                   "<path fill=\"url(#lg1059)\" />"}));
}

TEST_F(SvgFile, AreasThatCrossThemselvesHaveHoles) {
  begin();
  const std::array x = {0.0F, 30.0F, 0.0F, 30.0F, 15.0F}, y = {0.0F, 20.0F, 20.0F, 0.0F, 30.0F};
  // The outline crosses itself, so parts of it are enclosed twice. The even-odd rule leaves those
  // open, where the default rule of SVG would fill them.
  POLY(x, y, 1);
  EXPECT_EQ(allDrawn(),
            "<path fill=\"#000000\" stroke=\"#000000\""
            " d=\"M30 8171h-30l30 20l-15 -30l-15 30\" fill-rule=\"evenodd\" />");
}

TEST_F(SvgFile, AWaitingLineKeepsItsColour) {
  begin();
  polyline({{0, 0}, {100, 0}});
  // The first line is still waiting here. It must go out in black before colour 1 becomes red, as
  // elements get their colour when they are written.
  COTRGB(1, std::array{1.0F}, std::array{0.0F}, std::array{0.0F});
  polyline({{0, 0}, {0, 100}});
  EXPECT_EQ(drawn(), (Lines{path("M0 8191h100"),
                            "<path fill=\"none\" stroke=\"#ff0000\" d=\"M0 8191v-100\" />"}));
}

TEST_F(SvgFile, EachDocumentHasItsFile) {
  const auto namesOf = [](std::string_view name) {
    setDeviceOption(1, name);
    NITDEV(95);
    for (int document = 1; document <= 3; ++document) {
      BGNPIC(document);
      ENDPIC();
      // Also follows the third picture, yet no fourth file may appear, because a new document
      // begins only with its first picture.
      CLRDEV(95, 1);
    }
    RLSDEV(95);
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(".")) {
      EXPECT_TRUE(read(entry.path().string()).ends_with("</g>\n</svg>\n")) << entry.path();
      names.push_back(entry.path().filename().string());
      // Removed so that the next name starts in an empty folder.
      std::filesystem::remove(entry.path());
    }
    std::sort(names.begin(), names.end());
    return names;
  };
  EXPECT_EQ(namesOf("plot"), (Lines{"plot.svg", "plou.svg", "plov.svg"}));
  EXPECT_EQ(namesOf("ab9"), (Lines{"ab9.svg", "abA.svg", "abB.svg"}));
  // After z comes 0, which sorts before it although abz.svg was the first file.
  EXPECT_EQ(namesOf("abz"), (Lines{"ab0.svg", "ab1.svg", "abz.svg"}));
}

TEST_F(SvgFile, NoPageReplacesAnother) {
  std::ofstream("plou.svg") << "somebody else's";
  setDeviceOption(1, std::string_view("plot"));
  NITDEV(95);
  // Pages 1 to 7 end in t to z, 8 to 17 in digits, 18 to 43 in capitals and 44 to 62 in a to s.
  // Page 63 would be plot again, which this run has used, so it becomes plot0, and 65 is plot2.
  constexpr int pages = 65;  // letters and digits are 62
  for (int page = 1; page <= pages; ++page) {
    BGNPIC(page);
    ENDPIC();
    if (page < pages) CLRDEV(95, 1);
  }
  RLSDEV(95);
  // A file from before the run is moved aside, not overwritten.
  EXPECT_EQ(read("plou.svg.bak"), "somebody else's");
  EXPECT_NE(read("plot.svg").find("<g id=\"1\""), std::string::npos);
  EXPECT_NE(read("plot0.svg").find("<g id=\"63\""), std::string::npos);
  EXPECT_NE(read("plot2.svg").find("<g id=\"65\""), std::string::npos);
}

TEST_F(SvgFile, PagesBehindAFileOfTheCallerAreFilesToo) {
  // The name has two dots and an extension in capitals: only the last part counts as the extension
  // and is kept as it is, so page 2 is Load.7-2.SVG.
  const int file = OpenOutFile("Load.7.SVG");
  setDeviceOption(1, file);
  NITDEV(95);
  for (int page = 1; page <= 3; ++page) {
    if (page > 1) CLRDEV(95, 1);
    BGNPIC(page);
    ENDPIC();
  }
  RLSDEV(95);
  // The driver moves on to files of its own but leaves the first handle open, as it belongs to the
  // caller.
  EXPECT_EQ(CloseFd(file), 0);
  for (int page = 1; page <= 3; ++page) {
    const std::string number = std::to_string(page);
    const std::string document = read(page == 1 ? "Load.7.SVG" : "Load.7-" + number + ".SVG");
    EXPECT_NE(document.find("<g id=\"" + number + "\""), std::string::npos) << document;
    EXPECT_EQ(document.find("<?xml", 1), std::string::npos) << "no reader takes a second one";
  }
}

TEST_F(SvgFile, HatchedAreasAreDrawn) {
  begin();
  // The driver is not given this mode as an area; the kernel draws it with lines, and each step
  // between two of them is an 'm'.
  POLY(std::array{0.0F, 1000.0F, 1000.0F, 0.0F}, std::array{0.0F, 0.0F, 1000.0F, 1000.0F}, 3);
  const std::string lines = allDrawn();
  EXPECT_GT(std::count(lines.begin(), lines.end(), 'm'), 5) << "not the outline alone";
}

TEST_F(SvgFile, NothingFollowsTheEnd) {
  begin();
  ENDPIC();
  // Ends the document and closes its file, so the number of its handle is free again.
  ORDATR(8, 4, 255);
  const std::string whole = read("plot.svg");
  // May well get the handle that the driver has just given up. A second end and the release must
  // neither write to it nor close it.
  const int other = OpenOutFile("other");
  ORDATR(8, 4, 255);
  RLSDEV(95);
  EXPECT_EQ(read("plot.svg"), whole);
  EXPECT_EQ(CloseFd(other), 0) << "not closed by the driver";
  EXPECT_EQ(read("other"), "");
  setDeviceOption(1, std::string_view("missing/plot"));
  // Opening fails as the folder is missing, and the program ends with 1. The check runs in a child
  // process, so the test itself goes on.
  EXPECT_EXIT(NITDEV(95), testing::ExitedWithCode(1), "");
}

// Lines, arcs, markers, letters and areas, cut off or not, on the unit square.
void drawPicture(int device) {
  NITDEV(device);
  WINDW({0, 100, 0, 100});
  BGNPIC(1);
  polyline({{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}});
  polyline({{5, 5}, {40, 20}, {5, 20}});
  // About five times the usual width: 1 + 72 x 7 / 127.
  ORDATR(8, 2, 200);
  polyline({{50, 5}, {95, 20}});
  ORDATR(8, 2, 128);
  for (const int clockwise : {0, 1}) {
    const float y = 85 - 25 * static_cast<float>(clockwise);
    // Around (10, y) with radius 10, these ends give a whole circle, a quarter and a half;
    // clockwise the quarter becomes three quarters.
    for (const auto& [endX, endY] : {std::pair{20.0F, y}, {10.0F, y + 10}, {0.0F, y}}) {
      LINE(20, y, 0);
      ORDGEN(5, 1, {20, y, 0});
      ORDGEN(5, 5, {endX, endY, 0});
      ORDGEN(5, 9, {10, y, 0});
      ORDATR(8, 8, clockwise);
    }
  }
  ORDGEN(4, 6, {0.05F});
  for (int marker = 1; marker <= 8; ++marker) {
    ORDGEN(5, 1, {10 * static_cast<float>(marker), 40, 0});
    ORDATR(8, 0, marker);
  }
  // A bow tie whose sides cross at (45, 75).
  POLY(std::array{30.0F, 60.0F, 30.0F, 60.0F}, std::array{60.0F, 60.0F, 90.0F, 90.0F}, 1);
  CSIZES(6, 12);
  LINE(65, 70, 0);
  CHARC("Gr|~e*N12");
  ENDPIC();
  CLICTL(1);
  BGNPIC(2);
  // Reaches to 120 in a window that ends at 100, so its tip has to be cut off.
  POLY(std::array{80.0F, 120.0F, 80.0F}, std::array{40.0F, 50.0F, 60.0F}, 1);
  ENDPIC();
  RLSDEV(device);
}

// Two bands that cross, and are joined outside the window: where they cross is a hole. Modes 1, 2,
// 3 and 7 stand side by side in a row, each in a window of 10 by 10.
TEST_F(SvgFile, PiecesOfAnAreaStandAloneAlsoOnPaper) {
  if (!ShownPicture::viewerFor("plot.svg")) GTEST_SKIP() << "rsvg-convert or gs is missing";
  // Within the window, one band stands upright between 4 and 6 and the other lies between the same
  // heights. All corners are outside.
  constexpr std::array x = {4.F, 4.F, 6.F, 6.F, 20.F, 20.F, -5.F, -5.F, 15.F, 15.F, 4.F},
                       y = {-5.F, 15.F, 15.F, -5.F, -5.F, 6.F, 6.F, 4.F, 4.F, -10.F, -10.F};
  constexpr std::array modes = {1, 2, 3, 7};
  constexpr int svg = 95, postScript = 90;
  for (const int device : {svg, postScript}) {
    const std::string name = device == svg ? "plot.svg" : "plot.ps";
    const int handle = OpenOutFile(name);
    setDeviceOption(1, handle);
    setDeviceOption(4, 1);
    NITDEV(device);
    WINDW({0, 10, 0, 10});
    CLICTL(1);
    for (int i = 0; i < 4; ++i) {
      // Each viewport is 0.2 wide and they begin 0.25 apart, so a stray line at an edge cannot be
      // taken for the neighbour's.
      const float left = 0.25F * static_cast<float>(i);
      VPORT({left, left + 0.2F, 0, 0.2F});
      BGNPIC(i + 1);
      POLY(x, y, modes[i]);
      ENDPIC();
    }
    RLSDEV(device);
    ASSERT_EQ(CloseFd(handle), 0);
    const ShownPicture shown(name);
    ASSERT_TRUE(shown.opened()) << shown.complaints();
    for (int i = 0; i < 4; ++i) {
      SCOPED_TRACE(testing::Message() << name << ", mode " << modes[i]);
      const auto isDrawn = [&](double windowX, double windowY) {
        // Ten units of the window fill a fifth of the unit square, hence the division by 50. The
        // shares then become points: on SVG from 150 mm, on paper from the plot's side and corner.
        const double shareX = 0.25 * i + windowX / 50, shareY = windowY / 50;
        if (device == svg) return shown.isDrawn(shareX * 150 * 72 / 25.4, shareY * 150 * 72 / 25.4);
        return shown.isDrawn(20 + shareX * 2312 * 0.24, 25 + shareY * 2312 * 0.24);
      };
      // These places on the edges are clear of both bands. Something drawn there would be a join
      // between pieces that ran along the window.
      for (const double along : {1.0, 2.5, 7.5, 9.0}) {
        EXPECT_FALSE(isDrawn(along, 0) || isDrawn(along, 10)) << along;
        EXPECT_FALSE(isDrawn(0, along) || isDrawn(10, along)) << along;
      }
      if (modes[i] != 1) continue;
      // The four arms are filled, and the square in the middle, which both bands cover, stays
      // open.
      EXPECT_TRUE(isDrawn(2, 5) && isDrawn(8, 5) && isDrawn(5, 2) && isDrawn(5, 8));
      EXPECT_FALSE(isDrawn(5, 5));
    }
  }
}

TEST_F(SvgFile, ShowsTheSamePictureAsPostScript) {
  if (!ShownPicture::viewerFor("plot.svg")) GTEST_SKIP() << "rsvg-convert or gs is missing";
  setDeviceOption(1, std::string_view("plot"));
  drawPicture(95);
  const int handle = OpenOutFile("plot.ps");
  setDeviceOption(1, handle);
  setDeviceOption(4, 1);
  drawPicture(90);
  ASSERT_EQ(CloseFd(handle), 0);
  const ShownPicture svg("plot.svg"), postScript("plot.ps");
  ASSERT_TRUE(svg.opened() && postScript.opened()) << svg.complaints();

  // In points: the side of the unit square and its lower left corner.
  constexpr double svgSide = 150 * 72 / 25.4, side = 2312 * 0.24, left = 20, bottom = 25;
  int drawn = 0, steps = 200;
  for (int row = 0; row <= steps; ++row) {
    for (int column = 0; column <= steps; ++column) {
      const double x = 1.0 * column / steps, y = 1.0 * row / steps;
      const auto onSvg = [&](double near) { return svg.isDrawn(x * svgSide, y * svgSide, near); };
      const auto onPaper = [&](double near) {
        return postScript.isDrawn(left + x * side, bottom + y * side, near);
      };
      // What one picture shows within 0.1 must lie within 2 in the other, in both directions. That
      // allows for small shifts of thin lines but not for a missing part.
      const bool both = onSvg(0.1) ? onPaper(2) : !onPaper(0.1) || onSvg(2);
      EXPECT_TRUE(both) << x << " " << y;
      drawn += onSvg(0.1);
    }
  }
  // Two empty pictures would agree everywhere. The frame covers 4 x 200 = 800 places of the grid,
  // so there has to be more than that.
  EXPECT_GT(drawn, steps * 4) << "the frame alone has that many";
}

}  // namespace
}  // namespace quandel
