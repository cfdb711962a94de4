// Device windows are windows of the display, or areas of them.
#include <algorithm>

#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/start_colours.h"
#include "graphics/drivers/screen/screen_state.h"

namespace quandel {

namespace {

// Of what a window lies in: another window, or the screen.
ScreenRectangle parentPlace(const DeviceWindow& window) {
  // A child's place is reckoned from the upper left corner of its parent's client area, so the
  // origin is zero and only the size counts.
  if (window.kind == DeviceWindow::child) {
    const DeviceWindow& parent = WSSTAT.at(window.parent);
    return {0, 0, parent.width, parent.height};
  }
  return screenData().workArea;
}

// Fetches the options on construction and hands the integers out by option number, which counts
// from one: options(3) reads integers[2].
struct WindowOptions {
  std::array<int, 13> integers{};
  std::array<std::string, 2> texts;
  WindowOptions() { OPTGET(integers, {}, texts); }
  int operator()(int number) const { return integers[number - 1]; }
};

// Options 3 to 6 are its sides, in percent of the shorter side of the parent or in pixels.
ScreenRectangle placeOf(const WindowOptions& options, int kind, const ScreenRectangle& parent) {
  const int side = std::min(parent.width, parent.height);
  const auto length = [&](int option) {
    // The clamp keeps value * side within an int for a parent side of up to 21474 pixels.
    const int value = std::clamp(options(option), -100000, 100000);
    return options(7) % 10 == 0 ? value * side / 100 : value;
  };
  int left = length(3), right = length(4), bottom = length(5), top = length(6);
  // Sides that are equal or reversed, as when all are zero, give the usual place. On a work area
  // of 1024 by 768 a top-level window then gets left 307, right 921, bottom 0 and top 460.
  if (left >= right || bottom >= top) {
    const bool isTop = kind == DeviceWindow::topLevel;
    left = isTop ? 40 * side / 100 : side / 5;
    right = isTop ? 120 * side / 100 : 80 * side / 100;
    bottom = isTop ? 0 : side / 4;
    top = isTop ? 60 * side / 100 : 75 * side / 100;
  }
  // The options count upwards from the parent's lower edge, the display downwards from its top. In
  // a parent 300 high, bottom 100 and top 150 become top 150 and height 50.
  return {parent.left + left, parent.top + parent.height - top, right - left, top - bottom};
}

// Drops what the state holds about a window that is gone. With current at 0 the next use of a
// window computes its mapping anew, and the null canvas keeps drawing away from the destroyed one.
void forget(int number) {
  WSSTAT.at(number) = {};
  if (!WSSTAT.followsSelected) std::erase(WSSTAT.inputWindows, number);
  if (WSSTAT.selected == number) WSSTAT.selected = 1;
  if (WSSTAT.current == number) {
    WSSTAT.current = 0;
    WSSTAT.orders.picture.canvas = nullptr;
  }
  std::erase_if(WSSTAT.events, [&](const ScreenEvent& event) { return event.window == number; });
  if (WSSTAT.mouse.window == number) WSSTAT.mouse = {};  // its buttons are never released
}

// Takes the windows inside along, at any depth. The slot is emptied before the search, so the
// recursion does not come back to this number.
void release(int number) {
  destroyWindow(WSSTAT.at(number).window);
  forget(number);
  for (int other = 1; other <= ScreenState::mostWindows; ++other) {
    if (WSSTAT.exists(other) && WSSTAT.at(other).parent == number) release(other);
  }
}

// A move changes the place and keeps the size; a resize keeps the upper left corner. Lengths are
// pixels or percent of the parent's shorter side, as in placeOf.
void moveOrResize(int number, bool moves) {
  DeviceWindow& window = WSSTAT.at(number);
  const ScreenRectangle parent = parentPlace(window);
  const int side = std::min(parent.width, parent.height);
  const bool isPixels = ORDBLK[5] != 0;
  const auto length = [&](std::size_t word) {
    const int value = std::clamp(ORDBLK[word], -100000, 100000);
    return isPixels ? value : value * side / 100;
  };
  ScreenRectangle place = clientPlace(window.window);
  if (moves) {
    enum Corner { lowerLeft = 1, lowerRight, upperRight };
    const int corner = ORDBLK[6];
    int x = length(3), y = length(4);
    // The distances count from the corner named, and other values than these three mean the upper
    // left. For a window 50 high in a parent of 300, 20 from the lower left gives y = 300 - 20 -
    // 50 = 230.
    if (corner == lowerLeft || corner == lowerRight) y = parent.height - y - window.height;
    if (corner == lowerRight || corner == upperRight) x = parent.width - x - window.width;
    place.left = parent.left + x;
    place.top = parent.top + y;
  } else {
    place.width = std::max(length(3), 1);
    place.height = std::max(length(4), 1);
  }
  placeWindow(window.window, place);
  readWindowSize(number);
}

}  // namespace

// Brings the stored size up to date and paints only what was added, so the drawing stays. From 60
// by 40 to 120 by 80 it fills a strip at the right, 60 wide and 80 high, then one below, 120 wide
// and 40 high.
void readWindowSize(int number) {
  DeviceWindow& window = WSSTAT.at(number);
  const ScreenRectangle place = clientPlace(window.window);
  if (place.width == window.width && place.height == window.height) return;
  const int widthBefore = window.width, heightBefore = window.height;
  window.width = std::max(place.width, 1);
  window.height = std::max(place.height, 1);
  Canvas* canvas = windowCanvas(window.window);
  // The canvas is fetched again after a change of size, and the picture being drawn must go on in
  // the one that is valid now.
  if (WSSTAT.current == number) WSSTAT.orders.picture.canvas = canvas;
  if (!canvas) return;
  const Colour background = WSSTAT.orders.picture.colourOf(window.colour);
  if (window.width > widthBefore)
    canvas->fill({widthBefore, 0, window.width - widthBefore, window.height}, background);
  if (window.height > heightBefore)
    canvas->fill({0, heightBefore, window.width, window.height - heightBefore}, background);
}

// Expects a free number and, for a child, an existing parent; performWindowOrder checks both. Any
// kind other than child becomes a top-level window.
void WSOPEN(int WINDOW, int KIND, int PARENT) {
  DeviceWindow& window = WSSTAT.at(WINDOW);
  const WindowOptions options;
  window = {};
  window.kind = KIND == DeviceWindow::child ? DeviceWindow::child : DeviceWindow::topLevel;
  window.parent = window.kind == DeviceWindow::child ? PARENT : 0;
  window.colour = heldBelow(options(2), WSSTAT.orders.lastColour + 1, 0);
  std::string title = options.texts[0];
  if (title.empty())
    title = "PLOV-F " + std::string(WINDOW < 10 ? "0" : "") + std::to_string(WINDOW);
  const int parent = window.kind == DeviceWindow::child ? WSSTAT.at(PARENT).window : 0;
  // The number is captured by value, because events arrive long after this call has returned.
  window.window =
      createWindow({title, placeOf(options, window.kind, parentPlace(window)), parent,
                    [WINDOW](const WindowEvent& event) { takeScreenEvent(WINDOW, event); }});
  // The size is read and the background painted before the window is shown, so that it first
  // appears filled.
  readWindowSize(WINDOW);
  clearScreenWindow(WINDOW);
  showWindow(window.window, options(1) == 0 ? Shown::Normal : Shown::Hidden);
  WSSTAT.selected = WINDOW;
}

void clearScreenWindow(int number) {
  DeviceWindow& window = WSSTAT.at(number);
  if (Canvas* canvas = windowCanvas(window.window)) {
    canvas->fill({0, 0, canvas->width(), canvas->height()},
                 WSSTAT.orders.picture.colourOf(window.colour));
  }
  // Fresh means that nothing has been drawn since the background was painted. bracketPicture ends
  // this state.
  window.isFresh = true;
}

void clearAllWindows() {
  for (int number = 1; number <= ScreenState::mostWindows; ++number) {
    if (WSSTAT.exists(number) && !WSSTAT.at(number).isFresh) clearScreenWindow(number);
  }
}

void renewBackgrounds(int first, int count) {
  for (int number = 1; number <= ScreenState::mostWindows; ++number) {
    if (!WSSTAT.exists(number)) continue;
    const DeviceWindow& window = WSSTAT.at(number);
    // Only fresh windows follow a changed colour table; others keep the background under their
    // drawing. Subtracting first instead of adding count avoids an overflow.
    if (window.isFresh && window.colour >= first && window.colour - first < count)
      clearScreenWindow(number);
  }
}

void releaseAllWindows() {
  for (int number = 1; number <= ScreenState::mostWindows; ++number) {
    // Existence is asked anew at each number, since releasing a parent has already removed its
    // children.
    if (WSSTAT.exists(number)) release(number);
  }
}

// Errors are not returned but left in pendingError, which the status function reports.
void performWindowOrder(const OrderParts& parts) {
  const int number = parts.argument;
  const auto fail = [](int error) { WSSTAT.pendingError = error; };
  if (number < 1 || number > ScreenState::mostWindows) return fail(windowNumberInvalid);
  if (parts.kind != Order::openWindow && !WSSTAT.exists(number)) return fail(windowMissing);
  const DeviceWindow& window = WSSTAT.at(number);
  switch (parts.kind) {
    case Order::openWindow:
      if (WSSTAT.exists(number)) return fail(windowExists);
      if (ORDBLK[3] == DeviceWindow::child && !WSSTAT.exists(ORDBLK[4])) return fail(parentMissing);
      return WSOPEN(number, ORDBLK[3], ORDBLK[4]);
    case Order::releaseWindow:
      return number == 1 ? fail(firstWindowStays) : release(number);
    case Order::clearWindow:
      return clearScreenWindow(number);
    case Order::selectWindow:
      WSSTAT.selected = number;
      return;
    case Order::showWindow: {
      // A child is hidden, where a top-level window is minimised.
      const Shown hidden = window.kind == DeviceWindow::topLevel ? Shown::Minimised : Shown::Hidden;
      return showWindow(window.window, ORDBLK[3] != 0 ? Shown::Normal : hidden);
    }
    case Order::raiseWindow:
      if (ORDBLK[3] != 0) raiseWindow(window.window);
      return;
    case Order::moveWindow:
    case Order::resizeWindow:
      return moveOrResize(number, parts.kind == Order::moveWindow);
    case Order::changeParent:
      if (window.kind == DeviceWindow::topLevel) return fail(topLevelHasNoParent);
      if (!WSSTAT.exists(ORDBLK[3]) || ORDBLK[3] == number) return fail(newParentMissing);
      // Later places are reckoned in the new parent, and releasing that one releases this window
      // too.
      WSSTAT.at(number).parent = ORDBLK[3];
      return;
    default:
      return;
  }
}

}  // namespace quandel
