// The screen driver: device windows, and the kernel's orders drawn in them.
#include <algorithm>
#include <array>

#include "cmdinput/command_window.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/screen/screen_state.h"

namespace quandel {

// Carries out what the kernel asks through WSDRIV, either an order or a function, on the state
// that all parts of the driver share in WSSTAT. Start has to come first: it resets that state and
// opens window 1. An order is offered to the raster orders, and what they leave goes to the window
// orders or to the handling of pages and pictures here. Selecting a window only notes its number;
// drawing moves there when useSelectedWindow makes it the current one.
ScreenState WSSTAT;

namespace {

constexpr float metresPerInch = 0.0254F;

// The old windows are released before the state is reset, as the reset loses their handles.
// Colours are set before WSOPEN, which paints the background with them.
void start() {
  answerStart(kernelReplays, erasesOnePicture | highlights | measuresText | 1,
              trueColour | drawsPixels | prefersPatterns);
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

// Metres per kernel unit. A scale of 299 pixels at 96 pixels per inch gives 299 * 0.0254 / 96,
// about 0.079.
float unitSizeOf(const Surface& surface) {
  return surface.scale() * metresPerInch / static_cast<float>(screenData().pixelsPerInch);
}

// The window that was selected is drawn in from now on.
void useSelectedWindow() {
  if (!WSSTAT.exists(WSSTAT.selected)) return;
  const DeviceWindow& window = WSSTAT.at(WSSTAT.selected);
  const Surface& surface = WSSTAT.surfaceOf(WSSTAT.selected);
  RasterOrders& orders = WSSTAT.orders;
  // Set on each call, even for the same window, whose canvas may have changed with its size.
  orders.picture.canvas = windowCanvas(window.window);
  // The surface drawn on can differ in height from the window. If it was 300 high and the window
  // is now 600, the margin of 300 keeps the drawing at the top; in a window of 285 it is -15.
  orders.picture.bottom = window.height - surface.height;  // a window grows and shrinks below
  if (WSSTAT.current != WSSTAT.selected || orders.scale != surface.scale()) {
    orders.scale = surface.scale();
    orders.unitSize = unitSizeOf(surface);
    orders.computeMapping();
    WSSTAT.current = WSSTAT.selected;
  }
}

// Numbers from 1 on begin a picture, lower ones end it and bring the result to the screen.
void bracketPicture(int picture) {
  RasterOrders& orders = WSSTAT.orders;
  if (picture < 1) {
    orders.flush();
    return refreshWindows();
  }
  useSelectedWindow();
  if (WSSTAT.exists(WSSTAT.selected)) {
    DeviceWindow& window = WSSTAT.at(WSSTAT.selected);
    // Remembers the surface, so that after a resize additions and picks still fit what is seen.
    window.drawnOn = WSSTAT.surfaceOf(WSSTAT.selected);
    window.isFresh = false;
  }
  constexpr int windowColour = 1, fixedColour = 2;
  // Erasing draws the picture again in the background colour, which reaches the parts that set no
  // colour of their own.
  orders.usualColour = orders.colourMode == windowColour ? WSSTAT.at(WSSTAT.selected).colour : 1;
  orders.picture.override = orders.colourMode == fixedColour ? WSSTAT.overrideColour : -1;
  orders.beginPicture();
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  RasterOrders& orders = WSSTAT.orders;
  if (!displayIsOpen()) return;
  // The raster orders come first; only what they decline is looked at below. A colour table must
  // be in force before the backgrounds are painted from it.
  if (orders.perform(parts)) {
    // After kept pictures, also those of other windows, the open one goes on in its own.
    if (parts.kind == Order::keepAttributes && parts.argument != 1) useSelectedWindow();
    if (parts.kind == Order::colourTable) renewBackgrounds(ORDBLK[3], orderColourCount());
    return;
  }
  if (parts.orderClass == OrderClass::windows) return performWindowOrder(parts);
  switch (parts.kind) {
    case Order::clear:
      if (parts.argument == endOfDocument) return releaseAllWindows();
      clearAllWindows();
      return refreshWindows();
    case Order::picture:
      return bracketPicture(parts.argument);
    case Order::clearForRedraw:
      if (parts.argument == 0) return clearAllWindows();
      if (WSSTAT.exists(parts.argument)) clearScreenWindow(parts.argument);
      return;
    case Order::nextPicture:
      // Held output belongs to the picture before and has to go out before window, colours or
      // mapping change. The same holds for the two orders below.
      orders.flush();
      bracketPicture(1);
      return orders.restart();
    case Order::erasePicture:
      orders.flush();
      orders.colourMode = parts.argument;
      return;
    case Order::highlightPicture:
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

void answerCharacteristics() {
  useSelectedWindow();
  const DeviceWindow& window = WSSTAT.at(std::max(WSSTAT.selected, 1));
  answerInquiry({{Characteristic::hasWindows, 1},
                 {Characteristic::place3, 10},
                 {Characteristic::place5, 1},
                 {Characteristic::place7, 12},
                 {Characteristic::place8, 4},
                 {Characteristic::place9, 1},
                 {Characteristic::place10, 1},
                 {Characteristic::place12, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 16},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 2},
                 {Characteristic::highestColour, WSSTAT.orders.lastColour},
                 {Characteristic::colourKind, 2},
                 {Characteristic::place20, 2},
                 {Characteristic::place23, 1},
                 {Characteristic::place24, 4095},
                 {Characteristic::mostWindows, ScreenState::mostWindows},
                 {Characteristic::definableColours, 235}},
                {.width = window.unitsWide(),
                 .height = window.unitsHigh(),
                 .unitSize = displayIsOpen() ? unitSizeOf(window) : 1,
                 .stepX = 1 / (window.scale() + 0.1F),
                 .place6 = 0.1F});
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(WSSTAT.pendingError);
    case DriverFunction::awaitInput:
      return requestInput();
    case DriverFunction::update:
      // An area still open is ended first, so that its output is part of the flush.
      WSSTAT.orders.endArea();
      WSSTAT.orders.flush();
      return refreshWindows();
    case DriverFunction::readTool:
      return answerInput();
    case DriverFunction::writeTool:
      return controlInput();
    case DriverFunction::textExtent:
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
