// x_server.h: an X server for tests, with its DISPLAY; xdotool clicks and types there.
#pragma once
#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace quandel {

// A real X server without a screen. It chooses a number that no other one has.
class XServer {
 public:
  static bool isInstalled() { return std::system("command -v Xvfb xdotool >/dev/null 2>&1") == 0; }

  // With a second screen it is one desktop on two monitors.
  explicit XServer(const std::string& screen = "1024x768x24", const std::string& second = "") {
    int ends[2];
    if (pipe(ends) != 0) return;
    process_ = fork();
    if (process_ == 0) {
      // Also when the test is killed it ends in order, and takes its files along.
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);  // it tells which numbers others have
      const bool isOne = second.empty();
      execlp("Xvfb", "Xvfb", "-displayfd", std::to_string(ends[1]).c_str(), "-screen", "0",
             screen.c_str(), "-nolisten", "tcp", "-noreset", isOne ? nullptr : "+xinerama",
             "-screen", "1", second.c_str(), nullptr);
      _exit(127);
    }
    close(ends[1]);
    std::string number;  // and a line end, once it is ready
    for (char c = 0; read(ends[0], &c, 1) == 1 && c != '\n';) number += c;
    close(ends[0]);
    setenv("DISPLAY", (":" + number).c_str(), 1);
  }
  ~XServer() { stop(); }
  XServer(const XServer&) = delete;
  XServer& operator=(const XServer&) = delete;
  void stop() {
    if (process_ <= 0) return;
    kill(process_, SIGTERM);
    waitpid(process_, nullptr, 0);
    process_ = -1;
  }

 private:
  pid_t process_ = -1;
};

}  // namespace quandel
