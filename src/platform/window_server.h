// window_server.h: what a display does for the windows of display.h, and the module that has the
// libraries for it. The program loads quandel_desktop.so when a window or a printed page is first
// needed; a batch run pays nothing for it. No exception passes between the two.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "platform/canvas.h"

namespace quandel {

struct ScreenData {
  ScreenRectangle workArea{0, 0, 1024, 768};  // without panels
  int pixelsPerInch = 96;
};

struct WindowEvent {
  enum class Kind {
    Press,  // `value`: 1 the left button, 2 the right one, 3 the middle one
    Release,
    Move,
    Wheel,      // `value`: 1 away from the user, -1 towards them
    Character,  // `value`: its Latin-1 code
    Key,        // `value`: F1 to F16 are 1 to 16, the other keys that type nothing SpecialKeys
    Resized,
    CloseAsked,
    Closed,  // the display is gone, or the window was closed
  };
  Kind kind = Kind::Move;
  Point at;  // in the window
  int value = 0;
  bool leftHeld = false, rightHeld = false;
  bool isSecond = false;  // Press and Release: the second click of a double click
};
enum SpecialKey : int {
  keyPageUp = 33,
  keyPageDown,
  keyEnd,
  keyHome,
  keyLeft,
  keyUp,
  keyRight,
  keyDown,
  keySelect,
  keyPrint,
  keyExecute,
  keySnapshot,
  keyInsert,
  keyDelete,
  keyHelp,
};
inline constexpr int controlC = 3;  // as a Character
// While Caps Lock is on it counts as held.
enum ModifierKey : int { shiftKey = 1, capsLockKey = 2, controlKey = 4, altKey = 8 };

enum class Shown { Hidden, Normal, Minimised };
// Beside: accompanies the others, appears behind them and leaves the keyboard to them. InFront: the
// same, but a click on the others leaves it before them. Box: stays before the others until it is
// answered.
enum class WindowRole { Main, Beside, InFront, Box };
inline bool holdsText(WindowRole role) {
  return role == WindowRole::Beside || role == WindowRole::InFront;
}

// Windows of the screen, by numbers of the server's own, from 1.
class WindowServer {
 public:
  virtual ~WindowServer() = default;
  virtual ScreenData screen() const = 0;
  // Hidden at first.
  virtual int open(std::string_view title, ScreenRectangle place, WindowRole role) = 0;
  virtual void close(int window) = 0;
  virtual void setPlace(int window, ScreenRectangle place) = 0;
  virtual void show(int window, Shown shown) = 0;
  virtual void raise(int window) = 0;
  // Which window of the program the user sees at a point of this one; 0: none.
  virtual int seenAt(int window, Point at) const = 0;
  virtual void setTitle(int window, std::string_view title) = 0;
  virtual void setCursor(int window, int shape) = 0;
  virtual void showPicture(int window, const Canvas& picture) = 0;

  struct Event {
    int window = 0;
    WindowEvent event;
    ScreenRectangle place;  // Resized, CloseAsked: of the contents, on the screen
    bool isAbort = false;   // Shift+Esc
  };
  virtual bool nextEvent(Event& event) = 0;  // false: none waits
  virtual int descriptor() const = 0;        // where events arrive; -1: nowhere
  virtual bool isLost() const = 0;
  virtual int modifierKeys() const = 0;
  virtual std::string clipboardText() = 0;
  virtual void offerClipboard(std::string_view text) = 0;
  virtual void beep() = 0;
};

struct Paper {
  int width = 0, height = 0;  // pixels that can be printed
  int widthMm = 0, heightMm = 0;
};

// A document of pages in a file.
class PageFile {
 public:
  virtual ~PageFile() = default;
  virtual Canvas& page() = 0;
  virtual void newPage() = 0;
  virtual bool finish() = 0;  // false: it could not be written
};

struct DesktopModule {
  std::unique_ptr<Canvas> (*newCanvas)(int width, int height);
  // Null, with the reason, when there is no display.
  std::unique_ptr<WindowServer> (*openServer)(std::string& reason);
  std::unique_ptr<PageFile> (*newPageFile)(const std::string& path, std::string_view title,
                                           const Paper& paper);
};
// Loads the module once. Null when it is not there or can't be used; the reason is kept.
const DesktopModule* desktopModule();
std::string desktopModuleProblem();

// A display without a screen: its events are scripted, its pictures can be looked at.
std::unique_ptr<WindowServer> newMemoryServer(const ScreenData& screen);

}  // namespace quandel
