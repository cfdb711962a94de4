#include "platform/display.h"

#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <map>
#include <memory>
#include <utility>

#include "platform/interrupt.h"
#include "platform/terminal.h"
#include "platform/text_area.h"

namespace quandel {

namespace {

constexpr Colour white{255, 255, 255}, black{0, 0, 0}, grey{212, 208, 200};

// A node of the window tree. Areas refer to each other by number and not by pointer, so a number
// that outlives its area is simply not found.
struct Area {
  std::string title;
  ScreenRectangle place;
  int parent = 0;
  WindowRole role = WindowRole::Main;
  std::vector<int> areas;  // the last one lies on top
  std::function<void(const WindowEvent&)> onEvent;
  std::unique_ptr<Canvas> picture;
  // Stays 0 for an inner area, which the server knows nothing about; code that talks to the server
  // tests for that first.
  int serverWindow = 0;  // of a window of the screen
  bool isShown = true;
  int cursor = 0;
  Band band = Band::None;
  Point bandFrom, bandTo;
  bool isChanged = true;
};

// Assigning a fresh value to this resets everything, including the numbering of windows. The
// server object stays in place after the connection is lost, so its presence alone does not mean
// that the display can be used.
struct DisplayState {
  std::unique_ptr<WindowServer> server;
  bool isInMemory = false;
  std::deque<ScriptedEvent> script;
  std::map<int, Area> areas;
  int last = 0;
  int pressed = 0;  // the area that keeps the mouse until its button is released
  int box = 0;      // while it is open the user can do nothing else
  int pointed = 0;  // the one under the pointer, whose cursor is shown; 0 until the mouse moves
  bool hasAbort = false, isLost = false;
  // Events whose window is already a number of this file, not of the server.
  std::deque<WindowServer::Event> waiting;
  std::string problem;
};
DisplayState display;

// The pointer holds until that area is destroyed: creating others does not move the entries of a
// std::map. Numbers start at 1, so asking for 0, the parent of a top window, gives null.
Area* areaOf(int window) {
  const auto found = display.areas.find(window);
  return found == display.areas.end() ? nullptr : &found->second;
}

// Climbs to the window of the screen that holds an area. It gives 0 when the area or one of its
// ancestors does not exist.
int topOf(int window) {
  const Area* area = areaOf(window);
  while (area && area->parent != 0) {
    window = area->parent;
    area = areaOf(window);
  }
  return area ? window : 0;
}

// Where an area lies in its window of the screen.
Point originOf(int window) {
  // The top window's own place is on the screen and is left out. An area at 10,5 inside one at
  // 20,30 of the top window starts at 30,35.
  Point origin;
  for (const Area* area = areaOf(window); area && area->parent != 0; area = areaOf(area->parent)) {
    origin.x += area->place.left;
    origin.y += area->place.top;
  }
  return origin;
}

// The innermost area under the pointer.
int areaAt(int window, Point at) {
  const Area* area = areaOf(window);
  if (!area) return 0;
  // Goes from the back of the list, where the topmost area is, so that overlapping areas are hit
  // in the order in which they are seen. A hidden area is passed over with all that lies in it.
  for (auto child = area->areas.rbegin(); child != area->areas.rend(); ++child) {
    const Area& inner = display.areas.at(*child);
    if (inner.isShown && inner.place.contains(at))
      return areaAt(*child, {at.x - inner.place.left, at.y - inner.place.top});
  }
  return window;
}

// Callers must have checked that the display is open. If the area is gone, topOf gives 0 and no
// top is found, so area is not null where it is used.
void showCursor(int window) {
  const Area* area = areaOf(window);
  const Area* top = areaOf(topOf(window));
  if (top) display.server->setCursor(top->serverWindow, area->cursor);
}

// A new picture keeps what the old one had.
void fitPicture(Area& area) {
  // A canvas is at least one pixel each way, even for an empty place. When the size is unchanged
  // the old canvas stays; otherwise it is replaced, and pointers from windowCanvas no longer hold.
  const int width = std::max(area.place.width, 1), height = std::max(area.place.height, 1);
  if (area.picture && area.picture->width() == width && area.picture->height() == height) return;
  std::unique_ptr<Canvas> picture = desktopModule()->newCanvas(width, height);
  picture->fill({0, 0, width, height}, white);
  if (area.picture) picture->copy(*area.picture, {0, 0});
  area.picture = std::move(picture);
}

// The band is given in the area's own coordinates and is moved by origin into those of the picture
// put together.
void drawBand(Canvas& picture, const Area& area, Point origin) {
  if (area.band == Band::None) return;
  const Point a{origin.x + area.bandFrom.x, origin.y + area.bandFrom.y};
  const Point b{origin.x + area.bandTo.x, origin.y + area.bandTo.y};
  const Pen pen{black, 1, LineStyle::Dotted};
  if (area.band == Band::Line) return picture.line(std::array{a, b}, pen);
  picture.line(std::array{a, Point{b.x, a.y}, b, Point{a.x, b.y}, a}, pen);
}

// Paints an area first and then its children in list order, each with its whole subtree, so later
// ones cover earlier ones. The band comes last and therefore lies over the children too.
void putTogether(Canvas& picture, int window, Point origin) {
  const Area& area = display.areas.at(window);
  picture.copy(*area.picture, origin);
  for (const int inner : area.areas) {
    const Area& child = display.areas.at(inner);
    if (child.isShown)
      putTogether(picture, inner, {origin.x + child.place.left, origin.y + child.place.top});
  }
  drawBand(picture, area, origin);
}

// Every window hears that the display is gone: their input ends, and files are saved.
void loseDisplay() {
  // The exchange lets the body run once per display, so no window gets a second Closed from here.
  // The events go behind those that had already arrived.
  if (std::exchange(display.isLost, true)) return;
  for (const auto& [window, area] : display.areas) {
    if (area.parent == 0)
      display.waiting.push_back({window, {.kind = WindowEvent::Kind::Closed}, {}, false});
  }
}

// Takes over what the server has, with the numbers used here.
void collectEvents() {
  if (!display.server || display.isLost) return;
  WindowServer::Event event;
  while (display.server->nextEvent(event)) {
    if (event.isAbort) {
      display.hasAbort = true;
      // An abort is only a flag and never enters the queue, so takeAbortKey can see it while other
      // events still wait.
      continue;
    }
    // Inner areas have 0 as their server window, so an event for window 0 must not match them.
    // Events for windows that are already destroyed find nothing and are dropped.
    const auto found = std::ranges::find_if(display.areas, [&](const auto& one) {
      return one.second.serverWindow == event.window && event.window != 0;
    });
    if (found == display.areas.end()) continue;
    event.window = found->first;
    // Only the last size of a drag counts.
    const bool isResized = event.event.kind == WindowEvent::Kind::Resized;
    if (isResized && !display.waiting.empty()) {
      // Only the newest waiting event is replaced. A resize with another event in between is kept,
      // since the order of events matters to the handlers.
      WindowServer::Event& before = display.waiting.back();
      if (before.window == event.window && before.event.kind == WindowEvent::Kind::Resized) {
        before = event;
        continue;
      }
    }
    display.waiting.push_back(event);
  }
  // Asked after the queue is filled, so that what arrived before the loss is still delivered ahead
  // of the Closed events.
  if (display.server->isLost()) loseDisplay();
}

// The keyboard may be with a window that came forward under the pointer, and only shows text: what
// is typed there answers the question all the same.
int mainWindowOr(int window) {
  // The map is ordered by number, so this finds the oldest main window still there. Without one,
  // the key stays with the window it came to.
  const auto found = std::ranges::find_if(display.areas, [](const auto& one) {
    return one.second.parent == 0 && one.second.role == WindowRole::Main;
  });
  return found == display.areas.end() ? window : found->first;
}

// An event of the screen's window goes to the area that it concerns.
void deliver(const WindowServer::Event& arrived) {
  using Kind = WindowEvent::Kind;
  WindowEvent event = arrived.event;
  int window = arrived.window;
  Area* top = areaOf(window);
  if (!top) return;
  // The server has already changed the window, so only the area and its picture follow. Calling
  // placeWindow here would send the place back to the server.
  if (event.kind == Kind::Resized) {
    top->place = arrived.place;
    fitPicture(*top);
    top->isChanged = true;
  }
  if (event.kind == Kind::CloseAsked) {  // it may have been moved
    top->place.left = arrived.place.left;
    top->place.top = arrived.place.top;
  }
  // While a box is open, other windows still hear of moves, resizes and closing, but presses,
  // wheel turns and requests to close end here. The first and last of these bring the box forward
  // instead.
  if (display.box != 0 && window != display.box) {
    // The release of a button that was pressed before still ends what it began.
    const bool goesOn = event.kind == Kind::Move || event.kind == Kind::Resized ||
                        event.kind == Kind::Closed ||
                        (event.kind == Kind::Release && display.pressed != 0);
    if (event.kind == Kind::Press || event.kind == Kind::CloseAsked) raiseWindow(display.box);
    if (event.kind == Kind::Character)
      window = display.box;  // wherever the keyboard is
    else if (!goesOn)
      return;
  }
  constexpr int controlC = 3;
  // Ctrl-C is left with the text window in which it was typed; other characters go on to a main
  // window.
  if (event.kind == Kind::Character && event.value != controlC && holdsText(areaOf(window)->role))
    window = mainWindowOr(window);
  const bool isOfMouse = event.kind == Kind::Press || event.kind == Kind::Release ||
                         event.kind == Kind::Move || event.kind == Kind::Wheel;
  if (isOfMouse) {
    // The position is still relative to the window of the screen here, as areaAt needs it.
    const int under = areaAt(window, event.at);
    if (std::exchange(display.pointed, under) != under && displayIsOpen()) showCursor(under);
    // A drag stays with the area where it began, even when the pointer leaves it, so a handler can
    // get positions below zero or beyond its size.
    window = display.pressed != 0 && areaOf(display.pressed) ? display.pressed : under;
    const Point origin = originOf(window);
    // For an area that starts at 30,20 in its window, a pointer at 50,25 becomes 20,5.
    event.at = {event.at.x - origin.x, event.at.y - origin.y};
    if (event.kind == Kind::Press) display.pressed = window;
    if (event.kind == Kind::Release) display.pressed = 0;
  }
  if (const Area* area = areaOf(window); area && area->onEvent) {
    const auto handler = area->onEvent;  // it may destroy its window
    handler(event);
  }
}

}  // namespace

// --- the display ----------------------------------------------------------------------------

bool openDisplay() {
  if (display.server && !display.isLost) return true;
  // Clears what a lost display left behind. Its windows are gone and numbering starts again at 1,
  // so old numbers must not be used afterwards.
  closeDisplay();
  const DesktopModule* module = desktopModule();
  if (!module) {
    display.problem = desktopModuleProblem();
    return false;
  }
  display.server = module->openServer(display.problem);
  return display.server != nullptr;
}

std::string displayProblem() { return display.problem; }

bool openMemoryDisplay(const ScreenData& screen, std::deque<ScriptedEvent> events) {
  closeDisplay();
  // A display in memory needs the module as well, because fitPicture gets its canvases from it.
  if (!desktopModule()) {
    display.problem = desktopModuleProblem();
    return false;
  }
  display.server = newMemoryServer(screen);
  display.isInMemory = true;
  display.script = std::move(events);
  return true;
}

// Drops windows without sending them Closed; their handlers hear nothing.
void closeDisplay() { display = {}; }

bool displayIsOpen() { return display.server && !display.isLost; }

ScreenData screenData() { return display.server ? display.server->screen() : ScreenData{}; }

// --- windows --------------------------------------------------------------------------------

int createWindow(const WindowPlan& plan) {
  if (!displayIsOpen() || (plan.parent != 0 && !areaOf(plan.parent))) return 0;
  // A number is not given out again until the display is closed, so a stale one cannot reach a
  // newer window.
  const int number = ++display.last;
  Area& area = display.areas[number];
  area.title = plan.title;
  area.place = plan.place;
  area.parent = plan.parent;
  area.role = plan.role;
  area.onEvent = plan.onEvent;
  fitPicture(area);
  if (plan.parent == 0) {
    area.serverWindow = display.server->open(plan.title, plan.place, plan.role);
    // A window of the screen stays hidden until showWindow is called, while an inner area counts
    // as shown at once.
    area.isShown = false;
  } else {
    display.areas.at(plan.parent).areas.push_back(number);
  }
  return number;
}

void destroyWindow(int window) {
  const Area* area = areaOf(window);
  if (!area) return;
  // Works on a copy, because each inner call removes its own number from this area's list.
  for (const int inner : std::vector<int>(area->areas)) destroyWindow(inner);
  if (Area* parent = areaOf(area->parent)) {
    std::erase(parent->areas, window);
    parent->isChanged = true;
  }
  if (area->serverWindow != 0 && displayIsOpen()) display.server->close(area->serverWindow);
  // Otherwise the mouse would still count as held by an area that no longer exists.
  if (display.pressed == window) display.pressed = 0;
  // Must come last: area points into this entry.
  display.areas.erase(window);
}

void raiseWindow(int window) {
  const Area* area = areaOf(window);
  if (!area || !displayIsOpen()) return;
  // An inner area goes to the end of its parent's list, which is the top of the pile. This changes
  // nothing on the screen until the next refresh.
  if (Area* parent = areaOf(area->parent)) {
    std::erase(parent->areas, window);
    parent->areas.push_back(window);
  } else {
    display.server->raise(area->serverWindow);
  }
}

void uncoverArea(int window) {
  const int top = topOf(window);
  if (top == 0 || !displayIsOpen()) return;
  const Area& area = display.areas.at(window);
  const Point origin = originOf(window);
  // Probes a point half the height in from the left edge and halfway down: for an area 200 wide
  // and 20 high, the point 10,10. The server answers with the window seen there.
  const int seen =
      display.server->seenAt(display.areas.at(top).serverWindow,
                             {origin.x + area.place.height / 2, origin.y + area.place.height / 2});
  const bool isCovered = std::ranges::any_of(display.areas, [&](const auto& one) {
    return one.second.serverWindow == seen && holdsText(one.second.role);
  });
  if (isCovered) raiseWindow(top);
}

void showWindow(int window, Shown shown) {
  Area* area = areaOf(window);
  if (!area || !displayIsOpen()) return;
  area->isShown = shown != Shown::Hidden;
  area->isChanged = true;
  if (area->serverWindow != 0) display.server->show(area->serverWindow, shown);
}

void placeWindow(int window, ScreenRectangle place) {
  Area* area = areaOf(window);
  if (!area || !displayIsOpen()) return;
  area->place = place;
  // The picture is fitted at once and does not wait for the server's Resized event, so the caller
  // can draw at the new size right away.
  fitPicture(*area);
  if (area->serverWindow != 0) display.server->setPlace(area->serverWindow, place);
}

ScreenRectangle clientPlace(int window) {
  const Area* area = areaOf(window);
  return area ? area->place : ScreenRectangle{};
}

Canvas* windowCanvas(int window) {
  Area* area = areaOf(window);
  return area ? area->picture.get() : nullptr;
}

void setWindowTitle(int window, std::string_view title) {
  Area* area = areaOf(window);
  if (!area || !displayIsOpen()) return;
  area->title = title;
  if (area->serverWindow != 0) display.server->setTitle(area->serverWindow, title);
}

void setCursor(int window, int shape) {
  Area* area = areaOf(window);
  if (!area || !displayIsOpen()) return;
  area->cursor = shape;
  // If the area last pointed at was destroyed, or the mouse has not moved yet, no area is known to
  // be under the pointer, and the new shape is shown at once. Otherwise it waits until the pointer
  // enters.
  if (!areaOf(display.pointed) || display.pointed == window) showCursor(window);
}

void setRubberBand(int window, Band band, Point from, Point to) {
  Area* area = areaOf(window);
  if (!area) return;
  area->band = band;
  area->bandFrom = from;
  area->bandTo = to;
}

// --- events ---------------------------------------------------------------------------------

void refreshWindows() {
  showHostWindows();
  if (!displayIsOpen()) return;
  for (auto& [window, area] : display.areas) {
    if (area.parent != 0 || !area.isShown) continue;
    // Put together on a fresh canvas, so that neither children nor bands get into the lasting
    // pictures.
    const std::unique_ptr<Canvas> picture =
        desktopModule()->newCanvas(area.picture->width(), area.picture->height());
    putTogether(*picture, window, {0, 0});
    display.server->showPicture(area.serverWindow, *picture);
  }
}

bool dispatchEvent() {
  // Events already waiting go before the script. Each call takes one scripted step, and an abort
  // counts as a step.
  if (display.isInMemory && display.waiting.empty() && !display.script.empty()) {
    const ScriptedEvent next = std::move(display.script.front());
    display.script.pop_front();
    if (next.isAbort) {
      display.hasAbort = true;
      return true;
    }
    // The script carries no place, so the window's present one is passed: a scripted resize or
    // request to close does not move it.
    deliver({next.window, next.event, clientPlace(next.window), false});
    return true;
  }
  collectEvents();
  if (display.waiting.empty()) return false;
  const WindowServer::Event event = display.waiting.front();
  display.waiting.pop_front();
  deliver(event);
  return true;
}

void tendWindows() {
  // Runs only while the queue holds something, so it does not start on the script; those events
  // are left for callers that wait for them.
  collectEvents();
  while (!display.waiting.empty()) (void)dispatchEvent();
  refreshWindows();
}

Waited waitForEvent(int milliseconds) {
  using Clock = std::chrono::steady_clock;
  // Has no effect below 0 ms, where the deadline is never looked at.
  const Clock::time_point end = Clock::now() + std::chrono::milliseconds(milliseconds);
  for (;;) {
    if (interruptWaiting()) return Waited::Interrupt;
    // Must come before the wait, as this is what makes finished drawing visible. Collecting comes
    // next, since poll reports only what can be read from the connection, not what the server
    // object already holds.
    refreshWindows();
    collectEvents();
    if (!display.waiting.empty() || !display.script.empty()) return Waited::Event;
    // Reached only with nothing left to deliver, so the Closed events of a lost display are handed
    // out before Lost is answered.
    if (!displayIsOpen() || display.isInMemory) return Waited::Lost;

    std::array<pollfd, 2> inputs{
        {{display.server->descriptor(), POLLIN, 0}, {STDIN_FILENO, POLLIN, 0}}};
    // With no events asked for, poll still reports POLLHUP.
    if (!terminalIsOurs()) {
      inputs[1].events = 0;  // only its closing, which is the end of the input
    } else if (offerTerminalLine()) {
      return Waited::TerminalLine;
    }
    // An interrupt just before the wait would not end it: it never sleeps for long.
    constexpr int longest = 200;
    int wait = longest;
    // A limit of 500 ms is slept in steps of about 200, 200 and 100. With 0 ms, events are looked
    // at once and then the answer is Timeout.
    if (milliseconds >= 0) {
      const auto left =
          std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
      if (left <= 0) return Waited::Timeout;
      wait = static_cast<int>(std::min<long long>(left, longest));
    }
    const int ready = poll(inputs.data(), inputs.size(), wait);
    // A signal that ends the poll is no failure: the loop goes round and interruptWaiting is asked
    // again.
    if (ready < 0 && errno != EINTR) return Waited::Lost;
    const bool isTyped = ready > 0 && (inputs[1].revents & (POLLIN | POLLHUP)) != 0;
    // Part of a line does not end the wait.
    if (isTyped && terminalLineIsWhole()) return Waited::TerminalLine;
  }
}

bool takeAbortKey() {
  // Collects first, so that a key pressed during a long computation is noticed. Other events that
  // come in with it stay queued.
  collectEvents();
  return std::exchange(display.hasAbort, false);
}

int modifierKeys() { return displayIsOpen() ? display.server->modifierKeys() : 0; }
std::string clipboardText() { return displayIsOpen() ? display.server->clipboardText() : ""; }
void offerClipboard(std::string_view text) {
  if (displayIsOpen()) display.server->offerClipboard(text);
}
void beep() {
  if (displayIsOpen()) display.server->beep();
}

// --- boxes ----------------------------------------------------------------------------------

namespace {

// The lines of a text, broken where they would be wider than the room.
std::vector<std::string> linesWithin(int room, std::string_view text, const Lettering& letters,
                                     const Canvas& ruler) {
  std::vector<std::string> lines;
  // An empty text still gives one empty line.
  while (!text.empty() || lines.empty()) {
    std::string_view line = text.substr(0, text.find('\n'));
    // Shortens to the last blank until the line fits, or by one character where no blank helps. It
    // stops at one character, so every round makes progress even in a tiny room. With room for
    // nine characters, "save the file" becomes "save the" and "file".
    while (line.size() > 1 && ruler.measure(line, letters).width > room) {
      const std::size_t blank = line.find_last_of(' ');
      line = line.substr(0, blank != line.npos && blank > 0 ? blank : line.size() - 1);
    }
    text.remove_prefix(line.size());
    // The newline or blank at the break belongs to neither line.
    if (text.starts_with('\n') || text.starts_with(' ')) text.remove_prefix(1);
    lines.emplace_back(line);
    std::erase(lines.back(), '\r');
  }
  return lines;
}

}  // namespace

int askBox(const Box& box) {
  // With no buttons this is 0, so the result is never negative.
  const int lastButton = std::max(static_cast<int>(box.buttons.size()) - 1, 0);
  tendWindows();  // what was typed before is no answer to it
  if (!displayIsOpen()) return lastButton;
  const ScreenRectangle screen = screenData().workArea;
  const int dotsPerInch = screenData().pixelsPerInch;
  // Sizes are given for 96 dots per inch; at 144, 16 becomes 24.
  const auto sized = [&](int pixels) { return pixels * dotsPerInch / 96; };
  const int margin = sized(16), gap = sized(8), buttonHeight = sized(28);
  const Lettering letters{Face::Arial, sized(18), false, false};
  const std::unique_ptr<Canvas> ruler = desktopModule()->newCanvas(1, 1);
  const std::vector<std::string> lines =
      linesWithin(std::max(screen.width * 3 / 4, 2 * margin), box.text, letters, *ruler);

  int width = sized(240), buttonWidth = sized(80);
  for (const std::string& line : lines)
    width = std::max(width, ruler->measure(line, letters).width + 2 * margin);
  for (const std::string& label : box.buttons)
    buttonWidth = std::max(buttonWidth, ruler->measure(label, letters).width + margin);
  // All buttons are as wide as the widest needs. At 96 dots per inch, three of 80 need 3 * 88 + 32
  // = 296, more than the least width of 240.
  width = std::max(width, (lastButton + 1) * (buttonWidth + gap) + 2 * margin);
  const int textHeight = static_cast<int>(lines.size()) * letters.lineHeight;
  const int height = textHeight + buttonHeight + 3 * margin;

  int chosen = -1;
  int marked = box.usual;  // Return takes this one; Tab or its first letter marks another
  std::vector<ScreenRectangle> places;
  // Holds references to local variables of askBox, so the window must be destroyed before the
  // function returns.
  const auto onEvent = [&](const WindowEvent& event) {
    using Kind = WindowEvent::Kind;
    if (event.kind == Kind::Character) {
      if (event.value == '\r' || event.value == ' ') chosen = marked;
      if (event.value == '\t') marked = marked == lastButton ? 0 : marked + 1;
      // Setting bit 0x20 makes ASCII letters compare without regard to case: Y and y both give
      // 0x79. A letter only marks, it does not choose; if two labels share it, the later button is
      // marked.
      for (std::size_t i = 0; i < box.buttons.size(); ++i)
        if (box.buttons[i].size() > 0 && (event.value | 0x20) == (box.buttons[i].front() | 0x20))
          marked = static_cast<int>(i);
    }
    if (event.kind == Kind::CloseAsked || event.kind == Kind::Closed) chosen = lastButton;
    // A second click was meant for what lay here before.
    if (event.kind != Kind::Release || event.isSecond) return;
    for (std::size_t i = 0; i < places.size(); ++i)
      if (places[i].contains(event.at)) chosen = static_cast<int>(i);
  };
  const int window = createWindow({box.caption,
                                   {screen.left + (screen.width - width) / 2,
                                    screen.top + (screen.height - height) / 2, width, height},
                                   0,
                                   onEvent,
                                   WindowRole::Box});
  // From here deliver holds back other windows' input. The former box is kept because a handler
  // may open a box while another is waiting.
  const int outerBox = std::exchange(display.box, window);
  // Not null: the display was found open above, and nothing since then has collected events that
  // could report it lost.
  Canvas& picture = *windowCanvas(window);
  picture.fill({0, 0, width, height}, grey);
  int baseline = margin + picture.measure("A", letters).ascent;
  for (const std::string& line : lines) {
    picture.text({margin, baseline}, line, letters, black);
    baseline += letters.lineHeight;
  }
  // Puts the row against the right margin. With width 240 and two buttons of 80, they start at 56
  // and 144, and the last ends at 224, one margin from the edge.
  int left = width - margin - (lastButton + 1) * (buttonWidth + gap) + gap;
  for (const std::string& label : box.buttons) {
    const ScreenRectangle place{left, height - margin - buttonHeight, buttonWidth, buttonHeight};
    const Point a{place.left, place.top}, b{place.right() - 1, place.bottom() - 1};
    picture.polygon(std::array{a, Point{b.x, a.y}, b, Point{a.x, b.y}}, white, black);
    const TextSize size = picture.measure(label, letters);
    picture.text({place.left + (buttonWidth - size.width) / 2,
                  place.top + (buttonHeight - letters.lineHeight) / 2 + size.ascent},
                 label, letters, black);
    places.push_back(place);
    left += buttonWidth + gap;
  }
  // Drawn two pixels outside the button. The picture is lasting, so a mark that moved on has to be
  // painted over in the background grey.
  const auto frame = [&](int button, Colour colour) {
    Canvas* current = windowCanvas(window);  // another one once the box was resized
    if (!current) return;
    const ScreenRectangle& place = places[button];
    const Point a{place.left - 2, place.top - 2}, b{place.right() + 1, place.bottom() + 1};
    current->line(std::array{a, Point{b.x, a.y}, b, Point{a.x, b.y}, a}, {colour});
  };
  showWindow(window, Shown::Normal);
  raiseWindow(window);
  // Frames are drawn before each wait, which then shows them. Events for other windows are
  // dispatched here too and leave chosen as it is.
  while (chosen < 0) {
    for (int i = 0; i < static_cast<int>(places.size()); ++i) frame(i, i == marked ? black : grey);
    const Waited waited = waitForEvent(-1);
    if (waited == Waited::Event) {
      (void)dispatchEvent();
    } else if (waited != Waited::Timeout) {
      chosen = lastButton;  // a line typed at the terminal is an answer to something else
    }
  }
  destroyWindow(window);
  display.box = outerBox;
  return chosen;
}

}  // namespace quandel
