// The views of the picture window, changed with the pointer or by typed positions.
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "cmdinput/questions.h"
#include "cmdinput/value_readers.h"
#include "foundation/messages/message_library.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/kernel/transformations.h"
#include "graphics/picwin/views.h"
#include "graphics/plov.h"

namespace quandel {

namespace {

constexpr int leftButton = 1;

bool isShown(const DisplaySlot& slot) { return slot.state == DisplaySlot::shown; }

// A display on another device does not count, because the pointer works on the screen.
bool screenIsShown() {
  return std::ranges::any_of(DSPTAB.slots, [](const DisplaySlot& slot) {
    return isShown(slot) && slot.isDevice(screenDevice);
  });
}

// ---- What the user does with the pointer ----

struct PointerEvent {
  int value = 0, kind = 0;
  bool isPress = false;
  int window = 0;
  PicturePosition at, pressedAt;

  bool isButton() const { return kind == ScreenEvent::button; }
  bool isInPicture() const { return window == pictureWindow; }
};

// Lets callers write the control words as a plain list; the lists live until the call has ended.
void controlPointer(std::initializer_list<int> words, std::initializer_list<float> start = {}) {
  ECHTOL(PICLAYER.inputDevice, {words.begin(), words.size()}, {start.begin(), start.size()});
}

// None: there is no more input, or something happened that the command window must see: a window
// was resized or closed, or a letter typed. That stays the next event.
std::optional<PointerEvent> nextPointerEvent() {
  constexpr int windowEvents = 911;
  constexpr float withoutLimit = -1;
  std::array<int, 4> words{};
  std::array<float, 4> positions{};
  ECHTOL(windowEvents, std::array{1}, {});
  const int tool = INWAIT(withoutLimit, std::array{PICLAYER.inputDevice}, words, positions);
  PointerEvent event = {.value = words[0], .kind = words[1], .isPress = words[3] == 1};
  READWI(event.window);
  ECHTOL(windowEvents, std::array{0}, {});
  // The window events are switched off before this return, so that they do not stay on when input
  // has ended.
  if (tool <= 0) return {};
  using Kind = WindowEvent::Kind;
  for (const auto& [kind, original] : {std::pair{ScreenEvent::resized, Kind::Resized},
                                       std::pair{ScreenEvent::closed, Kind::CloseAsked},
                                       std::pair{ScreenEvent::character, Kind::Character}}) {
    if (event.kind != kind) continue;
    // Put in front of the events already waiting, so the order in which they happened is kept. Its
    // window and value go with it, its position does not.
    WSSTAT.events.push_front({event.window, {.kind = original, .at = {}, .value = event.value}});
    return {};
  }
  event.at = {positions[0], positions[1]};
  event.pressedAt = {positions[2], positions[3]};
  return event;
}

// Only one window takes input as long as it lives, then all do.
class InputOfOneWindow {
 public:
  // Tells each defined window whether it takes input. The destructor switches all of them on,
  // whatever they were set to before, so two of these must not overlap.
  explicit InputOfOneWindow(int window) {
    forEachWindow([&](int other) { INPDWI(other, other == window ? 1 : 0); });
  }
  ~InputOfOneWindow() {
    forEachWindow([](int window) { INPDWI(window, 1); });
  }
  // A copy would give the input back to all windows as soon as it was destroyed, while the first
  // object still lives.
  InputOfOneWindow(const InputOfOneWindow&) = delete;
  InputOfOneWindow& operator=(const InputOfOneWindow&) = delete;

