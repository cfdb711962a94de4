/*
 * Draws patterned lines as many plain pieces. collectForPattern gathers the projected points of
 * consecutive pieces in LPTSTA, and flushLinePattern hands them on as one polyline when the line
 * mode changes, when 20 points are reached or when a caller asks. drawPattern then shifts copies
 * of the polyline sideways as the kind demands, drawDashed cuts them into dashes, and drawPiece
 * clips and sends each one. Collecting whole polylines lets dashes run on round corners and lets
 * shifted lines meet there.
 */
#include "graphics/kernel/line_patterns.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <utility>

#include "graphics/kernel/hidden_surfaces.h"
#include "graphics/kernel/primitives.h"

namespace quandel {

LinePatternState LPTSTA;

namespace {

constexpr int firstMode = 6, lastMode = 15;

using Polyline = std::vector<HomogeneousPoint>;

float distance(const HomogeneousPoint& a, const HomogeneousPoint& b) {
  // Lengths are measured in x and y alone; z is only carried along by between().
  return std::hypot(b.x - a.x, b.y - a.y);
}
HomogeneousPoint between(const HomogeneousPoint& a, const HomogeneousPoint& b, float t) {
  return {a.x + t * (b.x - a.x), a.y + t * (b.y - a.y), a.z + t * (b.z - a.z)};
}

// The part of a piece within the window; false when there is none.
bool clipPiece(HomogeneousPoint& from, HomogeneousPoint& to) {
  const auto& bounds = KRNSTA.view.bounds;
  // The visible part as fractions of the way. From x = -0.5 to 1.5 in a window from 0 to 1 these
  // become 0.25 and 0.75; the piece is outside once first exceeds last.
  float first = 0, last = 1;
  const auto cut = [&](float start, float step, float lower, float upper) {
    // A piece that runs along this axis's bounds never crosses them, and dividing by its zero step
    // must be avoided.
    if (step == 0) return start >= lower && start <= upper;
    const auto [enters, leaves] = std::minmax({(lower - start) / step, (upper - start) / step});
    first = std::max(first, enters);
    last = std::min(last, leaves);
    return first <= last;
  };
  if (!cut(from.x, to.x - from.x, bounds[0], bounds[1]) ||
      !cut(from.y, to.y - from.y, bounds[2], bounds[3])) {
    return false;
  }
  // Both new ends are measured from the old start, which the next line overwrites.
  const HomogeneousPoint start = from;
  from = between(start, to, first);
  to = between(start, to, last);
  return true;
}

void drawPiece(HomogeneousPoint from, HomogeneousPoint to) {
  if (KRNSTA.view.clipping && !clipPiece(from, to)) return;
  sendPosition(Order::move, from);
  sendPosition(Order::draw, to);
  if (!HIDSTO.collecting) return;
  HIDPNT(from, false);
  HIDPNT(to, true);
}

// A half circle to the left of the way from one point to the other.
void drawHalfCircle(const HomogeneousPoint& from, const HomogeneousPoint& to) {
  constexpr int steps = 12;
  const HomogeneousPoint centre = between(from, to, 0.5F);
  HomogeneousPoint before = from;
  for (int i = 1; i <= steps; ++i) {
    // Twelve steps of 15 degrees, clockwise. From (0, 0) to (2, 0) the sixth point is (1, 1), to
    // the left of the way. Each point is turned from the first one, so rounding doesn't add up.
    const float angle = -std::numbers::pi_v<float> * static_cast<float>(i) / steps;
    const float x = from.x - centre.x, y = from.y - centre.y;
    const HomogeneousPoint next = {centre.x + x * std::cos(angle) - y * std::sin(angle),
                                   centre.y + x * std::sin(angle) + y * std::cos(angle), centre.z};
    drawPiece(before, next);
    before = next;
  }
}

void drawDashed(const Polyline& line, const std::vector<DashElement>& dashes) {
  float period = 0;
  for (const DashElement& dash : dashes) period += std::max(dash.length, 0.0F);
  // Without dashes, or with dashes that add up to next to nothing, the loop below would have no
  // element to use or would hardly advance, so the line is drawn whole.
  const bool plain = !(period > KRNSTA.view.tolerance);
  std::size_t element = 0;
  float left = plain ? 0 : dashes.front().length;  // of the element, which goes on round corners
  for (std::size_t i = 1; i < line.size(); ++i) {
    const HomogeneousPoint &from = line[i - 1], &to = line[i];
    const float length = distance(from, to);
    if (plain) drawPiece(from, to);
    // With 3 down and 1 up, a piece of length 5 is drawn from 0 to 3 and from 4 to 5; the
    // remaining 2 of that dash continue on the next piece.
    for (float at = 0; !plain && at < length;) {
      const float end = std::min(at + std::max(left, 0.0F), length);
      const HomogeneousPoint a = between(from, to, at / length),
                             b = between(from, to, end / length);
      if (dashes[element].kind == DashElement::down) drawPiece(a, b);
      if (dashes[element].kind == DashElement::halfCircle) drawHalfCircle(a, b);
      left -= end - at;
      // An element that ends before the corner is used up, also one of zero length. At the corner
      // itself it stays in use while some of it is left.
      if (end < length || left <= 0) {
        element = (element + 1) % dashes.size();
        left = dashes[element].length;
      }
      at = end;
    }
  }
}

// The line moved to its left; the pieces meet where they cross.
Polyline movedAside(const Polyline& line, float offset) {
  constexpr float parallel = 1e-5F;
  struct Side {
    HomogeneousPoint from, to;
  };
  std::vector<Side> sides;
  for (std::size_t i = 1; i < line.size(); ++i) {
    // The line needs at least two points, which flushLinePattern checks, and no zero-length piece,
    // which addPoint keeps out by the tolerance.
    const float length = distance(line[i - 1], line[i]);
    const float x = -(line[i].y - line[i - 1].y) / length * offset;
    const float y = (line[i].x - line[i - 1].x) / length * offset;
    const auto moved = [&](HomogeneousPoint point) {
      point.x += x;
      point.y += y;
      return point;
    };
    sides.push_back({moved(line[i - 1]), moved(line[i])});
  }
  Polyline aside = {sides.front().from};
  for (std::size_t i = 1; i < sides.size(); ++i) {
    const Side &a = sides[i - 1], &b = sides[i];
    const float ax = a.to.x - a.from.x, ay = a.to.y - a.from.y;
    const float bx = b.to.x - b.from.x, by = b.to.y - b.from.y;
    const float determinant = ax * by - ay * bx;
    // Pieces in nearly the same or opposite direction have no usable crossing, so the end of the
    // first one serves as the corner.
    if (std::abs(determinant) <= parallel * distance(a.from, a.to) * distance(b.from, b.to)) {
      aside.push_back(a.to);
      continue;
    }
    // For (0, 0), (2, 0), (2, 2) moved by 0.5 the determinant is 4 and t is 0.75, which puts the
    // corner at (1.5, 0.5).
    const float t = ((b.from.x - a.from.x) * by - (b.from.y - a.from.y) * bx) / determinant;
    aside.push_back(between(a.from, a.to, t));
  }
  aside.push_back(sides.back().to);
  return aside;
}

void drawPattern(const Polyline& line, const LinePattern& pattern) {
  constexpr int mostLines = 1000;
  // A spacing of zero would divide by zero in a bundle and never move inward in a wide line.
  const float spacing = std::max(pattern.spacing, KRNSTA.view.tolerance);
  const auto aside = [&](float offset) { drawDashed(movedAside(line, offset), pattern.dashes); };
  switch (pattern.kind) {
    case LinePatternKind::offset:
      return aside(pattern.width);
    case LinePatternKind::parallel: {
      // Rounds up, so the gaps don't exceed the spacing: width 2 at spacing 1 gives 3 lines, at 1,
      // 0 and -1, and width 2.5 gives 4. A single line lies in the middle.
      const int lines = std::min(static_cast<int>(1.99F + pattern.width / spacing), mostLines);
      for (int i = 0; i < lines; ++i) {
        const float part = lines > 1 ? static_cast<float>(i) / static_cast<float>(lines - 1) : 0.5F;
        aside(pattern.width * (0.5F - part));
      }
      return;
    }
    case LinePatternKind::wide: {
      int lines = 0;
      // Works from the outer edge inward in nested loops, each with half circles round both ends.
      // The line itself closes the middle.
      for (float offset = pattern.width / 2; offset > 0 && lines < mostLines; offset -= spacing) {
        const Polyline left = movedAside(line, offset), right = movedAside(line, -offset);
        drawDashed(left, pattern.dashes);
        drawHalfCircle(left.back(), right.back());
        drawDashed(right, pattern.dashes);
        drawHalfCircle(right.front(), left.front());
        ++lines;
      }
      return drawDashed(line, pattern.dashes);
    }
    default:
      return drawDashed(line, pattern.dashes);
  }
}

const LinePattern& patternOf(int lineMode) { return LPTSTA.patterns[lineMode - firstMode]; }

void addPoint(const HomogeneousPoint& point) {
  Polyline& points = LPTSTA.points;
  if (points.empty() || distance(points.back(), point) > KRNSTA.view.tolerance) {
    points.push_back(point);
  }
}

}  // namespace

bool collectForPattern() {
  constexpr std::size_t mostPoints = 20;
  const PrimitiveState& primitive = KRNSTA.primitive;
  const int mode = primitive.lineMode;
  const bool hasPattern =
      mode >= firstMode && mode <= lastMode && patternOf(mode).kind != LinePatternKind::byDevice;
  // Flushed even when the new mode has no pattern, so that the older line is drawn before the new
  // piece.
  if (mode != LPTSTA.lineMode) flushLinePattern();
  if (!hasPattern) return false;
  if (LPTSTA.lineMode == 0) {
    LPTSTA.lineMode = mode;
    // The kernel draws the dashes itself, so the device must be set to plain lines.
    sendLineMode(1);
    addPoint(primitive.projectedLast);
  }
  addPoint(primitive.projected);
  if (LPTSTA.points.size() < mostPoints) return true;
  // The last point also begins the next batch, so the line has no gap there. The dashes start
  // again from their first element, since drawDashed keeps nothing between calls.
  const HomogeneousPoint end = LPTSTA.points.back();
  flushLinePattern();
  // The flush set the mode to 0. Left so, the next piece would count as the start of a new line.
  LPTSTA.lineMode = mode;
  LPTSTA.points = {end};
  return true;
}

void flushLinePattern() {
  const int mode = std::exchange(LPTSTA.lineMode, 0);
  const Polyline line = std::exchange(LPTSTA.points, {});
  if (mode != 0 && line.size() > 1) drawPattern(line, patternOf(mode));
}

}  // namespace quandel
