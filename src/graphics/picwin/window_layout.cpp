// The graphic command window: the seven windows that it is divided into, and their sizes.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

#include "foundation/messages/message_library.h"
#include "foundation/system/arguments.h"
#include "graphics/drivers/screen/screen_state.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"
#include "platform/display.h"

namespace quandel {

// PWDDEF fills in the plans, ParentLayout::place the edges in pixels. The edges mean nothing until
// PWDSIZ has run.
PictureWindowTable PWDTAB;

namespace {

// Lays out the windows of one parent.
class ParentLayout {
 public:
  // The surface reaches from the first pixel to the last, so the count is one more than the
  // quotient: 883 steps are 884 pixels.
  explicit ParentLayout(const SurfaceData& surface)
      : width(static_cast<int>(surface.width / surface.pixelWidth) + 1),
        height(static_cast<int>(surface.height / surface.pixelHeight) + 1),
        surface_(surface) {}

  // Reads the edges of the sibling, which must have been placed before. Offsets are converted to
  // pixels and counted from the sibling's corner, or from the parent's lower left corner without
  // one.
  void place(int number) const {
    PictureWindow& window = PWDTAB.at(number);
    const float factor = pixelsOf(window.unit);
    int x = static_cast<int>(static_cast<float>(window.x) * factor);
    int y = static_cast<int>(static_cast<float>(window.y) * factor);
    if (window.sibling > 0) {
      const PictureWindow& sibling = PWDTAB.at(window.sibling);
      x += isRight(window.siblingCorner) ? sibling.right : sibling.left;
      y += window.siblingCorner >= upperRight ? sibling.top : sibling.bottom;
    }
    // A share is a percentage of the room from x or y to the far edge, not of the whole parent.
    // Other values are converted from the window's unit.
    const auto side = [&](SizeRule rule, int value, int room) {
      return rule == SizeRule::share ? value * room / 100
                                     : static_cast<int>(static_cast<float>(value) * factor);
    };
    int w = side(window.widthRule, window.width, width - x);
    int h = side(window.heightRule, window.height, height - y);
    // Keeps the prompt from filling a low window. In a parent 1500 by 200 pixels its 10 units
    // would come to about 285 pixels; it gets 200 / 3 = 66.
    if (window.heightRule == SizeRule::absolute) h = std::min(h, (height - y) / 3);
    if (window.widthRule == SizeRule::square) w = h;
    // Comes after the square rule, so a window that should be square gives way to its neighbours.
    // With a height of 971 and 270 pixels needed beside it in a parent 960 wide, it becomes 690
    // wide and keeps its height.
    if (window.widthRule != SizeRule::share) w = std::min(w, width - x - widthBeside(number));
    if (window.heightRule == SizeRule::square) h = w;
    window.left = x;
    // The width can be zero or negative by now, when the neighbours need more than there is. One
    // pixel is the least that a window gets.
    window.right = x + std::max(w, 1);
    window.bottom = y;
    window.top = y + std::max(h, 1);
  }

  const int width, height;  // in pixels

 private:
  enum Corner { lowerRight = 2, upperRight = 3 };
  static bool isRight(int corner) { return corner == lowerRight || corner == upperRight; }

  float pixelsOf(SizeUnit unit) const {
    switch (unit) {
      case SizeUnit::pixels:
        return 1;
      case SizeUnit::layout:
        return static_cast<float>(width) / (surface_.unitSize * 1000 / surface_.height);
      case SizeUnit::percentOfWidth:
        return static_cast<float>(width) / 100;
    }
    MSGSYSERR("PWDSIZ");
  }

  // What the windows to the right of this one need. One that takes the rest needs room for some
  // 16 letters.
  int widthBeside(int number) const {
    constexpr float leastMillimetres = 40;
    const float millimetre = 1 / (surface_.unitSize * 1000 * surface_.pixelWidth);
    // In a narrow parent a third of the width takes the place of the 40 mm: 100 pixels of 300.
    const int least = std::min(static_cast<int>(leastMillimetres * millimetre), width / 3);
    int needed = 0;
    for (int other = number + 1; other <= PWDTAB.highest; ++other) {
      const PictureWindow& window = PWDTAB.at(other);
      if (!window.isDefined || window.sibling != number || !isRight(window.siblingCorner)) continue;
      const int own =
          window.widthRule == SizeRule::absolute
              ? static_cast<int>(static_cast<float>(window.width) * pixelsOf(window.unit))
              : least;
      // Several windows can stand at the same side, one above the other; the widest chain counts.
      needed = std::max(needed, own + widthBeside(other));
    }
    return needed;
  }

