// The pen-plot file: orders become pen moves on a paper that is 80 units high, and 45 times as
// long.
//
// Pens and frames are written just before the next drawing, so that a colour nothing is drawn with
// leaves no trace.
#include <array>
#include <cmath>
#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "graphics/drivers/contract/device_options.h"
#include "graphics/drivers/contract/driver_contract.h"
#include "graphics/drivers/contract/far_positions.h"
#include "graphics/drivers/contract/marker_strokes.h"
#include "graphics/drivers/contract/output_handles.h"
#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/drivers/contract/position_mapping.h"
#include "graphics/drivers/contract/small_letters.h"
#include "graphics/drivers/driver_entries.h"
#include "graphics/drivers/penplot/pen_plot_writer.h"

namespace quandel {
namespace {

constexpr float paper = 80, sidesLong = 45;
constexpr int highestPen = 7;
constexpr Reach wholePaper = {0, sidesLong* paper, 0, paper};
// Text ends, arcs and markers may begin this far off the paper and still reach onto it, while a
// wild coordinate is pulled in before arithmetic is done with it: x stays within -1000 to 4600, y
// within -1000 to 1080.
constexpr float beside = 1000;
constexpr Reach aroundPaper = {wholePaper.lowX - beside, wholePaper.highX + beside,
                               wholePaper.lowY - beside, wholePaper.highY + beside};
enum PenCode { penDown = 2, penUp = 3, plotEnd = 999 };

// All that the driver remembers between orders. Initialising replaces the whole of it, so the
// defaults given here are also the state in which each run of the device begins.
struct PenPlotter {
  PositionMapping mapping;
  // They may lie beside the paper; `sent` is the last one that was plotted.
  DevicePoint current, sent;
  // Both text and arcs read these two. For text they are the end of the base line and the top of
  // the letters; for an arc textEnd is where it ends and textTop is its centre.
  DevicePoint textEnd, textTop;
  bool penElsewhere = false;  // the current position was reached without the pen
  int lineType = lineTypes::solid;
  int dashType = -1;  // line type of the dash pattern that goes on, -1 after a move
  std::size_t dash = 0;
  // What remains of piece number `dash`. It is carried from one line to the next, which lets a
  // pattern run on round a corner.
  float dashLeft = 0;
  float dashScale = 1;
  float markerSize = 0.1F;
  float widthFactor = 0.7F, heightFactor = 0.5F;
  int language = 2;
  bool isToldPens = false;  // that colours share pen 1
  // No colour has this number, so the first selectPen finds a difference and asks for a pen.
  int pen = -1;
  bool penPending = true, framePending = false;
  int plot = 0;
  int pendingError = 0;
};
PenPlotter plotter;

// Lengths of the pieces in turn; the first, third ... are drawn.
std::span<const float> dashPattern(int lineType) {
  static constexpr std::array<float, 2> dottedLine = {0.02F, 0.25F};
  static constexpr std::array<float, 2> dashedLine = {0.25F, 0.25F};
  // The third piece has no length but is a drawn one: the pen goes down where it already is, which
  // makes the dot between two dashes.
  static constexpr std::array<float, 4> dashDotLine = {0.25F, 0.125F, 0.0F, 0.125F};
  if (lineType == lineTypes::dotted) return dottedLine;
  if (lineType == lineTypes::dashDot) return dashDotLine;
  return dashedLine;
}

ExactPoint exact(DevicePoint point) { return {point.x, point.y}; }
DevicePoint heldNearPaper(DevicePoint point) { return aroundPaper.nearest(exact(point)); }

bool isOnPaper(DevicePoint point) { return wholePaper.holds(exact(point)); }

// What lies beside the paper is cut off.
void plot(DevicePoint point, PenCode code) {
  // The point is remembered uncut, even when nothing is written for it. The next line is then cut
  // along its true direction and not from the edge of the paper.
  const DevicePoint from = std::exchange(plotter.sent, point);
  if (isOnPaper(point) && (code == penUp || isOnPaper(from))) {
    PFPLOT(point.x, point.y, code);
    return;
  }
  if (code == penUp) return;
  // A line with an end beside the paper is cut. From (10, 20) to (-30, 0) it falls by half a unit
  // for each unit of x, so it leaves the paper at (0, 15), and only that point is written, pen
  // down. If the line comes in from outside, a pen-up at the point of entry goes first.
  const std::optional<ExactLine> part = partWithin(wholePaper, {exact(from), exact(point)});
  if (!part) return;
  const DevicePoint start = wholePaper.nearest(part->from), end = wholePaper.nearest(part->to);
  if (!isOnPaper(from)) PFPLOT(start.x, start.y, penUp);
  PFPLOT(end.x, end.y, penDown);
}

// Before something is drawn: the frame and the pen that it needs.
void makeReady() {
  // The frame goes before the pen. Several clears or colour changes in a row have set the same
  // flags, so they end up as one frame and one pen.
  if (plotter.framePending) PFFRAM();
  if (plotter.penPending) PFPENR(plotter.pen);
  plotter.framePending = plotter.penPending = false;
}

void computeMapping() { plotter.mapping.compute(paper, paper); }

void selectPen(int pen) {
  // The comparison is with the pen last asked for, not the one last written. After 1, 5, 1 without
  // a drawing the flag is still set, and pen 1 is written again.
  if (pen == plotter.pen) return;
  plotter.pen = pen;
  plotter.penPending = true;
}

// The index fits only because dashedLineTo goes back to piece 0 when the line type changes: piece
// 3 exists in the dash-dot pattern but not in the two shorter ones.
float pieceLength() { return dashPattern(plotter.lineType)[plotter.dash] * plotter.dashScale; }

void nextDash() {
  plotter.dash = (plotter.dash + 1) % dashPattern(plotter.lineType).size();
  plotter.dashLeft = pieceLength();
}

// Expects both ends on the paper and the pen already at `from`. It leaves dash and dashLeft where
// the line stopped, for the next line to take up.
void drawDashes(DevicePoint from, DevicePoint target) {
  const float length = std::hypot(target.x - from.x, target.y - from.y);
  // Put this way round, the test also turns away a length that is not a number. A length of zero
  // would be a divisor below.
  if (!(length > 0)) return;
  const auto code = [&] { return plotter.dash % 2 == 0 ? penDown : penUp; };
  double done = 0;  // very short dashes still get on
  // A piece that ends exactly at the target is finished here, and the plot after the loop then has
  // the code of the following piece. With 0.25 drawn and 0.25 not, a line of 0.375 writes pen down
  // at 0.25, then pen up at 0.375, and leaves 0.125 of the gap.
  while (plotter.dashLeft <= length - done) {
    done += plotter.dashLeft;
    const float part = static_cast<float>(done / length);
    plot({from.x + part * (target.x - from.x), from.y + part * (target.y - from.y)}, code());
    nextDash();
  }
  plot(target, code());
  plotter.dashLeft -= static_cast<float>(length - done);
}

// The dashes go on where nothing is drawn.
void passOver(double length) {
  double period = 0;
  for (const float piece : dashPattern(plotter.lineType)) period += piece * plotter.dashScale;
  // Whole rounds of the pattern change nothing, so they are taken off at once. Stepping through
  // them would take very long for a line that comes from 1e9 units away. The period is above zero
  // because a dash scale of 0.001 or less is not accepted.
  length = std::fmod(length, period);
  for (; plotter.dashLeft <= length; nextDash()) length -= plotter.dashLeft;
  plotter.dashLeft -= static_cast<float>(length);
}

// Splits the line into a stretch before the paper, one on it and one behind it. Dashes are drawn
// only on the middle one but are counted on all three, so the pattern on the paper looks as if the
// whole line had been drawn.
void dashedLineTo(DevicePoint target) {
  if (plotter.dashType != plotter.lineType) {
    plotter.dashType = plotter.lineType;
    plotter.dash = 0;
    plotter.dashLeft = pieceLength();
  }
  const DevicePoint from = plotter.current;
  const bool startsOnPaper = isOnPaper(from), endsOnPaper = isOnPaper(target);
  if (startsOnPaper && endsOnPaper) return drawDashes(from, target);
  const ExactLine line = {exact(from), exact(target)};
  const std::optional<ExactLine> part = partWithin(wholePaper, line);
  if (!part) return passOver(line.length());
  const DevicePoint start = wholePaper.nearest(part->from);
  if (!startsOnPaper) {
    passOver(ExactLine{line.from, part->from}.length());
    // Besides raising the pen this makes the edge point the last one sent. Without it the first
    // dash would be drawn from wherever the pen was before.
    plot(start, penUp);
  }
  drawDashes(start, wholePaper.nearest(part->to));
  if (!endsOnPaper) passOver(ExactLine{part->to, line.to}.length());
}

void drawTo(DevicePoint target) {
  const int type = plotter.lineType;
  // With this type nothing joins the positions; the pen is lifted to the target and set down
  // there.
  if (type == lineTypes::dots) {
    plot(target, penUp);
    plot(target, penDown);
  } else {
    // After a move, marker, text or arc the pen is not at the current position, and a line would
    // otherwise start from where it was left.
    if (plotter.penElsewhere) plot(plotter.current, penUp);
    if (type >= lineTypes::dotted && type <= lineTypes::dashDot) {
      dashedLineTo(target);
    } else {
      plot(target, penDown);
    }
  }
  plotter.penElsewhere = false;
  // A line without dashes ends the pattern, so a dashed line that follows it begins with a full
  // first piece.
  if (type < lineTypes::dotted || type > lineTypes::dashDot) plotter.dashType = type;
}

void takePosition(Order kind) {
  const DevicePoint target = plotter.mapping.orderPoint();
  if (kind == Order::firstAuxiliary) plotter.textEnd = heldNearPaper(target);
  if (kind == Order::secondAuxiliary) plotter.textTop = heldNearPaper(target);
  if (kind != Order::move && kind != Order::draw) return;

  makeReady();
  if (kind == Order::draw) {
    drawTo(target);
  } else {
    // A move writes no position itself. The next line brings the pen here if one comes, so a run
    // of moves leaves at most one pen-up.
    plotter.penElsewhere = true;
    plotter.dashType = -1;
  }
  plotter.current = target;
}

void drawMarker(int marker) {
  makeReady();
  // Strokes lie on a grid whose point (2, 2) is the centre. With size 2 at (10, 20) the step is 1
  // and the corner (8, 18), so the grid point (2, 0) becomes (10, 18).
  const float step = plotter.markerSize / 2;
  const DevicePoint centre = heldNearPaper(plotter.current);
  const DevicePoint corner = {centre.x - plotter.markerSize, centre.y - plotter.markerSize};
  for (const MarkerStroke& stroke : markerStrokes(marker)) {
    plot({corner.x + static_cast<float>(stroke.x) * step,
          corner.y + static_cast<float>(stroke.y) * step},
         stroke.draw ? penDown : penUp);
  }
  // The current position stays at the centre, but the pen is at the end of the last stroke.
  plotter.penElsewhere = true;
}

// From the current position to the text end, upwards to the text top.
void drawLetters(const std::string& text) {
  const DevicePoint current = heldNearPaper(plotter.current);
  const DevicePoint base = {plotter.textEnd.x - current.x, plotter.textEnd.y - current.y};
  const DevicePoint up = {plotter.textTop.x - current.x, plotter.textTop.y - current.y};
  const float length = std::hypot(base.x, base.y);
  // Divided by the length of the base line this gives the height of the letters, measured at right
  // angles to that line. It is negative if the top lies on the other side, and the letters are
  // then mirrored.
  const float area = base.x * up.y - base.y * up.x;
  if (text.empty() || !(length >= 0.01F) || !(std::abs(area) >= 0.0001F)) return;

  const float cosine = base.x / length, sine = base.y / length;
  // How far a point shifts along the base line for each unit of height. For a base of (10, 0) and
  // a top at (2, 5) it is 20 / 50 = 0.4, which gives a shift of 2 at the height of 5.
  const float slant = (up.x * base.x + up.y * base.y) / area;
  const float count = static_cast<float>(text.size());
  // The proportions say how much of its cell a letter fills. One letter on a base of 10 with
  // factor 0.7 has a unit of 1.75, so a stroke at x = 4 reaches 7, and the other 3 separate it
  // from the next letter.
  const float unitX = length / count * plotter.widthFactor * 0.25F;
  const float unitY = area / length * plotter.heightFactor / 6;
  DevicePoint origin = current;
  for (const char character : text) {
    const auto onPaper = [&](const GlyphStroke& stroke) {
      const float y = stroke.y * unitY;
      const float x = stroke.x * unitX + slant * y;
      return DevicePoint{origin.x + cosine * x - sine * y, origin.y + sine * x + cosine * y};
    };
    bool moved = true;  // a letter starts at its lower left corner
    DevicePoint start = origin;
    for (const GlyphStroke& stroke :
         glyphStrokes(static_cast<unsigned char>(character), plotter.language)) {
      const DevicePoint point = onPaper(stroke);
      // Pen-up strokes are only noted, so that several in a row, or one at the end of a letter,
      // write nothing.
      if (!stroke.draw) {
        start = point;
      } else {
        if (moved) plot(start, penUp);
        plot(point, penDown);
      }
      moved = !stroke.draw;
    }
    // Each letter moves on by its whole cell. The width factor changes the gaps, never the places
    // of the letters.
    origin.x += base.x / count;
    origin.y += base.y / count;
  }
}

void drawArc(bool clockwise) {
  // Arcs are measured in whole units, and those of the paper are wide.
  constexpr float fine = 200;
  const auto scaled = [](DevicePoint point, float factor) {
    return DevicePoint{point.x * factor, point.y * factor};
  };
  makeReady();
  const std::vector<DevicePoint> points =
      arcPoints(scaled(heldNearPaper(plotter.current), fine), scaled(plotter.textEnd, fine),
                scaled(plotter.textTop, fine), clockwise);
  // The first point is the start, where the pen is already or will be brought by drawTo. Going
  // through drawTo gives the arc the line type, and its dashes run on from one short line to the
  // next.
  for (std::size_t i = 1; i < points.size(); ++i) {
    const DevicePoint target = scaled(points[i], 1 / fine);
    drawTo(target);
    plotter.current = target;
  }
  // The exact end replaces the last computed point, so that rounding does not add up over arcs
  // that follow each other.
  plotter.current = plotter.textEnd;
  plotter.penElsewhere = true;
}

void drawText() {
  makeReady();
  drawLetters(orderText());
  plotter.current = plotter.textEnd;
  plotter.penElsewhere = true;
}

void beginPicture() {
  // A window order may already have computed the mapping; this covers a picture that comes without
  // one.
  if (!plotter.mapping.valid) computeMapping();
  plotter.lineType = lineTypes::solid;
  selectPen(1);
}

void takeMarkerSize() {
  const float size = ORDBLK.real(3) * 0.5F * paper;
  // Zero, negative sizes and values that are not numbers fall back to the default.
  plotter.markerSize = size > 0.00001F ? size : 0.1F;
}

void changeColour(int index) {
  const bool hasPen = index >= 0 && index <= highestPen;
  if (!hasPen) tellMissingPen(plotter.isToldPens);
  selectPen(hasPen ? index : 1);
}

void processOrder() {
  const OrderParts parts = orderParts(ORDBLK.code());
  switch (parts.kind) {
    case Order::move:
    case Order::draw:
    case Order::firstAuxiliary:
    case Order::secondAuxiliary:
      return takePosition(parts.kind);
    case Order::markerSize:
      return takeMarkerSize();
    case Order::letterProportions:
      plotter.widthFactor = ORDBLK.real(3);
      plotter.heightFactor = ORDBLK.real(4);
      return;
    case Order::flatViewport:
    case Order::viewport:
      // A viewport is only taken in here, whereas a window also has the mapping computed.
      return plotter.mapping.takeViewport();
    case Order::flatWindow:
    case Order::window:
      plotter.mapping.takeWindow();
      return computeMapping();
    case Order::text:
      return drawText();
    case Order::marker:
      return drawMarker(parts.argument);
    case Order::lineType:
      plotter.lineType = parts.argument;
      return;
    case Order::clear:
      if (parts.argument != endOfDocument) plotter.framePending = true;
      return;
    case Order::arc:
    case Order::arcToo:
      return drawArc(parts.argument == 1);
    case Order::language:
      plotter.language = parts.argument;
      return;
    case Order::picture:
      if (parts.argument != 0) beginPicture();
      return;
    case Order::colour:
      return changeColour(ORDBLK[3]);
    default:
      return;
  }
}

// The plot number is also the unit.
void start() {
  constexpr int defaultPlot = 13;
  answerStart(drawsOnly, 0, trueColour | drawsWithPens);
  plotter.language = startLanguage();
  plotter.plot = startHandle();
  if (plotter.plot == 1) plotter.plot = defaultPlot;
  std::array<std::string, 1> names;
  OPTGET({}, {}, names);
  if (names[0].empty()) names[0] = "PLOT" + std::to_string(plotter.plot) + ".PLT";
  // The error is kept until the status function asks for it. No plot is begun on a unit that did
  // not open.
  plotter.pendingError = openPlotFile(plotter.plot, names[0]);
  if (plotter.pendingError == 0) PFNEWP(0, plotter.plot);
}

void performFunction() {
  switch (driverFunction()) {
    case DriverFunction::start:
      return start();
    case DriverFunction::inquire:
      return answerInquiry({{Characteristic::place13, 33},
                            {Characteristic::fonts, 1},
                            {Characteristic::deviceClass, 1},
                            {Characteristic::highestColour, highestPen}},
                           {.width = sidesLong, .unitSize = paper / 100, .stepX = 6.25e-05F});
    case DriverFunction::status:
      return answerStatus(plotter.pendingError);
    case DriverFunction::writeTool:
      // Without a length the dashes of a line would never end.
      if (deviceData() == DeviceData::dashScale && FUNBLK[4] > 0 && ORDBLK.answer(1) > 0.001F) {
        plotter.dashScale = ORDBLK.answer(1);
      }
      return;
    default:
      return;
  }
}

}  // namespace

// Initialising has to come before the start function, because it wipes the plot number that start
// stores and that release needs for closing.
void PFDRIV(DriverMode MODE) {
  switch (MODE) {
    case DriverMode::initialise:
      plotter = {};
      return;
    case DriverMode::order:
      return processOrder();
    case DriverMode::release:
      // Goes straight to the writer, since plot() would treat the code as part of a drawing. It
      // must come before closing because it writes out the record in progress and the end records.
      PFPLOT(0, 0, plotEnd);
      return closePlotFile(plotter.plot);
    case DriverMode::function:
      return performFunction();
  }
}

}  // namespace quandel
