// x_server.h: an X server for tests, with its DISPLAY; xdotool clicks and types there.
#pragma once
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace quandel {

// A real X server without a screen.
class XServer {
 public:
  static bool isInstalled() { return std::system("command -v Xvfb xdotool >/dev/null 2>&1") == 0; }

  XServer() : display_(":" + std::to_string(1000 + getpid() % 30000)) {
    process_ = fork();
    if (process_ == 0) {
      execlp("Xvfb", "Xvfb", display_.c_str(), "-screen", "0", "1024x768x24", "-nolisten", "tcp",
             nullptr);
      _exit(127);
    }
    setenv("DISPLAY", display_.c_str(), 1);
    for (int i = 0; i < 100 && !isThere(); ++i) usleep(50000);
  }
  ~XServer() { stop(); }
  void stop() {
    if (process_ <= 0) return;
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    process_ = -1;
  }
  bool isThere() const { return std::filesystem::exists("/tmp/.X11-unix/X" + display_.substr(1)); }

 private:
  std::string display_;
  pid_t process_ = -1;
};

}  // namespace quandel