  const SurfaceData surface_;
};

// A sibling must be defined before the window beside it, because PWDDEF compares their parents.
// The numbers must rise the same way, since PWDSIZ places the windows in that order.
void defineWindows() {
  using enum SizeUnit;
  using enum SizeRule;
  // Parent, sibling, corners, colour, unit, rules, width and height, offset.
  PWDDEF(wholeWindow, {.colour = blackColour});
  PWDDEF(promptWindow, {1, 0, 1, 1, faceColour, layout, share, absolute, 100, 10, 0, 0});
  PWDDEF(pictureWindow, {1, promptWindow, 1, 4, blackColour, layout, square, share, 0, 100, 0, 0});
  PWDDEF(menuColumn, {1, pictureWindow, 1, 2, faceColour, layout, absolute, share, 30, 100, 0, 0});
  PWDDEF(alternativesWindow,
         {1, menuColumn, 1, 2, faceColour, layout, share, share, 100, 100, 0, 0});
  PWDDEF(menuHeadings,
         {menuColumn, 0, 1, 1, faceColour, percentOfWidth, share, share, 50, 100, 0, 0});
  PWDDEF(menuEntries, {menuColumn, menuHeadings, 1, 2, faceColour, percentOfWidth, share, share,
                       100, 100, 0, 0});
}

// WINDOW-SIZE is the height in percent. The window stays on the screen.
PictureLayer::Place placeOnScreen() {
  PictureLayer::Place place = {10, 125, 20, 100};
  std::int64_t given = 0;
  if (GetArgPtrF("WINDOW-SIZE", given) == 0) {
    const int size = static_cast<int>(std::clamp<std::int64_t>(given, 40, 100));
    // Centres the window. Whole percents make an odd size one larger: 45 gives 27 to 73, which is
    // 46.
    place.bottom = (100 - size) / 2;
    place.top = 100 - place.bottom;
    place.left = static_cast<int>(std::lround(5 * size / 100.0));
    place.right = place.left + static_cast<int>(std::lround(125 * size / 90.0));
  }
  if (displayIsOpen() || openDisplay()) {
    const ScreenRectangle screen = screenData().workArea;
    // Percents are of the shorter side, so the right edge of a wide screen lies beyond 100: at 133
    // for 1024 by 768.
    const int widest = 100 * screen.width / std::max(std::min(screen.width, screen.height), 1);
    const int width = place.right - place.left;
    place.right = std::min(place.right, widest);
    // Moves the window left by what was cut off at the right, and makes it narrower only when the
    // left edge reaches 0.
    place.left = std::max(place.right - width, 0);
  }
  return place;
}

void keepPictures() {
  ALOBUF(40000, 40000, 10, PICLAYER.windowBuffer);
  ALOBUF(30000, 30000, 20000, PICLAYER.pictureBuffer);
  // Remembered because opening the buffer device makes that one current. The display must be
  // current again before the last INIDEV.
  const int display = IGDEV();
  DSPSEL(bufferDevice);
  INIDEV();
  DSPSEL(display);
  INSCOL(1);
  INIDEV();
}

}  // namespace

void PWDDEF(int NUMBER, const PictureWindow& PLAN) {
  const auto isWindow = [](int number) {
    return number >= 0 && number <= PictureWindowTable::most;
  };
  // The numbers are checked before the sibling is looked up, as at() does not check its index.
  if (NUMBER == 0 || !isWindow(NUMBER) || !isWindow(PLAN.parent) || !isWindow(PLAN.sibling) ||
      (PLAN.sibling > 0 && PWDTAB.at(PLAN.sibling).parent != PLAN.parent)) {
    MSGSYSERR("PWDDEF");
  }
  // Replaces an earlier definition together with its edges, so PWDSIZ must run again afterwards.
  PWDTAB.at(NUMBER) = PLAN;
  PWDTAB.at(NUMBER).isDefined = true;
  PWDTAB.highest = std::max(PWDTAB.highest, NUMBER);
}

// Goes up by number, so that parents and siblings have their new sizes before a window that
// depends on them is measured.
void PWDSIZ() {
  for (int number = 2; number <= PWDTAB.highest; ++number) {
    const PictureWindow& window = PWDTAB.at(number);
    if (!window.isDefined) continue;
    // DSPDAT describes the selected window, so the parent must be selected first. Parent 0 counts
    // as the screen's window.
    SELDWI(std::max(window.parent, 1));
    ParentLayout(DSPDAT()).place(number);
    RSZDWI(number, window.right - window.left, window.top - window.bottom, 1);
    MOVDWI(number, window.left, window.bottom, 1, 1);
    INPDWI(number, 1);
    VISDWI(number, 1);
  }
  SELDWI(wholeWindow);
  INPDWI(wholeWindow, 1);
  PWDLAY();
  // Needs viewport area 1, which PWDLAY has just computed.
  SCLPIC();
}

void WINSIZ(int MODE) {
  CommandWindowState& input = CMDWINSTATE;
  if (MODE != 1) {
    DSPREL(screenDevice);
    input.active = input.showRequests = false;
    return;
  }
  // An open window keeps its place and definitions, and is merely drawn again.
  if (input.active) return REDRAW();

  DSPREL(screenDevice);
  PICLAYER.place = placeOnScreen();
  defineWindows();
  INIDEV();
  // INIDEV may have put the null device in place of the screen. The command window then stays
  // inactive and no buffers are made.
  if (IGDEV() % 100 != screenDevice) return;
  input.active = input.showRequests = true;
  if (PICLAYER.windowBuffer == 0) keepPictures();
  PICCLR();
  constexpr int keysAndButtons = 211;
  PICLAYER.inputDevice = keysAndButtons;
  SELDWI(pictureWindow);
}

ScreenRectangle roomBesideMenu() {
  if (!CMDWINSTATE.active || !displayIsOpen()) return {};
  const ScreenRectangle screen = screenData().workArea,
                        whole = clientPlace(WSSTAT.at(wholeWindow).window);
  // The table counts y upwards from the lower edge of the whole window, the screen counts
  // downwards. With that window's left edge at 76 and its lower edge at 615, a menu at 561 and a
  // prompt 54 high, the corner is at 637 and 561.
  const int right = whole.left + PWDTAB.at(menuColumn).left,
            bottom = whole.bottom() - PWDTAB.at(promptWindow).top;
  // A window partly beyond the edge of the work area gives an empty room, not a negative size.
  return {screen.left, screen.top, std::max(right - screen.left, 0),
          std::max(bottom - screen.top, 0)};
}

}  // namespace quandel
