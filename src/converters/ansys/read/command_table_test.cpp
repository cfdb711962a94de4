/*
 * Checks the command numbers, the counts and the report of ANCMDR. The counts add up over the
 * calls within a test until INLOGD empties them.
 */
#include "converters/ansys/read/command_table.h"

#include "converters/ansys/shared_state.h"
#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysCommandTable = AnsysInput;

TEST_F(AnsysCommandTable, NumbersTheCommands) {
  EXPECT_EQ(ANCMDT("ACEL"), 1);
  EXPECT_EQ(ANCMDT("CGOMGA"), 7);
  EXPECT_EQ(ANCMDT("CGOMEGA"), 7);
  EXPECT_EQ(ANCMDT("END PREAD"), 21);
  EXPECT_EQ(ANCMDT("SECCONTROLS"), 51);
  EXPECT_EQ(ANCMDT("TYPE  "), 59);
  // Neither a shortened name nor one in small letters matches here.
  for (const std::string_view unknown : {"", "ACE", "acel", "ZZZ"}) EXPECT_EQ(ANCMDT(unknown), -60);
}

TEST_F(AnsysCommandTable, ReportsWhatWasMetInTheOrderOfTheTable) {
  EXPECT_EQ(ANCMDR(), 0);
  EXPECT_EQ(messages.text(), "");
  for (const int status : {0, 2, -1}) ANCMDI("N", "IMPLEMENTED", status);
  ANCMDI("CGOMGA", "NOT_IMPLEMENTED", 0);
  // Both spellings count under number 7 and the last one names the entry; the status -5 adds no
  // error, as the command is not implemented.
  ANCMDI("CGOMEGA", "NOT_IMPLEMENTED", -5);
  EXPECT_EQ(ANCMDR(), -1);
  EXPECT_TRUE(messages.has("Command: CGOMEGA           (NI) - total count      2"))
      << messages.text();
  const std::string text = messages.text();
  const auto nodes = text.find("Command: N                 ( I) - total count      3");
  ASSERT_NE(nodes, text.npos) << text;
  // N was counted first, but its number 37 puts it behind 7.
  EXPECT_GT(nodes, text.find("CGOMEGA"));
  EXPECT_NE(text.find("     Warning count:      1\n", nodes), text.npos);
  EXPECT_NE(text.find("     Error count  :      1\n", nodes), text.npos);
  INLOGD();
  EXPECT_EQ(ANCMDR(), 0);
}

TEST_F(AnsysCommandTable, UnknownCommandsWarnAndOtherLossesAreErrors) {
  ANCMDI("FOO", "UNKNOWN", 0);
  ANCMDI("A_COMMAND_WITH_A_LONG_NAME", "UNKNOWN", 0);
  EXPECT_EQ(ANCMDR(), 1);
  // Both unknown names share one entry, and the later one is cut to 17 characters.
  EXPECT_TRUE(messages.has("Command: A_COMMAND_WITH_A_ (NI) - total count      2"))
      << messages.text();
  noteNotConverted();
  EXPECT_EQ(ANCMDR(), -1);
}

}  // namespace
}  // namespace quandel
