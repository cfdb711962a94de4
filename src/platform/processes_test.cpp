/*
 * Tests the starting of programs with real runs of the shell, whose exit codes show what the
 * started program saw. The texts about the machine are checked only for form and length, since
 * their contents differ between machines.
 */
#include "platform/processes.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/interrupt.h"

namespace quandel {
namespace {

TEST(Processes, AnswerTheExitCodeOfWhatTheyRan) {
  EXPECT_EQ(runShellCommand("exit 3", true), 3);
  // The shell did start, so this is its own 127 for an unknown command and not -1.
  EXPECT_EQ(runShellCommand("-no-such-command 2>/dev/null", true), 127);
  EXPECT_EQ(runExecutable("/no/such/program", {}, true), -1);
  EXPECT_EQ(runExecutable("/no/such/program", {}, false), -1);

  // No shell looks at the arguments.
  EXPECT_EQ(
      runExecutable("/bin/sh", {"-c", "test \"$1\" = 'a  b;$HOME\"'", "sh", "a  b;$HOME\""}, true),
      0);

  // What this program ignores, the other one does not.
  catchInterrupts();
  // A shell that still ignored SIGPIPE would survive this and answer 0.
  EXPECT_EQ(runShellCommand("kill -PIPE $$", true), 128 + 13);
}

TEST(Processes, NotWaitedForLeaveTheInputAlone) {
  std::string pipeName = testing::TempDir() + "processes_XXXXXX";
  ASSERT_NE(mkdtemp(pipeName.data()), nullptr);
  // mkdtemp has put the real name into pipeName; it is kept here before "/pipe" is added.
  const std::string folder = pipeName;
  pipeName += "/pipe";
  ASSERT_EQ(runShellCommand("mkfifo " + pipeName, true), 0);
  // The reader below waits until the command has started and ended.
  EXPECT_EQ(runShellCommand("{ cat; echo done; } > " + pipeName, false), 0);
  // Opening waits for a writer. The line comes after cat has met the end of its input, at once
  // with /dev/null, while a terminal would keep it waiting.
  std::ifstream reader(pipeName);
  std::string line;
  std::getline(reader, line);
  EXPECT_EQ(line, "done");
  std::filesystem::remove_all(folder);
}

TEST(Processes, SystemTextsFitShortFields) {
  for (const std::string& text : {userName(), computerName(), processorType(), systemVersion()}) {
    EXPECT_EQ(text.find_first_of("\r\n\t"), text.npos) << text;
    EXPECT_TRUE(text.empty() || (text.front() != ' ' && text.back() != ' ')) << text;
  }
  EXPECT_LE(processorType().size(), 16u);
  EXPECT_LE(systemVersion().size(), 16u);
  EXPECT_EQ(systemVersion().rfind("Linux ", 0), 0u);
  EXPECT_TRUE(std::filesystem::is_directory(executableFolder()));
  EXPECT_EQ(executableFolder().back(), '/');
}

}  // namespace
}  // namespace quandel
