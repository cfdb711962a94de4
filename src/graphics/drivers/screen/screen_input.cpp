// What the user does in the device windows, as the kernel asks for it.
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <utility>

#include "graphics/drivers/screen/screen_state.h"
#include "platform/interrupt.h"

namespace quandel {

namespace {

// Turns what the display reports into answers for the kernel. takeScreenEvent() queues the events
// and keeps the present state of the mouse apart from that queue. requestInput() lets an InputWait
// take events off the queue until one suits the tool, and done() stores it there. answerInput()
// later copies it into ORDBLK, or looks at the present state if controlInput() has set
// WSSTAT.samples beforehand. The parts meet in WSSTAT: a tool's options stay there from one
// request to the next, while a request to sample holds for one answer.
enum ToolCode : int {
  locatorTool = 3,
  bellTool = 4,
  keyboardTool = 201,
  anyKeyTool = 211,
  firstButton = 401,
  lastButton = 405,
  windowToInquire = 801,
  inputWindowList = 802,
  windowChanges = 811,
  windowSizes = 812,
  cursorShape = 901,
  freshness = 902,
  windowEvents = 911,
  scrollWindow = 912,
};

// The driver's form of a number has its hundreds in units of 256.
int toolCode(int word) { return word / 256 * 100 + word % 256; }

// While the list follows the selected window it holds that window alone, but it may be out of date
// until this has run. Call it before the list is read or edited.
void keepListUpToDate() {
  if (WSSTAT.followsSelected) WSSTAT.inputWindows = {WSSTAT.selected};
}

bool listens(int window) { return std::ranges::count(WSSTAT.inputWindows, window) > 0; }

// Of a point in pixels from the upper left corner of a window.
DevicePoint unitsIn(int window, Point at) {
  // In a window of 101 x 201 pixels the scale is 100: the pixel (50, 200) in the bottom row
  // becomes (0.5, 0), and the top row has y = 2.
  const Surface& surface = WSSTAT.surfaceOf(window);
  return {static_cast<float>(at.x) / surface.scale(),
          static_cast<float>(surface.height - 1 - at.y) / surface.scale()};
}
Point pixelsIn(int window, DevicePoint at) {
  const Surface& surface = WSSTAT.surfaceOf(window);
  // Rounded, not cut off, so that a point from unitsIn() comes back to its own pixel even if the
  // division left it a little too small.
  return {static_cast<int>(std::lround(at.x * surface.scale())),
          surface.height - 1 - static_cast<int>(std::lround(at.y * surface.scale()))};
}

bool isMouseButton(int button) { return button == 1 || button == 2; }

// Whether it is held now. A release that the caller learns here is no click for the next request.
bool sampleButton(int button) {
  if (!isMouseButton(button)) return false;
  tendWindows();  // takes in what has arrived
  ScreenState::Mouse& mouse = WSSTAT.mouse;
  if (mouse.held[button - 1]) {
    // Marks what came before this look. A release that waits here belongs to an earlier click and
    // stays for the next request.
    for (ScreenEvent& event : WSSTAT.events) event.wasSampled = true;
  } else if (mouse.seenToHold[button - 1]) {
    // The caller saw the button held and now learns that it is up. The first unmarked release of
    // this button is the one that ended it; marked ones are older.
    const auto release = std::ranges::find_if(WSSTAT.events, [&](const ScreenEvent& waiting) {
      return !waiting.wasSampled && waiting.event.kind == WindowEvent::Kind::Release &&
             waiting.event.value == button;
    });
    if (release != WSSTAT.events.end()) WSSTAT.events.erase(release);
  }
  return mouse.seenToHold[button - 1] = mouse.held[button - 1];
}

// Waits for one event that the tool takes. False: the wait ended without one.
class InputWait {
 public:
  // Below 0 seconds there is no limit. With 0 seconds the events that have already arrived are
  // still tried before the wait ends.
  InputWait(ScreenState::Tool& tool, float seconds)
      : tool_(tool), hasLimit_(seconds >= 0), end_(Clock::now() + milliseconds(seconds)) {}

