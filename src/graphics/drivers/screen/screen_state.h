// screen_state.h: the screen device: its windows, and what the user does in them.
#pragma once
#include <algorithm>
#include <array>
#include <chrono>
#include <deque>
#include <vector>

#include "graphics/drivers/raster/raster_orders.h"
#include "platform/display.h"

namespace quandel {

// What is drawn on, in pixels. It goes from the middle of the first pixel to that of the last: of
// the shorter side it has one unit.
struct Surface {
  int width = 1, height = 1;
  float scale() const { return static_cast<float>(steps(std::min(width, height))); }
  float unitsWide() const { return static_cast<float>(steps(width)) / scale(); }
  float unitsHigh() const { return static_cast<float>(steps(height)) / scale(); }
  static int steps(int pixels) { return std::max(pixels - 1, 1); }
};

struct DeviceWindow : Surface {  // as large as it is now
  enum Kind : int { none, topLevel, child };
  int kind = none;
  int parent = 0;       // device window of a child
  int window = 0;       // its number on the display
  int colour = 0;       // of its background
  int cursor = -1;      // shape of its own; -1: that of the input
  bool isFresh = true;  // opened or cleared since it was last drawn in
  Surface drawnOn;      // its pictures were made for this size
};

// Something that the user did in a window.
struct ScreenEvent {
  enum Kind : int {
    button = 1,
    character,
    functionKey,
    navigationKey,
    moved,
    resized = 11,
    exposed,
    closed
  };
  int window = 0;
  WindowEvent event;
  bool wasSampled = false;  // a button was found held after it
};

struct ScreenState {
  static constexpr int mostWindows = 30;
  std::array<DeviceWindow, mostWindows + 1> windows;  // [0] is not used
  int selected = 1;  // the window that the next picture is drawn in
  int current = 0;   // that of the mapping
  RasterOrders orders;
  int overrideColour = 1;
  int pendingError = 0;

  // Input.
  std::deque<ScreenEvent> events;
  bool followsSelected = true;
  std::vector<int> inputWindows = {1};
  int inputWindow = 1;          // of the last event
  bool wasSecondClick = false;  // of a double click; also of the last event
  DevicePoint pointer;          // where it was, there
  bool reportsWindows = false;  // resized and closed windows are events, too
  bool samples = false;
  int inquiredWindow = 1;
  struct Tool {
    int echo = 0;  // 7 a line, 8 a box from where the button was pressed
    bool hasStart = false, reportsMotion = false, reportsPress = false;
    DevicePoint position{0.5F, 0.5F}, anchor;
    std::array<int, 4> event{};
  };
  struct Mouse {  // now, whatever events still wait
    int window = 0;
    Point at;
    std::array<bool, 2> held{};        // the left and the right button
    std::array<bool, 2> seenToHold{};  // the caller knows
  } mouse;
  Tool locator, keyboard;  // codes 3, and 201 and 211
  // Hits are looked for in a polygon that the kernel has, instead of at the pointer.
  struct HitShape {
    bool isKnown = false;
    int kind = 0;         // 1 what it touches, 2 lines inside, 3 named parts inside; 0 the pointer
    int fixedWindow = 0;  // hits are looked for here, the polygon from `at` on; 0: at the pointer
    DevicePoint at;
  } hitShape;
  std::chrono::steady_clock::time_point lastLook;  // for the abort key

  DeviceWindow& at(int number) { return windows[number]; }
  // What pictures and positions go by. In a window whose size was changed the pictures stay as they
  // are until it is cleared, and so do the positions on them, unless the caller is told of new
  // sizes.
  const Surface& surfaceOf(int number) {
    const DeviceWindow& window = at(number);
    return window.isFresh || reportsWindows ? window : window.drawnOn;
  }
  bool exists(int number) const {
    return number >= 1 && number <= mostWindows && windows[number].kind != DeviceWindow::none;
  }
};
extern ScreenState WSSTAT;

enum ScreenError : int {
  screenNotOpened = 234,
  toolNotServed = 411,
  windowMissing = 1001,
  windowExists = 1011,
  firstWindowStays = 1021,
  newParentMissing = 1031,
  topLevelHasNoParent = 1041,
  windowNumberInvalid = 1051,
  parentMissing = 1071,
};

// Class 2, and the clear orders.
void WSOPEN(int WINDOW, int KIND, int PARENT);
void performWindowOrder(const OrderParts& parts);
void clearScreenWindow(int number);
void clearAllWindows();
// Colours from an index on are new: windows where nothing is drawn yet take them.
void renewBackgrounds(int first, int count);
void releaseAllWindows();
void readWindowSize(int number);

// Keeps what the user did in a device window until it is asked for.
void takeScreenEvent(int window, const WindowEvent& event);

// Functions "F", "H" and "I".
void requestInput();
void answerInput();
void controlInput();

// 27 when the running command is to end, else 0: the user has typed Ctrl-C in a window, or
// Shift+Esc and confirmed it.
int askToAbort();
bool abortIsConfirmed();  // Shift+Esc was typed, and the box answered with yes

}  // namespace quandel
