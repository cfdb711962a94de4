// The program at a real terminal: a pseudo-terminal takes the place of the user's.
#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <sys/wait.h>
#include <unistd.h>

#include <string>

#include "testing/temporary_folder.h"

namespace quandel {
namespace {

class TerminalSession : public TemporaryFolder {
 protected:
  pid_t program = 0;
  int terminal = -1;
  std::string shown;

  void start(const char* argument) {
    program = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (program == 0) {
      execl(QUANDEL_PROGRAM, QUANDEL_PROGRAM, argument, nullptr);
      _exit(127);
    }
  }
  // Reads on until the program has shown the text; false when it ends or falls silent before.
  bool waitFor(const std::string& text) {
    const std::size_t from = shown.size();
    while (shown.find(text, from) == shown.npos) {
      pollfd output{terminal, POLLIN, 0};
      char block[4096];
      if (poll(&output, 1, 30000) <= 0) return false;
      const ssize_t got = ::read(terminal, block, sizeof block);
      if (got <= 0) return false;
      shown.append(block, static_cast<std::size_t>(got));
    }
    return true;
  }
  bool type(const std::string& keys, const std::string& answer) {
    return ::write(terminal, keys.data(), keys.size()) > 0 && waitFor(answer);
  }
  int end() {
    while (waitFor("what it never shows")) continue;
    int status = 0;
    waitpid(program, &status, 0);
    close(terminal);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
};

TEST_F(TerminalSession, CtrlCEndsTheCommandAndNotTheProgram) {
  start("/HEADER=SHORT");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("\x03", "\n # ")) << shown;
  EXPECT_TRUE(type("read kif\n", "FILE PREFIX?")) << shown;
  EXPECT_TRUE(type("\x03", "\n # ")) << shown;
  EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
  EXPECT_EQ(end(), 0) << shown;
  EXPECT_NE(read("QUANDEL.JNL").find("\n READ KIF-FORMATTED ..\n"), std::string::npos);
}

TEST_F(TerminalSession, BatchRunWithoutCommandsSaysSo) {
  start("/INTERFACE=COMMAND");
  EXPECT_EQ(end(), 1);
  EXPECT_NE(shown.find("NO COMMANDS"), std::string::npos) << shown;
}

}  // namespace
}  // namespace quandel
