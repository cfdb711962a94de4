/*
 * Tests print jobs from the first question for a printer to the handing over, with shell scripts
 * in the place of lpstat and lp. The scripts leave files in the test's folder or fail with a
 * message, and the tests compare these with what the job reports.
 */
#include "platform/print_jobs.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

// Printers that are scripts: they come first in the PATH.
class PrintJobs : public TemporaryFolder {
 protected:
  void SetUp() override {
    if (!desktopModule()) GTEST_SKIP() << desktopModuleProblem();
    script("lpstat", "echo 'system default destination: laser'");
    const std::string own = folder.string();
    setenv("PATH", (own + ":" + std::getenv("PATH")).c_str(), 1);
    // The document's temporary file then lands in the test's folder as well.
    setenv("TMPDIR", own.c_str(), 1);
  }
  static void script(const std::string& name, const std::string& command) {
    std::ofstream(name) << "#!/bin/sh\n" << command << "\n";
    std::filesystem::permissions(name, std::filesystem::perms::owner_all);
  }
};

TEST_F(PrintJobs, PagesGoToTheDefaultPrinter) {
  // The loop leaves the last argument, the document's path, in `last`. The script copies the file
  // because the job removes its own.
  script("lp", "echo \"$1 $2 $3 $4\" >words; for last; do :; done; cp \"$last\" page.pdf");
  std::string problem;
  // A shell would split this title at the semicolon and expand the star; it has to arrive as one
  // word.
  const auto job = startPrintJob("Bridge; rm *", problem);
  ASSERT_TRUE(job) << problem;
  job->page().text({100, 200}, "One", {Face::Courier, 100, false, false}, {}, 0);
  job->newPage();
  job->page().text({100, 200}, "Two", {Face::Courier, 100, false, false}, {}, 0);
  EXPECT_TRUE(job->send()) << job->problem();
  EXPECT_EQ(read("words"), "-d laser -t Bridge; rm *\n");
  EXPECT_TRUE(read("page.pdf").starts_with("%PDF"));
}

TEST_F(PrintJobs, ARefusalHasThePrintersWords) {
  script("lp", "echo 'lp: out of paper' >&2; exit 1");
  std::string problem;
  const auto job = startPrintJob("A", problem);
  ASSERT_TRUE(job) << problem;
  EXPECT_FALSE(job->send());
  EXPECT_EQ(job->problem(), "lp: out of paper");

  // This lpstat still exits with 0, so the missing "destination: " alone must lead to the message.
  script("lpstat", "echo 'no system default destination'");
  EXPECT_EQ(startPrintJob("A", problem), nullptr);
  EXPECT_EQ(problem, "There is no default printer.");
}

}  // namespace
}  // namespace quandel
