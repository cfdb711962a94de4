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
ExactPlace originNear(const std::array<Number, 3>& PLACE) {
  if (std::ranges::all_of(PLACE, [](Number value) { return std::abs(value) < farAway; })) return {};
  return {PLACE[0], PLACE[1], PLACE[2]};
}

template <class Number>
std::array<float, 3> countedFrom(const ExactPlace& ORIGIN, const std::array<Number, 3>& PLACE) {
  std::array<float, 3> counted{};
  for (std::size_t i = 0; i < 3; ++i) counted[i] = static_cast<float>(PLACE[i] - ORIGIN[i]);
  return counted;
}

inline ExactPlace placeFrom(const ExactPlace& ORIGIN, const std::array<float, 3>& COUNTED) {
  ExactPlace place{};
  for (std::size_t i = 0; i < 3; ++i)
    place[i] = ORIGIN[i] == 0 ? COUNTED[i] : ORIGIN[i] + COUNTED[i];
  return place;
}

}  // namespace quandel
