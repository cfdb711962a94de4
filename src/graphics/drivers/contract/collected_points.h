// collected_points.h: the points of the line or area that a driver is collecting.
//
// A line is drawn in pieces of at most 200 points that share their ends; an area keeps every
// corner.
#pragma once
#include <cstddef>
#include <vector>

namespace quandel {

template <class Point>
struct CollectedPoints {
  static constexpr std::size_t longestLine = 200;
  std::vector<Point> points;

  bool lineIsFull(std::size_t most = longestLine) const { return points.size() >= most; }
  bool isLine() const { return points.size() > 1; }
  void restart(const Point& first) { points.assign(1, first); }
};

}  // namespace quandel