  // Shows the cursors of the input during the wait, and takes them and the rubber band away
  // whatever the result. The modifier keys are read after the event was taken and go into the
  // place that done() left at 0.
  bool take() {
    enum { arrow = 0, cross = 1, upwards = 3, allDirections = 14 };
    const int shape = tool_.echo > 0 ? cross : &tool_ == &WSSTAT.locator ? allDirections : upwards;
    for (const int window : WSSTAT.inputWindows) useCursor(window, shape);
    const bool isTaken = loop();
    for (const int window : WSSTAT.inputWindows) useCursor(window, arrow);
    setRubberBand(displayWindow(bandWindow_), Band::None);
    tool_.event[2] = isTaken ? modifierKeys() : 0;
    return isTaken;
  }
  bool hasEnded() const { return hasEnded_; }  // the display is gone

 private:
  using Clock = std::chrono::steady_clock;
  static std::chrono::milliseconds milliseconds(float seconds) {
    constexpr float day = 86400;
    // Clamped before the conversion: a day is 86400000 milliseconds, which an int still holds.
    // 0.25 seconds become 250, and a negative limit becomes 0.
    return std::chrono::milliseconds(static_cast<int>(std::clamp(seconds, 0.0F, day) * 1000));
  }
  static int displayWindow(int window) {
    return WSSTAT.exists(window) ? WSSTAT.at(window).window : 0;
  }
  static void useCursor(int window, int shape) {
    if (WSSTAT.exists(window) && WSSTAT.at(window).cursor < 0)
      setCursor(displayWindow(window), shape);
  }

  // Empties the queue first, then waits for the display, dispatches and looks at the queue again.
  // An event that takes() refuses is dropped, so a later request will not see it.
  bool loop() {
    for (;;) {
      while (!WSSTAT.events.empty()) {
        const ScreenEvent event = WSSTAT.events.front();
        WSSTAT.events.pop_front();
        if (takes(event)) return true;
      }
      constexpr int betweenLooks = 200;  // for Shift+Esc
      const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end_ - Clock::now());
      // With a limit the remaining time is worked out anew in each pass, so refused events do not
      // prolong the wait. Without one it is cut into pieces of 200 ms, and abortIsConfirmed() is
      // asked after each.
      const int wait = hasLimit_ ? std::max(static_cast<int>(left.count()), 0) : betweenLooks;
      const Waited waited = waitForEvent(wait);
      if (abortIsConfirmed()) {
        raiseInterrupt();
        return false;
      }
      if (waited == Waited::Timeout && !hasLimit_) continue;
      // If the display has gone while events still wait, the loop goes on and tries them, so that
      // a closed window can still be reported. With an empty queue it ends, as it does when the
      // time has run out.
      hasEnded_ = waited == Waited::Lost || !displayIsOpen();
      // A line typed at the terminal, or Ctrl-C there, is left to whoever reads the terminal.
      if (waited != Waited::Event && (displayIsOpen() || WSSTAT.events.empty())) return false;
      (void)dispatchEvent();
    }
  }

  // Stores value, kind, a place for the modifier keys, and extra. It returns true so that takes()
  // can write "condition && done(...)", which stores nothing when the condition fails.
  bool done(const ScreenEvent& from, int kind, int value, int extra = 0) {
    tool_.event = {value, kind, 0, extra};
    if (kind == ScreenEvent::button && isMouseButton(value))
      WSSTAT.mouse.seenToHold[value - 1] = extra == 1;
    WSSTAT.inputWindow = from.window;
    WSSTAT.wasSecondClick = from.event.isSecond;
    // Kinds from resized on leave the last position as it was.
    if (kind < ScreenEvent::resized) {
      tool_.position = WSSTAT.pointer = unitsIn(from.window, from.event.at);
    }
    return true;
  }

