// The screen driver: device windows, and the kernel's orders drawn in them.
#include <algorithm>
#include <array>

#include "cmdinput/command_window.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/screen/screen_state.h"

namespace quandel {

ScreenState WSSTAT;

namespace {

constexpr float metresPerInch = 0.0254F;

void start() {
  constexpr int category = 4, capabilities = 417, flags = 35;
  answerStart(category, capabilities, flags);
  releaseAllWindows();
  WSSTAT = {};
  if (!displayIsOpen() && !openDisplay()) {
    WSSTAT.pendingError = screenNotOpened;
    return;
  }
  CMDWINSTATE.abortKey = askToAbort;
  // Schemes 1 and 2 are light.
  const int scheme = startOption(9);
  WSSTAT.orders.picture.useStartColours(scheme != 1 && scheme != 2);
  WSSTAT.orders.language = startLanguage();
  WSOPEN(1, DeviceWindow::topLevel, 0);
}

float unitSizeOf(const DeviceWindow& window) {
  return window.scale() * metresPerInch / static_cast<float>(screenData().pixelsPerInch);
}

// The window that was selected is drawn in from now on.
void useSelectedWindow() {
  if (!WSSTAT.exists(WSSTAT.selected)) return;
  DeviceWindow& window = WSSTAT.at(WSSTAT.selected);
  RasterOrders& orders = WSSTAT.orders;
  orders.picture.canvas = windowCanvas(window.window);
  if (WSSTAT.current != WSSTAT.selected || orders.scale != window.scale()) {
    orders.scale = window.scale();
    orders.unitSize = unitSizeOf(window);
    orders.computeMapping();
    WSSTAT.current = WSSTAT.selected;
  }
}

void bracketPicture(int picture) {
  RasterOrders& orders = WSSTAT.orders;
  if (picture < 1) return orders.flush();
  useSelectedWindow();
  if (WSSTAT.exists(WSSTAT.selected)) WSSTAT.at(WSSTAT.selected).isFresh = false;
  constexpr int windowColour = 1, fixedColour = 2;
  orders.usualColour = orders.colourMode == windowColour ? WSSTAT.at(WSSTAT.selected).colour : 1;
  orders.picture.override = orders.colourMode == fixedColour ? WSSTAT.overrideColour : -1;
  orders.beginPicture();
}

void takeDriverState(const OrderParts& parts) {
  enum { clear, nextPicture, saveOrRestore, colourMode, overrideColour };
  RasterOrders& orders = WSSTAT.orders;
  switch (parts.sub) {
    case clear:  // the pictures of one window, or of all, are drawn anew
      if (parts.argument == 0) return clearAllWindows();
      if (WSSTAT.exists(parts.argument)) clearScreenWindow(parts.argument);
      return;
    case nextPicture:  // of those that are drawn anew
      orders.flush();
      bracketPicture(1);
      return orders.restart();
    case colourMode:
      orders.flush();
      orders.colourMode = parts.argument;
      return;
    case overrideColour:
      orders.flush();
      orders.colourMode = parts.argument == 1 ? 2 : 0;
      orders.picture.override = -1;
      if (parts.argument == 1)
        WSSTAT.overrideColour = heldBelow(ORDBLK[3], orders.lastColour + 1, 1);
      return;
    default:
      return;
  }
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  if (!displayIsOpen()) return;
  if (WSSTAT.orders.perform(parts)) {
    // After kept pictures, also those of other windows, the open one goes on in its own.
    if (parts.kind() == order(13, 2) && parts.argument != 1) useSelectedWindow();
    return;
  }
  constexpr int endOfDevice = 255;
  switch (parts.orderClass) {
    case 2:
      return performWindowOrder(parts);
    case 8:  // clear
      return parts.argument < endOfDevice ? clearAllWindows() : releaseAllWindows();
    case 10:
      return bracketPicture(parts.argument);
    case 13:
      return takeDriverState(parts);
    default:
      return;
  }
}

void answerCharacteristics() {
  const int colours = WSSTAT.orders.lastColour;
  constexpr int definable = 235;
  const std::array<int, 27> integers = {0, 1, 10, 0,  1,  0,    12, 4,  1,
                                        1, 0, 1,  33, 16, 1,    2,  0,  colours,
                                        2, 2, 0,  0,  1,  4095, 0,  30, definable};
  useSelectedWindow();
  const DeviceWindow& window = WSSTAT.at(std::max(WSSTAT.selected, 1));
  const float scale = window.scale();
  const std::array<float, 6> reals = {window.unitsWide(),
                                      window.unitsHigh(),
                                      10000,
                                      displayIsOpen() ? unitSizeOf(window) : 1,
                                      1 / (scale + 0.1F),
                                      0.1F};
  answerInquiry(integers, reals);
}

void performFunction() {
  switch (functionCharacter()) {
    case '@':
      return start();
    case 'A':
      return answerCharacteristics();
    case 'C':
      return answerStatus(WSSTAT.pendingError);
    case 'F':
      return requestInput();
    case 'G':
      WSSTAT.orders.endArea();
      WSSTAT.orders.flush();
      return refreshWindows();
    case 'H':
      return answerInput();
    case 'I':
      return controlInput();
    case 'J':
      if (FUNBLK[1] <= 0) {
        useSelectedWindow();
        WSSTAT.orders.answerTextExtent();
      }
      return;
    default:
      return;
  }
}

}  // namespace

void WSDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) processOrder();
  if (MODE == DriverMode::function) performFunction();
}

}  // namespace quandel
