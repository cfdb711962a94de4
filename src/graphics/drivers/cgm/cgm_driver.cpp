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
#include <array>
#include <cmath>
#include <cstddef>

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

float usualMarkerSize() { return CGMSTA.surface.metric ? 0.3F : 0.003F; }

void start() {
  constexpr int flags = 1067;  // the patterns 3 to 10 and pixel rows are the driver's
  answerStart(0, 0, flags);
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
  CGPICT(0);
  CGMFLUSH();
}

// ---- Functions ----

void answerCharacteristics() {
  constexpr std::array<int, 24> integers = {0,  0, 0, 0, 0, 0,   0, 0, 0, 0, 0, 1,
                                            33, 1, 1, 4, 0, 255, 1, 2, 8, 0, 1, 0};
  const MetafileState::Surface& surface = CGMSTA.surface;
  const std::array<float, 7> reals = {surface.width / surface.side,
                                      surface.height / surface.side,
                                      10000,
                                      surface.metric ? surface.side / 100 : surface.side,
                                      1 / (static_cast<float>(surface.columns) + 0.1F),
                                      10,
                                      1 / (static_cast<float>(surface.rows) + 0.1F)};
  answerInquiry(integers, reals);
}

void performFunction() {
  switch (functionCharacter()) {
    case '@':
      return start();
    case 'A':
      return answerCharacteristics();
    case 'C':
      return answerStatus(CGMSTA.pendingError);
    case 'G':
      CGPLIN();
      return CGMFLUSH();
  }
}

// ---- Orders ----

void takePosition(int sub) {
  constexpr int draw = 3, endOfBaseline = 5, topCorner = 9;
  const DevicePoint point = CGMSTA.mapping.orderPoint();
  if (sub == endOfBaseline) CGMSTA.end = point;
  if (sub == topCorner) CGMSTA.auxiliary = point;
  if (sub > draw) return;
  if (CGMSTA.area.open) {
    if (sub == draw) CGMSTA.area.corners.push_back(point);
  } else if (sub == draw) {
    drawLineTo(point);
  } else {
    CGPLIN();
  }
  CGMSTA.pen = point;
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
  CGCTAB(first, colours);
  for (int i = 0; i < orderColourCount() && first >= 0 && first <= 255 - i; ++i) {
    CGMSTA.ownColours[first + i] = orderColour(i);
  }
}

float lineWidthOf(int argument) {
  const auto value = static_cast<float>(std::max(argument, 0));
  return argument <= 128 ? value / 128 : (value - 127) / 16 + 1;
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  if (parts.orderClass == 5) return takePosition(parts.sub);
  switch (parts.kind()) {
    case order(4, 6):
      return takeMarkerSize();
    case order(4, 7):
      CGMSTA.widthFactor = ORDBLK.real(3);
      CGMSTA.heightFactor = ORDBLK.real(4);
      return;
    case order(4, 8):
    case order(4, 9):
      return CGMSTA.mapping.takeViewport();
    case order(4, 10):
    case order(4, 11):
      return takeWindow();
    case order(7, 1):
      return CGTEXT(orderText());
    case order(8, 0):
      return putMarker(argument);
    case order(8, 1):
      CGMSTA.lineMode = std::clamp(argument, 0, 255);
      return;
    case order(8, 2):
      CGMSTA.lineWidth = lineWidthOf(argument);
      return;
    case order(8, 4):
      return CGPICT(argument);
    case order(8, 8):
    case order(8, 9):
      return CGCIRC(argument == 1);
    case order(8, 11):
      endArea();
      if (argument > 0) beginArea(argument);
      return;
    case order(8, 12):
      CGMSTA.language = std::clamp(argument, 1, 11);
      return;
    case order(8, 13):
      CGMSTA.font = std::clamp(argument, 0, 127) + 1;
      return;
    case order(10):
      return bracketPicture(argument);
    case order(11, 0):
      CGMSTA.colour = heldColour(ORDBLK[3]);
      return;
    case order(11, 1):
      return takeColours();
    case order(11, 2):
      return CGPATD();
    case order(11, 6):
      return CGCELL();
    case order(12, 1):
      CGMSTA.area.highPart = argument / 4;
      CGMSTA.area.method = argument & 3;
      return;
    case order(12, 2):
      CGMSTA.lineWidth = std::max(0.1F, static_cast<float>(argument) * 0.1F);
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
