/*
 * Checks the pen-plot file by reading its bytes back and comparing the triplets in it. Most tests
 * send orders through the kernel to the driver, between NITDEV and RLSDEV, and look at the file
 * only after the release has ended the plot and closed it. The first test calls the writer
 * directly to pin down the layout of the records and the way a second plot joins the first. Each
 * test has a folder of its own from the fixture, which also turns the records back into triplets.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

#include "graphics/drivers/penplot/pen_plot_writer.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

using Triplet = std::array<float, 3>;

class PenPlot : public TemporaryFolder {
 protected:
  PenPlot() { PLOV(); }

  // The records of the file, without their lengths.
  std::vector<std::vector<float>> records(const std::string& name) {
    const std::string bytes = read(name);
    // A record takes 4 bytes of length, 200 reals of 4 bytes each and 4 bytes of length again, 808
    // in all. The copy below therefore starts 4 bytes in and takes 800.
    EXPECT_EQ(bytes.size() % 808, 0U);
    std::vector<std::vector<float>> records;
    for (std::size_t at = 0; at < bytes.size(); at += 808) {
      records.emplace_back(200);
      std::memcpy(records.back().data(), bytes.data() + at + 4, 800);
    }
    return records;
  }
  // The triplets between the start and the end of the first plot of the file.
  std::vector<Triplet> moves(const std::string& name) {
    std::vector<float> values;
    // The records are joined first because 200 is not a multiple of 3, so a triplet can begin in
    // one record and end in the next.
    for (const auto& record : records(name))
      values.insert(values.end(), record.begin(), record.end());
    std::vector<Triplet> moves;
    // Starting at 3 passes over the triplet that begins the plot. The end triplet, with code 999,
    // stops the loop and is not included.
    for (std::size_t at = 3; at + 3 <= values.size() && values[at + 2] != 999; at += 3) {
      moves.push_back({values[at], values[at + 1], values[at + 2]});
    }
    return moves;
  }
  // Draws on a paper whose coordinates are its units, and gives what was written.
  template <class Drawing>
  std::vector<Triplet> drawn(Drawing drawing) {
    setDeviceOption(1, std::string_view("plot"));
    NITDEV(13);
    ORDGEN(4, 11, {80, 40, 80, 40, 1, 0.5F});
    ORDSUB(10, 1);
    // Each drawing therefore starts from (10, 20), which is why so many of the expected lists
    // begin with that point, pen up.
    ORDGEN(5, 1, {10, 20, 0});
    drawing();
    ORDSUB(10, 0);
    RLSDEV(13);
    std::vector<Triplet> all = moves("plot");
    // Pen 1 comes from the start of the picture and is the same for each drawing, so it is checked
    // here once and left out of the result.
    EXPECT_EQ(all.at(0), (Triplet{1, 0, 12}));
    all.erase(all.begin());
    return all;
  }
};

TEST_F(PenPlot, APlotEndsWithTwoRecordsAndTheNextOneReplacesTheSecond) {
  ASSERT_EQ(openPlotFile(13, "plot"), 0);
  PFNEWP(0, 13);
  // The start and 65 moves make 66 triplets, or 198 values. Of the end triplet only the two zeros
  // still fit in the first record, and the 999 opens the second, which zeros then fill.
  for (int move = 1; move <= 65; ++move) EXPECT_EQ(PFPLOT(static_cast<float>(move), 1, 2), 2);
  EXPECT_EQ(PFPLOT(0, 0, 999), 0);
  closePlotFile(13);
  std::vector<std::vector<float>> file = records("plot");
  ASSERT_EQ(file.size(), 4U);
  EXPECT_EQ(std::vector<float>(file[0].begin(), file[0].begin() + 6),
            (std::vector<float>{0, 13, 6, 1, 1, 2}));
  EXPECT_EQ(file[0][195], 65);
  EXPECT_EQ(file[1][0], 999);
  EXPECT_EQ(std::vector<float>(file[1].begin() + 1, file[1].end()), std::vector<float>(199));
  EXPECT_EQ(file[2][0], -1);
  EXPECT_EQ(file[2][199], -200);
  EXPECT_EQ(file[3], file[2]);

  ASSERT_EQ(openPlotFile(13, "plot"), 0);
  PFNEWP(0, 13);
  // Code 25 is written like the others but answered with 0, and being no higher than 31 it does
  // not end the plot.
  EXPECT_EQ(PFPLOT(1, 2, 25), 0);
  PFPLOT(0, 0, 999);
  closePlotFile(13);
  file = records("plot");
  // The first plot left four records. The second takes the place of the last one with its only
  // data record and adds two end records: 3 + 3 = 6.
  ASSERT_EQ(file.size(), 6U);
  EXPECT_EQ(std::vector<float>(file[3].begin(), file[3].begin() + 9),
            (std::vector<float>{0, 13, 6, 1, 2, 25, 0, 0, 999}));
}

TEST_F(PenPlot, LinesAndDots) {
  // The line to (30, 100) stops at the upper edge, at 80. With dots, (-5, 1) lies beside the paper
  // and leaves nothing, while (5, 1) gives a pen-up and a pen-down at one place.
  EXPECT_EQ(drawn([] {
              ORDGEN(5, 3, {30, 20, 0});
              ORDGEN(5, 3, {30, 100, 0});  // above the paper
              ORDATR(8, 1, 2);
              ORDGEN(5, 3, {-5, 1, 0});
              ORDGEN(5, 3, {5, 1, 0});
            }),
            (std::vector<Triplet>{{10, 20, 3}, {30, 20, 2}, {30, 80, 2}, {5, 1, 3}, {5, 1, 2}}));
}

TEST_F(PenPlot, ThePaperCutsLinesAndMovesNone) {
  // The 20 units before the paper are exactly 40 rounds of 0.5, so a full dash starts at x = 0. At
  // 0.5 the gap ends just where the line does, which gives a pen-up and then a pen-down on the
  // same point. The marker is drawn round y = 90 and writes nothing.
  EXPECT_EQ(drawn([] {
              ORDGEN(5, 3, {-30, 0, 0});  // leaves at half its height
              ORDGEN(5, 3, {-1e9F, 40, 0});
              ORDGEN(5, 3, {1e9F, 40, 0});  // its length is 45 times its height
              ORDGEN(5, 1, {-20, 60, 0});
              ORDATR(8, 1, 4);  // 0.25 drawn, 0.25 not: a dash begins at the paper
              ORDGEN(5, 3, {0.5F, 60, 0});
              ORDGEN(5, 1, {40, 90, 0});
              ORDATR(8, 0, 3);  // a marker above it
            }),
            (std::vector<Triplet>{{10, 20, 3},
                                  {0, 15, 2},
                                  {0, 40, 3},
                                  {3600, 40, 2},
                                  {0, 60, 3},
                                  {0.25F, 60, 2},
                                  {0.5F, 60, 3},
                                  {0.5F, 60, 2}}));
}

TEST_F(PenPlot, DashesGoOnRoundCorners) {
  // The first line uses 0.125 of a gap. The second finishes the gap at 20.125, draws until 20.375
  // and ends 0.125 into the next gap, at 20.5.
  EXPECT_EQ(drawn([] {
              ORDATR(8, 1, 4);  // 0.25 drawn, 0.25 not
              ORDGEN(5, 3, {10.375F, 20, 0});
              ORDGEN(5, 3, {10.375F, 20.5F, 0});
            }),
            (std::vector<Triplet>{{10, 20, 3},
                                  {10.25F, 20, 2},
                                  {10.375F, 20, 3},
                                  {10.375F, 20.125F, 3},
                                  {10.375F, 20.375F, 2},
                                  {10.375F, 20.5F, 3}}));
}

TEST_F(PenPlot, MarkersPensAndFrames) {
  EXPECT_EQ(drawn([] {
              ORDGEN(4, 6, {0.05F});  // 0.05 x 80 / 2 = 2 to each side
              ORDATR(8, 0, 3);
              // Three colours are asked for before the next marker, but only pen 4 appears in the
              // file, after the frame.
              ORDGEN(11, 0, std::array{5});
              ORDGEN(11, 0, std::array{9});  // no such pen: 1 again
              ORDGEN(11, 0, std::array{4});
              ORDATR(8, 4, 0);
              ORDATR(8, 0, 3);  // with the pen and on the frame that were asked for last
            }),
            (std::vector<Triplet>{{10, 18, 3},
                                  {10, 22, 2},
                                  {8, 20, 3},
                                  {12, 20, 2},
                                  {0, 0, 16},
                                  {4, 0, 12},
                                  {10, 18, 3},
                                  {10, 22, 2},
                                  {8, 20, 3},
                                  {12, 20, 2}}));
}

TEST_F(PenPlot, ArcsAreShortLines) {
  const std::vector<Triplet> quarter = drawn([] {
    ORDGEN(5, 5, {20, 10, 0});  // from (10, 20) clockwise round (10, 10)
    ORDGEN(5, 9, {10, 10, 0});
    ORDATR(8, 8, 1);
  });
  ASSERT_GT(quarter.size(), 10U);
  EXPECT_EQ(quarter[0], (Triplet{10, 20, 3}));
  // The points lie on a circle of radius 10; the tolerance leaves room for the rounding of the arc
  // to a finer grid.
  for (const Triplet& point : quarter)
    EXPECT_NEAR(std::hypot(point[0] - 10, point[1] - 10), 10, 0.001);
  EXPECT_NEAR(quarter.back()[0], 20, 0.001);
}

TEST_F(PenPlot, NationalLettersByTheirOwnCodes) {
  const auto text = [&](std::string_view letter) {
    return drawn([&] {
      ORDATR(8, 12, 2);
      ORDGEN(5, 9, {10, 30, 0});
      ORDGEN(5, 5, {20, 20, 0});
      TXTORD(7, 1, letter);
    });
  };
  const std::vector<Triplet> ring = text("]");  // an A with a ring in this language
  EXPECT_GT(ring.size(), 5U);
  EXPECT_EQ(text("\xC5"), ring);
}

TEST_F(PenPlot, FarPointsAndBadDashesEnd) {
  const std::vector<Triplet> moves = drawn([] {
    ORDATR(8, 1, 3);
    // Asks for a dash scale of 0, which the driver must ignore: with pieces of no length the loop
    // over the dashes would not end.
    FUNBLK[1] = static_cast<int>(DeviceData::dashScale);
    FUNBLK[4] = 1;
    ORDBLK.setAnswer(1, 0);
    SNDFUN(5, DriverFunction::writeTool);
    // The target is so far off that its dashes cannot be counted one by one. The test has to
    // finish as well as keep its points on the paper.
    ORDGEN(5, 3, {1e30F, -1e30F, 0});
    ORDGEN(4, 11, {0, 40, 80, 40, 1, 0.5F});
    ORDGEN(5, 3, {30, 20, 0});
  });
  for (const Triplet& move : moves) {
    EXPECT_TRUE(move[0] >= 0 && move[0] <= 3600 && move[1] >= 0 && move[1] <= 80);
  }
  EXPECT_EQ(moves.back()[0], 30);
}

TEST_F(PenPlot, ThePlotNumberChoosesAFileOfItsOwn) {
  setDeviceOption(1, 5);
  // The 7 in front of the device number 13 is the plot number. It appears in the name of the file
  // and as the second value of its first record.
  NITDEV(713);
  RLSDEV(13);
  EXPECT_EQ(records("PLOT7.PLT")[0][1], 7);
  write("model", "kept");
  ASSERT_EQ(openUnit(24, "model", OpenMode::Old, RecordForm::Unformatted), 0);
  setDeviceOption(1, 24);
  // The exit happens in a child process, so unit 24 stays open here and the test can go on. The
  // last line shows that the refused plot did not touch the file.
  EXPECT_EXIT(NITDEV(13), testing::ExitedWithCode(1), "");
  setDeviceOption(1, 6);
  EXPECT_EXIT(NITDEV(13), testing::ExitedWithCode(1), "");
  EXPECT_EQ(read("model"), "kept");
}

}  // namespace
}  // namespace quandel
