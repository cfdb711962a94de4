// The orders of a picture as HP-GL. A move waits until something is drawn, and an attribute is
// written when it changes.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/marker_strokes.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/drivers/contract/plotter_label.h"
#include "graphics/drivers/hpgl/hpgl_state.h"

namespace quandel::hpgl {
namespace {

// Turns the orders of a picture into HP-GL, writing as little as possible. HPORDR sorts each
// order: attributes, pens, pages and moves are mostly just noted in HPSTAT, and the orders that
// draw call makeReady, go to the noted position, and send the line type if it changed. Auxiliary
// points are kept for the arc or text that follows them. After anything that leaves the pen at a
// place the steps can't be counted from, such as a label or an arc, the next pair is made
// absolute.
void goToPosition() {
  if (HPSTAT.move != HpglState::atPosition) movePen(HPSTAT.position());
}

void drawTo(DevicePoint point) {
  HpglState& plotter = HPSTAT;
  const bool dotsOnly = plotter.lineMode == lineTypes::dots;
  // With dots at the points the line isn't drawn, so its start needs no visit: the pen goes up to
  // the end point and comes down there, as in PUPR5,0PD,0,0.
  if (!dotsOnly) goToPosition();
  HPLTYP();
  if (dotsOnly) movePen(wholeUnits(point));
  HPPDPU(wholeUnits(point), true);
  plotter.move = HpglState::atPosition;
}

// The pattern of a line mode, and its length in percent of the area's diagonal.
struct Dashes {
  int pattern = 0;  // 0 for a solid line
  bool fitted = false;
  float length = 0;
};

// A line mode is a pattern plus ten times its length in percent, and 100 for one that fits whole
// into each line.
Dashes dashesOf(int mode) {
  constexpr int lastPattern = 8;
  const HpglState& plotter = HPSTAT;
  // Mode 53 is pattern 3 with 5 percent. Mode 113 on a 7550 is pattern 3, fitted, with 11 - 10 = 1
  // percent; a model below 7550 takes it as 11 percent. Mode 4 gives no length and gets the usual
  // one.
  const int pattern = mode % 10, given = mode / 10;
  // Solid lines and dots end up here, and so does a last digit without a pattern, such as 9.
  if (pattern < lineTypes::dotted || pattern > lastPattern) return {};
  const bool fitted = given >= 10 && plotter.model >= 7550;
  const int percent = fitted ? given - 10 : given;
  if (percent != 0) return {pattern, fitted, static_cast<float>(percent)};
  const bool isLong = pattern == 5 || pattern >= 7;
  float length = plotter.dashLength * plotter.dashScale;
  if (pattern == lineTypes::dotted) length /= 2;
  if (isLong && plotter.dashesByPaper) length *= 2;
  return {pattern, fitted, length};
}

// Turns percent into plotter units: 2 percent on the larger paper of a 7475, with a diagonal of
// about 19569 units, is a period of 391.
DrawnAs drawnAs() {
  const HpglState::Area& area = HPSTAT.area;
  const float diagonal = std::hypot(static_cast<float>(area.highX) - static_cast<float>(area.lowX),
                                    static_cast<float>(area.highY) - static_cast<float>(area.lowY));
  return {.dots = HPSTAT.lineMode == lineTypes::dots,
          .dashPeriod = dashesOf(HPSTAT.lineMode).length / 100 * diagonal};
}

}  // namespace

// A move writes nothing, so of several moves in a row only the last position is visited, once
// something is drawn from it. Moves and draws get here through the filter in takePosition.
void moveOrDraw(Order kind, DevicePoint point) {
  if (kind == Order::draw) {
    drawTo(point);
  } else {
    HPSTAT.move = HpglState::moved;
  }
  HPSTAT.current = point;
}

namespace {

void takePosition(Order kind) {
  HpglState& plotter = HPSTAT;
  makeReady();
  if (kind == Order::move || kind == Order::draw) {
    return plotter.far.pass(kind, plotter.mapping, farthestOut, plotter.current,
                            plotter.lineMode > lineTypes::dots, drawnAs, moveOrDraw);
  }
  // These points write nothing: the first kind is the end of a later arc, the second its centre.
  const DevicePoint point = heldToEightDigits(plotter.mapping.orderPoint());
  if (kind == Order::firstAuxiliary) plotter.end = point;
  if (kind == Order::secondAuxiliary) plotter.auxiliary = point;
}

void drawArc(bool clockwise) {
  HpglState& plotter = HPSTAT;
  const DevicePoint end = plotter.end, centre = plotter.auxiliary;
  makeReady();
  if (!plotter.hasArcs()) {
    // Taken before the loop, which changes the current point; a piece that falls on the start is
    // left out.
    const DevicePoint start = plotter.current;
    for (const DevicePoint point : arcPoints(start, end, centre, clockwise)) {
      if (!(point == start)) drawTo(point);
      plotter.current = point;
    }
    plotter.current = end;
    // The last piece may not lie exactly on the given end, so the next line goes there first.
    plotter.move = HpglState::moved;
    return;
  }
  goToPosition();
  HPLTYP();
  if (!plotter.penIsDown) HPPUTS("PD");
  plotter.penIsDown = plotter.pageIsUsed = true;
  if (const auto arc = plotterArc(plotter.current, end, centre, clockwise)) {
    constexpr float farthestCentre = 32767;
    // The smaller models get no centre beyond 32767; such an arc is so flat or so far out that a
    // straight line to its end stands in.
    const bool tooFar = std::max(std::abs(centre.x), std::abs(centre.y)) > farthestCentre;
    if (plotter.model <= 7475 && tooFar) {
      if (plotter.pair == HpglState::continued) plotter.pair = HpglState::absolute;
      HPPDPU(wholeUnits(end), true);
    } else {
      const PlotterPoint point = wholeUnits(centre);
      HPPUTS("AA");
      HPPUTI(point.x);
      HPPUTS(",");
      HPPUTI(point.y);
      HPPUTS(",");
      HPPUTR(arc->sweep);
      HPPUTS(",");
      HPPUTR(arc->chord);
    }
  }
  plotter.current = end;
  // The plotter has worked out the end of the arc by itself, so the record is set to it and the
  // next pair is written with PA.
  plotter.lastSent = plotter.position();
  plotter.move = HpglState::atPosition;
  plotter.pair = HpglState::absolute;
}

// ---- Markers ----

void takeMarkerSize() {
  constexpr float smallestCentimetres = 0.1F, smallestUnits = 5;
  HpglState& plotter = HPSTAT;
  makeReady();
  const float share = ORDBLK.real(3);
  // Symbols are measured in cm, strokes in plotter units. A share of 0.02 is 0.54 cm on a 7550
  // with a side of 10870 units, and 220.8 units on a 7475 with a side of 11040. What is too small,
  // or 0, gets the usual size.
  const bool inCentimetres = plotter.model > 7475;
  const float size = share * (inCentimetres ? 100 * plotter.surface.unitSize : plotter.side);
  const float smallest = inCentimetres ? smallestCentimetres : smallestUnits;
  plotter.markerSize = size >= smallest ? size : plotter.usualMarkerSize();
}

// A letter of the plotter's set of symbols, upright.
void putSymbol(int marker) {
  constexpr std::string_view symbols = "OCHDEAFBLGIJKNM";
  constexpr float proportions = 5 / 3.75F, noticeable = 0.01F;
  HpglState& plotter = HPSTAT;
  HpglState::Text& text = plotter.text;
  goToPosition();
  if (!text.symbols) HPPUTS("SA");
  text.symbols = true;
  const float width = plotter.markerSize, height = width * proportions;
  // The record of the letters is shared with the texts, so it has to follow what is sent here;
  // otherwise the next text would keep the size of the symbol. A width of 0.3 gives SI.3,.4.
  if (std::abs(height - text.height) > noticeable || std::abs(width - text.width) > noticeable) {
    text.width = width;
    text.height = height;
    HPPUTS("SI");
    HPPUTR(width);
    HPPUTS(",");
    HPPUTR(height);
  }
  if (text.rise != 0 || text.run <= 0) {
    text.run = 20;
    text.rise = 0;
    HPPUTS("DI20.0,.0");
  }
  if (text.slant != 0) HPPUTS("SL");
  text.slant = 0;
  const std::size_t number = static_cast<std::size_t>(marker);
  plotter.pageIsUsed = true;
  HPPUTS("LB");
  // A number outside the table, also a negative one, which becomes huge as an unsigned value,
  // gives the first symbol.
  plotter.output.put(symbols[number < symbols.size() ? number : 0]);
  plotter.output.put(endOfLabel);
  // The plotter has moved on past the letter, so steps can't go on from the last pair.
  plotter.pair = HpglState::absolute;
}

void putStrokes(int marker) {
  HpglState& plotter = HPSTAT;
  // The strokes lie on a grid of five by five points: with 80 units, half is 40 and a step 20, so
  // grid point 2,0 is right below the centre, 40 units away.
  const int half = wholePart(plotter.markerSize, farthestOut) / 2, step = half / 2;
  // The strokes are solid whatever the picture's line mode is. The mode is put back without being
  // sent; the next line sends it, because HPLTYP compares with what the plotter has.
  const int lineMode = std::exchange(plotter.lineMode, lineTypes::solid);
  HPLTYP();
  plotter.lineMode = lineMode;
  const PlotterPoint centre = plotter.position();
  for (const MarkerStroke& stroke : markerStrokes(marker)) {
    HPPDPU({centre.x - half + stroke.x * step, centre.y - half + stroke.y * step}, stroke.draw);
  }
}

void putMarker(int marker) {
  makeReady();
  (HPSTAT.model > 7475 ? putSymbol : putStrokes)(marker);
  HPSTAT.move = HpglState::moved;
}

// ---- Others ----

void changeColour(int index) {
  HpglState& plotter = HPSTAT;
  const bool byOperator = plotter.model == 7470 && !plotter.oneWay;
  // The colour is the number of a pen. A 7470 that answers may use any number, since its operator
  // can put the pen in; elsewhere one beyond the holder becomes pen 1, and the user is told.
  const bool hasPen = index >= 0 && (index <= plotter.pens || byOperator);
  if (!hasPen) tellMissingPen(plotter.isToldPens);
  plotter.wantedPen = hasPen ? index : 1;
  // The change waits for makeReady, so colours that nothing is drawn with cost no pen change.
  plotter.checkPending = plotter.penIsDue = true;
}

void bracketPicture(int picture) {
  HpglState& plotter = HPSTAT;
  if (picture > 0) {
    if (!plotter.mapping.valid) HPTRAN();
    plotter.pair = HpglState::absolute;
    plotter.lineMode = lineTypes::solid;
    plotter.dashScale = 1;
    // Each picture starts with pen 1, but changePen writes nothing if the plotter already holds
    // it.
    plotter.wantedPen = 1;
    plotter.checkPending = plotter.penIsDue = true;
  } else {
    // The plotter may have been switched off after an earlier batch, and PU still has to reach it.
    HPONOF(true);
    HPPUTS("PU;");
    plotter.penIsDown = false;
    endBatch();
  }
  plotter.picture = picture;
}

// An empty page needs no other one. Where nobody can change the paper, the first page stays alone:
// all of them on one sheet would show none.
void requestPage(int argument) {
  HpglState& plotter = HPSTAT;
  if (argument == endOfDocument || !plotter.pageIsUsed) return;
  plotter.pageIsUsed = false;
  if (plotter.oneWay && plotter.model <= 7475) {
    // From now on HPORDR drops the orders, so the first page stays as it is until the driver is
    // started again.
    plotter.isFull = true;
  } else {
    plotter.pageIsDue = plotter.checkPending = true;
  }
}

void tellThatPagesAreMissing() {
  if (std::exchange(HPSTAT.isToldFull, true)) return;
  LOSTOUTPUT = {true, "The plotter cannot change its paper: only the first page is drawn"};
}

}  // namespace

void HPTRAN() {
  // Both axes use the shorter side, so that a circle stays round; the origin is the lower left
  // corner of the area.
  HPSTAT.mapping.compute(HPSTAT.side, HPSTAT.side, HPSTAT.origin.x, HPSTAT.origin.y);
}

void HPLTYP() {
  HpglState& plotter = HPSTAT;
  // Dots are made by the pen itself, with the plotter set to solid lines.
  const int mode = plotter.lineMode == lineTypes::dots ? lineTypes::solid : plotter.lineMode;
  const Dashes dashes = dashesOf(mode);
  // The scale matters just for dashes; a change of it doesn't repeat LT for a solid line.
  const bool sameScale = dashes.pattern == 0 || plotter.dashScale == plotter.dashScaleSent;
  if (mode == plotter.lineModeSent && sameScale) return;
  plotter.lineModeSent = mode;
  plotter.dashScaleSent = plotter.dashScale;
  // LT ends the list of coordinates, so the next pair has to name its command again, as in
  // LT2,6.0PR0,5.
  interruptList();
  HPPUTS("LT");
  if (dashes.pattern == 0) return;
  constexpr std::array types = {"1,", "2,", "5,", "3,", "4,", "6,"};
  if (dashes.fitted) HPPUTS("-");
  // The table begins with pattern 3; dashesOf lets through 3 to 8, which are its six entries.
  HPPUTS(types[dashes.pattern - 3]);
  HPPUTR(dashes.length);
}

void HPORDR() {
  HpglState& plotter = HPSTAT;
  const OrderParts parts = orderParts(ORDBLK.code());
  const int argument = parts.argument;
  if (plotter.isFull) {
    const bool draws = parts.kind == Order::draw || parts.kind == Order::text ||
                       parts.kind == Order::marker || parts.kind == Order::arc;
    // A request for another page loses nothing by itself, so the warning waits for an order that
    // would have drawn on it.
    if (draws) tellThatPagesAreMissing();
    return;
  }
  if (parts.orderClass == OrderClass::positions) return takePosition(parts.kind);
  switch (parts.kind) {
    case Order::markerSize:
      return takeMarkerSize();
    case Order::letterProportions:
      // The smaller models have no spacing of letters.
      if (plotter.model > 7549) plotter.text.widthFactor = ORDBLK.real(3);
      plotter.text.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      return plotter.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      plotter.mapping.takeWindow();
      // The viewport is merely noted above; the window is what brings the mapping up to date.
      return HPTRAN();
    case Order::text:
      return HPTEXT(orderText());
    case Order::marker:
      return putMarker(argument);
    case Order::lineType:
      plotter.lineMode = argument;
      return;
    case Order::clear:
      return requestPage(argument);
    case Order::arc:
    case Order::arcToo:
      return drawArc(argument == 1);
    case Order::language:
      plotter.text.language = std::clamp(argument, 1, 11);
      return;
    case Order::picture:
      return bracketPicture(argument);
    case Order::colour:
      return changeColour(ORDBLK[3]);
    case Order::patternScale:
      // The scale comes in tenths: 30 makes dashes three times as long, and 0 or less means the
      // usual length.
      plotter.dashScale = argument > 0 ? static_cast<float>(argument) / 10 : 1;
      return;
    default:
      return;
  }
}

}  // namespace quandel::hpgl
