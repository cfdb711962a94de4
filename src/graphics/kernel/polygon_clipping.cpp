#include "graphics/kernel/polygon_clipping.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <iterator>
#include <utility>

#include "graphics/kernel/primitives.h"

namespace quandel {
namespace {

float coordinateOf(const HomogeneousPoint& point, std::size_t axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}
float& coordinateOf(HomogeneousPoint& point, std::size_t axis) {
  return axis == 0 ? point.x : axis == 1 ? point.y : point.z;
}

// Planes count from 0 in the order of a window's bounds.
struct Plane {
  std::size_t number;
  float bound;
  std::size_t axis() const { return number / 2; }
};

// A point on a plane is inside; one that is not a number is outside.
bool isInside(const HomogeneousPoint& point, const Plane& plane) {
  const float bound = point.w * plane.bound;
  const float value = coordinateOf(point, plane.axis());
  return plane.number % 2 == 0 ? value >= bound : value <= bound;
}

// Where the edge from a to b crosses a plane. In double precision: the ends may lie a million
// windows away.
HomogeneousPoint crossing(const HomogeneousPoint& a, const HomogeneousPoint& b,
                          const Plane& plane) {
  const double bound = plane.bound;
  const double fromA = bound * a.w - coordinateOf(a, plane.axis());
  const double fromB = bound * b.w - coordinateOf(b, plane.axis());
  const auto between = [&](double atA, double atB) {
    return static_cast<float>((atB * fromA - atA * fromB) / (fromA - fromB));
  };
  HomogeneousPoint point = {between(a.x, b.x), between(a.y, b.y), between(a.z, b.z),
                            between(a.w, b.w)};
  coordinateOf(point, plane.axis()) = plane.bound * point.w;
  return point;
}

// An outline without what lies outside, so that it runs along the plane from where it leaves to
// where it comes back.
struct CutOutline {
  Outline corners;
  std::vector<std::size_t> crossings;  // places in `corners`
  bool beginsInside = false;
};

CutOutline cutAt(const Outline& corners, const Plane& plane) {
  CutOutline cut;
  const std::size_t count = corners.size();
  const auto addCrossing = [&](const HomogeneousPoint& from, const HomogeneousPoint& to) {
    if (isInside(from, plane) == isInside(to, plane)) return;
    cut.crossings.push_back(cut.corners.size());
    cut.corners.push_back(crossing(from, to, plane));
  };
  for (std::size_t i = 0; i < count; ++i) {
    if (i > 0) addCrossing(corners[i - 1], corners[i]);
    if (isInside(corners[i], plane)) cut.corners.push_back(corners[i]);
  }
  if (count > 0) {
    addCrossing(corners.back(), corners.front());
    cut.beginsInside = isInside(corners.front(), plane);
  }
  return cut;
}

// The parts of an outline between two crossings, from where it comes in to where it leaves.
void addParts(const CutOutline& cut, std::vector<Outline>& parts) {
  const std::size_t count = cut.crossings.size();
  for (std::size_t i = cut.beginsInside ? 1 : 0; i < count; i += 2) {
    Outline part;
    const std::size_t end = cut.crossings[(i + 1) % count];
    for (std::size_t at = cut.crossings[i];; at = (at + 1) % cut.corners.size()) {
      part.push_back(cut.corners[at]);
      if (at == end) break;
    }
    parts.push_back(std::move(part));
  }
}

// Where a part ends on the plane.
struct PartEnd {
  std::size_t part;
  bool isLast;  // its last corner, else its first
  float x, y;
};

// From one end to the next along the plane the area is there, and is not, in turns.
std::vector<PartEnd> endsAlong(const std::vector<Outline>& parts, const Plane& plane) {
  std::vector<PartEnd> ends;
  for (std::size_t part = 0; part < parts.size(); ++part) {
    for (const bool isLast : {false, true}) {
      const HomogeneousPoint end = dividedByW(isLast ? parts[part].back() : parts[part].front());
      ends.push_back({part, isLast, end.x, end.y});
    }
  }
  const auto extent = [&](float PartEnd::*axis) {
    const auto [lowest, highest] = std::ranges::minmax(ends, {}, axis);
    return highest.*axis - lowest.*axis;
  };
  const bool alongX =
      plane.axis() == 1 || (plane.axis() == 2 && extent(&PartEnd::x) > extent(&PartEnd::y));
  std::ranges::stable_sort(ends, {}, alongX ? &PartEnd::x : &PartEnd::y);
  return ends;
}

std::vector<Outline> joinedAlong(const std::vector<Outline>& parts, const Plane& plane) {
  const std::vector<PartEnd> ends = endsAlong(parts, plane);
  std::vector<std::array<std::size_t, 2>> placeOf(parts.size());  // in `ends`, of both ends
  for (std::size_t i = 0; i < ends.size(); ++i) placeOf[ends[i].part][ends[i].isLast ? 1 : 0] = i;

  std::vector<Outline> pieces;
  std::vector<bool> isUsed(parts.size());
  for (std::size_t first = 0; first < parts.size(); ++first) {
    Outline piece;
    bool backwards = false;
    for (std::size_t part = first; !isUsed[part];) {
      isUsed[part] = true;
      const Outline& corners = parts[part];
      if (backwards) {
        piece.insert(piece.end(), corners.rbegin(), corners.rend());
      } else {
        piece.insert(piece.end(), corners.begin(), corners.end());
      }
      const PartEnd& next = ends[placeOf[part][backwards ? 0 : 1] ^ 1U];
      part = next.part;
      backwards = next.isLast;
    }
    const bool isFlat = std::ranges::all_of(piece, [&](const HomogeneousPoint& corner) {
      return coordinateOf(corner, plane.axis()) == plane.bound * corner.w;
    });
    if (!isFlat) pieces.push_back(std::move(piece));
  }
  return pieces;
}

std::vector<Outline> clippedAt(const std::vector<Outline>& outlines, const Plane& plane) {
  std::vector<CutOutline> cuts;
  std::size_t crossings = 0;
  bool isFinite = true;
  for (const Outline& outline : outlines) {
    const CutOutline& cut = cuts.emplace_back(cutAt(outline, plane));
    crossings += cut.crossings.size();
    for (const std::size_t place : cut.crossings) {
      const HomogeneousPoint point = dividedByW(cut.corners[place]);
      isFinite = isFinite && std::isfinite(point.x) && std::isfinite(point.y);
    }
  }
  std::vector<Outline> pieces, parts;
  for (CutOutline& cut : cuts) {
    if (cut.corners.empty()) continue;
    if (crossings > 2 && isFinite && !cut.crossings.empty()) {
      addParts(cut, parts);
    } else {
      pieces.push_back(std::move(cut.corners));
    }
  }
  if (!parts.empty()) std::ranges::move(joinedAlong(parts, plane), std::back_inserter(pieces));
  return pieces;
}

}  // namespace

std::vector<Outline> clippedAtPlanes(std::vector<Outline> area, const std::array<float, 6>& bounds,
                                     std::size_t planes) {
  for (std::size_t plane = planes; plane-- > 0;) area = clippedAt(area, {plane, bounds[plane]});
  return area;
}

std::vector<Outline> POLCLP(const Outline& CORNERS) {
  const std::size_t planes = KRNSTA.view.dimensions == 2 ? 4 : 6;
  std::vector<Outline> pieces = clippedAtPlanes({CORNERS}, KRNSTA.view.bounds, planes);
  for (Outline& piece : pieces) std::ranges::transform(piece, piece.begin(), dividedByW);
  return pieces;
}

}  // namespace quandel