  // Decides whether an event ends the wait, and keeps the rubber band going meanwhile. Window
  // events are handled before listens() is asked, so they are reported from windows outside the
  // input list, too.
  bool takes(const ScreenEvent& arrived) {
    using Kind = WindowEvent::Kind;
    const WindowEvent& event = arrived.event;
    if (!WSSTAT.exists(arrived.window)) return false;
    if (event.kind == Kind::CloseAsked || event.kind == Kind::Closed)
      return WSSTAT.reportsWindows && done(arrived, ScreenEvent::closed, arrived.window);
    if (event.kind == Kind::Resized)
      return WSSTAT.reportsWindows && done(arrived, ScreenEvent::resized, arrived.window);
    const bool isKey = event.kind == Kind::Character || event.kind == Kind::Key;
    // A key belongs to the window that has the focus, wherever the pointer is.
    if (!isKey && bandWindow_ == 0 && !listens(arrived.window)) return false;
    switch (event.kind) {
      case Kind::Press:
        return press(arrived);
      case Kind::Release:
        // The start of the band becomes the anchor, and done() stores the place of the release as
        // the position. A release whose press came before this wait has no band and is passed
        // over.
        if (tool_.echo > 0) {
          if (bandWindow_ == 0) return false;
          tool_.anchor = unitsIn(bandWindow_, bandFrom_);
        }
        return done(arrived, ScreenEvent::button, event.value);
      case Kind::Move:
        if (bandWindow_ != 0) {
          setRubberBand(displayWindow(bandWindow_), bandKind(), bandFrom_, event.at);
          return false;
        }
        return tool_.reportsMotion && done(arrived, ScreenEvent::moved, 0);
      case Kind::Character:
        return done(arrived, ScreenEvent::character, event.value);
      case Kind::Key: {
        constexpr int lastFunctionKey = 16;
        if (event.value <= lastFunctionKey)
          return done(arrived, ScreenEvent::functionKey, event.value);
        // Buttons held with the key: 1 left, 2 right, 3 both. The key itself goes into extra.
        // While a band is drawn the key is ignored, as reporting it would end the band.
        const int held = (event.leftHeld ? 1 : 0) + (event.rightHeld ? 2 : 0);
        return bandWindow_ == 0 && done(arrived, ScreenEvent::navigationKey, held, event.value);
      }
      default:
        return false;
    }
  }

  Band bandKind() const { return tool_.echo == 7 ? Band::Line : Band::Box; }

  // Without a band a press is reported if reportsPress is set; otherwise the click counts at its
  // release. With one, the press begins the band and the wait goes on until the release.
  bool press(const ScreenEvent& arrived) {
    if (tool_.echo <= 0)
      return tool_.reportsPress && done(arrived, ScreenEvent::button, arrived.event.value, 1);
    bandWindow_ = arrived.window;
    // done() moves the position to the last event, so with hasStart the next band begins there
    // unless controlTool() sets another point.
    bandFrom_ = tool_.hasStart ? pixelsIn(arrived.window, tool_.position) : arrived.event.at;
    setRubberBand(displayWindow(bandWindow_), bandKind(), bandFrom_, arrived.event.at);
    return false;
  }

