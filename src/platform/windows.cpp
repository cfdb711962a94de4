/*
 * Keeps host windows as records in HOSTSCREEN, a window's number being its position in the deque
 * plus one. Destroying one empties its record in place, so no other number shifts and none is
 * given twice; hostWindow then answers null for it. The records need no display; showHostBox alone
 * asks whether one is open.
 */
#include "platform/windows.h"

#include <algorithm>

#include "platform/display.h"
#include "platform/terminal.h"

namespace quandel {

HostScreen HOSTSCREEN;

int createHostWindow(std::string_view title, ScreenRectangle place) {
  HostWindow& window = HOSTSCREEN.windows.emplace_back();
  window.number = static_cast<int>(HOSTSCREEN.windows.size());
  window.title = title;
  window.place = place;
  window.exists = true;
  return window.number;
}

HostWindow* hostWindow(int number) {
  if (number < 1 || number > static_cast<int>(HOSTSCREEN.windows.size())) return nullptr;
  HostWindow& window = HOSTSCREEN.windows[number - 1];
  return window.exists ? &window : nullptr;
}

void destroyHostWindow(int number) {
  HostWindow* window = hostWindow(number);
  if (!window) return;
  // A copy, because the callback may change or clear window->onDestroy while it runs.
  const std::function<void()> onDestroy = window->onDestroy;
  if (onDestroy) onDestroy();
  *window = {};
  window->number = number;
}

void moveHostWindow(int number, ScreenRectangle place) {
  HostWindow* window = hostWindow(number);
  if (!window) return;
  // Compared before place is overwritten; a mere move does not call onResize.
  const bool resized = place.width != window->place.width || place.height != window->place.height;
  window->place = place;
  if (resized && window->onResize) window->onResize();
}

ScreenRectangle clientArea(const HostWindow& window) {
  const HostScreen& screen = HOSTSCREEN;
  return {0, 0, std::max(window.place.width - 2 * screen.frame, 0),
          std::max(window.place.height - 2 * screen.frame - screen.caption, 0)};
}

// Points become pixels, rounded to the nearest: 8 points at 96 per inch give (768 + 36) / 72 = 11,
// and from that a width of 7 and a height of 13.
CharacterSize characterSize(const HostFont& font) {
  // The usual proportions of letters: 0.6 wide, and a fifth of the height between the lines.
  const int height = (font.points * HOSTSCREEN.pixelsPerInch + 36) / 72;
  return {std::max(1, (height * 3 + 2) / 5), std::max(1, (height * 6 + 2) / 5)};
}

void showHostBox(const ShownBox& box, bool seenAlready) {
  HOSTSCREEN.boxes.push_back(box);
  std::string text = box.text;
  while (text.ends_with('\n') || text.ends_with('\r')) text.pop_back();
  if (displayIsOpen()) {
    if (box.beep) beep();
    (void)askBox({box.caption, text, {"OK"}});
    return;
  }
  if (seenAlready) return;
  showError(text);
}

}  // namespace quandel
