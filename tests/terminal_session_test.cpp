// The program at a real terminal: a pseudo-terminal takes the place of the user's.
#include <dlfcn.h>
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
  std::size_t seen = 0;  // how much of it was waited for

  void start(const char* argument, const char* kind = "dumb") {
    program = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (program == 0) {
      setenv("TERM", kind, 1);
      execl(QUANDEL_PROGRAM, QUANDEL_PROGRAM, argument, nullptr);
      _exit(127);
    }
  }
  // Reads on until the program has shown the text; false when it ends or falls silent before.
  bool waitFor(const std::string& text) {
    std::size_t found;
    while ((found = shown.find(text, seen)) == shown.npos) {
      pollfd output{terminal, POLLIN, 0};
      char block[4096];
      if (poll(&output, 1, 30000) <= 0) return false;
      const ssize_t got = ::read(terminal, block, sizeof block);
      if (got <= 0) return false;
      shown.append(block, static_cast<std::size_t>(got));
    }
    seen = found + text.size();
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
  for (const char* kind : {"dumb", "xterm"}) {
    std::filesystem::remove("QUANDEL.JNL");
    start("/HEADER=SHORT", kind);
    ASSERT_TRUE(waitFor("\n # ")) << shown;
    EXPECT_TRUE(type("\x03", "\n # ")) << shown;
    EXPECT_TRUE(type("read kif\n", "FILE PREFIX?")) << shown;
    EXPECT_TRUE(type("\x03", "\n # ")) << shown;
    EXPECT_TRUE(type("exit\n", "EXIT")) << shown;
    EXPECT_EQ(end(), 0) << shown;
    EXPECT_NE(read("QUANDEL.JNL").find("\n READ KIF-FORMATTED ..\n"), std::string::npos);
  }
}

TEST_F(TerminalSession, LinesAreEditedAndRecalled) {
  void* const library = dlopen("libedit.so.2", RTLD_LAZY);
  if (library == nullptr) GTEST_SKIP() << "libedit is not installed";
  start("/HEADER=SHORT", "xterm");
  ASSERT_TRUE(waitFor("\n # ")) << shown;
  // "merge" with its first letter typed last, then the same again by the arrow key.
  EXPECT_TRUE(type("erge\x01m\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
  EXPECT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("\x1b[A\n", "USE READ-COMMAND FOR FIRST FILE")) << shown;
  EXPECT_TRUE(waitFor("\n # ")) << shown;
  EXPECT_TRUE(type("\x04", "END-OF-FILE")) << shown;
  EXPECT_EQ(end(), 0) << shown;
}

TEST_F(TerminalSession, BatchRunWithoutCommandsSaysSo) {
  start("/INTERFACE=COMMAND");
  EXPECT_EQ(end(), 1);
  EXPECT_NE(shown.find("NO COMMANDS"), std::string::npos) << shown;
}

}  // namespace
}  // namespace quandel