  ScreenState::Tool& tool_;
  const bool hasLimit_;
  const Clock::time_point end_;  // whatever comes meanwhile
  bool hasEnded_ = false;
  int bandWindow_ = 0;  // while a button is held
  Point bandFrom_;
};

// Null for other codes. 201 and 211 share one tool, so options set for either hold for both.
ScreenState::Tool* toolOf(int code) {
  if (code == locatorTool) return &WSSTAT.locator;
  return code == keyboardTool || code == anyKeyTool ? &WSSTAT.keyboard : nullptr;
}

std::size_t integersAsked() {
  return static_cast<std::size_t>(std::clamp(FUNBLK[2], 0, static_cast<int>(ORDBLK.mostIntegers)));
}

void answerTool(int code, const ScreenState::Tool& tool) {
  const std::size_t asked = integersAsked();
  for (std::size_t i = 0; i < asked; ++i)
    ORDBLK.integer(i + 1) = i < tool.event.size() ? tool.event[i] : 0;
  if (code == keyboardTool && asked > 0) {  // four characters: three blanks follow
    constexpr int blanks = 0x20202000;
    // The character is in the lowest byte: A, which is 65, gives 0x20202041. Code 211 gets the
    // plain number.
    ORDBLK.integer(1) = blanks | (tool.event[0] & 255);
  }
  if (asked < ORDBLK.mostIntegers) ORDBLK.integer(asked + 1) = WSSTAT.inputWindow;
  ORDBLK.setAnswer(1, tool.position.x);
  ORDBLK.setAnswer(2, tool.position.y);
  ORDBLK.setAnswer(3, tool.anchor.x);
  ORDBLK.setAnswer(4, tool.anchor.y);
}

// The kernel finds what lies under the pointer. It needs the size of the area to search.
void answerHits() {
  constexpr int kernelSearches = -1;
  const std::size_t asked = integersAsked();
  for (std::size_t i = 0; i < asked; ++i) ORDBLK.integer(i + 1) = kernelSearches;
  const ScreenState::HitShape& shape = WSSTAT.hitShape;
  const bool isFixed = shape.fixedWindow != 0;
  const int window = isFixed ? shape.fixedWindow : WSSTAT.inputWindow;
  if (asked < ORDBLK.mostIntegers) ORDBLK.integer(asked + 1) = window;
  // At 96 pixels per inch this is about 11.3 pixels; with a scale of 500 that makes 0.023 units.
  const float threeMillimetres = static_cast<float>(screenData().pixelsPerInch) * 3 / 25.4F;
  const float usual = threeMillimetres / WSSTAT.surfaceOf(window).scale();
  const ScreenState::Tool& locator = WSSTAT.locator;
  ORDBLK.setAnswer(1, isFixed ? shape.at.x : WSSTAT.pointer.x);
  ORDBLK.setAnswer(2, isFixed ? shape.at.y : WSSTAT.pointer.y);
  // The kind takes the place of the size: 1, 2 and 3 give -10.5, -20.5 and -30.5. The fourth
  // answer is not set then.
  if (shape.kind > 0) return ORDBLK.setAnswer(3, -10 * static_cast<float>(shape.kind) - 0.5F);
  ORDBLK.setAnswer(3, locator.hasStart ? locator.position.x : usual);
  ORDBLK.setAnswer(4, locator.hasStart ? locator.position.y : usual);
}

// Sizes of a window and of what it lies in, or whether it has changed.
void answerWindow(int code) {
  const int number = WSSTAT.inquiredWindow;
  if (number < 1 || number > ScreenState::mostWindows) {
    WSSTAT.pendingError = windowNumberInvalid;
    return;
  }
  if (!WSSTAT.exists(number)) {
    WSSTAT.pendingError = windowMissing;
    return;
  }
  const DeviceWindow& window = WSSTAT.at(number);
  if (code == windowChanges) {
    const ScreenRectangle place = clientPlace(window.window);
    ORDBLK.integer(1) = window.window;
    ORDBLK.integer(2) = place.width != window.width || place.height != window.height ? 1 : 0;
    return;
  }
  const int parentHeight = window.kind == DeviceWindow::child ? WSSTAT.at(window.parent).height
                                                              : screenData().workArea.height;
  // As if the window lay in the upper left corner of its parent, with heights counted from below:
  // 400 pixels in a parent of 1000 go from 600 to 1000.
  ORDBLK.integer(1) = 0;
  ORDBLK.integer(2) = window.width;
  ORDBLK.integer(3) = parentHeight - window.height;
  ORDBLK.integer(4) = parentHeight;
  constexpr float metresPerInch = 0.0254F;
  const float scale = window.scale();
  ORDBLK.setAnswer(1, window.unitsWide());
  ORDBLK.setAnswer(2, window.unitsHigh());
  ORDBLK.setAnswer(3, 10000);
  // Metres to one unit: a scale of 960 at 96 pixels per inch is 10 inches, or 0.254.
  ORDBLK.setAnswer(4, scale * metresPerInch / static_cast<float>(screenData().pixelsPerInch));
}

void controlTool(ScreenState::Tool& tool, std::size_t integers, std::size_t reals) {
  enum Option {
    sample = -2,
    start = 5,
    line = 7,
    box,
    press = 11,
    lineFromStart = 17,
    boxFromStart,
    motion = 31
  };
  const int option = integers > 0 ? ORDBLK.integer(1) : 0;
  const bool isOn = integers >= 2 && ORDBLK.integer(2) == 1;
  // A sample must return before the options below, which would end the band. The flag is for the
  // next answerInput().
  if (option == sample) {
    WSSTAT.samples = true;
    tendWindows();  // takes in what has arrived
    const ScreenState::Mouse& mouse = WSSTAT.mouse;
    const bool isSeen = WSSTAT.exists(mouse.window) && listens(mouse.window);
    if (&tool == &WSSTAT.keyboard)  // the locator keeps the area that it searches
      tool.position = isSeen ? unitsIn(mouse.window, mouse.at) : DevicePoint{};
    return;
  }
  // One real serves for both coordinates: 0.02 gives (0.02, 0.02).
  if (option != motion && reals >= 1)
    tool.position = {ORDBLK.answer(1), ORDBLK.answer(reals >= 2 ? 2 : 1)};
  switch (option) {
    case press:
      tool.reportsPress = isOn;
      return;
    case motion:
      tool.reportsMotion = isOn;
      return;
    case line:
    case box:
    case lineFromStart:
    case boxFromStart:
      // 17 and 18 are 7 and 8 with a start from the caller. Less 10 they name the same bands, so
      // bandKind() needs to know two values.
      tool.hasStart = option >= lineFromStart;
      tool.echo = tool.hasStart ? option - 10 : option;
      return;
    case start:
      tool.hasStart = reals >= 1;
      tool.echo = 0;
      return;
    default:
      tool.echo = 0;
      return;
  }
}

// Downwards, or upwards below 0.
void scroll(const DeviceWindow& window, int pixels) {
  Canvas* canvas = windowCanvas(window.window);
  if (!canvas) return;
  const int distance = std::clamp(pixels, -window.height, window.height);
  canvas->copy(*canvas, {0, distance});
  // The strip that the picture has left: in a window 400 high, 30 clears the rows 0 to 29, and -30
  // the rows 370 to 399.
  canvas->fill({0, distance > 0 ? 0 : window.height + distance, window.width, std::abs(distance)},
               WSSTAT.orders.picture.colourOf(window.colour));
}

// The locator also says where hits are looked for.
void controlHits(std::size_t integers, std::size_t reals) {
  enum Option { polygonFollows = -3, sample = -2, touched = 8, partsInside = 10, fixedWindow = 31 };
  ScreenState::HitShape& shape = WSSTAT.hitShape;
  const int option = integers > 0 ? ORDBLK.integer(1) : 0;
  if (option == polygonFollows) {
    shape.isKnown = ORDBLK.integer(4) > 0;  // its last part
  } else if (option == fixedWindow) {
    const int window = integers > 2 ? ORDBLK.integer(3) : WSSTAT.inputWindow;
    // 0 sends the search back to the pointer, also when the window does not exist.
    shape.fixedWindow =
        ORDBLK.integer(2) == 1 && integers > 1 && WSSTAT.exists(window) ? window : 0;
    shape.at = reals > 1 ? DevicePoint{ORDBLK.answer(1), ORDBLK.answer(2)} : DevicePoint{};
  } else {
    // While a polygon is known, 8, 9 and 10 become the kinds 1, 2 and 3. controlTool() gets the
    // option in either case.
    const bool isInShape = shape.isKnown && option >= touched && option <= partsInside;
    // The sample is asked for after the kind was chosen and before answerHits() reads it, so it
    // must not reset it.
    if (option != sample) shape.kind = isInShape ? option - touched + 1 : 0;
    controlTool(WSSTAT.locator, integers, reals);
  }
}

void controlWindowList() {
  const int number = ORDBLK.integer(1), isOn = ORDBLK.integer(2);
  std::vector<int>& list = WSSTAT.inputWindows;
  if (number == -1) {
    WSSTAT.followsSelected = true;
  } else if (number == 0) {
    WSSTAT.followsSelected = false;
    list.clear();
    for (int i = 1; isOn != 0 && i <= ScreenState::mostWindows; ++i)
      if (WSSTAT.exists(i)) list.push_back(i);
  } else if (number < 0 || number > ScreenState::mostWindows) {
    WSSTAT.pendingError = windowNumberInvalid;
  } else if (!WSSTAT.exists(number)) {
    WSSTAT.pendingError = windowMissing;
  } else {
    // Has to come before followsSelected is cleared: with window 3 selected and an old list of 1,
    // adding 5 gives 3 and 5, not 1 and 5.
    keepListUpToDate();
    WSSTAT.followsSelected = false;
    // Erased in both cases, so that adding a window twice leaves one entry.
    std::erase(list, number);
    if (isOn == 1) list.push_back(number);
  }
}

}  // namespace

