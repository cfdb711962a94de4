// The PostScript driver: one Encapsulated PostScript document on the handle that the caller opened.
//
// Integer options: 1 the handle, 2 (1) no showpage, 3 (1) colours instead of greys, 4 the paper
// (0 A4 landscape, 1 A4, 2 A3 landscape, 3 A3), 5 pixels per inch, 6 and 7 another paper size and
// 8 and 9 the margins, in mm.
#include <algorithm>
#include <array>
#include <cmath>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/start_colours.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {

// Every part of the driver works on this one object. start() replaces it whole, so nothing of an
// earlier document reaches the next, and two documents can't be written side by side.
PostScriptState PSSTATE;

// A coordinate that is not a number fails both comparisons and leaves the box as it was.
void PointExtremes::take(DevicePoint point) {
  lowX = std::min(lowX, point.x);
  highX = std::max(highX, point.x);
  lowY = std::min(lowY, point.y);
  highY = std::max(highY, point.y);
}

// The blank behind the number lets callers write the operator straight after it, as in "SlC ".
void PSPUTI(int value) {
  putInteger(PSSTATE.output, value);
  PSSTATE.output.put(' ');
}

void PSPUTR(float value, int most) {
  putReal(PSSTATE.output, value, most);
  PSSTATE.output.put(' ');
}

// A line of just the limit stays whole; only a longer one is broken.
void PSNEWL(int limit) {
  if (static_cast<int>(PSSTATE.output.lineLength()) > limit) PSSTATE.output.breakLine();
}

// Ends one thing and returns, looking for an open area first, then a line of at least two points,
// then an arc. With none of these it goes on to endImage, which is therefore also called when no
// image is open.
void PSENDP() {
  if (PSSTATE.area.type != 0) return endArea();
  if (PSSTATE.path.points.size() > 1) return PSPOLY(true);
  // After an arc the next line can't go on from the last written point, so it has to begin with a
  // start of its own.
  if (PSSTATE.arcIsOpen) {
    PSPUTS("PvE^");
    PSSTATE.arcIsOpen = false;
    PSSTATE.path.written = 0;
    PSSTATE.position = PostScriptState::moved;
  } else {
    endImage();
  }
}

namespace {

constexpr int ownPatterns = 5;  // 3 to 7

// ---- Start ----

float marginInPoints(int millimetres) { return static_cast<float>(millimetres) / 25.4F * 72; }

// Rounds to the nearest point: 25 mm are 70.87 points and become 71. Zero or less means the usual
// margin.
int margin(int option, int usual) {
  return option > 0 ? wholePart(marginInPoints(option) + 0.5F) : usual;
}

struct Surface {
  int x, y;  // in points, inside the margins
  // At 0.24 points to the unit, 100000 points are 416666 units.
  bool usable() const {
    constexpr int longest = 100000;  // its coordinates still have six digits
    return std::min(x, y) > 0 && std::max(x, y) <= longest;
  }
};

// On a landscape page x runs along the height of the upright paper, so the two margins change
// places. A4 gives 841 - 2 * 25 = 791 by 595 - 2 * 20 = 555 points. Sizes and margins are held to
// a million to keep the subtraction within an int.
Surface surfaceOf(int width, int height, bool landscape, int marginX, int marginY) {
  const auto points = [](int millimetres, int margins) {
    constexpr int longest = 1000000;
    return wholePart(72 * static_cast<float>(millimetres) / 25.4F, longest) -
           2 * std::min(margins, longest);
  };
  return landscape ? Surface{points(width, marginY), points(height, marginX)}
                   : Surface{points(width, marginX), points(height, marginY)};
}

void setUpPage() {
  PostScriptState::Page& page = PSSTATE.page;
  constexpr int usualX = 20, usualY = 25;
  page.marginX = margin(startOption(8), usualX);
  page.marginY = margin(startOption(9), usualY);

  // Numbers above 3 mean A4 landscape. A negative one leaves the page upright and picks the last
  // paper of the table, A3.
  const int paper = startOption(4) > 3 ? 0 : startOption(4);
  page.landscape = paper == 0 || paper == 2;
  struct Size {
    int width, height;
  };
  constexpr std::array<Size, 4> papers = {{{297, 210}, {210, 297}, {420, 297}, {297, 420}}};
  const Size usual = papers[paper < 0 ? 3 : paper];
  const auto surface = [&](Size size) {
    return surfaceOf(size.width, size.height, page.landscape, page.marginX, page.marginY);
  };
  // Both sides must be given; one alone is ignored.
  const bool ownSize = startOption(6) >= 1 && startOption(7) >= 1;
  // A paper or margins that leave no room are passed over.
  Surface inside = surface(ownSize ? Size{startOption(6), startOption(7)} : usual);
  if (!inside.usable()) inside = surface(usual);
  // The caller's own paper is given up first and the margins only now, because they may be too
  // wide even for a usual paper.
  if (!inside.usable()) {
    page.marginX = usualX;
    page.marginY = usualY;
    inside = surface(usual);
  }
  page.extentX = inside.x;
  page.extentY = inside.y;

  const float shorter = static_cast<float>(std::min(inside.x, inside.y));
  // Device units are 300 to the inch, and the shorter side sets the scale: 555 points give 2312.5,
  // cut to 2312.
  const float side = std::floor(300 * shorter / 72);
  PSSTATE.side = side;
  // Width and height are relative to the shorter side, so one of them is 1 and the other at least
  // 1; A4 landscape has 791 / 555 = 1.4252. unitSize is the shorter side in metres.
  PSSTATE.surface = {.width = static_cast<float>(inside.x) / shorter,
                     .height = static_cast<float>(inside.y) / shorter,
                     .unitSize = side / 300 * 0.0254F,
                     .stepX = PSSTATE.pixel / (side + 0.1F),
                     .place6 = 5};
}

// The order matters: the state is cleared before options are stored in it, the box needs the side
// that setUpPage finds, and PSHEAD writes margins, colour and pixel size into the prolog.
void start() {
  answerStart(drawsOnly, 0,
              trueColour | drawsPixels | prefersPatterns | takesPatterns(ownPatterns));
  PSSTATE = {};
  PSSTATE.text.language = startLanguage();
  PSSTATE.page.showpage = startOption(2) != 1;
  PSSTATE.colour = startOption(3) == 1;
  // Turns pixels per inch into device units per pixel: 150 gives 2. PSHEAD turns it back for the
  // file.
  if (startOption(5) > 0) PSSTATE.pixel = 300 / static_cast<float>(startOption(5));
  std::copy_n(startColours.begin(), fileColours, PSSTATE.colours.begin());
  setUpPage();
  // With the high sides below the low ones the box counts as empty, and boundingBox then answers
  // with the corner at the margins.
  const float nowhere = 10 * PSSTATE.side;
  PSSTATE.box = {nowhere, 0, nowhere, 0};
  forgetPatterns();
  // A failure is kept for the status function to report; no header is written then.
  PSSTATE.pendingError = PSSTATE.output.start(startHandle());
  if (PSSTATE.pendingError != 0) return;
  PSHEAD();
  startPage();
  PSSTATE.output.flush();
}

// ---- Functions ----

void answerCharacteristics() {
  answerInquiry({{Characteristic::place10, 1},
                 {Characteristic::place12, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 20},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 3},
                 {Characteristic::twoColours, PSSTATE.colour ? 0 : 1},
                 {Characteristic::highestColour, 255},
                 {Characteristic::colourKind, 1},
                 {Characteristic::place20, 2},
                 {Characteristic::patterns, ownPatterns},
                 {Characteristic::place23, 1}},
                PSSTATE.surface);
}

