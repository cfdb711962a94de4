// A display that lives in memory: everything works on it, and nobody sees it.
#include "platform/window_server.h"

namespace quandel {

namespace {

// Keeps the screen it was given, the last window number and the clipboard; the other calls do
// nothing or give a fixed answer.
class MemoryServer : public WindowServer {
 public:
  explicit MemoryServer(const ScreenData& screen) : screen_(screen) {}

  ScreenData screen() const override { return screen_; }
  // Windows count from 1, and close gives no number back, so two windows of one server don't share
  // one.
  int open(std::string_view, ScreenRectangle, WindowRole) override { return ++last_; }
  void close(int) override {}
  void setPlace(int, ScreenRectangle) override {}
  void show(int, Shown) override {}
  void raise(int) override {}
  // No places are kept, so the window asked about counts as the one seen.
  int seenAt(int window, Point) const override { return window; }
  void setTitle(int, std::string_view) override {}
  void setCursor(int, int) override {}
  void showPicture(int, const Canvas&) override {}
  bool nextEvent(Event&) override { return false; }
  // No descriptor to wait on; poll passes over a negative one.
  int descriptor() const override { return -1; }
  bool isLost() const override { return false; }
  int modifierKeys() const override { return 0; }
  std::string clipboardText() override { return clipboard_; }
  void offerClipboard(std::string_view text) override { clipboard_ = text; }
  void beep() override {}

 private:
  ScreenData screen_;
  int last_ = 0;
  std::string clipboard_;
};

}  // namespace

std::unique_ptr<WindowServer> newMemoryServer(const ScreenData& screen) {
  return std::make_unique<MemoryServer>(screen);
}

}  // namespace quandel