void takeScreenEvent(int window, const WindowEvent& event) {
  using Kind = WindowEvent::Kind;
  if (event.kind == Kind::Resized) readWindowSize(window);
  WSSTAT.events.push_back({window, event});
  const bool isButton = event.kind == Kind::Press || event.kind == Kind::Release;
  if (!isButton && event.kind != Kind::Move) return;
  ScreenState::Mouse& mouse = WSSTAT.mouse;
  mouse.window = window;
  mouse.at = event.at;
  mouse.held = {event.leftHeld, event.rightHeld};
  // The button of the event goes by the kind of the event, so it does not matter whether the flags
  // count it already.
  if (isButton && isMouseButton(event.value))
    mouse.held[event.value - 1] = event.kind == Kind::Press;
}

void requestInput() {
  const int code = toolCode(ORDBLK.integer(1));
  FUNBLK[3] = displayIsOpen() ? noInput : inputHasEnded;
  keepListUpToDate();
  // Closed windows leave the list. If it is empty then, the request ends below with the result set
  // above, instead of waiting for windows that are gone.
  std::erase_if(WSSTAT.inputWindows, [](int window) { return !WSSTAT.exists(window); });
  ScreenState::Tool* tool = toolOf(code);
  if (!tool || WSSTAT.inputWindows.empty()) return;
  InputWait wait(*tool, FUNBLK.real(5));
  FUNBLK[3] = wait.take() ? 1 : wait.hasEnded() ? inputHasEnded : noInput;
}

