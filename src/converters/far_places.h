// far_places.h: places far from the origin, where single precision tells little of what lies
// between them: the offsets of beams, and points that tell their axes. There they count from a near
// one.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>

namespace quandel {

using ExactPlace = std::array<double, 3>;

// Beyond it single precision has no hundredth.
constexpr double farAway = 65536;

// Where places beside this one count from: the origin, or the place itself when it lies far away.
template <class Number>
ExactPlace originNear(const std::array<Number, 3>& place) {
  if (std::ranges::all_of(place, [](Number value) { return std::abs(value) < farAway; })) return {};
  return {place[0], place[1], place[2]};
}

template <class Number>
std::array<float, 3> countedFrom(const ExactPlace& origin, const std::array<Number, 3>& place) {
  std::array<float, 3> counted{};
  for (std::size_t i = 0; i < 3; ++i) counted[i] = static_cast<float>(place[i] - origin[i]);
  return counted;
}

inline ExactPlace placeFrom(const ExactPlace& origin, const std::array<float, 3>& counted) {
  ExactPlace place{};
  for (std::size_t i = 0; i < 3; ++i)
    place[i] = origin[i] == 0 ? counted[i] : origin[i] + counted[i];
  return place;
}

}  // namespace quandel
