// Lines, arcs and markers of the SVG driver, and their attributes.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdlib>
#include <numeric>
#include <string_view>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/text_box.h"
#include "graphics/drivers/svg/svg_state.h"

namespace quandel::svg {
namespace {

using Path = SvgState::Path;

constexpr std::size_t mostWaiting = 100;
constexpr std::size_t longLine = 60, longOutline = 63;  // characters
constexpr int longestPath = 500;

// This relies on the order of Path::Kind: the area kinds, 10 to 12, stand above the line kinds, 0
// to 2.
bool isArea() { return SVGSTA.path.kind >= Path::area; }

// Round and square caps reach beyond both ends of a dot, so with them the dot itself shrinks to 1
// unit. With flat ends it is as long as the line is wide.
int dotLength() {
  constexpr int shortest = 2;
  const int width = wholePart(SVGSTA.current.lineWidth);
  return SVGSTA.lineCap != 0 || width < shortest ? 1 : width;
}

void putAttribute(std::string_view name, std::string_view value) {
  SVLITR(name);
  SVLITR(value);
  SVLITR("\"");
}

// Drawn and blank lengths alternate. With a length of 100 and a dot of 11, dotted gives 11, 89,
// and dashDot gives 100, 45, 11, 44, which centres the dot in the gap and keeps the period at 200.
std::vector<int> dashPattern() {
  const int dot = dotLength();
  const int length = wholePart(SVGSTA.current.dashScale * 2 * SVGSTA.unitsPerMm, sixDigits);
  std::vector<int> dashes = {length, length};
  if (SVGSTA.current.lineType == lineTypes::dotted) dashes = {dot, length - dot};
  if (SVGSTA.current.lineType == lineTypes::dashDot) {
    dashes = {length, length / 2 - dot / 2, dot, length / 2 - dot + dot / 2};
  }
  // Wide lines leave no gap rather than a negative one.
  for (int& dash : dashes) dash = std::max(dash, 0);
  return dashes;
}

void putDashes() {
  const std::vector<int> dashes = dashPattern();
  SVLITR(" stroke-dasharray=\"");
  for (std::size_t i = 0; i < dashes.size(); ++i) {
    if (i > 0) SVLITR(",");
    SVINTG(dashes[i]);
  }
  SVLITR("\"");
}

// The element up to its outline.
void putHead() {
  // SVG assumes this limit itself, so it need not be written. A limit counts for mitred corners
  // alone, hence it appears only when lineJoin is 0.
  constexpr float usualMiter = 4;
  SVLITR("<path fill=\"none\" stroke=");
  SVCOLR(SVGSTA.current.colour);
  if (SVGSTA.current.lineWidth != SVGSTA.defaultLineWidth()) {
    SVLITR(" stroke-width=\"");
    SVREAL(SVGSTA.current.lineWidth, 1);
    SVLITR("\"");
  }
  if (SVGSTA.current.lineType > lineTypes::dots) putDashes();
  if (SVGSTA.lineCap != 0) {
    SVNEWL(longLine);
    putAttribute(" stroke-linecap=\"", SVGSTA.lineCap == 1 ? "round" : "square");
  }
  SVNEWL(longLine);
  if (SVGSTA.lineJoin != 0) {
    putAttribute(" stroke-linejoin=\"", SVGSTA.lineJoin == 1 ? "round" : "bevel");
  } else if (SVGSTA.miterLimit != usualMiter) {
    SVLITR(" stroke-miterlimit=\"");
    SVREAL(SVGSTA.miterLimit, 2);
    SVLITR("\"");
  }
}

void putLine(WholePoint from, WholePoint to) {
  const int dx = to.x - from.x, dy = to.y - from.y;
  // Upright and level steps need one number instead of two. Here dy is turned by hand, whereas
  // putStep() turns it itself. Two equal points give v0.
  if (dx == 0) {
    SVGSTA.output.put('v');
    SVINTG(-dy);
  } else if (dy == 0) {
    SVGSTA.output.put('h');
    SVINTG(dx);
  } else {
    SVGSTA.output.put('l');
    putStep(dx, dy);
  }
}

// Writes what waits, so that the path can go on as `next`; dots and long paths end here and a new
// element begins.
void writeAndGoOn(Path::Kind next) {
  // The count does not include the points still waiting. In a long line of 100 points a time it
  // stands at 500 before the sixth batch, which goes on, and at 600 before the seventh, which ends
  // the element at 700.
  const bool goesOn =
      SVGSTA.path.written <= longestPath && SVGSTA.current.lineType != lineTypes::dots;
  SVPATH(!goesOn);
  // The kind changes only after the call: putPoints() still needs the old one, and closing resets
  // the path.
  SVGSTA.path.kind = goesOn ? next : Path::fresh;
}

// Brings the path to the start of an arc.
void joinArc() {
  Path& path = SVGSTA.path;
  if (SVGSTA.textIsOpen) SVCLOS();
  // After a move, an element that is still open takes in the arc after a move within its outline,
  // whether lines wait for it or an arc ended it last. Otherwise the arc begins a new element.
  // Without a move, the waiting points already end where the arc starts.
  if (SVGSTA.position != SvgState::drawing) {
    if (path.points.size() > 1) {
      SVPATH(false);
      path.kind = Path::afterMove;
    } else if (SVGSTA.arcIsOpen) {
      path.kind = Path::afterMove;
    } else {
      path.kind = Path::fresh;
    }
    path.points.assign(1, rounded(SVGSTA.pen));
  }
  // An SVG arc starts at the outline's current point, so the start must be written first. Directly
  // after another arc the one waiting point stands there already, and nothing is added to the
  // outline.
  SVPATH(false);
}

// Both radii are equal, so the tilt does not alter the shape; SVG merely expects a number there.
void putArc(int radius, float tilt, bool large, int direction, WholePoint end) {
  SVLITR("A");
  for (int i = 0; i < 2; ++i) {
    SVINTG(radius);
    SVLITR(" ");
  }
  SVREAL(tilt, 1);
  SVLITR(large ? " 1 " : " 0 ");
  SVINTG(direction);
  SVLITR(" ");
  putPlace(end);
}

}  // namespace

WholePoint rounded(DevicePoint point) {
  // Halves go upwards on both sides of zero: 2.5 becomes 3 and -2.5 becomes -2. A cast alone would
  // cut towards zero and make the steps around it uneven.
  return {static_cast<int>(std::floor(point.x + 0.5F)),
          static_cast<int>(std::floor(point.y + 0.5F))};
}

namespace {

void putPoints() {
  Path& path = SVGSTA.path;
  std::vector<WholePoint>& points = path.points;
  const bool asDots = SVGSTA.current.lineType == lineTypes::dots && !isArea() && points.size() > 1;
  const int dot = dotLength();
  const bool isAlone = path.kind == Path::fresh || path.kind == Path::afterMove;
  // A line without length would not show with flat ends, so it becomes a level dash around its
  // point. With a dot of 11 at x = 100 it runs from 95 to 106.
  if (SVGSTA.current.lineType == 1 && isAlone && points.size() == 2 && points[0] == points[1]) {
    points[0].x -= dot / 2;
    points[1].x = points[0].x + dot;
  }
  if (path.kind == Path::fresh) putHead();
  if (path.kind == Path::fresh || path.kind == Path::area) {
    SVNEWL(longLine);
    SVLITR(" d=\"M");
    // For dots the M stays without its place, which the first dot supplies in the loop below.
    if (!asDots) putPlace(points[0]);
  } else if (path.kind == Path::afterMove || path.kind == Path::areaAfterMove) {
    SVNEWL(longLine);
    SVGSTA.output.put(SVGSTA.arcIsOpen ? 'M' : 'm');
    if (SVGSTA.arcIsOpen) {
      putPlace(points[0]);
    } else {
      putStep(points[0].x - path.last.x, points[0].y - path.last.y);
    }
  }
  for (std::size_t i = 1; i < points.size(); ++i) {
    if (!asDots) {
      putLine(points[i - 1], points[i]);
    } else {
      // Each point but the first gets a level dash centred on it. With a dot of 5 and points at x
      // = 100, 200, 300, the first dash runs from 198 to 203. The point is then moved to 203,
      // where the outline really stands, so the next step is 300 - 203 - 2 = 95, to 298.
      const int dx = points[i].x - points[i - 1].x - dot / 2, dy = points[i].y - points[i - 1].y;
      if (i == 1 && path.kind == Path::fresh) {
        putPlace({points[0].x + dx, points[i].y});
      } else {
        SVGSTA.output.put('m');
        putStep(dx, dy);
      }
      SVGSTA.output.put('h');
      SVINTG(dot);
      points[i].x += dot - dot / 2;
    }
    SVNEWL(longOutline);
  }
  path.written += static_cast<int>(points.size());
  path.last = points.back();
  points.clear();
}

}  // namespace

void SVPATH(bool CLOSE) {
  Path& path = SVGSTA.path;
  if (!path.points.empty()) putPoints();
  if (!CLOSE) return;
  // What an area covers twice is a hole, as on other devices. It takes more than four corners.
  constexpr int cornersWithoutHole = 4;
  // The first quote ends the outline attribute. Kind and count are read here, so the reset must
  // come afterwards.
  SVLITR(isArea() && path.written > cornersWithoutHole ? "\" fill-rule=\"evenodd\" />^" : "\" />^");
  path = {};
  SVGSTA.arcIsOpen = false;
  SVGSTA.position = SvgState::moved;
}

void SVCLOS() {
  // An open area is left alone, so whoever needs it ended calls endArea() first, as SVARCS and
  // SVMARK do.
  if (SVGSTA.area != 0) return;
  if (SVGSTA.path.points.size() > 1) return SVPATH(true);
  // After an arc only its end point waits, and that is in the outline already, so the element is
  // ended without writing points.
  if (SVGSTA.arcIsOpen) SVLITR("\" />^");
  if (SVGSTA.textIsOpen) SVLITR("^</text>^</g>^");
  if (SVGSTA.arcIsOpen || SVGSTA.textIsOpen) SVGSTA.position = SvgState::moved;
  SVGSTA.arcIsOpen = SVGSTA.textIsOpen = false;
  SVGSTA.path = {};
}

DrawnAs drawnAs() {
  const int type = SVGSTA.current.lineType;
  if (SVGSTA.area != 0 || type <= lineTypes::dots)
    return {.area = SVGSTA.area != 0, .dots = type == lineTypes::dots};
  // The sum is taken after negative gaps have become 0: a dotted line with a dot of 30 and a
  // length of 20 has the period 30, not 20.
  const std::vector<int> dashes = dashPattern();
  return {.dashPeriod = static_cast<float>(std::accumulate(dashes.begin(), dashes.end(), 0))};
}

void drawLineTo(DevicePoint point) {
  Path& path = SVGSTA.path;
  // After a move the line starts at the pen. Waiting lines are written and may keep their element,
  // joined by a move; otherwise whatever is open is ended first. The pen itself is not moved here.
  if (SVGSTA.position != SvgState::drawing || path.points.empty()) {
    if (path.points.size() > 1) {
      writeAndGoOn(Path::afterMove);
    } else {
      SVCLOS();
    }
    path.points.assign(1, rounded(SVGSTA.pen));
  } else if (path.points.size() >= mostWaiting) {
    // Copied first, because writing empties the points. The next batch has to start where this one
    // ended.
    const WholePoint last = path.points.back();
    writeAndGoOn(Path::onward);
    path.points.assign(1, last);
  }
  path.points.push_back(rounded(point));
  SVGSTA.arcIsOpen = SVGSTA.textIsOpen = false;
  // This comes last, since closing an element above sets the position to moved.
  SVGSTA.position = SvgState::drawing;
}

void SVARCS(int DIRECTION) {
  const DevicePoint start = SVGSTA.pen, end = SVGSTA.end, centre = SVGSTA.auxiliary;
  const float dx = start.x - centre.x, dy = start.y - centre.y;
  if (SVGSTA.area != 0) endArea();
  // Leaving before joinArc() keeps an open path as it is; only the pen goes on to the end.
  if (std::abs(dx) < 1 && std::abs(dy) < 1) {  // nothing to see
    SVGSTA.pen = end;
    SVGSTA.position = SvgState::moved;
    return;
  }
  joinArc();
  const int radius = wholePart(std::hypot(dx, dy) + 0.5F);
  const float from = degreesOf(dx, dy);
  float sweep = 360;
  // Ends closer than 2 units in both directions mean a full circle. Otherwise, from 90 to 0
  // degrees, direction 1 turns -90 into 90, while the other direction adds 360 and gets 270.
  if (std::abs(end.x - start.x) >= 2 || std::abs(end.y - start.y) >= 2) {
    sweep = degreesOf(end.x - centre.x, end.y - centre.y) - from;
    if (DIRECTION == 1) sweep = -sweep;
    if (sweep < 0) sweep += 360;
  }
  SVNEWL(longLine);
  SVLITR(" ");
  // From a half circle on the end alone does not tell the way: a quarter is drawn first.
  const bool isHalf = sweep >= 179 && sweep <= 181, isWhole = sweep == 360;
  // SVG leaves out an arc whose start and end coincide, so a full circle needs this extra point
  // too. With the start 100 to the right of the centre, clockwise gives the point 100 below it.
  if (isHalf || isWhole) {
    const float turn = DIRECTION == 1 ? -1.0F : 1.0F;
    putArc(radius, from, false, DIRECTION, rounded({centre.x - turn * dy, centre.y + turn * dx}));
  }
  Path& path = SVGSTA.path;
  path.last = rounded(end);
  // After the first quarter a full circle has 270 degrees left and is still a large arc, while a
  // half circle has about 90 left and is not.
  putArc(radius, from, sweep > 181, DIRECTION, path.last);
  // The end is kept as a waiting point, so that a following line goes on from it in the same
  // element.
  path.points.assign(1, path.last);
  path.kind = Path::onward;
  SVGSTA.pen = end;
  SVGSTA.position = SvgState::drawing;
  SVGSTA.arcIsOpen = true;
}

// TYPE is the index in the table and must be 0 to 8; 0 is drawn as a circle and has no outline
// there. The outlines go to the page unturned, so their y runs downwards.
void SVMARK(int TYPE) {
  // In a square from -2 to 2.
  constexpr std::array<std::string_view, 9> symbols = {"",
                                                       "m0 -2l2 4h-4z",
                                                       "m0 2l2 -4h -4z",
                                                       "m-2 0h4m-2 2v-4",
                                                       "m-2 -2l4 4m-4 0l4 -4",
                                                       "m-2 -2h4v4h-4z",
                                                       "m-2 0l2 2 2 -2 -2 -2z",
                                                       "m-1 -2h2l1 1v2l-1 1h-2l-1 -1v-2z",
                                                       "m-2 0h4m-2 2v-4m2 0l-4 4m4 0l-4 -4"};
  if (SVGSTA.area != 0) endArea();
  SVCLOS();
  const WholePoint place = rounded(SVGSTA.pen);
  const int y = SVGSTA.top - place.y;
  if (TYPE == 0) {
    SVLITR("<circle cx=\"");
    SVINTG(place.x);
    SVLITR("\" cy=\"");
    SVINTG(y);
    SVLITR("\" r=\"");
    SVREAL(SVGSTA.unitsPerMm, 1);
    SVLITR("\" stroke=\"none\" fill=");
    SVCOLR(SVGSTA.current.colour);
    SVLITR(" />^");
  } else {
    // The symbols are 4 units wide, so a quarter of the marker size brings them to that size. The
    // line width is divided by the scale below, because the group multiplies it again.
    const float scale = 0.25F * SVGSTA.markerSize;
    SVLITR("<g transform=\"translate(");
    SVINTG(place.x);
    SVLITR(",");
    SVINTG(y);
    SVLITR(") scale(");
    SVREAL(scale, 1);
    SVLITR(")\" >^<path fill=\"none\" stroke=");
    SVCOLR(SVGSTA.current.colour);
    SVLITR(" stroke-width=\"");
    SVREAL(SVGSTA.defaultLineWidth() / scale, 1);
    SVLITR("\" d=\"");
    SVLITR(symbols[TYPE]);
    SVLITR("\" />^</g>^");
  }
  SVGSTA.position = SvgState::moved;
}

// ---- Attributes ----

void changeLineType(int type) {
  SVGSTA.wanted.lineType = type;
  if (type == SVGSTA.current.lineType) return;
  // Closing comes before the change, because waiting points are written with the current
  // attributes and must still get the old ones.
  SVCLOS();
  SVGSTA.current.lineType = type;
  SVGSTA.current.dashScale = SVGSTA.wanted.dashScale;
}

void changeLineWidth(float width, float tolerance) {
  SVGSTA.wanted.lineWidth = width;
  // The comparison is with the width in use, so small changes add up: from 10 with a tolerance of
  // 0.5, 10.3 is passed over but 10.6 takes effect.
  if (!(std::abs(width - SVGSTA.current.lineWidth) > tolerance)) return;
  SVCLOS();
  SVGSTA.current.lineWidth = width;
}

void changeDashScale(float scale) {
  SVGSTA.wanted.dashScale = scale;
  // Without dashes the scale is only noted as wanted; changeLineType() takes it over when the type
  // changes.
  if (scale == SVGSTA.current.dashScale || SVGSTA.wanted.lineType < lineTypes::dotted) return;
  SVCLOS();
  SVGSTA.current.lineType = SVGSTA.wanted.lineType;
  SVGSTA.current.dashScale = scale;
}

}  // namespace quandel::svg
