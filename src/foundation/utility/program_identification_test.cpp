#include "foundation/utility/program_identification.h"

#include <gtest/gtest.h>

#include "foundation/shell_services.h"
#include "platform/terminal.h"

using namespace quandel;

TEST(ProgramIdentification, IsStoredInTwelveCharacters) {
  std::string name, version, date;
  VRPROG("GET", name, version, date);
  EXPECT_EQ(name, std::string(12, '\0')) << "nothing stored yet";

  name = "LONG-PROGRAM-NAME";
  version = "V1";
  date = "04-OCT-2017";
  VRPROG("PUT ", name, version, date);
  name = version = date = "OLD";
  VRPROG("GET", name, version, date);
  EXPECT_EQ(name, "LONG-PROGRAM");
  EXPECT_EQ(version, "V1");
  EXPECT_EQ(date, "04-OCT-2017");
}

TEST(ProgramIdentificationDeathTest, RefusesOtherOptions) {
  const ShellServices before = SHELLSERVICES;
  SHELLSERVICES.outputLine = [](int, int, std::string_view text) { showError(text); };
  std::string text;
  for (const char* option : {"put", "PUTS"}) {
    EXPECT_EXIT(VRPROG(option, text, text, text), testing::ExitedWithCode(1),
                "SYSTEM ERROR IN ROUTINE: VRPROG");
  }
  SHELLSERVICES = before;
}
