// exact_numbers.h: places and times as cards have them, before records keep them in single
// precision.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "foundation/mathematics/rounded_distances.h"

namespace quandel {

struct ExactCoordinates {
  int node = 0;  // internal number
  std::array<double, 3> place{};
};

// The nodes of a model that is far from the origin for its size. Others would not gain by another
// origin: of them nothing is kept.
class FarNodes {
 public:
  void add(int node, const std::array<double, 3>& place) {
    if (isNear_) return;
    if (nodes_.empty()) least_ = most_ = place;
    double distance = 0, size = 0;
    for (std::size_t i = 0; i < place.size(); ++i) {
      least_[i] = std::min(least_[i], place[i]);
      most_[i] = std::max(most_[i], place[i]);
      distance = std::max({distance, std::abs(least_[i]), std::abs(most_[i])});
      size = std::max(size, most_[i] - least_[i]);
    }
    nodes_.push_back({node, place});
    isNear_ = !(distance > 2 * size);
    if (isNear_) nodes_.clear();
  }
  std::vector<ExactCoordinates>& nodes() { return nodes_; }
  const std::array<double, 3>& corner() const { return least_; }  // where an origin would suit them

 private:
  bool isNear_ = false;
  std::array<double, 3> least_{}, most_{};
  std::vector<ExactCoordinates> nodes_;
};

struct ExactNumbers {
  // The nodes that are read from cards go here, where somebody wants them.
  FarNodes* coordinates = nullptr;
  // The times of the series or run read last: of this opening of a unit, datatype and number.
  RoundedSteps times;
  std::tuple<int, std::string, double> timesOf;
  std::map<std::string, int> lostSteps;  // by datatype, until the user knows
};
inline ExactNumbers EXACTNUMBERS;

}  // namespace quandel
