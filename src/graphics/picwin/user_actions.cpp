/*
 * Turns raw input events into UserAction values and finds the named picture parts at the pointer
 * or within a shape. nextAction hands out returned actions first, then pasted characters, and
 * waits for the device when both queues are empty. pasteClipboard fills the queue of characters
 * that it empties. The two hit functions set up the same hit tool in different ways and read it
 * through collectHits.
 */
#include "graphics/picwin/user_actions.h"

#include <set>
#include <string>
#include <utility>

#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/display.h"
#include "platform/interrupt.h"

namespace quandel {

UserActions USERACTIONS;

namespace {

constexpr int hitTool = 3;

UserAction::Kind kindOf(const std::array<int, 4>& event) {
  switch (event[1]) {
    case ScreenEvent::button:
      // A press and a release both arrive as button events; the release is what counts as the
      // click.
      return event[3] == 1 ? UserAction::pressed : UserAction::click;
    case ScreenEvent::character:
      return UserAction::key;
    case ScreenEvent::moved:
      return UserAction::moved;
    case ScreenEvent::resized:
      return UserAction::resized;
    case ScreenEvent::closed:
      return UserAction::closed;
    default:
      return UserAction::other;  // function keys, and those that move
  }
}

// Each part once, though many of its lines are hit.
std::vector<PictureHit> collectHits() {
  std::vector<PictureHit> hits;
  // The set finds repeats, while the vector keeps the order in which the tool names the parts.
  std::set<PictureHit> found;
  PictureHit hit{};
  int count = 0;
  SMPHIT(hitTool, hit, count);
  while (count > 0) {
    if (found.insert(hit).second) hits.push_back(hit);
    // Cleared before the next one is read, so that names of a longer hit do not stay behind a
    // shorter one.
    hit = {};
    NXTHIT(hit, count);
  }
  return hits;
}

}  // namespace

UserAction nextAction(PointerEcho echo, bool reportsMotion) {
  enum Control { presses = 11, motions = 31, windowEvents = 911 };
  UserActions& state = USERACTIONS;
  if (!state.returned.empty()) {
    const UserAction action = state.returned.front();
    state.returned.pop_front();
    return action;
  }
  if (!state.pasted.empty()) {
    // By way of unsigned char a letter beyond 127 keeps a positive code: byte 0xE4 gives 228, not
    // -28.
    const auto code = static_cast<unsigned char>(state.pasted.front());
    state.pasted.pop_front();
    return {.kind = UserAction::key, .value = code, .window = promptWindow};
  }
  const int device = PICLAYER.inputDevice, reports = reportsMotion ? 1 : 0;
  ECHTOL(device, std::array{static_cast<int>(echo)}, {});
  // Reports of presses, motions and window events are switched on for this wait and off right
  // after it, so they do not reach others who read the same device.
  ECHTOL(device, std::array{+presses, reports}, {});
  ECHTOL(device, std::array{+motions, reports}, {});
  ECHTOL(windowEvents, std::array{1}, {});
  std::array<int, 4> event{};
  std::array<float, 4> positions{};
  const int tool = INWAIT(-1, std::array{device}, event, positions);
  UserAction action;
  // Asked right after the wait, as it concerns the event just read. An action of kind none carries
  // this window too.
  READWI(action.window);
  ECHTOL(windowEvents, std::array{0}, {});
  ECHTOL(device, std::array{+presses, 0}, {});
  ECHTOL(device, std::array{+motions, 0}, {});
  if (tool <= 0) return action;

  constexpr int rightOfScreen = 2;
  action.kind = kindOf(event);
  action.value = event[0];
  if ((action.kind == UserAction::click || action.kind == UserAction::pressed) &&
      event[0] != UserAction::left) {
    // The device counts buttons differently: its 2 becomes right, which is 3 here, and other
    // numbers except left become middle.
    action.value = event[0] == rightOfScreen ? UserAction::right : UserAction::middle;
  }
  // The Delete key arrives as a navigation key; it is handed on as the character 127, so that
  // readers of keys see it.
  if (event[1] == ScreenEvent::navigationKey && event[3] == keyDelete) {
    constexpr int deletion = 127;
    action.kind = UserAction::key;
    action.value = deletion;
  }
  action.withShift = (event[2] & shiftKey) != 0;
  action.isSecond = action.kind == UserAction::click && WSSTAT.wasSecondClick;
  action.at = {positions[0], positions[1]};
  action.pressedAt = {positions[2], positions[3]};
  if (action.kind == UserAction::key && action.value == controlC) {
    raiseInterrupt();  // whoever reads the terminal ends the question, as if it was typed there
    action.kind = UserAction::none;
  }
  // An error that came forward has been read when the next answer is typed.
  if (action.kind == UserAction::key) uncoverArea(WSSTAT.at(promptWindow).window);
  // This must come before the next step, which keeps isClosed set from the first closing on: a
  // closing that may not end the run must not count as the end of input.
  if (action.kind == UserAction::closed && !mouseMayEndRun()) action.kind = UserAction::other;
  state.isClosed |= action.kind == UserAction::closed;
  return action;
}

// Only text is pasted: a control character would act as a key, and Ctrl-V paste again.
void pasteClipboard() {
  const std::string text = clipboardText();
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Line ends become a single Return: CR LF gives one, and so does LF alone. Tabs stay, other
    // control characters are dropped.
    if (text[i] == '\n' && i > 0 && text[i - 1] == '\r') continue;
    const char code = text[i] == '\n' ? '\r' : text[i];
    const bool isControl = static_cast<unsigned char>(code) < ' ' || code == '\177';
    if (!isControl || code == '\r' || code == '\t') USERACTIONS.pasted.push_back(code);
  }
}

std::vector<PictureHit> hitsAtPointer(int window, float size) {
  constexpr int areaFollows = 5;
  SELDWI(window);
  // Read once the window is selected, since a size of 0 means one pixel of that window.
  const SurfaceData surface = DSPDAT();
  const std::array area = {size > 0 ? size : surface.pixelWidth,
                           size > 0 ? size : surface.pixelHeight};
  ECHTOL(hitTool, std::array{areaFollows, 1}, area);
  std::vector<PictureHit> hits = collectHits();
  SELDWI(pictureWindow);
  return hits;
}

std::vector<PictureHit> hitsWithin(std::span<const PicturePosition> shape) {
  enum Control { wholeParts = 10, fixedWindow = 31 };
  std::vector<float> x, y;
  for (const PicturePosition& corner : shape) {
    x.push_back(corner.x);
    y.push_back(corner.y);
  }
  HITPOL(x, y);
  ECHTOL(hitTool, std::array{+wholeParts}, {});
  ECHTOL(hitTool, std::array{+fixedWindow, 1, +pictureWindow}, {});
  std::vector<PictureHit> hits = collectHits();
  // The fixed window applies to this search alone; it is withdrawn once the hits are read, so that
  // hitsAtPointer can look in other windows.
  ECHTOL(hitTool, std::array{+fixedWindow, 0, +pictureWindow}, {});
  return hits;
}

}  // namespace quandel
