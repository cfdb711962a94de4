// exact_numbers.h: places and times as cards have them, before records keep them in single
// precision.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "foundation/mathematics/rounded_distances.h"

namespace quandel {

struct ExactCoordinates {
  int node = 0;  // internal number
  std::array<double, 3> place{};
};

// The nodes of a model that is far from the origin for its size, but for a few of them. Others
// would not gain by another origin: of them nothing is kept.
class FarNodes {
 public:
  void add(int node, const std::array<double, 3>& place) {
    if (isNear_) return;
    nodes_.push_back({node, place});
    if (extendGroup(place)) return;
    constexpr int fewNodes = 100;
    isNear_ = ++others_ > fewNodes;
    if (isNear_) nodes_.clear();
  }
  bool isFar() const { return !isNear_ && 2 * inGroup_ > static_cast<int>(nodes_.size()); }
  std::vector<ExactCoordinates>& nodes() { return nodes_; }
  const std::array<double, 3>& corner() const { return least_; }  // where an origin would suit them

 private:
  // Takes the place into the group of nodes that lie far away together. The first nodes may be
  // those few that don't: a group begins anew when as many nodes don't fit into it as do.
  bool extendGroup(const std::array<double, 3>& place) {
    if (inGroup_ == 0) least_ = most_ = place;
    std::array<double, 3> least = least_, most = most_;
    double distance = 0, size = 0;
    for (std::size_t i = 0; i < place.size(); ++i) {
      least[i] = std::min(least[i], place[i]);
      most[i] = std::max(most[i], place[i]);
      distance = std::max({distance, std::abs(least[i]), std::abs(most[i])});
      size = std::max(size, most[i] - least[i]);
    }
    if (distance > 2 * size) {
      least_ = least;
      most_ = most;
      ++inGroup_;
      return true;
    }
    if (++besideGroup_ >= inGroup_) {
      least_ = most_ = place;
      inGroup_ = std::ranges::any_of(place, [](double x) { return x != 0; }) ? 1 : 0;
      besideGroup_ = 0;
    }
    return false;
  }

  bool isNear_ = false;
  int inGroup_ = 0, besideGroup_ = 0, others_ = 0;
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

  // The times of a record that single precision will keep: steps of a series are compared with each
  // other, and the times of the result cases of a run. SOURCE tells files apart; NUMBERS begin with
  // number 5 of the record.
  static bool hasTimes(std::string_view datatype);
  void beginTimes(int source, std::string_view datatype, double seriesOrRun);
  void noteTimes(std::string_view datatype, std::span<const double> numbers);
};
inline ExactNumbers EXACTNUMBERS;

}  // namespace quandel
