// Sizes of the current display, and what the pictures on it are measured by.
#include <algorithm>
#include <array>

#include "foundation/messages/message_library.h"
#include "graphics/picwin/window_layer.h"
#include "graphics/plov.h"

namespace quandel {

// Measures the device in use and divides its surface into viewports. Sizes come from DATDEV;
// PWDLAY turns them into the areas of VWPTAB, and SCLPIC takes the margin and tolerance from area
// 1, so it needs areas that are laid out. PWDLAY in turn uses the margin that SCLPIC left last.
ViewportTable VWPTAB;

namespace {

constexpr int twoViewportsAtMost = -1004;

// Width and height of what pictures are drawn on.
std::array<float, 2> pictureSurface() {
  std::array<float, 2> surface{};
  const DisplaySlot* display = DSPTAB.lastSlot();
  const bool hasWindows =
      display && display->isDevice(screenDevice) && PWDTAB.at(pictureWindow).isDefined;
  // DEVINF answers for the window that is selected, so the picture window is selected for the
  // question and the former one put back.
  const int before = KRNSTA.device.current().window;
  if (hasWindows) SELDWI(pictureWindow);
  DEVINF(surface);
  if (hasWindows) SELDWI(before);
  return surface;
}

}  // namespace

SurfaceData DSPDAT() {
  std::array<float, 7> reals{};
  DATDEV({}, reals);
  return {reals[0], reals[1], reals[3], reals[4], reals[6]};
}

void DEVINF(std::span<float> REALS) {
  DATDEV({}, REALS.first(std::min<std::size_t>(REALS.size(), 4)));
}

void SCLPIC() {
  constexpr float relativeMargin = 0.001F, relativeTolerance = 1.0E-8F;
  const ViewportArea& area = VWPTAB.at(1);
  const float extent = std::max(area.right - area.left, area.top - area.bottom);
  if (!(extent > 0)) endWithMessage(divisionByZero, "SCLPIC");
  PICLAYER.margin = relativeMargin * extent;
  PICLAYER.tolerance = relativeTolerance * extent;
}

float GRATIO(int K) {
  if (K != 1 && K != 2) MSGSYSERR("GRATIO");
  return K == 1 ? 0.5F : 0.7F;
}

void SCRSIZ(int K, float VALUE) {
  if (K != 1 && K != 2) MSGSYSERR("SCRSIZ");
  PICLAYER.screenSizes[K - 1] = VALUE;
}

void CMPSCL(float SIZE, int VIEW) {
  const bool exists = VIEW >= 1 && VIEW <= static_cast<int>(PICLAYER.views.size());
  if (!exists || !(PICLAYER.views[VIEW - 1].size > 0)) {
    endWithMessage(divisionByZero, "CMPSCL");
  }
  PictureView& view = PICLAYER.views[VIEW - 1];
  view.scale = SIZE / view.size;
  // Stays 1 while no display is shown, as there is no device to ask then.
  PICLAYER.pictureScale = 1;
  if (std::ranges::count(DSPTAB.slots, DisplaySlot::shown, &DisplaySlot::state) > 0) {
    std::array<float, 4> reals{};
    DEVINF(reals);
    PICLAYER.pictureScale = reals[3];
  }
}

void AXLAB(int AXIS) {
  if (AXIS < 1 || AXIS > 3) endWithMessage(wrongNumber, "AXLAB");
  CHARC(std::string_view("XYZ").substr(static_cast<std::size_t>(AXIS) - 1, 1));
}

void PWDLAY() {
  constexpr float largestSurface = 3;
  std::array<float, 2> surface = pictureSurface();
  for (float& side : surface) {
    if (side > largestSurface) side = 1;
  }
  const float a = surface[0], b = std::min(a, surface[1]), c = PICLAYER.margin;
  // Area 1 is a square of side b at the right edge: 0.4 by 0.3 gives b = 0.3, left = 0.1 and
  // middle = 0.25. Areas 2 and 3 halve the full width, 4 to 7 are the quarters of the square, and
  // the empty entry 0 lets numbers start at 1.
  const float left = a - b, middle = a - b / 2, right = a - c;
  VWPTAB.areas = {{{},
                   {left + c, right, c, b - c},
                   {c, a / 2, c, a / 2},
                   {a / 2, right, c, a / 2},
                   {left, middle, b / 2, b - c},
                   {middle, right, b / 2, b - c},
                   {left, middle, c, b / 2},
                   {middle, right, c, b / 2}}};
  for (std::size_t area = 1; area <= 3; ++area) VWPTAB.areas[area + 7] = VWPTAB.areas[area];
}

bool showWantedViewports() {
  if (!VWPTAB.developMode) {
    VWPTAB.isShown = VWPTAB.isWanted;
    return true;
  }
  if (std::ranges::count(VWPTAB.isWanted, true) == 4) {
    PICMSG(twoViewportsAtMost, asFault);
    return false;
  }
  // Emptied first, because just 8 to 10 are set here: wanted area 2 is shown as its copy 9, and
  // wanted areas 4 to 7 are not shown.
  VWPTAB.isShown = {};
  for (std::size_t area = 1; area <= 3; ++area) VWPTAB.isShown[area + 7] = VWPTAB.isWanted[area];
  return true;
}

}  // namespace quandel
