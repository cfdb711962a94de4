#include "foundation/utility/journal_files.h"

#include <algorithm>
#include <regex>

#include "foundation/system/arguments.h"
#include "foundation/utility/named_values.h"
#include "platform/record_files.h"
#include "testing/temporary_folder.h"

namespace quandel {
namespace {

constexpr int unit = 31;

class JournalFiles : public TemporaryFolder {};

const std::string stampTime = " DATE: [0-9]{2}-[A-Z]{3}-[0-9]{4}  [0-9:]{8}\n%%\n";

TEST_F(JournalFiles, AreStampedWhenTheyOpenAndClose) {
  ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", "NEW"), ioSuccess);
  ASSERT_EQ(JOUHDR(unit, "QUANDEL", "8.4-00", "04-OCT-2026"), ioSuccess);
  ASSERT_EQ(writeLine(unit, "EXIT"), ioSuccess);
  ASSERT_EQ(CLSJOU(unit, true), ioSuccess);
  const std::string first = read("run.jnl");
  EXPECT_TRUE(std::regex_match(
      first, std::regex("%%\n%% OPENED" + stampTime +
                        "%% PROGRAM:  KAVEL QUANDEL       VERSION:      8.4-00 04-OCT-2026\n"
                        "%% COMPUTER: .*\n%% USER:.*ACCOUNT:\n%%\n"
                        "EXIT\n%%\n%% CLOSED" +
                        stampTime)))
      << first;

  ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", "OLD"), ioSuccess);
  ASSERT_EQ(CLSJOU(unit, false), ioSuccess);
  EXPECT_EQ(read("run.jnl"), first);

  ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", "APPEND"), ioSuccess);
  ASSERT_EQ(CLSJOU(unit, false), ioSuccess);
  EXPECT_TRUE(std::regex_match(read("run.jnl").substr(first.size()),
                               std::regex("%%\n%% OPENED" + stampTime)));
  EXPECT_EQ(OPNJOU(unit, "", "none", ".jnl", "APPEND"), ioFileNotFound);
}

// The user's own commands are there after any number of runs with a journal of their name.
TEST_F(JournalFiles, TheCommandsOfThisRunAreNeverItsJournal) {
  const std::string commands = "%% My model\nPRINT\n";
  write("run.jnl", commands);
  write("run-2.jnl", commands);
  for (const char* status : {"NEW", "APPEND", "UNKNOWN"}) {
    ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", status, true, "RUN.JNL"), ioSuccess);
    EXPECT_EQ(unitFileName(unit), "run-3.jnl") << status;
    ASSERT_EQ(closeUnit(unit), ioSuccess);
  }
  EXPECT_EQ(read("run.jnl"), commands);
  EXPECT_EQ(read("run-2.jnl"), commands) << "the user's own, too";
  EXPECT_FALSE(std::filesystem::exists("run.jnl.bak"));
  ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", "NEW", true, "run.jnl"), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_TRUE(std::filesystem::exists("run-3.jnl.bak")) << "a new one was asked for";
}

TEST_F(JournalFiles, OneThatIsInUseOrALinkGetsNoLines) {
  constexpr int second = unit + 1, third = unit + 2, fourth = unit + 3;
  write("run-2.jnl", "%%\n%% OPENED\n");
  write("mine", "");
  std::filesystem::create_symlink("mine", "link.jnl");
  ASSERT_EQ(OPNJOU(unit, "", "run", ".jnl", "UNKNOWN"), ioSuccess);
  ASSERT_EQ(OPNJOU(second, "", "run", ".jnl", "UNKNOWN", true, "run-2.jnl"), ioSuccess);
  EXPECT_EQ(unitFileName(second), "run-3.jnl") << "the other one is a command file";
  ASSERT_EQ(OPNJOU(third, "", "run", ".jnl", "NEW"), ioSuccess);
  EXPECT_EQ(unitFileName(third), "run-2.jnl");
  ASSERT_EQ(OPNJOU(fourth, "", "link", ".jnl", "APPEND", false), ioSuccess);
  EXPECT_EQ(unitFileName(fourth), "link-2.jnl");
  ASSERT_EQ(closeAllUnits(), ioSuccess);
  EXPECT_EQ(read("mine"), "");
  EXPECT_EQ(read("run-2.jnl.bak"), "%%\n%% OPENED\n") << "a new one was asked for";

  ASSERT_EQ(OPNJOU(unit, "", "link", ".jnl", "APPEND"), ioSuccess);
  ASSERT_EQ(closeUnit(unit), ioSuccess);
  EXPECT_NE(read("mine"), "") << "the user named it";
}

TEST_F(JournalFiles, TheMessageLogIsNamedAfterTheProgramUnlessANameIsStored) {
  write("QUANDEL.MLG", "before");
  const auto now = std::filesystem::last_write_time("QUANDEL.MLG");
  std::filesystem::last_write_time("QUANDEL.MLG", now - std::chrono::hours(1));
  OPNMLG("QUANDEL", unit);
  EXPECT_EQ(read("QUANDEL.MLG.bak"), "before");
  EXPECT_TRUE(unitIsOpen(unit));
  ASSERT_EQ(closeUnit(unit), ioSuccess);

  std::string name = "other.log";
  VALSTO("PUT", "OUTNAME", name);
  OPNMLG("QUANDEL", unit);
  OPNMLG("QUANDEL", unit + 1);  // the file is open already
  EXPECT_FALSE(unitIsOpen(unit + 1));
  EXPECT_FALSE(std::filesystem::exists("other.log.bak"));
  name = "NOOPEN";
  VALSTO("PUT", "OUTNAME", name);
  OPNMLG("QUANDEL", unit + 1);
  EXPECT_FALSE(unitIsOpen(unit + 1));
}

// Three jobs begin together, and one fails at once: its log stays where it has said.
TEST_F(JournalFiles, TheLogOfARunAtTheSameTimeIsNotReplaced) {
  write("QUANDEL.MLG", "failed\n");
  const auto now = std::filesystem::last_write_time("QUANDEL.MLG");
  std::filesystem::last_write_time("QUANDEL.MLG", now + std::chrono::hours(1));
  testing::internal::CaptureStderr();
  OPNMLG("QUANDEL", unit);
  OPNMLG("QUANDEL", unit + 1);
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
  EXPECT_EQ(unitFileName(unit), "QUANDEL.MLG");
  EXPECT_EQ(unitFileName(unit + 1), "QUANDEL-2.MLG");
  EXPECT_EQ(read("QUANDEL.MLG"), "failed\n");
}

TEST_F(JournalFiles, AMessageLogThatCannotBeCreatedIsDoneWithout) {
  std::string name = "no folder/x.log";
  VALSTO("PUT", "OUTNAME", name);
  testing::internal::CaptureStderr();
  OPNMLG("QUANDEL", unit);
  const std::string said = testing::internal::GetCapturedStderr();
  EXPECT_EQ(std::ranges::count(said, '\n'), 1) << said;
  EXPECT_NE(said.find(name), said.npos) << said;
  EXPECT_EQ(writeLine(unit, "a message"), ioSuccess);
}

}  // namespace
}  // namespace quandel
