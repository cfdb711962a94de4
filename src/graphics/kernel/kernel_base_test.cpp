// The kernel's base, without drawing routines: entry checks, errors, devices, senders.
#include <gtest/gtest.h>

#include <array>
#include <ranges>
#include <string>
#include <vector>

#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/driver_services.h"
#include "graphics/kernel/device_table.h"
#include "graphics/kernel/devices.h"
#include "graphics/kernel/error_texts.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/plov.h"
#include "platform/record_files.h"
#include "testing/drawn_orders.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Reports go to a file in place of the standard output.
class GraphicsKernel : public TemporaryFolder {
 protected:
  // Unit 6 must be connected before the first entry call, because the tests read the reports from
  // this file.
  GraphicsKernel() {
    EXPECT_EQ(openUnit(6, "report", OpenMode::Unknown, RecordForm::Formatted), 0);
    // PLOV() gives each test a fresh kernel state and is itself entry call 1, so the first entry
    // call in a test is number 2.
    PLOV();
  }
  // What was reported since the last call.
  std::string report() {
    // Flush first, since lines still held in the unit's buffer would be missing from the file that
    // is read next.
    EXPECT_EQ(flushUnit(6), 0);
    const std::string all = read("report");
    const std::string news = all.substr(reported_);
    // The whole length is remembered, so the next call returns only what was added after it and
    // gives an empty string when nothing was.
    reported_ = all.size();
    return news;
  }
  // A report: the numbers of error, severity, call, routine, argument and value, and what it means.
  static std::string shortReport(int error, int severity, int call, int routine, int argument,
                                 int value) {
    std::string text;
    const auto line = [&](const std::string& label, int number) {
      // Numbers are set flush right in ten columns: 8 becomes nine blanks and "8". A number of
      // more than ten characters would make the count of blanks wrap round, so keep the expected
      // values shorter.
      const std::string digits = std::to_string(number);
      text += " " + label + std::string(10 - digits.size(), ' ') + digits + "\n";
    };
    line("**PLOV ERROR   ", error);
    line("* SEVERITY     ", severity);
    line("* CALL NO.     ", call);
    line("* ROUTINE NO.  ", routine);
    line("* ARGUMENT NO. ", argument);
    line("* VALUE        ", value);
    line("**PLOV VERSION ", 9408);
    // A meaning may have several lines. Each becomes a report line of its own with a leading
    // blank, like the numbered lines above.
    for (const auto meaning : std::views::split(errorText(error), '\n'))
      text += " " + std::string(meaning.begin(), meaning.end()) + "\n";
    return text;
  }

 private:
  std::size_t reported_ = 0;
};

// ENTCHK hands over 82, which is reported as error 8 with severity 2. The second refusal is silent
// because noPictureReported is 1 by then.
TEST_F(GraphicsKernel, MisplacedDrawingIsReportedOnceAndDoesNothing) {
  constexpr int line = 106;
  EXPECT_FALSE(ENTCHK(line, EntryState::pictureOpen));
  EXPECT_EQ(report(), shortReport(8, 2, 2, line, 0, 0));
  EXPECT_FALSE(ENTCHK(line, EntryState::pictureOpen));
  EXPECT_EQ(report(), "");
}

TEST_F(GraphicsKernel, AnOpenPictureIsClosedWhereNoneMayBe) {
  constexpr int retain = 166;
  NITDEV(1);
  // The picture is marked open by hand. ENTCHK must report its number as the value, close it and
  // still return true, so that the calling routine goes on. NITDEV was call 2, which makes this
  // check call 3.
  KRNSTA.picture.open = 3;
  EXPECT_TRUE(ENTCHK(retain, EntryState::noPicture));
  EXPECT_EQ(report(), shortReport(7, 2, 3, retain, 0, 3));
  EXPECT_EQ(KRNSTA.picture.open, 0);
}

// The statement runs in a child process, so the exit leaves the test itself alive. The value 10000
// is one above the highest allowed, 9999. The file the child wrote is then measured by the parent.
TEST_F(GraphicsKernel, SevereErrorsReleaseTheDevicesSaveTheFilesAndEndTheRun) {
  EXPECT_EXIT(
      {
        setDeviceOption(1, std::string_view("orders"));
        NITDEV(8);
        ARGCLP(10000, 0, 9999);
      },
      testing::ExitedWithCode(1),
      "ERROR +11\n(.*\n){4}.*VALUE +10000\n(.*\n)+.*Illegal value of argument.\n(.*\n)+.*ends this "
      "program");
  EXPECT_EQ(std::filesystem::file_size("orders"), 1128U);  // the last record was written
}

