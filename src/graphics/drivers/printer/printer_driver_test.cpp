// The printer driver, with a printer that is a script.
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "graphics/drivers/raster/raster_picture.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "platform/window_server.h"
#include "testing/shown_picture.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Puts scripts named lpstat and lp ahead of the system's own in PATH, so that a job ends in a file
// of the test's folder. script() writes to relative names, so that folder has to be the working
// directory.
struct PrinterDriver : TemporaryFolder {
  void SetUp() override {
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
    script("lpstat", "echo 'system default destination: laser'");
    // One line for each job, which lets a test count them. A test that needs another printer
    // writes lp anew.
    script("lp", "echo job >>jobs");
    const std::string own = folder.string();
    setenv("PATH", (own + ":" + std::getenv("PATH")).c_str(), 1);
    setenv("TMPDIR", own.c_str(), 1);
  }
  static void script(const std::string& name, const std::string& command) {
    // The stream is a temporary and closes at the end of this statement, so the script is complete
    // before it is run.
    std::ofstream(name) << "#!/bin/sh\n" << command << "\n";
    std::filesystem::permissions(name, std::filesystem::perms::owner_all);
  }
  static void drawLine() {
    BGNPIC(1);
    LINE(0.1F, 0.1F, 0);
    LINE(0.9F, 0.9F, 1);
    ENDPIC();
  }
};

TEST_F(PrinterDriver, EachClearedPictureIsAJobAndAnEmptyPageIsNone) {
  PLOV();
  ASSERT_EQ(NITDEV(6), 0);
  drawLine();
  CLRDEV(6, 0);
  EXPECT_EQ(read("jobs"), "job\n");
  // The page is still empty here, so no second job appears; the next one comes from RLSDEV, behind
  // another line.
  CLRDEV(6, 0);
  drawLine();
  RLSDEV(6);
  EXPECT_EQ(read("jobs"), "job\njob\n");
}

TEST_F(PrinterDriver, APageThatIsNotPrintedIsTold) {
  EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
  // The exit code makes the job fail, and both lines of the error output are expected in the
  // report.
  script("lp", "echo 'lp: out of paper' >&2; echo 'Add some.' >&2; exit 1");
  PLOV();
  ASSERT_EQ(NITDEV(6), 0);
  drawLine();
  RLSDEV(6);
  EXPECT_EQ(flushUnit(6), 0);
  EXPECT_EQ(read("report"), " The page was not printed. lp: out of paper\n Add some.\n");
}

TEST_F(PrinterDriver, PicturesThatAreHiddenOrDeletedLeaveNoMark) {
  if (!ShownPicture::viewerFor("page.pdf")) GTEST_SKIP() << "ghostscript is missing";
  // The empty loop leaves the last argument in page, which is the file to print. It is copied to a
  // name the test knows.
  script("lp", "for page; do :; done; cp \"$page\" page.pdf");
  PLOV();
  ASSERT_EQ(NITDEV(6), 0);
  int buffer = 0;
  ALOBUF(5000, 5000, 1, buffer);
  RETAIN(1);
  // The pictures start at 0.25, 0.5 and 0.75. Each has a line at height 0.2 and over it a filled
  // area that reaches from 0.1 to 0.3.
  for (const int picture : {1, 2, 3}) {
    const float x = 0.25F * static_cast<float>(picture);
    BGNPIC(picture);
    LINE(x, 0.2F, 0);  // below the area
    LINE(x + 0.2F, 0.2F, 1);
    COTIND(2);
    POLY(std::array{x, x + 0.2F, x + 0.2F, x}, std::array{0.1F, 0.1F, 0.3F, 0.3F}, 1);
    ENDPIC();
  }
  // Picture 1 is hidden and picture 2 deleted, each after it was drawn on the page; picture 3 has
  // to survive both.
  VISPIC(1, 0);
  DELPIC(2);
  RLSDEV(6);
  const ShownPicture page("page.pdf");
  ASSERT_TRUE(page.opened()) << page.complaints();
  // In points, about 589.6. The places looked at below are the middles of the areas, 0.1 to the
  // right of where each starts.
  constexpr double unit = 208 / 25.4 * 72;  // the width of A4 within its margins
  EXPECT_FALSE(page.isDrawn(0.35 * unit, 0.2 * unit));
  EXPECT_FALSE(page.isDrawn(0.6 * unit, 0.2 * unit));
  EXPECT_EQ(page.colourNear(0.85 * unit, 0.2 * unit), "#ff0000");
}

// The orders of a text alone, as programs send them that turn it.
TEST_F(PrinterDriver, TextsHaveTheSameSizeBeforeAndAfterTheFirstOneOfTheLibrary) {
  PLOV();
  ASSERT_EQ(NITDEV(6), 0);
  const auto width = [] {
    const std::string text = "AAAA";
    for (std::size_t i = 0; i < text.size(); ++i) ORDBLK.integer(i + 1) = text[i];
    // Four characters on a base of 0.4 with an up vector of 0.2. The vectors are set at each call
    // because the answer overwrites the first of them.
    FUNBLK[1] = -4;
    FUNBLK.setReal(2, 0.4F);
    FUNBLK.setReal(3, 0);
    FUNBLK.setReal(4, 0);
    FUNBLK.setReal(5, 0.2F);
    SNDFUN(5, DriverFunction::textExtent);
    return FUNBLK.real(2);
  };
  BGNPIC(1);
  const float before = width();
  SOFCHA(0);
  CHARC("A");
  // Two widths of zero would be equal as well.
  EXPECT_GT(before, 0);
  EXPECT_EQ(before, width());
  ENDPIC();
  RLSDEV(6);
}

// Dots of 0.15 mm, as wide as the lines, and not the printer's own.
TEST_F(PrinterDriver, PatternsCanBeSeen) {
  PLOV();
  ASSERT_EQ(NITDEV(6), 0);
  std::array<float, 5> sizes{};
  DATDEV({}, sizes);
  // The product is the dot in millimetres. Whole pixels make it a little less than 0.15, such as 3
  // pixels of 4960 on 210 mm, which are 0.127.
  EXPECT_NEAR(sizes[4] * sizes[3] * 1000, 0.13, 0.03);
  RLSDEV(6);

  const auto canvas = desktopModule()->newCanvas(12, 9);
  RasterPicture picture;
  picture.canvas = canvas.get();
  picture.penUnit = 3;
  picture.useStartColours(false);
  // With a pen unit of 3 the row starts at pixel 3 and is 3 pixels high, in rows 3 to 5 of the
  // canvas. Index 2 fills columns 3 to 5, and the two dots of index 3 fill columns 6 to 11. The
  // places below are corners of these boxes and their neighbours outside.
  picture.pixelRow({1, 1}, std::array{2, 3, 3});
  constexpr Colour none{}, red{255, 0, 0}, green{0, 255, 0};
  for (const auto& [place, colour] :
       std::initializer_list<std::pair<Point, Colour>>{{{2, 4}, none},
                                                       {{3, 3}, red},
                                                       {{5, 5}, red},
                                                       {{3, 2}, none},
                                                       {{3, 6}, none},
                                                       {{6, 3}, green},
                                                       {{11, 5}, green}})
    EXPECT_EQ(canvas->at(place), colour) << place.x << " " << place.y;
}

}  // namespace
}  // namespace quandel
