/*
 * Reads back what the time reports print and checks the values that they hand out. Each test has a
 * new file open as unit 44, with DHSPAR.IW set to it; printed closes that unit before it reads the
 * file, so it has to come after all printing and once in a test. CLOCKREADINGS outlives a test,
 * and two tests therefore set what they depend on. Measured times are checked by ranges, since the
 * real clock runs.
 */
#include "database/storage/time_reports.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>
#include <string>

#include "database/storage/storage_parameters.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class TimeReports : public testing::Test {
 protected:
  TimeReports() {
    DHSPAR.IW = 44;
    EXPECT_EQ(openUnit(44, path, OpenMode::New, RecordForm::Formatted), 0);
  }

  std::string printed() {
    EXPECT_EQ(closeUnit(44), 0);
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
  }
  // Must stand before path, whose initial value asks it for a file name. The constructor's body
  // opens that file once both exist.
  const TestFolder folder;
  const std::string path = folder.file("printed");
};

TEST_F(TimeReports, DifferencesSinceAnEarlierMeasurement) {
  float clock = -1, cpu = -1, channel = -1;
  TIMU00(clock, cpu, channel, 0);
  EXPECT_GE(clock, 0);
  EXPECT_GE(cpu, 0);
  EXPECT_EQ(channel, 0);
  // The totals of the first call go in as the start, so what comes out is the short time between
  // the two calls.
  TIMU00(clock, cpu, channel, 1);
  EXPECT_GE(clock, 0);
  EXPECT_LT(clock, 60);
  EXPECT_GE(cpu, 0);
  EXPECT_LT(cpu, 60);
  // Neither MODE 0 nor MODE 1 prints.
  EXPECT_EQ(printed(), "");
}

TEST_F(TimeReports, TheTotalGrowsAcrossMidnight) {
  CLOCKREADINGS.previous = 86400;  // any reading is smaller
  float clock, cpu, channel;
  TIMU00(clock, cpu, channel, 0);
  // With dayOffset 0 before the call, the total is one day plus a time of day.
  EXPECT_GE(clock, 86400);
  EXPECT_LE(clock, 172800);
}

TEST_F(TimeReports, PrintsTheValuesGiven) {
  float clock = 12.5f, cpu = 3.25f, channel = .5f;
  TIMU00(clock, cpu, channel, -1);
  TIMU00(clock, cpu, channel, -2);
  TIMU00(clock, cpu, channel, -3);
  EXPECT_EQ(clock, 12.5f);
  const std::string line =
      "CPU Time:      3.25   Clock Time:     12.50   Channel Time:      0.50\n";
  EXPECT_EQ(printed(),
            "\n     TIME USED  (IN SECONDS)\n"
            "             CAU TIME        :     3.250\n"
            "             CHANNEL TIME    :     0.500\n"
            "             REAL-CLOCK TIME :    12.500\n" +
                std::string(46, ' ') + line + "     " + line);
}

TEST_F(TimeReports, PrintsTotalsAsDaysAndTimeOfDay) {
  float clock, cpu, channel;
  // Twelve days have passed, and no reading is below 0, so measure adds no further one.
  CLOCKREADINGS = {0, 12 * 86400.};
  TIMU00(clock, cpu, channel, 2);
  const std::string text = printed();
  // Rounds as printTotals does; the remainder drops the twelve days.
  const int seconds = static_cast<int>(clock + .5f) % 86400;
  char expected[80];
  std::snprintf(expected, sizeof expected, "\n     REAL-CLOCK TIME:            12 %02d:%02d:%02d\n",
                seconds / 3600, seconds / 60 % 60, seconds % 60);
  EXPECT_EQ(text.substr(0, text.find("     TOTAL")), expected);
  EXPECT_NE(text.find("     TOTAL CPU TIME IN SECONDS:   "), std::string::npos);
}

TEST_F(TimeReports, NumericModel) {
  NMOD00();
  const std::string text = printed();
  for (const char* line : {
           "     ==== Default Real (single precision) ==== ",
           "     DIGITS(x)       :         24",
           "     EPSILON(x)      :   1.19209E-07",
           "     TINY(x)         :   1.17549E-38",
           "     MINEXPONENT(x)  :       -125",
           "     RANGE(x)        :         37",
           "     Accurate int(real):   16777216",
           "     MAXEXPONENT(xd) :       1024",
           "     RANGE(xd)       :        307",
           "     HUGE(is)        :           2147483647",
           "     HUGE(id)        :  9223372036854775807",
           "     RANGE(id)       :         18",
           "     VALUE 9*10** 1 :                  90",
           "     VALUE 9*10**18 : 9000000000000000000",
       }) {
    // The line break in front makes sure that the text is found from the first column on.
    EXPECT_NE(text.find(std::string("\n") + line), std::string::npos) << line;
  }
}

}  // namespace
}  // namespace quandel