TEST_F(GraphicsKernel, ArgumentsOutsideTheirRangeNameTheArgument) {
  EXPECT_EXIT(CLRDEV(1, 3), testing::ExitedWithCode(1), "ERROR +13");  // not open
  // The refused CLRDEV ended only its child process. The device is opened here in the parent, so
  // that the next child gets past the device check and fails at argument 2.
  NITDEV(1);
  EXPECT_EXIT(CLRDEV(1, 256), testing::ExitedWithCode(1), "ARGUMENT NO. +2\n.*VALUE +256");
  // A value that is no number can't be printed as an integer, and the report shows -9999 in its
  // place.
  EXPECT_EXIT(REALCK(std::numeric_limits<float>::quiet_NaN(), 0, 1), testing::ExitedWithCode(1),
              "VALUE +-9999");
  // A value within its range is returned unchanged and the run goes on.
  EXPECT_EQ(checkedArgument(1, 5, 0, 9999), 5);
}

TEST_F(GraphicsKernel, DevicesAreOpenedSelectedAndReleasedByNumber) {
  NITDEV(1);
  setDeviceOption(1, std::string_view("orders"));
  // The last two digits are the device number: 508 opens device 8, which has type 9, in the second
  // slot because device 1 holds the first.
  NITDEV(508);
  EXPECT_EQ(KRNSTA.device.slot, 2);
  EXPECT_EQ(KRNSTA.device.type, 9);
  EXPECT_EQ(KRNSTA.device.current().flags, 9);
  EXPECT_TRUE(OPTTAB.texts[0].empty()) << "options count for one device";
  SELDEV(201);  // the hundreds don't count here
  EXPECT_EQ(KRNSTA.device.slot, 1);
  EXPECT_EQ(KRNSTA.device.current().flags, trueColour);
  // Clearing a device by number doesn't select it: device 1 stays the current one. The same holds
  // for releasing device 8 below.
  CLRDEV(8, 3);
  EXPECT_EQ(KRNSTA.device.number, 1);
  RLSDEV(8);
  EXPECT_EQ(KRNSTA.device.number, 1);
  // Releasing the current device selects no other one: the slot goes back to 0 and the number to
  // -1.
  RLSDEV(1);
  EXPECT_EQ(KRNSTA.device.slot, 0);
  EXPECT_EQ(KRNSTA.device.number, -1);
}

TEST_F(GraphicsKernel, DevicesThatCannotBeOpenedEndTheRunButTheScreenLetsTheCallerGoOn) {
  // Each refusal ends a child process only, so the devices opened by the parent stay open from one
  // check to the next.
  const auto refused = [](int device, const char* said) {
    EXPECT_EXIT(NITDEV(device), testing::ExitedWithCode(1), said) << device;
  };
  refused(7, "ERROR +13");  // no such number
  refused(94, "PVPM-Driver not impl. or at least not loaded         0\n.*ERROR +13");
  NITDEV(1);
  refused(101, "ERROR +13");  // open already
  // With device 1 these three fill the four slots of GraphicsDevices. The file name is set anew in
  // each round because options count for one device.
  for (const int device : {0, 13, 8}) {
    setDeviceOption(1, std::string_view("file" + std::to_string(device)));
    NITDEV(device);
  }
  refused(90, "ERROR +13");  // a fifth one
}

// The calls build on each other: DEVOPT fills the first entries, setDeviceOption replaces integer
// 3 and adds text 10, and NITOPT then sets integer 1 to 7 and clears integer 3. The real number
// and the texts must survive NITOPT. Blanks at the end of a text are dropped, those at its start
// are kept.
TEST_F(GraphicsKernel, OptionsReachTheDriverWhole) {
  const std::string longName(300, 'x');
  DEVOPT(std::array{1, 2, 3}, std::array{0.5F}, std::array<std::string_view, 1>{"  A TITLE  "});
  setDeviceOption(3, 33);
  setDeviceOption(10, longName);
  NITOPT(std::array{7});
  std::array<int, 30> integers{};
  std::array<float, 1> reals{};
  std::array<std::string, 10> texts;
  OPTGET(integers, reals, texts);
  EXPECT_EQ(integers[0], 7);
  EXPECT_EQ(integers[2], 0) << "NITOPT clears the other integers up to 10";
  EXPECT_EQ(reals[0], 0.5F);
  EXPECT_EQ(texts[0], "  A TITLE");
  EXPECT_EQ(texts[9], longName);
  EXPECT_EXIT(setDeviceOption(21, 1), testing::ExitedWithCode(1), "VALUE +21");
}

TEST_F(GraphicsKernel, OutputFileNamesEndAtTwoBlanks) {
  // The single blank inside "my plot.ps" belongs to the name; the two after it end it, and the
  // rest is ignored.
  const int handle = DEVFIL(5, "my plot.ps  AND MORE");
  EXPECT_GE(handle, 100);
  EXPECT_TRUE(std::filesystem::exists("my plot.ps"));
  EXPECT_EQ(CloseFd(handle), 0);
}

