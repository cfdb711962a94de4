/*
 * Checks the HELP menu through what it prints and through the results of HLPINS. The tests rely on
 * the four commands that are installed when the input library starts, and on banner entries
 * registered by the test itself.
 */
#include "cmdinput/help.h"

#include <gtest/gtest.h>

#include "cmdinput/input_state.h"
#include "testing/typed_input.h"

namespace quandel {
namespace {

// Gives the same banner for every entry, so the number of equal rows tells how many libraries were
// listed.
void oneBanner(std::string& name, std::string& title, std::string& version, std::string& item4,
               std::string& item5, std::string& date) {
  name = "LIB";
  title = "A library";
  version = "1.0";
  item4 = "None";
  item5 = "";
  date = "01-JAN-2026";
}

TEST(Help, offersTheLastChoiceAgain) {
  // "sp" fits SPECIAL-KEYS but not SUPPORT. The empty line takes the default, which must now be
  // SPECIAL-KEYS again.
  TypedInput input({"sp", ""});
  HLPMNU();
  EXPECT_TRUE(input.output.has("  ..     Abort the command")) << input.output.text();
  input.output.clear();
  HLPMNU();
  EXPECT_TRUE(input.output.has("  $      Abort input on command line"));
}

TEST(Help, listsTheLibrariesUpToTheFirstGap) {
  TypedInput input({});
  std::string name = "SUPPORT";
  HLPSUP(name);
  EXPECT_TRUE(input.output.has("For KAVEL support, contact your local KAVEL representative or"));
  EXPECT_FALSE(input.output.has("Program          :"));
  input.output.clear();

  // VERSION_2 is left out on purpose: the list must stop there and not reach VERSION_3.
  for (const char* entry : {"VERSION_0", "VERSION_1", "VERSION_3"}) {
    ASSERT_EQ(RegNamedEntry(oneBanner, entry), 0);
  }
  HLPSUP(name);
  const std::string text = input.output.text();
  EXPECT_TRUE(input.output.has("Program          :  LIB  1.0")) << text;
  EXPECT_TRUE(
      input.output.has("Library      Version      Date               Implementation update"));
  const std::string row = "LIB          1.0          01-JAN-2026";
  EXPECT_NE(text.find(row), std::string::npos) << text;
  // A second search behind the first hit finds nothing, so the row appears exactly once.
  EXPECT_EQ(text.find(row, text.find(row) + 1), std::string::npos);
}

TEST(Help, holdsAtMostTwentyCommands) {
  TypedInput input({});
  EXPECT_EQ(HLPINS("SUPPORT", HLPSUP), 1);
  // Four commands are there already, and these 16 fill the table to 20. The next one is refused
  // with 2.
  for (int i = 5; i <= 20; ++i) EXPECT_EQ(HLPINS("H" + std::to_string(i), HLPSUP), 0);
  EXPECT_EQ(HLPINS("ONE-MORE", HLPSUP), 2);
  EXPECT_TRUE(input.output.has("Too many commands in HELP menu. Max 20 allowed"));
  EXPECT_TRUE(input.output.has("Cannot install ONE-MORE in HELP menu"));
}

}  // namespace
}  // namespace quandel
