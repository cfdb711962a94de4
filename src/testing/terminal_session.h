// terminal_session.h: runs the program at a pseudo-terminal, which takes the place of the user's.
#pragma once
#include <poll.h>
#include <pty.h>
#include <signal.h>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>

#include <string>
#include <vector>

#include "testing/temporary_folder.h"

namespace quandel {

class TerminalSession : public TemporaryFolder {
 protected:
  pid_t program = 0;
  int terminal = -1;
  std::string shown;
  std::size_t seen = 0;  // how much of it was waited for

  // Opens no window where the tests are run at a desktop.
  void start(const char* argument, const char* kind = "dumb", bool hasDisplay = false) {
    startProgram({QUANDEL_PROGRAM, argument, nullptr}, kind, hasDisplay);
  }
  // Of a shell, which tells when the program has ended or was stopped.
  void startInBackground(const char* kind) {
    startProgram(
        {"bash", "-c", "set -m; " QUANDEL_PROGRAM " & wait $!; echo ended with $?", nullptr}, kind,
        true);
  }
  void startProgram(const std::vector<const char*>& words, const char* kind, bool hasDisplay) {
    program = forkpty(&terminal, nullptr, nullptr, nullptr);
    if (program == 0) {
      setenv("TERM", kind, 1);
      if (!hasDisplay) unsetenv("DISPLAY");
      signal(SIGINT, SIG_DFL);  // tests in the background begin with it ignored
      execvp(words[0], const_cast<char* const*>(words.data()));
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
  // Waits until single keys are read: one typed earlier may be lost.
  void waitForLineEditor() const {
    termios settings{};
    for (int i = 0; i < 1000; ++i) {
      if (tcgetattr(terminal, &settings) == 0 && (settings.c_lflag & ICANON) == 0) return;
      usleep(10000);
    }
  }
  int end() {
    while (waitFor("what it never shows")) continue;
    int status = 0;
    waitpid(program, &status, 0);
    close(terminal);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
};

}  // namespace quandel