void putLineCap() {
  PSPUTI(PSSTATE.lineCap);
  PSPUTS("SlC^");
}

// endForAttribute runs before the new value is stored or written. Values are held to 0 to 2, the
// caps and joins that PostScript knows.
void setLineEnds() {
  endForAttribute();
  const int integers = FUNBLK[2], reals = FUNBLK[4], value = std::clamp(ORDBLK.integer(1), 0, 2);
  if (deviceData() == DeviceData::lineCap && integers > 0) {
    PSSTATE.lineCap = value;
    // Dots stay round: the cap is written when they end.
    if (PSSTATE.current.lineType != lineTypes::dots) putLineCap();
  }
  if (deviceData() != DeviceData::lineJoin) return;
  if (integers > 0) {
    PSSTATE.lineJoin = value;
    PSPUTI(value);
    PSPUTS("SlJ^");
  }
  // Below 1 a miter limit is an error that ends the whole drawing.
  if (reals > 0 && ORDBLK.answer(1) >= 1) {
    PSSTATE.miterLimit = ORDBLK.answer(1);
    PSPUTR(PSSTATE.miterLimit, 3);
    PSPUTS("SmL^");
  }
}

// An open area still waits for corners and is left alone. Otherwise the drawing is ended, so that
// the file holds it, and the next line starts anew.
void update() {
  if (PSSTATE.area.type == 0) {
    PSENDP();
    PSSTATE.position = PostScriptState::moved;
  }
  PSSTATE.output.flush();
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(PSSTATE.pendingError);
    case DriverFunction::update:
      return update();
    case DriverFunction::writeTool:
      return setLineEnds();
    default:
      return;
  }
}

// ---- Orders ----

void moveOrDraw(Order kind, DevicePoint point) {
  // The pen is moved last, so the functions called here still find the place where the line comes
  // from.
  const bool areaIsOpen = PSSTATE.area.type != 0;
  if (kind == Order::draw) {
    (areaIsOpen ? addCorner : drawLineTo)(point);
  } else if (!areaIsOpen) {
    PSSTATE.position = PostScriptState::moved;
  } else {
    beginPiece();
  }
  PSSTATE.pen = point;
}

