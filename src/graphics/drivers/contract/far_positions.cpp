/*
 * Fits moves and draws to a rectangle when the new or the last position lies outside it. steps()
 * starts from the exact position remembered in outside_, not from the pen on the border, so that
 * lines keep their direction. Lines are then cut by partWithin(), and the edges of areas are laid
 * onto the border by alongBorder().
 */
#include "graphics/drivers/contract/far_positions.h"

#include <algorithm>
#include <utility>

namespace quandel {

DevicePoint Reach::nearest(ExactPoint point) const {
  // What is not a number goes to the lower side.
  const auto held = [](double value, double low, double high) {
    return static_cast<float>(value >= low ? std::min(value, high) : low);
  };
  return {held(point.x, lowX, highX), held(point.y, lowY, highY)};
}

std::optional<ExactLine> partWithin(const Reach& reach, ExactLine line) {
  // Cuts off what lies beyond one side. False: that is all of it.
  const auto cut = [&line](double ExactPoint::*axis, double ExactPoint::*other, double side,
                           int outwards) {
    // These names refer to the captured line itself, so each of the four cuts works on what the
    // one before left over.
    auto& [from, to] = line;
    const auto isBeyond = [&](const ExactPoint& point) {
      return !((point.*axis - side) * outwards <= 0);  // also what is not a number
    };
    const bool fromBeyond = isBeyond(from), toBeyond = isBeyond(to);
    if (fromBeyond && toBeyond) return false;
    if (!fromBeyond && !toBeyond) return true;
    // Just one end is beyond the side here, so the divisor is not zero. From (0, 0) to (1000, 500)
    // with the side at 100, part is 0.1 and the other coordinate becomes 50.
    const double part = (side - from.*axis) / (to.*axis - from.*axis);
    ExactPoint& moved = fromBeyond ? from : to;
    moved.*other = from.*other + part * (to.*other - from.*other);
    moved.*axis = side;
    return true;
  };
  if (!cut(&ExactPoint::x, &ExactPoint::y, reach.lowX, -1)) return std::nullopt;
  if (!cut(&ExactPoint::x, &ExactPoint::y, reach.highX, 1)) return std::nullopt;
  if (!cut(&ExactPoint::y, &ExactPoint::x, reach.lowY, -1)) return std::nullopt;
  if (!cut(&ExactPoint::y, &ExactPoint::x, reach.highY, 1)) return std::nullopt;
  return line;
}

namespace {

// The way from one corner to the next, with what lies outside laid onto the border. It turns where
// the edge passes one of the four sides.
std::vector<DevicePoint> alongBorder(const Reach& reach, ExactPoint from, ExactPoint to) {
  std::vector<double> turns;
  const auto addTurn = [&](double start, double end, double side) {
    // An edge parallel to the side has both ends on the same hand of it and adds no turn, which
    // also keeps the division from meeting zero.
    if ((start < side) != (end < side)) turns.push_back((side - start) / (end - start));
  };
  for (const double side : {reach.lowX, reach.highX}) addTurn(from.x, to.x, side);
  for (const double side : {reach.lowY, reach.highY}) addTurn(from.y, to.y, side);
  // The turns were collected side by side; the outline needs them in the order of travel.
  std::ranges::sort(turns);
  std::vector<DevicePoint> corners;
  for (const double turn : turns) {
    corners.push_back(
        reach.nearest({from.x + turn * (to.x - from.x), from.y + turn * (to.y - from.y)}));
  }
  corners.push_back(reach.nearest(to));
  return corners;
}

}  // namespace

std::vector<FarPositions::Step> FarPositions::steps(Order kind, ExactPoint to, float farthest,
                                                    DevicePoint pen, const DrawnAs& how) {
  const Reach reach = Reach::around(farthest);
  // The remembered position counts only while the pen still stands where the last call left it. It
  // has to be read before the reset below.
  const ExactPoint from = outside_ && standsAt_ == pen ? *outside_ : ExactPoint{pen.x, pen.y};
  const bool endsOutside = !reach.holds(to);
  const DevicePoint end = reach.nearest(to);
  outside_.reset();
  if (endsOutside) outside_ = to;
  standsAt_ = end;

  if (kind == Order::move) {
    drawn_ = 0;
    return {{Order::move, end}};
  }
  std::vector<Step> steps;
  if (how.area) {
    for (const DevicePoint corner : alongBorder(reach, from, to)) {
      steps.push_back({Order::draw, corner});
    }
    return steps;
  }
  if (how.dots) return {{endsOutside ? Order::move : Order::draw, end}};

  const ExactLine line = {from, to};
  // The full length is added even if only a part is drawn, so that the dashes of later lines keep
  // their phase.
  const double before = std::exchange(drawn_, drawn_ + line.length());
  std::optional<ExactLine> part = partWithin(reach, line);
  const bool startsOutside = !reach.holds(from);
  if (part && startsOutside && how.dashPeriod > 0) {
    // The dashes begin anew where the line is cut: there one would begin anyway.
    const double passed = before + ExactLine{from, part->from}.length();
    // The distance to the next start of a dash period. With a period of 7 and 1920 passed, the
    // next multiple is 1925, so the line begins 5 further on.
    const double further = std::ceil(passed / how.dashPeriod) * how.dashPeriod - passed;
    const double step = further / part->length();
    // The visible part ends before the next period begins, so nothing of it is drawn.
    if (step >= 1) return {{Order::move, end}};
    part->from.x += step * (part->to.x - part->from.x);
    part->from.y += step * (part->to.y - part->from.y);
  }
  if (!part) return {{Order::move, end}};
  if (startsOutside) steps.push_back({Order::move, reach.nearest(part->from)});
  steps.push_back({Order::draw, endsOutside ? reach.nearest(part->to) : end});
  // The pen must finish at standsAt_, or the next call would take the border point for the true
  // start.
  if (endsOutside) steps.push_back({Order::move, end});
  return steps;
}

}  // namespace quandel