TEST_F(GraphicsKernel, CharacteristicsThatADeviceLeavesOutHaveDefaults) {
  setDeviceOption(1, std::string_view("orders"));
  NITDEV(8);
  // The integers start at 9, so that the zeros expected below can only come from DATDEV.
  std::array<int, 5> integers = {9, 9, 9, 9, 9};
  std::array<float, 8> reals{};
  DATDEV(integers, reals);
  EXPECT_EQ(integers, (std::array{0, 0, 0, 0, 0}));
  EXPECT_EQ(reals,
            (std::array{1.0F, 1.0F, 1.0F, 1.0F, 0.0019565641F, 0.001F, 0.0019565641F, 1.0F}));
}

TEST_F(GraphicsKernel, OrdersCarryTheirWordsAndCodes) {
  NITDEV(1);  // takes everything and leaves the order block alone
  // Six values and the code word make a count of 7. The code is 4 + 9 x 16 + 6 x 256 = 1684.
  ORDGEN(4, 9, {1, 2, 3, 4, 5, 6});
  EXPECT_EQ(ORDBLK.count(), 7);
  EXPECT_EQ(ORDBLK.code(), 1684);
  EXPECT_EQ(ORDBLK.real(8), 6.0F);
  ORDGEN(5, 1, {1, 2, 3});
  // Here the code is only 5 + 1 x 16 = 21, with nothing in the upper byte.
  EXPECT_EQ(ORDBLK.code(), 21);
  ORDSUB(10, 7);
  EXPECT_EQ(ORDBLK.code(), 122);
  // The value travels in the code word itself, 8 + 4 x 16 + 255 x 256 = 65352, so the count is 1.
  ORDATR(8, 4, 255);
  EXPECT_EQ(ORDBLK.code(), 65352);
  EXPECT_EQ(ORDBLK.count(), 1);
  // The literal is split because "\xC5B" would be read as one longer hexadecimal escape. Three
  // characters take two words, two to a word with the first in the upper byte, and the last word
  // is filled up with zero.
  TXTORD(7, 1,
         "A\xC5"
         "B");
  EXPECT_EQ(ORDBLK.code(), 7 + 16 + 3 * 256);
  EXPECT_EQ(ORDBLK.count(), 3);
  EXPECT_EQ(ORDBLK[3], 65 * 256 + 197);
  EXPECT_EQ(ORDBLK[4], 66 * 256);
}

TEST_F(GraphicsKernel, EveryDeviceNumberHasOneType) {
  std::vector<int> types(100);
  // Counts how many types claim each number from 0 to 99. A highest count of 1 means that no two
  // types share a number.
  for (int type = 1; type <= deviceTypes; ++type) ++types[deviceNumber(type)];
  EXPECT_EQ(*std::max_element(types.begin(), types.end()), 1);
  // Pairs of device number and expected type; type 0 stands for a number that no device has, as
  // with 7 and 99.
  for (const auto& [number, type] : std::vector<std::pair<int, int>>{{0, 1},
                                                                     {1, 2},
                                                                     {4, 5},
                                                                     {6, 7},
                                                                     {8, 9},
                                                                     {9, 10},
                                                                     {13, 14},
                                                                     {18, 18},
                                                                     {35, 56},
                                                                     {72, 57},
                                                                     {80, 44},
                                                                     {83, 47},
                                                                     {90, 58},
                                                                     {93, 62},
                                                                     {94, 8},
                                                                     {95, 23},
                                                                     {7, 0},
                                                                     {99, 0}}) {
    EXPECT_EQ(deviceTypeOfNumber(number), type) << number;
  }
}

// 17 is the number that PLOV() passes to ENTCHK. A number without a routine gives an empty name,
// not an error.
TEST_F(GraphicsKernel, RoutineNamesAreFoundByNumber) {
  EXPECT_EQ(entryRoutineName(17), "PLOV");
  EXPECT_EQ(entryRoutineName(271), "LPPLOV");
  EXPECT_EQ(entryRoutineName(790), "P3TEXT");
  EXPECT_EQ(entryRoutineName(0), "");
}

TEST_F(GraphicsKernel, DateTextsHaveFixedWidths) {
  EXPECT_EQ(SYSTXT(1), "KAVEL(PLOV-F)");
  EXPECT_EQ(SYSTXT(2), "?");
  EXPECT_EQ(SYSTXT(3).size(), 15U);
  EXPECT_EQ(SYSTXT(4).size(), 8U);
  const std::string both = SYSTXT(5);
  EXPECT_EQ(both.size(), 24U);
  // The first 11 and the last 4 of the 24 characters make up the 15 of SYSTXT(3); the nine between
  // them are left out of the comparison.
  EXPECT_EQ(both.substr(0, 11) + both.substr(20), SYSTXT(3));
}

}  // namespace
}  // namespace quandel