void takePosition(Order kind) {
  if (kind == Order::move || kind == Order::draw) {
    // The wanted type is asked, not the current one, which only tells what the file has been given
    // so far.
    const bool isDashed = PSSTATE.wanted.lineType > 2;
    return PSSTATE.far.pass(kind, PSSTATE.mapping, reachOfSixDigits, PSSTATE.pen, isDashed, drawnAs,
                            moveOrDraw);
  }
  const DevicePoint point = heldToSixDigits(PSSTATE.mapping.orderPoint());
  if (kind == Order::firstAuxiliary) PSSTATE.end = point;
  if (kind == Order::secondAuxiliary) PSSTATE.auxiliary = point;
}

// Starting a picture goes back to colour 1, solid lines and the usual width, but writes only what
// differs. After startPage, which forgets the attributes, that is all three. Zero or less ends the
// picture.
void bracketPicture(int picture) {
  PSENDP();
  if (picture <= 0) return PSSTATE.output.flush();
  if (!PSSTATE.mapping.valid) PSSTATE.mapping.compute(PSSTATE.side, PSSTATE.side);
  PSSTATE.path = {};
  PSSTATE.position = PostScriptState::moved;
  PSSTATE.wanted = {1, 1, defaultLineWidth, 1};
  if (PSSTATE.current.colour != 1) PSATTR(LineAttribute::colour);
  if (PSSTATE.current.lineType != 1) PSATTR(LineAttribute::type);
  if (PSSTATE.current.lineWidth != defaultLineWidth) PSATTR(LineAttribute::width);
}

void takeWindow() {
  PSSTATE.mapping.takeWindow();
  PSSTATE.mapping.compute(PSSTATE.side, PSSTATE.side);
}

// 128 stands for the usual 1.5 units. Above it the width grows evenly to 12 at 255; below it
// shrinks in proportion, so 64 gives 0.75 and 0 the thinnest line.
float lineWidthOf(int argument) {
  constexpr float widest = 12, thinnest = 0.01F;
  const float value = static_cast<float>(argument);
  if (argument >= 128) {
    return defaultLineWidth + (value - 128) * (widest - defaultLineWidth) / 127;
  }
  return std::max(value * defaultLineWidth / 128, thinnest);
}

float lineWidthOfFactor(int tenths) {
  return tenths > 0 ? static_cast<float>(tenths) / 10 * defaultLineWidth : 0.01F;
}

void processOrder() {
  PostScriptState::Text& text = PSSTATE.text;
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  if (parts.orderClass == OrderClass::positions) return takePosition(parts.kind);
  switch (parts.kind) {
    case Order::textAlignment:
      text.justification = ORDBLK.real(3);
      return;
    case Order::markerSize: {
      constexpr float smallest = 3, usual = 14.7F;
      // The size comes as a part of the shorter side and is halved, since coverMarker counts from
      // the middle: 0.0865 of 2312 gives 100. Below 3 units the usual size is taken.
      const float size = ORDBLK.real(3) * 0.5F * PSSTATE.side;
      PSSTATE.markerSize = size >= smallest ? size : usual;
      return;
    }
    case Order::letterProportions:
      text.widthFactor = ORDBLK.real(3);
      text.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      return PSSTATE.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      return takeWindow();
    case Order::text:
      return PSFONT(orderText());
    case Order::marker:
      return putMarker(heldBelow(argument, 9, 0));
    case Order::lineType:
      return changeLineType(heldBelow(argument, 10, 1));
    case Order::lineWidth:
      return changeLineWidth(lineWidthOf(argument), 0.1F);
    case Order::clear:
      // PSTRLR closes the page in either case; the argument decides whether a new one starts or
      // the trailer follows.
      return PSTRLR(argument);
    case Order::arc:
    case Order::arcToo:
      return PSARC(argument == 0 ? 0 : 1);
    case Order::area:
      return beginOrEndArea(argument);
    case Order::language:
      text.language = std::clamp(argument, 0, 11);
      return;
    case Order::font:
      text.font = heldBelow(argument, 20, 0);
      return;
    case Order::picture:
      return bracketPicture(argument);
    case Order::colour:
      return changeColour(heldBelow(ORDBLK[3], 256, 1));
    case Order::colourTable:
      return changeColourTable();
    case Order::fillPattern:
      return keepUserPattern();
    case Order::beginImage:
      return beginImage();
    case Order::endImage:
      return endImage();
    case Order::pixelRow:
      return putPixelRow();
    case Order::fillMethod:
      PSSTATE.area.highPart = argument / 4;
      return;
    case Order::lineWidthFactor:
      return changeLineWidth(lineWidthOfFactor(argument), 0);
    case Order::patternScale:
      // The scale comes in tenths, so 15 is 1.5; zero or less means unscaled.
      return changePatternScale(argument > 0 ? static_cast<float>(argument) / 10 : 1);
    default:
      return;
  }
}

}  // namespace

}  // namespace quandel::postscript

// Other modes do nothing.
void quandel::PSDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) postscript::processOrder();
  if (MODE == DriverMode::function) postscript::performFunction();
}
