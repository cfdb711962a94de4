// user_actions.h: what the user does in the windows of the command window.
#pragma once
#include <array>
#include <deque>
#include <span>
#include <vector>

#include "graphics/picwin/views.h"

namespace quandel {

struct UserAction {
  enum Kind { none, pressed, click, moved, key, resized, closed, other } kind = none;
  enum Button { left = 1, middle, right };
  int value = 0;  // a button, or the code of a letter
  int window = 0;
  bool withShift = false;
  bool isSecond = false;          // the second click of a double click
  PicturePosition at, pressedAt;  // in units of that window; the second one with an echo only
};

struct UserActions {
  bool isClosed = false;            // the window was: there is no more input
  std::deque<char> pasted;          // not yet typed
  std::deque<UserAction> returned;  // to be seen once more
};
extern UserActions USERACTIONS;

// What is drawn while a button is held. A pointer that reports its motion reports presses, too.
enum class PointerEcho { none = 5, line = 7, box = 8 };
UserAction nextAction(PointerEcho echo = PointerEcho::none, bool reportsMotion = false);
void pasteClipboard();

// The named parts of kept pictures: the picture, and the names from the outermost on.
using PictureHit = std::array<int, 8>;
// At the position of the last action, within SIZE units of it; 0: one pixel. The uppermost first.
std::vector<PictureHit> hitsAtPointer(int window, float size);
std::vector<PictureHit> hitsWithin(
    std::span<const PicturePosition> shape);  // in the picture window

}  // namespace quandel
