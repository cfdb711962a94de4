/*
 * Checks the handle table with real files in a temporary folder, alone and together with the
 * device switch. The tests follow a write that goes to a wrong or closed handle, one that the
 * system refuses, a file closed under an active device, and replies read line by line. LOSTOUTPUT
 * and the handle table outlive a single test, so handles are taken from OpenOutFile and not
 * assumed.
 */
#include "graphics/drivers/contract/output_handles.h"

#include <gtest/gtest.h>

#include "foundation/messages/run_outcome.h"
#include "graphics/drivers/contract/driver_output.h"
#include "graphics/kernel/device_table.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class OutputHandles : public TemporaryFolder {};

TEST_F(OutputHandles, OnlyFilesThatWereOpenedHereAreWritten) {
  write("journal", "kept");
  ASSERT_EQ(openUnit(67, "journal", OpenMode::Old, RecordForm::Formatted), 0);
  EXPECT_EQ(OpenOutFile("journal"), -1) << "something else has it open";
  EXPECT_EQ(OpenOutFile("missing/file"), -1);
  // A refused OpenOutFile adds no entry, so 100 is not open either.
  for (const int handle : {3, 4, 99, 100, -1}) {
    EXPECT_FALSE(outputIsOpen(handle));
    EXPECT_EQ(WriteCharCodes(handle, "x"), -1);
  }
  EXPECT_EQ(read("journal"), "kept");

  const std::string longName(200, 'n');
  const int first = OpenOutFile(longName), second = OpenOutFile("second");
  EXPECT_EQ(WriteCharCodes(first, "one"), 0);
  EXPECT_EQ(WriteCharCodes(second, "two"), 0);
  EXPECT_EQ(CloseFd(first), 0);
  EXPECT_EQ(CloseFd(first), -1);
  EXPECT_FALSE(LOSTOUTPUT.pending);
  // Closing twice counted as no loss, but text for a closed file does.
  EXPECT_EQ(WriteCharCodes(first, "late"), -1);
  EXPECT_TRUE(LOSTOUTPUT.pending) << "the file was closed before its device";
  EXPECT_EQ(read(longName), "one");
  EXPECT_EQ(read("second"), "two");
}

TEST_F(OutputHandles, ALostWriteIsToldOnceAndNotCountedAsDone) {
  // This device can be opened, but every write to it fails for want of space.
  const int handle = OpenOutFile("/dev/full");
  ASSERT_GE(handle, 100);
  DRVOUT output;
  ASSERT_EQ(output.start(handle), 0);
  output.put("lost");
  output.flush();
  EXPECT_TRUE(LOSTOUTPUT.pending);

  PLOV();
  // PLOV has begun with a good outcome, while the loss from before is still pending and waits for
  // the next order.
  EXPECT_TRUE(allWasDrawn());
  ASSERT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
  NITDEV(1);
  ORDATR(8, 1, 2);
  // The file is already lost, so this must not make the second order report again.
  output.put("also lost");
  output.flush();
  ORDATR(8, 1, 2);
  EXPECT_FALSE(allWasDrawn());
  ASSERT_EQ(flushUnit(6), 0);
  const std::string report = read("report");
  // The first message whose code begins with 23 is also the last message of all, so there was just
  // one.
  EXPECT_EQ(report.find("**PLOV ERROR           23"), report.rfind("**PLOV ERROR"));
  EXPECT_NE(report.find("* SEVERITY              2"), report.npos);
  EXPECT_EQ(CloseFd(handle), -1);
}

TEST_F(OutputHandles, AFileThatIsClosedBeforeItsDeviceHasNoEnd) {
  PLOV();
  const int handle = OpenOutFile("plot.svg");
  // Device number 95 has no hundreds, so this option alone decides where the device writes.
  setDeviceOption(1, handle);
  NITDEV(95);
  BGNPIC(1);
  ENDPIC();
  testing::internal::CaptureStderr();
  EXPECT_EQ(CloseFd(handle), -1);
  EXPECT_NE(testing::internal::GetCapturedStderr().find("plot.svg has no end"), std::string::npos);
  EXPECT_FALSE(allWasDrawn());
  // A new PLOV clears the failure that the early close had noted.
  PLOV();
  EXPECT_TRUE(allWasDrawn());
}

TEST_F(OutputHandles, RepliesWaitUntilTheyAreAskedFor) {
  const int handle = OpenOutFile("replies");
  ASSERT_EQ(WriteCharCodes(handle, ""), 0);
  // Filled by another way than the handle, through which no character has been written, so that it
  // reads from the beginning.
  write("replies", "0,0,16158,11040\r\nABCDEFG\n\n24");
  std::string line;
  EXPECT_TRUE(ReadCharLine(handle, line, 80));
  EXPECT_EQ(line, "0,0,16158,11040");
  // The cut "FG" is dropped and must not turn up in the next call, which gets the empty line.
  EXPECT_TRUE(ReadCharLine(handle, line, 5));
  EXPECT_EQ(line, "ABCDE");
  EXPECT_TRUE(ReadCharLine(handle, line, 80));
  EXPECT_EQ(line, "");
  EXPECT_TRUE(ReadCharLine(handle, line, 80));
  EXPECT_EQ(line, "24");
  EXPECT_FALSE(ReadCharLine(handle, line, 80));
}

}  // namespace
}  // namespace quandel