 private:
  template <typename Action>
  static void forEachWindow(Action action) {
    if (!screenIsShown()) return;
    // Window numbers may have gaps, so those not defined are passed over.
    for (int window = 1; window <= PWDTAB.highest; ++window) {
      if (PWDTAB.at(window).isDefined) action(window);
    }
  }
};

// ---- Zooming to two positions ----

using TwoPositions = std::array<PicturePosition, 2>;

// The corners of a box drawn with the button held, or two clicks. None: the user ended it.
std::optional<TwoPositions> pickedPositions() {
  constexpr int box = 8, boxFromStart = 18, plain = 5, clickPixels = 5;
  SELDWI(pictureWindow);
  const SurfaceData surface = DSPDAT();
  std::optional<PicturePosition> first;
  std::optional<TwoPositions> picked;
  while (!picked) {
    // After a first click the box is drawn from that point on, even with no button held; until
    // then it starts where the button goes down.
    if (first) {
      controlPointer({boxFromStart}, {first->x, first->y});
    } else {
      controlPointer({box});
    }
    const std::optional<PointerEvent> event = nextPointerEvent();
    // Another button than the left one ends the choice, as does the end of input; the echo is
    // still set back below.
    if (!event || (event->isButton() && event->value != leftButton)) break;
    if (!event->isButton() || !event->isInPicture()) continue;
    // A small tremble of the hand is still a click. With pixels 0.001 wide, a shift of 0.004 is a
    // click and one of 0.006 is a box; one direction is enough.
    const bool isBox =
        std::abs(event->at.x - event->pressedAt.x) > clickPixels * surface.pixelWidth ||
        std::abs(event->at.y - event->pressedAt.y) > clickPixels * surface.pixelHeight;
    // With a first position known, the place of release is the second one, whether or not the
    // pointer was dragged.
    if (first || isBox) {
      picked = {first ? *first : event->pressedAt, event->at};
    } else {
      first = event->at;
    }
  }
  controlPointer({plain});
  return picked;
}

std::optional<TwoPositions> typedPositions() {
  TwoPositions typed;
  // The questions stop at the first one that is not answered, and then no position is given at
  // all.
  const bool areGiven = askReal(typed[0].x, 0, "X coordinate of first position") &&
                        askReal(typed[0].y, 0, "Y coordinate of first position") &&
                        askReal(typed[1].x, 0, "X coordinate of second position") &&
                        askReal(typed[1].y, 0, "Y coordinate of second position");
  return areGiven ? std::optional(typed) : std::nullopt;
}

// Viewports that show the same view, whichever number of them is used.
std::vector<int> viewportsLike(int viewport) {
  // Viewport 3 gives 1, 3 and 7, viewport 10 gives 8 and 10, and viewport 5 gives itself alone.
  for (const std::vector<int>& same : {std::vector{1, 3, 7}, std::vector{8, 10}}) {
    if (std::ranges::count(same, viewport) > 0) return same;
  }
  return {viewport};
}

void showPart(int viewport, float size, const SpaceVector<double>& centre) {
  const SpaceVector<float> middle = {static_cast<float>(centre[0]), static_cast<float>(centre[1]),
                                     static_cast<float>(centre[2])};
  for (const int same : viewportsLike(viewport)) {
    // A viewport of the group may have no view at present; the others are changed all the same.
    if (!viewOf(same)) continue;
    SCLTRN(size, middle, same);
    MODELVIEWS.isZoomed[same] = true;
  }
}

// The shorter side: an area of 0.8 by 0.6 gives 0.6. Letters and zoom are measured by it.
float edgeOf(const ViewportArea& area) {
  return std::min(area.right - area.left, area.top - area.bottom);
}

// ---- Dragging ----

// The box around the model with its axes, in place of the model, which may take long to draw.
void drawModelOutline(int viewport) {
  // The caller must have made sure that the viewport has a view and that the extents are known, as
  // neither is tested here. dragView does so before its first call.
  constexpr int picture = 3, solid = 1, dashed = 4;
  const ModelBox& box = MODELVIEWS.extents;
  const PictureView& view = *viewOf(viewport);
  const ViewportArea& area = VWPTAB.at(viewport);
  const auto line = [&](const SpaceVector<float>& from, const SpaceVector<float>& to, int mode) {
    const HomogeneousPoint a = VECMAT({from[0], from[1], from[2], 1}, view.combined);
    const HomogeneousPoint b = VECMAT({to[0], to[1], to[2], 1}, view.combined);
    LINE(a.x, a.y, 0);
    LINE(b.x, b.y, mode);
  };

  SELDWI(pictureWindow);
  const SurfaceData surface = DSPDAT();
  // Clipping is needed here to keep the outline within its viewport, and the former setting is put
  // back at the end.
  const bool clipped = KRNSTA.view.clipping;
  RETAIN(0);
  // Window and viewport are the same area, so projected points can be drawn without further
  // conversion.
  WINDW({area.left, area.right, area.bottom, area.top});
  VPORT({area.left, area.right, area.bottom, area.top});
  CLICTL(1);
  BGNPIC(picture);
  SETCOL(blackColour);
  // Covers the viewport in black first, so that the outline of the last motion does not show
  // through.
  POLY(std::array{area.left, area.right, area.right, area.left},
       std::array{area.bottom, area.bottom, area.top, area.top}, 1);
  SETCOL(whiteColour);
  // The corner that lies farthest from the eye hides its three edges.
  unsigned farthest = 0;
  for (unsigned axis = 0; axis < 3; ++axis) {
    // Bit 0 stands for x, 1 for y, 2 for z, and a set bit for the greater end. The tested element
    // is what the axis adds to depth, where more is nearer. With -0.5, 0.3 and 0.8 the farthest
    // corner is 1: greatest x, least y and z.
    if (view.direct[axis * 4 + 2] < 0) farthest |= 1U << axis;
  }
  // The dashed edges come first, so that solid ones lie over them where they cross.
  for (const int mode : {dashed, solid}) {
    for (unsigned corner = 0; corner < 8; ++corner) {
      for (unsigned axis = 0; axis < 3; ++axis) {
        const unsigned other = corner | 1U << axis;
        // An edge is drawn from its lower end only. Of the 24 pairs of corner and axis, 12 are
        // left, one for each edge.
        if (other == corner) continue;
        const bool isHidden = corner == farthest || other == farthest;
        if (isHidden == (mode == dashed)) line(box.corner(corner), box.corner(other), mode);
      }
    }
  }
  constexpr float letterHeight = 0.03F, beyondBox = 0.04F;
  CSIZES(letterHeight * edgeOf(area), letterHeight * edgeOf(area));
  // For a box of 3 by 4 by 12 the diagonal is 13, and the axes stand out by 0.52.
  const float beyond = beyondBox * length(box.most - box.least);
  for (unsigned axis = 0; axis < 3; ++axis) {
    // The axis goes on from the corner that is at its greatest along this axis and at its least
    // along the other two.
    const SpaceVector<float> from = box.corner(1U << axis);
    SpaceVector<float> to = from;
    to[axis] += beyond;
    line(from, to, solid);
    AXLAB(static_cast<int>(axis) + 1);
  }
  ENDPIC();
  CLICTL(clipped ? 1 : 0);
  // Sets the whole surface again, as the narrow window was for the outline alone.
  WINDW({0, surface.width, 0, surface.height});
  VPORT({0, surface.width, 0, surface.height});
}

// Holds the view at the start of the drag and not that of the last motion. Changes are worked out
// from there, so rounding does not add up over many motions.
struct Drag {
  int viewport = 0;
  PictureView before;
  PicturePosition from, to;
};

// Changes the view for each motion of the pointer, until the button is released.
template <typename Change>
void dragView(Change change) {
  constexpr int plain = 5, presses = 11, motions = 31;
  // Without known extents there is no box to draw, and without a screen no pointer to follow.
  if (!screenIsShown() || !MODELVIEWS.extents.isKnown()) return;
  controlPointer({plain});
  controlPointer({presses, 1});
  controlPointer({motions, 1});
  std::optional<PointerEvent> event = nextPointerEvent();
  while (event && !(event->isButton() && event->isPress)) event = nextPointerEvent();

  Drag drag;
  // A press elsewhere or with another button leaves the viewport at 0, which is no viewport
  // number, so the drag is passed over and the reports are still switched off.
  if (event && event->isInPicture() && event->value == leftButton) {
    drag = {.viewport = viewportAt(event->at), .before = {}, .from = event->at, .to = event->at};
  }
  if (const PictureView* view = viewOf(drag.viewport); view && view->size > 0) {
    drag.before = *view;
    drawModelOutline(drag.viewport);
    // Besides the button, leaving the picture window or the end of input ends the drag. The view
    // then stays as the last motion made it.
    while ((event = nextPointerEvent()) && event->isInPicture() && !event->isButton()) {
      if (event->kind != ScreenEvent::moved) continue;
      drag.to = event->at;
      change(drag);
      drawModelOutline(drag.viewport);
    }
    // Brings the model itself back in place of the outline, seen in the new view.
    RDRDWI(pictureWindow);
  }
  controlPointer({presses, 0});
  controlPointer({motions, 0});
}

}  // namespace

// An odd MODE zooms in, an even one out; from 3 on the positions come from the pointer. If no
// screen is shown, they are asked for as numbers even then.
int ZOMTWO(int MODE) {
  constexpr int displayFirst = -1011, isOutside = -1010, notInSame = -1005, coincide = -1006;
  const bool withPointer = MODE >= 3 && screenIsShown(), zoomsIn = MODE % 2 == 1;
  const auto refuse = [](int message, int level, int status) {
    PICMSG(message, level);
    return status;
  };
  // Written as not greater than zero, so that a size that is no number is refused too.
  if (std::ranges::none_of(DSPTAB.slots, isShown) || !viewOf(1) || !(viewOf(1)->size > 0)) {
    return refuse(displayFirst, asFault, nothingDisplayed);
  }
  // Lives until the function returns, so the other windows take no input while the positions are
  // being given.
  const InputOfOneWindow input(withPointer ? pictureWindow : promptWindow);
  const std::optional<TwoPositions> positions = withPointer ? pickedPositions() : typedPositions();
  // Ending the choice is no fault: the view stays and the answer is 0.
  if (!positions) return 0;

  const auto refusePositions = [&](int message, int level, int status) {
    constexpr int typedNumbers = 4;
    refuse(message, level, status);
    // The four typed coordinates are to be given anew; positions from the pointer left nothing
    // typed.
    if (!withPointer) NEWTRY(typedNumbers);
    return status;
  };
  const int viewport = commonViewport(*positions);
  const PictureView* view = viewOf(viewport);
  // This case is told apart first, because there is no view for it either and the next test would
  // report it as outside.
  if (viewport == differentViewports) return refusePositions(notInSame, asFault, viewport);
  if (!view) return refusePositions(isOutside, asFault, outsideViewports);
  const auto& [a, b] = *positions;
  const float side = std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
  // With an edge of 0.6 and a box of 0.3 by 0.2, the part is 0.5. A view of size 10 becomes 5 when
  // zooming in and 20 when zooming out.
  const float part = side / edgeOf(VWPTAB.at(viewport));
  const float size = zoomsIn ? view->size * part : view->size / part;
  // Rejects zero, infinity and what is no number, also for the inverse. Two equal positions give
  // such a size: 0 when zooming in, infinity when zooming out.
  const bool canBeShown = std::isnormal(size) && std::isnormal(1 / size);
  if (side <= PICLAYER.margin || !canBeShown) {
    return refusePositions(coincide, asError, positionsCoincide);
  }
  showPart(viewport, size, modelPoint(viewport, {(a.x + b.x) / 2, (a.y + b.y) / 2}));
  return 0;
}

void ZOMDRG() {
  dragView([](const Drag& drag) {
    if (viewportAt(drag.to) != drag.viewport) return;
    // The point that was grabbed stays under the pointer.
    *viewOf(drag.viewport) = drag.before;
    const ViewportArea& area = VWPTAB.at(drag.viewport);
    // The centre moves against the pointer: 0.1 to the right shows what lay 0.1 to the left of the
    // middle. The size is kept.
    const PicturePosition middle = {(area.left + area.right) / 2 - (drag.to.x - drag.from.x),
                                    (area.bottom + area.top) / 2 - (drag.to.y - drag.from.y)};
    showPart(drag.viewport, drag.before.size, modelPoint(drag.viewport, middle));
  });
}

void ROTDRG() {
  dragView([](const Drag& drag) {
    constexpr float degreesPerUnit = 440, radian = 57.29578F;
    // A motion of 0.1 units turns by 44 degrees, which is about 0.77 radian.
    const float aboutVertical = degreesPerUnit * (drag.to.x - drag.from.x) / radian;
    const float aboutHorizontal = degreesPerUnit * (drag.to.y - drag.from.y) / radian;
    // What is turned towards the viewer follows the pointer.
    const auto turned = [](float angle, std::size_t axis) {
      TransformMatrix rotation = identityMatrix;
      // Axis 0 turns the horizontal direction against depth, which is a turn about the vertical;
      // axis 1 does so for the vertical direction. The third direction keeps its 1 from the
      // identity.
      rotation[axis * 5] = rotation[10] = std::cos(angle);
      rotation[8 + axis] = std::sin(angle);
      rotation[axis * 4 + 2] = -std::sin(angle);
      return rotation;
    };
    // Both turns are applied to the direction at the start, so bringing the pointer back to where
    // it was pressed gives that view again.
    turnView(drag.viewport, MATPRD(turned(aboutHorizontal, 1),
                                   MATPRD(turned(aboutVertical, 0), drag.before.direct)));
  });
}

}  // namespace quandel
