// The SVG driver: documents of SVG 1.1, on the handle that the caller opened or in files of its
// own.
//
// Integer options: 1 the handle, 2 the colour index of the background (-1 none), 5 the size of
// patterns in tenths of a mm, 6 and 7 the size of the page in mm (150 by 150). Text options: 1 the
// name of the file without ".svg", when no handle is given; 2 the title.
//
// A page after CLRDEV is the next file: its name counts up the last letter (plot, plou ...), and
// grows after 62 of them. Behind a file that the caller opened as beam.svg it is beam-2.svg. A file
// that has the name is kept as ".bak". Pipes take all pages. Line modes 6 and above are solid.
#include <algorithm>
#include <array>
#include <cstddef>

#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/contract/start_colours.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/svg/svg_state.h"

namespace quandel::svg {

// Takes the functions and orders of the graphics kernel and turns them into an SVG document.
// SVDRIV sends each call one of two ways, and what has to last between calls stands here. The
// start function resets it all, so it must come before any order. Moves and draws pass through the
// mapping and become steps of a line or corners of an area, which wait in the state; orders that
// change how they look first write them out. A header is written only when a picture begins.
SvgState SVGSTA;

namespace {

void setUpPage() {
  constexpr int longestSide = 60;  // by the shorter one: coordinates have six digits
  const int width = startOption(6), height = startOption(7);
  // The division is whole: 6059 by 100 gives 100 and is taken, 6100 by 100 gives 101 and is not.
  // When either side is missing or the shape is too long, both keep their defaults.
  if (width > 0 && height > 0 && std::max(width, height) / longestSide <= std::min(width, height)) {
    SVGSTA.width = width;
    SVGSTA.height = height;
  }
  const float shorter = static_cast<float>(std::min(SVGSTA.width, SVGSTA.height));
  // The shorter side has svgSide units, so a page of 150 mm has about 54.6 to the mm. A page of
  // 210 by 297 has its top at 11584, from which all heights are counted down.
  SVGSTA.unitsPerMm = svgSide / shorter;
  SVGSTA.top = wholePart(svgSide * static_cast<float>(SVGSTA.height) / shorter + 0.5F);
  const int tenths = startOption(5);
  SVGSTA.patternSize = SVGSTA.unitsPerMm * (tenths > 0 ? 0.1F * static_cast<float>(tenths) : 2.5F);
  SVGSTA.markerSize = 3 * SVGSTA.unitsPerMm;
}

int openOutput(const std::string& name) {
  constexpr int standardOutput = 1, cannotOpen = 133;
  int handle = startHandle();
  if (handle == standardOutput && !name.empty()) {
    // The name must be set first, as createPage builds the path from it. It also marks the file as
    // the driver's own: SVHEAD closes the output at the end only when there is a name.
    SVGSTA.fileName = name;
    handle = createPage();
    if (handle < 0) return cannotOpen;
  }
  return SVGSTA.output.start(handle);
}

void start() {
  answerStart(drawsOnly, 0, trueColour);  // the kernel hatches areas
  std::array<std::string, 2> texts;
  OPTGET({}, {}, texts);
  // Everything from an earlier run goes here, so whatever is set from options has to follow. The
  // page keeps these defaults if its options are not usable.
  SVGSTA = {};
  SVGSTA.title = texts[1].empty() ? "PLOV-F SVG" : texts[1];
  SVGSTA.text.language = startLanguage();
  SVGSTA.background = startOption(2) > 255 ? 0 : startOption(2);
  std::copy_n(startColours.begin(), fileColours, SVGSTA.colours.begin());
  setUpPage();
  // A failure is only kept here; the status function hands it over when it is asked for.
  SVGSTA.pendingError = openOutput(texts[0]);
}

// ---- Functions ----

void answerCharacteristics() {
  const float width = static_cast<float>(SVGSTA.width), height = static_cast<float>(SVGSTA.height);
  const float shorter = std::min(width, height);
  answerInquiry({{Characteristic::place10, 1},
                 {Characteristic::place11, 1},
                 {Characteristic::place13, 33},
                 {Characteristic::fonts, 20},
                 {Characteristic::drawsArcs, 1},
                 {Characteristic::deviceClass, 4},
                 {Characteristic::highestColour, 255},
                 {Characteristic::colourKind, 1},
                 {Characteristic::place20, 2}},
                {.width = width / shorter,
                 .height = height / shorter,
                 .unitSize = 0.001F * shorter,
                 .stepX = 0.125F * SVGSTA.patternSize / svgSide,
                 .place6 = 50});
}

void setLineEnds() {
  // Lines that wait still get the old ends. A miter limit below 1 is ignored, since SVG does not
  // allow it.
  SVCLOS();
  const int integers = FUNBLK[2], reals = FUNBLK[4], value = std::clamp(ORDBLK.integer(1), 0, 2);
  if (deviceData() == DeviceData::lineCap && integers > 0) SVGSTA.lineCap = value;
  if (deviceData() != DeviceData::lineJoin) return;
  if (integers > 0) SVGSTA.lineJoin = value;
  if (reals > 0 && ORDBLK.answer(1) >= 1) SVGSTA.miterLimit = ORDBLK.answer(1);
}

void update() {
  SVCLOS();
  if (SVGSTA.area == 0) SVGSTA.position = SvgState::moved;
  SVGSTA.output.flush();
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerCharacteristics();
    case DriverFunction::status:
      return answerStatus(SVGSTA.pendingError);
    case DriverFunction::update:
      return update();
    case DriverFunction::writeTool:
      return setLineEnds();
    case DriverFunction::textExtent:
      for (const std::size_t word : {2, 3}) {
        FUNBLK.setReal(word, FUNBLK.real(word) * textWidthFactor());
      }
      return;
    default:
      return;
  }
}

// ---- Orders ----

void moveOrDraw(Order kind, DevicePoint point) {
  // An area takes a draw as a corner and a move as the start of another piece. Without an area a
  // move writes nothing yet. The pen is set last, so that it still holds the previous point while
  // a line is drawn to the new one.
  if (kind == Order::draw) {
    (SVGSTA.area != 0 ? addCorner : drawLineTo)(point);
  } else if (SVGSTA.area == 0) {
    SVGSTA.position = SvgState::moved;
  } else {
    beginPiece();
  }
  SVGSTA.pen = point;
}

void takePosition(Order kind) {
  if (kind == Order::move || kind == Order::draw) {
    const bool isDashed = SVGSTA.current.lineType > 2;
    return SVGSTA.far.pass(kind, SVGSTA.mapping, reachOfSixDigits, SVGSTA.pen, isDashed, drawnAs,
                           moveOrDraw);
  }
  const DevicePoint point = heldToSixDigits(SVGSTA.mapping.orderPoint());
  if (kind == Order::firstAuxiliary) SVGSTA.end = point;
  if (kind == Order::secondAuxiliary) SVGSTA.auxiliary = point;
}

void endPicture() {
  // The area has to be closed before the group around it. Without an open picture nothing is
  // written, so this may be called twice.
  if (SVGSTA.area != 0) endArea();
  SVCLOS();
  if (SVGSTA.pictureIsOpen) SVLITR("</g>^");
  SVGSTA.pictureIsOpen = false;
  SVGSTA.output.flush();
}

void beginPicture(int picture) {
  // The old group must end before SVHEAD closes its document and perhaps changes the file.
  endPicture();
  if (SVGSTA.headerPending) SVHEAD(1);
  SVGSTA.headerPending = false;
  if (!SVGSTA.mapping.valid) SVGSTA.mapping.compute(svgSide, svgSide);
  // The same width goes into the group below, so state and document agree at the start of each
  // picture.
  SVGSTA.wanted = SVGSTA.current = {1, 1, SVGSTA.defaultLineWidth(), 1};
  SVGSTA.path = {};
  SVGSTA.position = SvgState::moved;
  SVGSTA.pictureIsOpen = true;
  SVLITR("<g id=\"");
  putInteger(SVGSTA.output, picture, highestPicture);
  SVLITR("\" stroke-width=\"");
  SVREAL(SVGSTA.defaultLineWidth(), 1);
  SVLITR("\">^");
}

void clear(int mode) {
  if (mode != endOfDocument) {
    // Several clears in a row give one new document, and a clear after the last picture leaves no
    // empty file behind.
    SVGSTA.headerPending = true;
    return;
  }
  endPicture();
  SVHEAD(endOfDocument);
}

void takeWindow() {
  SVGSTA.mapping.takeWindow();
  SVGSTA.mapping.compute(svgSide, svgSide);
}

// From 128 on up to eight times the usual width; what is thinner than 0.1 would be written as 0.
constexpr float thinnestLine = 0.1F;

float lineWidthOf(int argument) {
  const float usual = SVGSTA.defaultLineWidth(), value = static_cast<float>(argument);
  // Both formulas give the usual width at 128. With a usual 10.9, argument 64 gives about 5.5 and
  // 255 gives 10.9 + 127 x 7 x 10.9 / 127, about 87.4.
  if (argument >= 128) return usual + (value - 128) * 7 * usual / 127;
  return std::max(value * usual / 128, thinnestLine);
}

float lineWidthOfFactor(int tenths) {
  return std::max(static_cast<float>(tenths) / 10 * SVGSTA.defaultLineWidth(), thinnestLine);
}

void SVORDR() {
  SvgState::Text& text = SVGSTA.text;
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  // Positions are told apart by their class; the kinds in the switch are looked at only after
  // that.
  if (parts.orderClass == OrderClass::positions) return takePosition(parts.kind);
  switch (parts.kind) {
    case Order::textAlignment:
      text.alignment = ORDBLK.real(3);
      return;
    case Order::markerSize: {
      // The size comes as a share of the shorter side: on 150 mm, 0.05 is 7.5 mm. Anything under
      // half a mm, zero included, becomes 3 mm.
      const float size = ORDBLK.real(3) * svgSide, mm = SVGSTA.unitsPerMm;
      SVGSTA.markerSize = size >= 0.5F * mm ? size : 3 * mm;
      return;
    }
    case Order::letterProportions:
      text.widthFactor = ORDBLK.real(3);
      text.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      return SVGSTA.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      return takeWindow();
    case Order::text:
      return SVTEXT(orderText());
    case Order::marker:
      return SVMARK(heldBelow(argument, 9, 0));
    case Order::lineType:
      return changeLineType(heldBelow(argument, 6, 1));
    case Order::lineWidth:
      return changeLineWidth(lineWidthOf(argument), 0.1F);
    case Order::clear:
      return clear(argument);
    case Order::arc:
    case Order::arcToo:
      return SVARCS(argument == 0 ? 0 : 1);
    case Order::area:
      return beginOrEndArea(argument);
    case Order::language:
      text.language = std::clamp(argument, 0, 11);
      return;
    case Order::font:
      text.font = heldBelow(argument, 20, 0);
      return;
    case Order::picture:
      return argument > 0 ? beginPicture(argument) : endPicture();
    case Order::colour:
      return changeColour(heldBelow(ORDBLK[3], 256, 1));
    case Order::colourTable:
      return changeColourTable();
    case Order::fillMethod:
      // Kept for the next area order, which multiplies it by 128: an argument of 28 gives 7 and
      // adds 896 to the number of the area.
      SVGSTA.areaHighPart = argument / 4;
      return;
    case Order::lineWidthFactor:
      return changeLineWidth(lineWidthOfFactor(argument), 0);
    case Order::patternScale:
      // The argument counts tenths, so 2 makes dashes a fifth as long; zero or less restores the
      // usual length.
      return changeDashScale(argument > 0 ? static_cast<float>(argument) / 10 : 1);
    default:
      return;
  }
}

}  // namespace

}  // namespace quandel::svg

void quandel::SVDRIV(DriverMode MODE) {
  if (MODE == DriverMode::order) svg::SVORDR();
  if (MODE == DriverMode::function) svg::performFunction();
}
