// The orders of a picture as HP-GL/2. A move waits until something is drawn, and an attribute is
// written when it changes.
#include <algorithm>
#include <cmath>

#include "graphics/drivers/contract/marker_strokes.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/drivers/hpgl2/hpgl2_state.h"

namespace quandel::hpgl2 {
namespace {

// Turns the order in ORDBLK into HP-GL/2 commands, or into state kept in H2STAT until a drawing
// needs it. H2ORDR splits the code and hands positions to far.pass, which reaches moveTo or drawTo
// through moveOrDraw; other orders store attributes or write markers, arcs, labels and page ends.
// These share H2STAT.move, which tells whether the plotter must still be brought to the current
// point. The auxiliary points of an arc or a text have to arrive before the order that uses them.
void computeMapping() {
  if (!H2STAT.mapping.valid) H2STAT.mapping.compute(H2STAT.side, H2STAT.side);
}

void moveTo(PlotterPoint point) {
  if (H2STAT.area.fill.type == 0 || H2STAT.area.hasBegun) {
    H2STAT.move = Hpgl2State::moved;
    return;
  }
  // The first corner of an area goes out at once, because the polygon opened by PM starts from the
  // pen position.
  jumpTo(point);
  H2PUTS("PM");
  H2STAT.area.hasBegun = true;
  H2STAT.move = Hpgl2State::atPosition;
}

void drawTo(PlotterPoint point) {
  // H2STAT.current is still the start of this line here; moveOrDraw replaces it only afterwards.
  const bool starts = H2STAT.move != Hpgl2State::atPosition;
  if (H2STAT.area.fill.type != 0) {
    if (!H2STAT.area.hasBegun) return moveTo(point);
    if (starts) {  // the next piece, unless it is a corner alone
      if (point == H2STAT.position()) return;
      endPolyline();
      H2PUTS("PM1");
      jumpTo(H2STAT.position());
    }
    H2PNT(point, true);  // no attribute may change among the corners
  } else {
    H2ATTR();
    // A line without length is a dot as well.
    const bool isDot = starts && point == H2STAT.position();
    if (H2STAT.wanted.lineMode == lineTypes::dots || isDot) {
      putDot(point);
    } else {
      if (starts) H2PNT(H2STAT.position(), false);
      H2PNT(point, true);
    }
  }
  H2STAT.move = Hpgl2State::atPosition;
}

DrawnAs drawnAs() {
  constexpr float unitsPerMm = 40;
  if (H2STAT.area.fill.type != 0) return {.area = true};
  const Dashes dashes = dashesOf(H2STAT.wanted.lineMode, H2STAT.wanted.dashScale);
  const DeviceSurface& surface = H2STAT.surface;
  // Turns the dash length into plotter units. Mode 3 at scale 1 has 5 / 2 = 2.5 mm, so a period of
  // 100 units; a solid line gives 0.
  const float unit =
      dashes.inPercent ? std::hypot(surface.width, surface.height) * H2STAT.side / 100 : unitsPerMm;
  return {.dots = H2STAT.wanted.lineMode == lineTypes::dots, .dashPeriod = dashes.length * unit};
}

}  // namespace

// Keeps the unrounded point as current and rounds only what is sent. H2TEXT also passes this on,
// for letters drawn as strokes.
void moveOrDraw(Order kind, DevicePoint point) {
  (kind == Order::draw ? drawTo : moveTo)(wholeUnits(point));
  H2STAT.current = point;
}

namespace {

void takePosition(Order kind) {
  if (kind == Order::move || kind == Order::draw) {
    return H2STAT.far.pass(kind, H2STAT.mapping, farthestOut, H2STAT.current,
                           H2STAT.wanted.lineMode > lineTypes::dots, drawnAs, moveOrDraw);
  }
  const DevicePoint point = heldToEightDigits(H2STAT.mapping.orderPoint());
  if (kind == Order::firstAuxiliary) H2STAT.end = point;
  if (kind == Order::secondAuxiliary) H2STAT.auxiliary = point;
}

void putMarker(int marker) {
  H2SOLID();
  // A size of 80 gives half 40 and step 20, so stroke coordinate 0 lies 40 units before the
  // centre, 2 on it and 4 beyond it by 40.
  const int half = wholePart(H2STAT.markerSize, farthestOut) / 2, step = half / 2;
  const PlotterPoint centre = H2STAT.position();
  for (const MarkerStroke& stroke : markerStrokes(marker)) {
    H2PNT({centre.x - half + stroke.x * step, centre.y - half + stroke.y * step}, stroke.draw);
  }
  // The pen stands on the last stroke while current is still the centre, so the next line must
  // first go back there.
  H2STAT.move = Hpgl2State::moved;
}

void H2ARC(bool clockwise) {
  H2ATTR();
  endPolyline();
  if (H2STAT.move != Hpgl2State::atPosition) jumpTo(H2STAT.position());
  // A jump has just lifted the pen, whereas an arc that follows a line finds it down already.
  if (!H2STAT.penIsDown) H2PUTS("PD");
  H2STAT.penIsDown = true;
  const DevicePoint end = H2STAT.end;
  if (const auto arc = plotterArc(H2STAT.current, end, H2STAT.auxiliary, clockwise)) {
    const PlotterPoint centre = wholeUnits(H2STAT.auxiliary);
    H2PUTS("AA");
    H2INT(centre.x);
    H2PUTS(",");
    H2INT(centre.y);
    H2PUTS(",");
    H2REAL(arc->sweep);
    H2PUTS(",");
    H2REAL(arc->chord);
    H2PUTS(";");
  }
  H2STAT.current = end;
  H2STAT.lastSent = H2STAT.position();
  H2STAT.move = Hpgl2State::atPosition;
}

void endPage(int argument) {
  const bool isLast = argument >= endOfDocument;
  if (H2STAT.inPcl) {
    H2PUTS("\x1b%0A");
    // The literal is split because E is a hexadecimal digit and would otherwise be read as part of
    // the \x1b escape.
    H2PUTS(isLast ? "\x1b"
                    "E"
                  : "\f\x1b%0B");
  } else {
    liftTo({0, 0});
    H2PUTS(isLast ? ";SPPG;" : ";PG;");
    H2STAT.polylineIsOpen = false;
  }
  H2PUTS("\r\n");
  // The first values match no real pen, line mode or width, so the next drawing sends all of these
  // again.
  H2STAT.sent = Hpgl2State().sent;
  H2STAT.area.sent = {};
  H2STAT.output.flush();
  if (isLast) H2STAT.output.stop();
}

void H2PICT(int picture) {
  if (picture > 0) {
    computeMapping();
    H2STAT.wanted = {};
    H2STAT.area.colour = 1;
    // The first point of a picture goes out as absolute coordinates, not as a step from lastSent.
    H2STAT.absoluteNext = true;
  } else {
    endPolyline();
    if (H2STAT.penIsDown) H2PUTS("PU;");
    H2STAT.penIsDown = false;
    H2STAT.output.flush();
  }
  H2STAT.picture = picture;
}

// Lines and areas take their colour separately. With greys and a highest pen of 1, index 7 draws
// lines with pen 1 and fills with grey 7; index 300 is neither, so it is reported and both fall
// back to 1.
void changeColour(int index) {
  const bool isGrey =
      H2STAT.hasGreys() && index >= 0 && index < static_cast<int>(H2STAT.greyOf.size());
  const bool hasPen = index >= 0 && index <= H2STAT.highestPen;
  if (!hasPen && !isGrey) tellMissingPen(H2STAT.isToldPens);
  H2STAT.wanted.pen = hasPen ? index : 1;
  H2STAT.area.colour = isGrey ? index : 1;
}

void changeColourTable(int first) {
  for (int i = 0; i < orderColourCount(); ++i) putColour(first + i, orderColour(i));
}

// A value out of range becomes 0, not the nearest limit: with limit 8, font 9 gives 0.
int heldBelow(int value, int limit) { return value >= 0 && value < limit ? value : 0; }

}  // namespace

void H2ORDR() {
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  const float factor = argument > 0 ? static_cast<float>(argument) / 10 : 1;  // class 12
  if (parts.orderClass == OrderClass::positions) return takePosition(parts.kind);
  switch (parts.kind) {
    case Order::markerSize: {
      constexpr float smallest = 5, usual = 80;
      const float size = ORDBLK.real(3) * H2STAT.side;
      // Below 5 units the strokes would soon collapse, as a size of 3 gives half 1 and step 0;
      // such sizes become 80 units, or 2 mm.
      H2STAT.markerSize = size >= smallest ? size : usual;
      return;
    }
    case Order::letterProportions:
      H2STAT.text.widthFactor = ORDBLK.real(3);
      H2STAT.text.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      return H2STAT.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      H2STAT.mapping.takeWindow();
      return computeMapping();
    case Order::text:
      return H2TEXT(orderText());
    case Order::marker:
      return putMarker(argument);
    case Order::lineType:
      // Patterns below 3 have no dash length, so their tens are dropped: 52 becomes 2, while 53
      // stays 53.
      H2STAT.wanted.lineMode = argument % 10 < 3 ? argument % 10 : argument;
      if (H2STAT.wanted.lineMode == lineTypes::dots)
        H2STAT.sent.lineMode = -1;  // is sent each time
      return;
    case Order::clear:
      return endPage(argument);
    case Order::arc:
    case Order::arcToo:
      return H2ARC(argument == 1);
    case Order::area:
      return beginOrEndArea(argument);
    case Order::language:
      // The limits match the tables in the text code, which putFont indexes without a check of its
      // own.
      H2STAT.text.language = std::clamp(argument, 0, 11);
      return;
    case Order::font:
      H2STAT.text.font = heldBelow(argument, 8);
      return;
    case Order::picture:
      return H2PICT(argument);
    case Order::colour:
      return changeColour(ORDBLK[3]);
    case Order::colourTable:
      return changeColourTable(std::clamp(ORDBLK[3], -1000, 1000));
    case Order::fillPattern:
      return H2RFIL();
    case Order::lineWidthFactor:
      // An argument of 25 gives factor 2.5 and 0.5 mm; from 250 on the width stays at 5 mm.
      H2STAT.wanted.width = std::min(usualPenWidth * factor, widestPen);
      return;
    case Order::patternScale:
      H2STAT.wanted.dashScale = factor;
      return;
    default:
      return;
  }
}

}  // namespace quandel::hpgl2