void answerInput() {
  const int code = toolCode(FUNBLK[1]);
  // Cleared before the branches, so that a sample holds for this answer alone, whatever its code.
  const bool isSample = std::exchange(WSSTAT.samples, false);
  if (code == locatorTool && isSample) return answerHits();
  if (const ScreenState::Tool* tool = toolOf(code)) return answerTool(code, *tool);
  if (code >= firstButton && code <= lastButton) {
    ORDBLK.integer(1) = isSample && sampleButton(code - firstButton + 1) ? 1 : 0;
    ORDBLK.integer(2) = WSSTAT.inputWindow;
  } else if (code == windowChanges || code == windowSizes) {
    answerWindow(code);
  } else {
    WSSTAT.pendingError = toolNotServed;
  }
}

void controlInput() {
  const int code = toolCode(FUNBLK[1]);
  const std::size_t integers = integersAsked(),
                    reals = static_cast<std::size_t>(
                        std::clamp(FUNBLK[4], 0, static_cast<int>(ORDBLK.mostReals)));
  const int first = ORDBLK.integer(1), second = ORDBLK.integer(2);
  if (code == locatorTool) return controlHits(integers, reals);
  if (ScreenState::Tool* tool = toolOf(code)) return controlTool(*tool, integers, reals);
  if (code >= firstButton && code <= lastButton) {
    if (first == -2) WSSTAT.samples = true;
    return;
  }
  const auto checked = [&] {
    if (WSSTAT.exists(first)) return true;
    const bool isNumber = first >= 1 && first <= ScreenState::mostWindows;
    WSSTAT.pendingError = isNumber ? windowMissing : windowNumberInvalid;
    return false;
  };
  switch (code) {
    case bellTool:
      return beep();
    case windowToInquire:
      WSSTAT.inquiredWindow = first;
      return;
    case inputWindowList:
      return controlWindowList();
    case cursorShape:
      if (!checked()) return;
      WSSTAT.at(first).cursor = second;
      // -1 means no shape of its own: the arrow is shown for now, and the next wait sets the shape
      // of the input.
      return setCursor(WSSTAT.at(first).window, std::max(second, 0));
    case freshness:
      // A fresh window is measured by its present size, another one by drawnOn unless
      // reportsWindows is set.
      if (checked()) WSSTAT.at(first).isFresh = !(integers > 1 && second == 1);
      return;
    case windowEvents:
      WSSTAT.reportsWindows = first != 0;
      return;
    case scrollWindow:
      if (checked()) scroll(WSSTAT.at(first), second);
      return;
    default:
      WSSTAT.pendingError = toolNotServed;
  }
}

}  // namespace quandel
