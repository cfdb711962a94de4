// The CGM driver: a Computer Graphics Metafile on the handle that the caller opened.
//
// Integer options: 1 the handle, 2 (1) a surface in centimetres instead of an abstract one, 3 the
// encoding (2 characters, 3 binary, 4 clear text), 4 and 5 pixels along the shorter side in x and
// y, 6 and 7 width and height in centimetres (negative: not announced) or in hundredths of the
// abstract unit, 8 (1) black on white instead of white on black.
//
// LibreOffice reads the binary encoding alone. It keeps the first definition of a colour (0 to 7
// have one from the start), shows nothing of a picture with an area of over 4095 corners, fills
// patterns with the last fill colour, and takes coordinates below 0 as very large ones.
#include <algorithm>
#include <cmath>

#include "graphics/drivers/cgm/cgm_state.h"
#include "graphics/drivers/driver_entries.h"

namespace quandel {
namespace cgm {

MetafileState CGMSTA;

namespace {

// ---- Start ----

MetafileState::Surface surfaceOfOptions() {
  MetafileState::Surface surface;
  surface.metric = startOption(2) >= 1;
  const auto length = [&](int option, float usual) {
    const auto given = static_cast<float>(startOption(option));
    if (!surface.metric) return given >= 1 ? std::min<float>(given / 100, highestNumber) : usual;
    if (given < 0) surface.hasExtent = false;
    return given != 0 ? std::min<float>(std::abs(given), highestNumber) : usual;
  };
  surface.width = length(6, surface.metric ? 27 : 1.42F);
  surface.height = length(7, surface.metric ? 19 : 1);
  surface.side = std::min(surface.width, surface.height);
  if (startOption(4) > 0) {
    surface.columns = startOption(4);
    surface.rows = startOption(5) > 0 ? startOption(5) : startOption(4);
  }
  return surface;
}

constexpr int ownPatterns = 8;  // 3 to 10

float usualMarkerSize() { return CGMSTA.surface.metric ? 0.3F : 0.003F; }

void start() {
  answerStart(drawsOnly, 0,
              trueColour | drawsPixels | prefersPatterns | takesPatterns(ownPatterns));
  CGMSTA = {};
  CGMSTA.surface = surfaceOfOptions();
  CGMSTA.startLanguage = CGMSTA.language = std::clamp(startLanguage(), 1, 11);
  CGMSTA.markerSize = usualMarkerSize();
  CGMBUF = {};
  const int encoding = startOption(3);
  if (encoding == 3 || encoding == 4) CGMBUF.encoding = static_cast<Encoding>(encoding);
  CGMSTA.pendingError = CGMBUF.output.start(startHandle());
  if (CGMSTA.pendingError != 0) return;
  CGBEGM(startOption(8) != 0);
  CGMFLUSH();
}

// ---- Functions ----

void answerCharacteristics() {
  const MetafileState::Surface& surface = CGMSTA.surface;
  answerInquiry({{Characteristic::place12, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 1},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 4},
                 {Characteristic::highestColour, 255},
                 {Characteristic::colourKind, 1},
                 {Characteristic::place20, 2},
                 {Characteristic::patterns, ownPatterns},
                 {Characteristic::place23, 1}},
                {.width = surface.width / surface.side,
                 .height = surface.height / surface.side,
                 .unitSize = surface.metric ? surface.side / 100 : surface.side,
                 .stepX = 1 / (static_cast<float>(surface.columns) + 0.1F),
                 .place6 = 10,
                 .stepY = 1 / (static_cast<float>(surface.rows) + 0.1F)});
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(CGMSTA.pendingError);
    case DriverFunction::update:
      CGPLIN();
      return CGMFLUSH();
    default:
      return;
  }
}

// ---- Orders ----

// Farther out the steps between numbers could be seen: those of clear text have five digits.
float reach() {
  const float sides = CGMBUF.encoding == Encoding::clearText ? 20 : 1000;
  return std::min<float>(sides * CGMSTA.surface.side, highestNumber);
}

// How long dashes are is left to whoever shows the metafile.
DrawnAs drawnAs() { return {.area = CGMSTA.area.open, .dots = CGMSTA.lineMode == lineTypes::dots}; }

void moveOrDraw(Order kind, DevicePoint point) {
  if (CGMSTA.area.open) {
    if (kind == Order::draw) CGMSTA.area.corners.push_back(point);
  } else if (kind == Order::draw) {
    drawLineTo(point);
  } else {
    CGPLIN();
  }
  CGMSTA.pen = point;
}

void takePosition(Order kind) {
  if (kind == Order::move || kind == Order::draw) {
    return CGMSTA.far.pass(kind, CGMSTA.mapping, reach(), CGMSTA.pen, false, drawnAs, moveOrDraw);
  }
  const DevicePoint point = CGMSTA.mapping.orderPoint();
  if (kind == Order::firstAuxiliary) CGMSTA.end = point;
  if (kind == Order::secondAuxiliary) CGMSTA.auxiliary = point;
}

void takeWindow() {
  CGMSTA.mapping.takeWindow();
  CGMSTA.mapping.compute(CGMSTA.surface.side, CGMSTA.surface.side);
}

void bracketPicture(int picture) {
  endArea();
  CGPLIN();
  if (picture <= 0) return CGMFLUSH();
  const float side = CGMSTA.surface.side;
  if (!CGMSTA.mapping.valid) CGMSTA.mapping.compute(side, side);
  CGMSTA.lineMode = 1;
  CGMSTA.colour = 1;
  CGMSTA.lineWidth = 1;
}

void takeMarkerSize() {
  const float size = ORDBLK.real(3) * CGMSTA.surface.side, usual = usualMarkerSize();
  CGMSTA.markerSize = size >= usual / 3.1F ? size : usual;
}

void takeColours() {
  const int first = ORDBLK[3];
  std::vector<ColourTriple> colours;
  for (int i = 0; i < orderColourCount(); ++i) colours.push_back(orderColour(i));
  if (CGMSTA.picture.open) {
    CGCTAB(first, colours);
  } else if (first == 0 && !colours.empty()) {  // the next picture begins with it
    CGMSTA.background = colours.front();
  }
  for (int i = 0; i < orderColourCount() && first >= 0 && first <= 255 - i; ++i) {
    CGMSTA.ownColours[first + i] = orderColour(i);
  }
}

float lineWidthOf(int argument) {
  const auto value = static_cast<float>(std::max(argument, 0));
  return argument <= 128 ? value / 128 : (value - 127) / 16 + 1;
}

// All drawing stands between the beginning and the end of a picture.
bool needsPicture(const OrderParts& parts) {
  return (parts.kind == Order::picture && parts.argument > 0) || parts.kind == Order::clear ||
         parts.kind == Order::fillPattern;
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  if (needsPicture(parts)) beginAwaitedPicture();
  if (parts.orderClass == OrderClass::positions) return takePosition(parts.kind);
  switch (parts.kind) {
    case Order::markerSize:
      return takeMarkerSize();
    case Order::letterProportions:
      CGMSTA.widthFactor = ORDBLK.real(3);
      CGMSTA.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      return CGMSTA.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      return takeWindow();
    case Order::text:
      return CGTEXT(orderText());
    case Order::marker:
      return putMarker(argument);
    case Order::lineType:
      CGMSTA.lineMode = std::clamp(argument, 0, 255);
      return;
    case Order::lineWidth:
      CGMSTA.lineWidth = lineWidthOf(argument);
      return;
    case Order::clear:
      return CGPICT(argument);
    case Order::arc:
    case Order::arcToo:
      return CGCIRC(argument == 1);
    case Order::area:
      endArea();
      if (argument > 0) beginArea(argument);
      return;
    case Order::language:
      CGMSTA.language = std::clamp(argument, 1, 11);
      return;
    case Order::font:
      CGMSTA.font = std::clamp(argument, 0, 127) + 1;
      return;
    case Order::picture:
      return bracketPicture(argument);
    case Order::colour:
      CGMSTA.colour = heldColour(ORDBLK[3]);
      return;
    case Order::colourTable:
      return takeColours();
    case Order::fillPattern:
      return CGPATD();
    case Order::pixelRow:
      return CGCELL();
    case Order::fillMethod:
      CGMSTA.area.highPart = argument / 4;
      CGMSTA.area.method = argument & 3;
      return;
    case Order::lineWidthFactor:
      CGMSTA.lineWidth = std::max(0.1F, static_cast<float>(argument) * 0.1F);
      return;
    default:
      return;
  }
}

}  // namespace
}  // namespace cgm

void CGDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) cgm::processOrder();
  if (MODE == DriverMode::function) cgm::performFunction();
}

}  // namespace quandel
