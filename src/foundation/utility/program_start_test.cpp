/*
 * Starts and ends a whole program in a temporary folder, with and without an installation text, a
 * banner and an input file, and looks at what this leaves in the named values, the units and the
 * log. The fixture sets the unit numbers in STDUNITS before a test calls PROGST. Where the log is
 * read, PROGND has closed its unit first.
 */
#include "foundation/utility/program_start.h"

#include "foundation/utility/named_values.h"
#include "foundation/utility/units_and_flags.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class ProgramStart : public TemporaryFolder {
 protected:
  ProgramStart() { STDUNITS = {.input = 41, .output = 42}; }
  static bool start(std::string_view header) {
    bool ok = false;
    PROGST("QUANDEL", "Utility program", "8.4-00", "", "", "04-OCT-2026", header, ok);
    return ok;
  }
  static std::string installation() {
    std::string text;
    VALSTO("GET", "INSTALLATION", text);
    return text;
  }
};

TEST_F(ProgramStart, OpensTheLogWritesTheBannerAndKeepsTheInstallation) {
  // The two lines become one text with a single blank between them: "North Yard" and "  Two" give
  // "North Yard Two".
  setConfigurationLines({"INSTALLATION North Yard", "  Two"});
  ASSERT_TRUE(start("SHORT"));
  EXPECT_EQ(installation(), "North Yard Two");
  std::string program;
  PRGNAM("GET", program);
  EXPECT_EQ(program, "QUANDEL");
  // INPFILE has not been put, so the input unit stays closed.
  EXPECT_FALSE(unitIsOpen(41));
  PROGND("QUANDEL");
  EXPECT_FALSE(unitIsOpen(42));
  EXPECT_NE(read("QUANDEL.MLG").find("Q U A N D E L"), std::string::npos);
}

TEST_F(ProgramStart, WorksWithoutBannerAndInstallationAndWithAnInputFile) {
  setConfigurationLines({});
  write("answers.txt", "EXIT\n");
  std::string name = "answers.txt";
  VALSTO("PUT", "INPNAME", name);
  VALSTO("PUT", "INPFILE", name);
  ASSERT_TRUE(start("NONE"));
  EXPECT_EQ(installation(), "");
  std::string line;
  EXPECT_EQ(readLine(41, line), ioSuccess);
  EXPECT_EQ(line, "EXIT");
  PROGND("QUANDEL");
  EXPECT_FALSE(unitIsOpen(41));
  EXPECT_EQ(read("QUANDEL.MLG"), "");
}

TEST_F(ProgramStart, AMissingInputFileEndsTheProgram) {
  std::string name = "missing.txt";
  VALSTO("PUT", "INPNAME", name);
  // The exit happens in a child process, so the tests after this one still run.
  EXPECT_EXIT(start("NONE"), testing::ExitedWithCode(1),
              "Error opening missing.txt\n *29:FILE NOT FOUND");
}

}  // namespace
}  // namespace quandel
