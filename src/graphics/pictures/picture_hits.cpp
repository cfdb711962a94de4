/*
 * Answers which picture, and which named parts in it, a pick area hits, one hit per call.
 * startHitSearch sets up the area and a list of candidate pictures; continueSearch then replays
 * them through HITTST, which tracks the pen and the open names and tests what is drawn. What must
 * last between calls is kept in search, so nextHit can go on in the same picture behind the last
 * hit. A polygon to pick with has to come through takeHitPolygon before startHitSearch, which
 * copies it into the area.
 */
#include "graphics/pictures/picture_hits.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <optional>
#include <utility>
#include <vector>

#include "graphics/drivers/contract/plotter_arc.h"
#include "graphics/kernel/devices.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/pictures/picture_directory.h"
#include "graphics/pictures/picture_replay.h"

namespace quandel {
namespace {

using Point = DevicePoint;  // in parts of the viewport, as pictures are stored
using Path = std::vector<Point>;

// Whether an odd number of the polygon's edges lies to the left of the point.
bool isInside(const Path& polygon, const Point& point) {
  bool inside = false;
  // An edge counts when one end is below the point's height and the other at or above it. With the
  // point at 5, the edge from 0 to 5 counts and the next one from 5 to 10 does not, so their
  // shared corner counts once. Level edges never count, which keeps the division from being by
  // zero.
  for (std::size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
    const Point &a = polygon[before], &b = polygon[i];
    if ((a.y < point.y) != (point.y <= b.y)) continue;
    inside ^= a.x + (point.y - a.y) * (b.x - a.x) / (b.y - a.y) <= point.x;
  }
  return inside;
}

// Above 0 when c lies to the left of the way from a to b.
float side(const Point& a, const Point& b, const Point& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

bool crossesEdge(const Path& polygon, const Point& from, const Point& to) {
  for (std::size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
    const Point &a = polygon[before], &b = polygon[i];
    if ((side(from, to, a) > 0) != (side(from, to, b) > 0) &&
        (side(a, b, from) > 0) != (side(a, b, to) > 0)) {
      return true;
    }
  }
  return false;
}

enum class Containment { none, primitive, namedPart };

struct PickArea {
  Path polygon;  // a rectangle, or the polygon that was given
  Point middle;  // tells whether an area lies under the pointer
  Containment containment = Containment::none;

  // Corners alone would miss a line that runs through the area with both ends outside. A path that
  // encloses the area without cutting it is left to isHit.
  bool touches(const Path& path) const {
    if (std::ranges::any_of(path, [&](const Point& point) { return isInside(polygon, point); })) {
      return true;
    }
    for (std::size_t i = 1; i < path.size(); ++i) {
      if (crossesEdge(polygon, path[i - 1], path[i])) return true;
    }
    return false;
  }
  // The edges matter here too: in a hollow polygon a line can have both ends inside and still
  // leave it in between.
  bool contains(const Path& path) const {
    for (std::size_t i = 0; i < path.size(); ++i) {
      if (!isInside(polygon, path[i])) return false;
      if (i > 0 && crossesEdge(polygon, path[i - 1], path[i])) return false;
    }
    return !path.empty();
  }
};

struct HitSearch {
  Path polygon;  // as given, around the position of a pick
  bool going = false;
  PickArea area;
  Point pixel;                // size of a raster point
  std::vector<int> pictures;  // still to be searched, the next one last
  int ordersPassed = 0;       // in that one
};
HitSearch search;

// Follows the orders of a picture.
class HITTST {
 public:
  // Whether the order completes something that is hit.
  bool take(const StoredOrder& order) {
    switch (order.orderClass) {
      case OrderClass::names:
        return takeName(order.argument);
      case OrderClass::positions:
        return takePosition(order.kind, {static_cast<float>(order.x), static_cast<float>(order.y)});
      case OrderClass::texts:
        return isHit(textBox(), true);
      case OrderClass::attributes:
        return takeAttribute(order.kind, order.argument);
      case OrderClass::colours:
        return takeRaster(order);
      default:
        return false;
    }
  }

  // The names around the hit, the outermost first; of a deep nest the outer ones and the innermost.
  std::vector<int> names() const {
    // At most nine names result: eight outer ones and either the innermost open part or the one
    // just ended. With the picture's number in front they fill the ten integers of the answer, so
    // continueSearch never cuts any off.
    constexpr std::size_t outer = 8;
    std::vector<int> found;
    for (std::size_t i = 0; i < std::min(parts_.size(), outer); ++i)
      found.push_back(parts_[i].name);
    if (parts_.size() > outer) found.push_back(parts_.back().name);
    // A part that was hit as a whole has ended already.
    if (endedPart_ != 0 && found.size() <= outer) found.push_back(endedPart_);
    return found;
  }

 private:
  struct NamedPart {
    int name = 0;
    bool drawn = false, contained = true;
  };

  bool isHit(const Path& path, bool filled) {
    if (parts_.empty() || !detectable_) return false;
    const PickArea& area = search.area;
    if (area.containment == Containment::none) {
      // The middle finds filled shapes that surround the whole pick area, where no corner lies
      // inside and no edges cross.
      return area.touches(path) || (filled && isInside(path, area.middle));
    }
    const bool contained = area.contains(path);
    if (area.containment == Containment::primitive) return contained;
    // For whole parts no single primitive decides: the innermost part gathers the results, and
    // takeName answers when it ends.
    parts_.back().drawn = true;
    parts_.back().contained &= contained;
    return false;
  }

  bool takeName(int name) {
    endedPart_ = 0;
    if (name > 0) {
      parts_.push_back({name});
      return false;
    }
    if (parts_.empty()) return false;
    const NamedPart ended = parts_.back();
    parts_.pop_back();
    // What an inner part drew belongs to the outer one as well: if part 5 within part 2 sticks
    // out, part 2 is no hit either.
    if (!parts_.empty()) {
      parts_.back().drawn |= ended.drawn;
      parts_.back().contained &= ended.contained;
    }
    if (search.area.containment != Containment::namedPart || !ended.drawn || !ended.contained) {
      return false;
    }
    endedPart_ = ended.name;
    return true;
  }

  bool takePosition(Order kind, const Point& to) {
    if (kind == Order::secondAuxiliary) {
      corner_ = to;
      return false;
    }
    const Point from = std::exchange(at_, to);
    if (kind == Order::firstAuxiliary) start_ = from;
    if (inArea_) {
      if (kind == Order::draw) outline_.push_back(to);
      return false;
    }
    return kind == Order::draw && isHit({from, to}, false);
  }

  Path textBox() const {
    // The fourth corner follows from the other three: start (0, 0), pen (100, 0) and top corner
    // (0, 20) give (100, 20).
    const Point up = {corner_.x - start_.x, corner_.y - start_.y};
    return {start_, at_, {at_.x + up.x, at_.y + up.y}, corner_, start_};
  }

  bool takeAttribute(Order kind, int argument) {
    switch (kind) {
      case Order::marker:
        return isHit({at_}, false);
      case Order::detectable:
        detectable_ = argument > 0;
        return false;
      case Order::arc:
      case Order::arcToo:
        return isHit(arcPoints(start_, at_, corner_, argument == 1), false);
      case Order::area: {
        // An area order closes an open area whatever its argument; only when none is open does an
        // argument above 0 begin one. Outlines of fewer than three points are dropped untested.
        const bool ended = inArea_ && outline_.size() > 2;
        const Path area = std::exchange(outline_, {});
        inArea_ = argument > 0 && !inArea_;
        return ended && isHit(area, true);
      }
      default:
        return false;
    }
  }

  // A row of pixels or a span: an area that the kernel fills.
  bool takeRaster(const StoredOrder& order) {
    const bool isSpan = order.kind == Order::span;
    if (order.count < 3 || (!isSpan && order.kind != Order::pixelRow)) return false;
    const auto value = [&](std::size_t i) { return static_cast<float>(order.values[i]); };
    // A pixel row has two values in front of its pixels: 7 values from column 10 on are 5 pixels
    // and end at 15. A span gives its end itself.
    const float end = isSpan ? value(1) : value(0) + static_cast<float>(order.count - 2);
    const float row = (isSpan ? value(2) : value(1)) + 0.5F;
    const Point& pixel = search.pixel;
    return isHit({{value(0) * pixel.x, row * pixel.y}, {end * pixel.x, row * pixel.y}}, false);
  }

  std::vector<NamedPart> parts_;
  int endedPart_ = 0;
  bool detectable_ = true;
  Point at_, start_, corner_;  // the pen, where it stood before the end of a base line, top corner
  bool inArea_ = false;
  Path outline_;
};

// The next hit in a picture, with its number in front; empty when there is none.
std::vector<int> HITPIC(int number) {
  const StoredPicture picture = DIRFND(KRNSTA.device.slot, number);
  if (!picture) return {};
  HITTST test;
  OrderReader orders(picture);
  StoredOrder order;
  // Each call replays from the first order, because names, pen and area depend on all that came
  // before; only the hits already passed are ignored. After a hit at count 4, ordersPassed is 5
  // and the next hit can come from order 5 on.
  for (int count = 0; orders.next(order); ++count) {
    if (!test.take(order) || count < search.ordersPassed) continue;
    search.ordersPassed = count + 1;
    std::vector<int> hit = test.names();
    hit.insert(hit.begin(), number);
    return hit;
  }
  return {};
}

// A picture with a hit stays last in the list to be searched further; one without is removed and
// the count restarts. When the list runs out the answer is ten zeros.
void continueSearch() {
  constexpr std::size_t longestAnswer = 10;
  std::vector<int> hit;
  while (hit.empty() && !search.pictures.empty()) {
    hit = HITPIC(search.pictures.back());
    if (!hit.empty()) break;
    search.pictures.pop_back();
    search.ordersPassed = 0;
  }
  search.going = !hit.empty();
  hit.resize(longestAnswer);
  for (std::size_t i = 0; i < longestAnswer; ++i) ORDBLK.integer(i + 1) = hit[i];
}

PickArea pickArea(const Point& position, float width, float height) {
  constexpr float polygon = -10, primitiveInside = -20, partInside = -30;
  PickArea area;
  // A width of -15 picks by touch with the polygon, -25 asks for whole primitives, -35 for whole
  // parts; exactly -10 still makes a rectangle.
  if (width < polygon) {
    for (const Point& corner : search.polygon) {
      area.polygon.push_back({corner.x + position.x, corner.y + position.y});
    }
    area.containment = width < partInside        ? Containment::namedPart
                       : width < primitiveInside ? Containment::primitive
                                                 : Containment::none;
    area.middle = area.polygon.empty() ? position : area.polygon.front();
    return area;
  }
  // At least one unit to each side, so that a width of 0 still leaves an area to hit.
  const auto half = [](float size) {
    return std::max(std::trunc(size * unitsOfViewport / 2), 1.0F);
  };
  const float x = half(width), y = half(height);
  area.polygon = {{position.x - x, position.y - y},
                  {position.x + x, position.y - y},
                  {position.x + x, position.y + y},
                  {position.x - x, position.y + y}};
  area.middle = position;
  return area;
}

}  // namespace

void takeHitPolygon() {
  constexpr int mostCorners = 58;
  // A batch from corner 1 on replaces the polygon, others extend it. The sign goes before the
  // limit applies, so a count of -80 gives 58 corners. The coordinates are floats whose bits stand
  // in integer words.
  if (ORDBLK.integer(3) == 1) search.polygon.clear();
  const int count = std::min(std::abs(ORDBLK.integer(4)), mostCorners);
  const auto units = [](std::int32_t word) {
    return std::trunc(std::bit_cast<float>(word) * unitsOfViewport);
  };
  for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
    search.polygon.push_back({units(ORDBLK.integer(2 * i + 5)), units(ORDBLK.integer(2 * i + 6))});
  }
}

void startHitSearch() {
  const int window = ORDBLK.integer(1);
  const Point position = {std::trunc(ORDBLK.answer(1) * unitsOfViewport),
                          std::trunc(ORDBLK.answer(2) * unitsOfViewport)};
  search.area = pickArea(position, ORDBLK.answer(3), ORDBLK.answer(4));
  const DeviceSurface surface = deviceSurface();
  search.pixel = {surface.stepX * unitsOfViewport, surface.stepY * unitsOfViewport};
  search.ordersPassed = 0;
  search.pictures.clear();
  std::vector<StoredPicture> pictures =
      PICTRV(KRNSTA.device.slot, visiblePicture | detectablePicture, window);
  // The uppermost first, of equal priority the one with the lower number: it comes last here.
  std::ranges::reverse(pictures);
  // Pictures 3, 5 and 8 with priorities 1, 2 and 2 are reversed to 8, 5, 3 and sorted to 3, 8, 5,
  // so 5 is searched first, then 8, then 3. An unstable sort could undo the reversal.
  std::ranges::stable_sort(
      pictures, {}, [](const StoredPicture& picture) { return picture.word(picturePriority); });
  for (const StoredPicture& picture : pictures) search.pictures.push_back(picture.number());
  continueSearch();
}

void nextHit() {
  constexpr int noSearch = -1;
  // The call that runs out of hits answers 0 and ends the search; the -1 stays only in calls after
  // that.
  ORDBLK.integer(1) = noSearch;
  if (search.going) continueSearch();
}

void endHitSearch() { search.going = false; }

}  // namespace quandel
