// Lines, arcs and markers of the PostScript driver, and their attributes.
//
// A path is written as steps from point to point, the last step first: the procedures take them
// from the stack.
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstddef>
#include <cstdlib>

#include "graphics/drivers/contract/number_formats.h"
#include "graphics/drivers/contract/text_box.h"
#include "graphics/drivers/postscript/postscript_state.h"

namespace quandel::postscript {
namespace {

using Path = PostScriptState::Path;

// Points held before they are written. drawLineTo tests this before it adds a point, so a full
// batch is 100 points or 99 steps.
constexpr std::size_t mostWaiting = 100;
// Compared with the points already written, not with those still waiting: in batches of 100 the
// path still goes on at 500 and ends with the seventh batch, at 700.
constexpr int longestPath = 500;

// Writes what waits, so that the path can go on as `next`; dots and long paths end here and a new
// path begins.
void writeAndGoOn(Path::Kind next) {
  // Must be worked out before PSPOLY, which raises `written` or sets it back to 0.
  const bool goesOn =
      PSSTATE.path.written <= longestPath && PSSTATE.current.lineType != lineTypes::dots;
  PSPOLY(!goesOn);
  PSSTATE.path.kind = goesOn ? next : Path::fresh;
}

// A line shorter than it is wide becomes a square, a line without length too.
void stretchShortLine() {
  Path& path = PSSTATE.path;
  const bool alone = path.kind == Path::fresh || path.kind == Path::afterMove;
  // Only a solid, butt-capped line standing alone qualifies; in a longer path, moving an end would
  // break the join with its neighbours.
  if (PSSTATE.current.lineType != 1 || PSSTATE.lineCap != 0 || !alone || path.points.size() != 2) {
    return;
  }
  TenthsPoint &from = path.points[0], &to = path.points[1];
  const float width = PSSTATE.current.lineWidth;
  const float dx = static_cast<float>(to.x - from.x) / 10,
              dy = static_cast<float>(to.y - from.y) / 10;
  // There is no direction to stretch along, so the square lies level around the point: with width
  // 1.5, x = 100 becomes 93 to 108 in tenths.
  if (from.x == to.x && from.y == to.y) {
    from.x -= static_cast<int>(width * 5);
    to = {from.x + static_cast<int>(width * 10), from.y};
    return;
  }
  const float length = std::hypot(dx, dy);
  if (width <= length) return;
  // Each end takes half of what is missing, in tenths. For length 1 and width 3 the share is -10,
  // so both ends move out by one unit and the length becomes 3.
  const float share = 5 * (1 - width / length);  // negative: outwards
  const int moveX = static_cast<int>(dx * share), moveY = static_cast<int>(dy * share);
  from = {from.x + moveX, from.y + moveY};
  to = {to.x - moveX, to.y - moveY};
}

void putStep(TenthsPoint from, TenthsPoint to) {
  putTenths(to.x - from.x);
  putTenths(to.y - from.y);
}

// Whether the arc begins a new path; else it goes on from the one before.
bool joinArc() {
  const bool afterMove = PSSTATE.position == PostScriptState::moved;
  // Waiting points must be written before the arc. They are finished if the pen has moved since,
  // otherwise the arc continues their path.
  if (PSSTATE.path.points.size() > 1) {
    PSPOLY(afterMove);
    return afterMove;
  }
  if (PSSTATE.arcIsOpen) {
    if (afterMove) PSENDP();
    return afterMove;
  }
  endImage();
  return true;
}

}  // namespace

// The sign is written apart because the whole part of -5 is 0 and would lose it: -5 gives "-0.5",
// 1234 gives "123.4" and 20 just "2".
void putTenths(int tenths) {
  std::array<char, 16> text;
  char* at = text.data();
  const int size = std::abs(tenths);
  if (tenths < 0) *at++ = '-';
  at = std::to_chars(at, text.data() + text.size(), size / 10).ptr;
  if (size % 10 != 0) {
    *at++ = '.';
    *at++ = static_cast<char>('0' + size % 10);
  }
  *at++ = ' ';
  PSSTATE.output.put({text.data(), static_cast<std::size_t>(at - text.data())});
}

namespace {

// `finish`: the path is stroked or filled.
void putPoints(bool finish) {
  Path& path = PSSTATE.path;
  const bool isArea = path.kind >= Path::freshArea;
  const bool asDots = PSSTATE.current.lineType == lineTypes::dots && path.kind < Path::afterMove;
  // Has to come before any coordinate is written, since it may move both the first and the last
  // point.
  stretchShortLine();
  const std::vector<TenthsPoint>& points = path.points;
  if (path.kind == Path::fresh || path.kind == Path::freshArea) {
    putTenths(points[0].x);
    putTenths(points[0].y);
    PSPUTS("PvS^");
  }
  if (!asDots) PSSTATE.output.put(finish ? "1 " : "0 ");
  // Backwards, so that the first step ends up nearest the top of the stack.
  for (std::size_t i = points.size() - 1; i > 0; --i) {
    putStep(points[i - 1], points[i]);
    PSNEWL(63);
  }
  PSPUTI(static_cast<int>(points.size()) - 1);
  if (path.kind == Path::afterMove || path.kind == Path::areaAfterMove) {
    PSNEWL(60);
    // The move from the old end to the new first point. It uses `last` before that is replaced
    // below, and follows the count so that it is taken off the stack before the steps.
    putStep(path.last, points[0]);
    PSPUTS("PvR^");
  } else {
    PSPUTS(isArea ? "PvP^" : asDots ? "Pv2^" : "PvV^");
  }
  path.last = points.back();
  path.written += static_cast<int>(points.size());
  path.points.clear();
}

}  // namespace

void PSPOLY(bool FINISH) {
  Path& path = PSSTATE.path;
  // Pieces of an area are only added to the path, without the finishing flag. The closing call
  // below then has flag 1 and no steps, and fills them all together, even if no points wait.
  const bool fillsPieces = path.kind == Path::areaAfterMove;
  if (!path.points.empty()) putPoints(FINISH && !fillsPieces);
  if (!FINISH) return;
  if (fillsPieces) PSPUTS("1 0 PvP^");
  path.written = 0;
  path.kind = Path::fresh;
  PSSTATE.position = PostScriptState::moved;
}

void drawLineTo(DevicePoint point) {
  Path& path = PSSTATE.path;
  const TenthsPoint pen = inTenths(PSSTATE.pen);
  const bool isWaiting = path.points.size() > 1;
  coverLine(PSSTATE.pen, point, PSSTATE.position == PostScriptState::drawing && isWaiting);
  // A new start is needed after a move, or when neither waiting points nor an arc leave a path to
  // continue.
  if (PSSTATE.position != PostScriptState::drawing || !(isWaiting || PSSTATE.arcIsOpen)) {
    if (isWaiting) {
      writeAndGoOn(Path::afterMove);
    } else {
      PSENDP();
      path.kind = Path::fresh;
    }
    path.points.assign(1, pen);
  } else if (PSSTATE.arcIsOpen) {
    path.kind = Path::onward;
    path.points.assign(1, pen);
  } else if (path.points.size() >= mostWaiting) {
    // The last point is repeated as the first of the next batch, since a batch of n points holds
    // only n - 1 steps.
    const TenthsPoint last = path.points.back();
    writeAndGoOn(Path::onward);
    path.points.assign(1, last);
  }
  // From here on the waiting points keep the path open, not the arc.
  PSSTATE.arcIsOpen = false;
  path.points.push_back(inTenths(point));
  PSSTATE.position = PostScriptState::drawing;
}

void PSARC(int DIRECTION) {
  constexpr float fullCircle = 360;
  const DevicePoint start = PSSTATE.pen, end = PSSTATE.end, centre = PSSTATE.auxiliary;
  const auto apart = [](DevicePoint a, DevicePoint b, float least) {
    return std::abs(a.x - b.x) >= least || std::abs(a.y - b.y) >= least;
  };
  if (PSSTATE.area.type != 0) endArea();
  // Set even when nothing is drawn, so that what follows starts from the arc's end.
  PSSTATE.pen = end;
  if (!apart(start, centre, 1)) {  // nothing to see, and nothing to go on from
    PSSTATE.position = PostScriptState::moved;
    return;
  }
  // Before the arc's own numbers, because it may write waiting points or end an image.
  const bool isNew = joinArc();
  const float radius = std::hypot(start.x - centre.x, start.y - centre.y);
  const float from = degreesOf(start.x - centre.x, start.y - centre.y);
  // Ends less than 2 units apart in both x and y count as a full circle, whose end angle is then
  // 360 degrees from its start.
  const bool isCircle = !apart(end, start, 2);
  const float to = isCircle ? from + (DIRECTION == 1 ? -fullCircle : fullCircle)
                            : degreesOf(end.x - centre.x, end.y - centre.y);
  for (const float value : {centre.x, centre.y, radius, from, to}) PSPUTR(value, 1);
  PSPUTI(DIRECTION);
  PSPUTS(isNew ? "1 PcA^" : "0 PcA^");
  // An arc counts as one point for every 5 degrees, a full circle as 72, towards the longest path.
  PSSTATE.path.written += static_cast<int>(std::abs(to - from) / 5);
  PSSTATE.position = PostScriptState::drawing;
  PSSTATE.arcIsOpen = true;

  if (isCircle) {
    coverArc(centre, radius, 0, fullCircle);
  } else {
    // A clockwise arc covers the same ground as the opposite one with its ends exchanged.
    coverArc(centre, radius, DIRECTION == 1 ? to : from, DIRECTION == 1 ? from : to);
  }
}

void putMarker(int marker) {
  PSENDP();
  PSPUTI(marker);
  PSPUTR(PSSTATE.markerSize, 1);
  PSPUTR(PSSTATE.pen.x, 1);
  PSPUTR(PSSTATE.pen.y, 1);
  PSPUTS("Mark^");
  coverMarker(marker);
  PSSTATE.position = PostScriptState::moved;
}

// ---- Attributes ----

namespace {

void putColour() {
  const auto [red, green, blue] = PSSTATE.colours[PSSTATE.wanted.colour];
  if (PSSTATE.colour) {
    for (const int part : {red, green, blue}) PSPUTR(static_cast<float>(part) / 255, 2);
    PSPUTS("RGB^");
  } else {
    // The weights add up to 100, so white gives 100 * 255 / 25500 = 1.
    PSPUTR(static_cast<float>(30 * red + 59 * green + 11 * blue) / 25500, 3);
    PSPUTS("Gv^");
  }
}

// Half the length after which the pattern of a line type repeats, and all of that of dots; wide
// lines leave no gap rather than a negative one.
int dashPeriod(int type) {
  using namespace lineTypes;
  const float usual = type == shortDashes ? 15 : 30;
  const int period = wholePart(usual * PSSTATE.wanted.patternScale + 0.5F, sixDigits);
  const float width = std::max(PSSTATE.current.lineWidth, 1.0F);
  // Dots are as long as the line is wide: two of them at width 20 need 40, more than the usual 30.
  const float dotsInIt = type == dotted || type == dashDot ? 1 : type == dashDotDot ? 2 : 0;
  return std::max({period, wholePart(std::ceil(dotsInIt * width), sixDigits), 1});
}

void putLineType() {
  using namespace lineTypes;
  constexpr int roundCap = 1;
  const int before = PSSTATE.current.lineType, type = PSSTATE.wanted.lineType;
  // Dots are drawn with round caps, so the cap changes on the way in and is restored on the way
  // out, unless it is round anyway.
  if (PSSTATE.lineCap != roundCap && (before == dots || type == dots)) {
    PSPUTI(before == dots ? PSSTATE.lineCap : roundCap);
    PSPUTS("SlC^");
  }
  if (type > dots) {
    // Short dashes are the dashed pattern with half its period.
    PSPUTI(type == shortDashes ? dashed : type);
    PSPUTI(dashPeriod(type));
    // Also reached on a page without attributes, where the type before is 999.
    PSPUTS("Ldef^");
  } else if (before > dots) {
    PSPUTS("Lt1^");
  }
}

}  // namespace

DrawnAs drawnAs() {
  const int type = PSSTATE.wanted.lineType;
  const bool isArea = PSSTATE.area.type != 0;
  if (isArea || type <= lineTypes::dots) return {.area = isArea, .dots = type == lineTypes::dots};
  // Patterns of dashes and gaps go through it twice.
  return {.dashPeriod = 2 * static_cast<float>(dashPeriod(type))};
}

// Writes without comparing; the change functions below do that and first end the open path, which
// still belongs to the old value. `current` is updated last because putLineType needs the type
// before.
void PSATTR(LineAttribute WHICH) {
  PostScriptState::Attributes &wanted = PSSTATE.wanted, &current = PSSTATE.current;
  switch (WHICH) {
    case LineAttribute::colour:
      putColour();
      current.colour = wanted.colour;
      return;
    case LineAttribute::type:
      putLineType();
      current.lineType = wanted.lineType;
      current.patternScale = wanted.patternScale;
      return;
    case LineAttribute::width:
      PSPUTR(wanted.lineWidth, 2);
      PSPUTS("SlW^");
      current.lineWidth = wanted.lineWidth;
      return;
  }
}

void changeColour(int index) {
  PSSTATE.wanted.colour = index;
  if (index == PSSTATE.current.colour) return;
  endForAttribute();
  PSATTR(LineAttribute::colour);
}

void changeColourTable() {
  // The range stops at the table's end: from 250, ten colours change only 250 to 255.
  const int first = ORDBLK[3], end = std::min(first + orderColourCount(), 256);
  if (first < 0 || first >= 256) return;
  for (int index = first; index < end; ++index) {
    PSSTATE.colours[index] = orderColour(index - first);
  }
  // Patterns are sent as colour values, not indexes, so those on the page no longer match the
  // table.
  forgetPatterns();
  if (PSSTATE.current.colour < first || PSSTATE.current.colour >= end) return;
  endForAttribute();
  PSATTR(LineAttribute::colour);
  PSSTATE.output.flush();
}

void changeLineType(int type) {
  PSSTATE.wanted.lineType = type;
  if (type == PSSTATE.current.lineType) return;
  endForAttribute();
  PSATTR(LineAttribute::type);
}

void changeLineWidth(float width, float tolerance) {
  PSSTATE.wanted.lineWidth = width;
  // Measured from the width on the page, so small changes add up: with tolerance 0.1, going from
  // 1.5 to 1.55 writes nothing, but then 1.62 does.
  if (!(std::abs(width - PSSTATE.current.lineWidth) > tolerance)) return;
  endForAttribute();
  PSATTR(LineAttribute::width);
}

void changePatternScale(float scale) {
  constexpr int firstDashed = 3;
  PSSTATE.wanted.patternScale = scale;
  // Solid lines and dots have no use for the scale; it stays in `wanted` until a dashed type is
  // written.
  if (scale == PSSTATE.current.patternScale || PSSTATE.wanted.lineType < firstDashed) return;
  endForAttribute();
  PSATTR(LineAttribute::type);
}

}  // namespace quandel::postscript
