/*
 * Checks the numbering of banners and what ShellStart makes of an argument line. Each StartCase
 * brings a line and whether it means a batch run; the test starts the shell with it and then
 * compares the main window, its number in HWND and the text windows.
 */
#include "shell/program_entry.h"

#include <gtest/gtest.h>

#include "foundation/system/arguments.h"
#include "foundation/system/program_runner.h"
#include "platform/windows.h"
#include "shell/program_top.h"
#include "shell/text_windows.h"
#include "workspace/program_banner.h"

namespace quandel {
namespace {

TEST(ProgramEntry, BannersAreNumberedFromZero) {
  // Eleven banners take the numbers 0 to 10; the lower-case name shows that the case of letters
  // does not matter when one is looked up.
  for (int i = 0; i <= 10; ++i) REGBAN(PRGBAN);
  for (const std::string_view name : {"VERSION_0", "VERSION_9", "version_10"}) {
    std::string version;
    GETVRS(name, "Version", version);
    EXPECT_EQ(version, "8.4-00") << name;
  }
  EXPECT_EQ(FindEntry("VERSION_11"), nullptr);
}

struct StartCase {
  std::string name, arguments;
  bool batch;
};

class ShellMode : public testing::TestWithParam<StartCase> {};

TEST_P(ShellMode, FollowsTheArguments) {
  REGAPP();
  EXPECT_EQ(ShellStart("QUANDEL", GetParam().arguments, false), 0);

  const HostWindow& main = *hostWindow(SHELLSTATE.mainWindow);
  std::int64_t number = 0;
  EXPECT_EQ(GetArgPtrF("HWND", number), 0);
  EXPECT_EQ(number, main.number);
  EXPECT_EQ(main.minimised, GetParam().batch);
  if (GetParam().batch) {
    EXPECT_EQ(main.title, "QUANDEL: Batch mode");
    EXPECT_EQ(main.place, (ScreenRectangle{0, 0, 500, 100}));
    EXPECT_TRUE(TEXTWINS.windows.empty());
  } else {
    EXPECT_EQ(main.title, "QUANDEL: System window");
    EXPECT_EQ(main.place.top, HOSTSCREEN.desktop.bottom()) << "below what can be seen";
    ASSERT_EQ(TEXTWINS.windows.size(), 2U);
    EXPECT_EQ(TEXTWINS.windows[0].title, "QUANDEL  8.4-00    Message");
    EXPECT_EQ(TEXTWINS.windows[1].title, "QUANDEL  8.4-00    Print");
  }
}

// LINE alone is no batch run, with /FORCED-EXIT it is one, and RUN-MODE=BATCH outweighs PICK. The
// names become part of the tests' names, so they keep to letters and digits.
INSTANTIATE_TEST_SUITE_P(
    Program, ShellMode,
    testing::Values(StartCase{"Alone", "", false}, StartCase{"Line", "/INTERFACE=LINE", false},
                    StartCase{"LineToTheEnd", "/INTERFACE=LINE /FORCED-EXIT", true},
                    StartCase{"Command", "/INTERFACE=COMMAND", true},
                    StartCase{"Batch", "/RUN-MODE=BATCH /INTERFACE=PICK", true}),
    [](const auto& one) { return one.param.name; });

}  // namespace
}  // namespace quandel
