// What the kernel can do but nothing switches on: the store for hidden surfaces, line patterns, the
// long error report.
#include <gtest/gtest.h>

#include <array>
#include <string>
#include <vector>

#include "graphics/kernel/error_texts.h"
#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/line_patterns.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Orders = std::vector<std::string>;

TEST(HiddenSurfaces, AreasFaceTheViewerAndLinesAreCutAtTheGrid) {
  // The window is 2 wide and x = 1 is expected at 500, so the store spans 1000 units. The line at
  // y 0.9 lies at 450, in row 3 of cells 125 wide, and crosses all 8 columns. Its last piece is
  // therefore number 3 * 8 + 7 and begins at 7 * 125 = 875.
  DrawnOrders orders;
  HIDSTO.collecting = true;
  WINDW({0, 2, 0, 2});
  BGNPIC(1);
  POLY(std::array{0.0F, 0.0F, 1.0F}, std::array{0.0F, 1.0F, 0.0F}, 1);  // clockwise
  POLY(std::array{0.0F, 1.0F, 2.0F}, std::array{0.0F, 1.0F, 2.0F}, 1);  // edge on
  EXPECT_EQ(HIDSTO.pieceCount, 0U);
  LINE(0, 0.9F, 0);
  LINE(2, 0.9F, 1);
  ENDPIC();
  ASSERT_EQ(HIDSTO.areas.size(), 1U);
  EXPECT_GT(HIDSTO.areas[0].plane.c, 0);
  EXPECT_EQ(HIDSTO.areas[0].highest.x, 500);
  EXPECT_EQ(HIDSTO.pieceCount, 8U);
  ASSERT_EQ(HIDSTO.pieces[3 * 8 + 7].size(), 1U);
  EXPECT_FLOAT_EQ(HIDSTO.pieces[3 * 8 + 7][0].from.x, 875);
}

TEST(LinePatterns, DashesGoOnRoundCornersAndBundlesLieSideBySide) {
  DrawnOrders orders;
  LPTSTA.on = true;
  LPTSTA.patterns[0] = {.kind = LinePatternKind::plain,
                        .dashes = {{DashElement::down, 3}, {DashElement::up, 1}}};
  LPTSTA.patterns[1] = {.kind = LinePatternKind::parallel, .width = 2, .spacing = 2};
  BGNPIC(1);
  LINE(2, 0, 6);
  LINE(2, 4, 6);
  LINE(0, 0, 0);
  LINE(9, 0, 7);
  ENDPIC();
  EXPECT_EQ(orders.texts(),
            (Orders{"10 1", "5.1 0 0 0", "5.3 2 0 0", "5.1 2 0 0", "5.3 2 1 0", "5.1 2 2 0",
                    "5.3 2 4 0", "5.1 0 1 0", "5.3 9 1 0", "5.1 0 -1 0", "5.3 9 -1 0", "10 0"}));
}

class LongErrorReport : public TemporaryFolder {};

TEST_F(LongErrorReport, SaysWhatTheErrorMeans) {
  ASSERT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
  PLOV();
  KRNSTA.framedReport = true;
  LINE(1, 1, 1);
  // The report is read back from the file, so what the unit still holds must be written first.
  ASSERT_EQ(flushUnit(6), 0);
  const std::string report = read("report");
  EXPECT_NE(report.find("  ** No picture segment open.\n"
                        "     Graphical output generated but no picture segment is open.\n"
                        "  * Routine giving error :   LINE\n"),
            std::string::npos)
      << report;
  EXPECT_TRUE(errorText(43).empty());
}

}  // namespace
}  // namespace quandel
