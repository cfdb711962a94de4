// The printer driver, with a printer that is a script.
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "graphics/plov.h"
#include "platform/window_server.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

struct PrinterDriver : TemporaryFolder {
  void SetUp() override {
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
    script("lpstat", "echo 'system default destination: laser'");
    script("lp", "echo job >>jobs");
    const std::string own = folder.string();
    setenv("PATH", (own + ":" + std::getenv("PATH")).c_str(), 1);
    setenv("TMPDIR", own.c_str(), 1);
  }
  static void script(const std::string& name, const std::string& command) {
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
  CLRDEV(6, 0);
  drawLine();
  RLSDEV(6);
  EXPECT_EQ(read("jobs"), "job\njob\n");
}

}  // namespace
}  // namespace quandel
