// exact_numbers.h: places and times as cards have them, before records keep them in single
// precision.
#pragma once
#include <array>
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

struct ExactNumbers {
  // The nodes that are read from cards go here, where somebody wants them.
  std::vector<ExactCoordinates>* coordinates = nullptr;
  // The times of the series or run read last: of this opening of a unit, datatype and number.
  RoundedSteps times;
  std::tuple<int, std::string, double> timesOf;
  std::map<std::string, int> lostSteps;  // by datatype, until the user knows
};
inline ExactNumbers EXACTNUMBERS;

}  // namespace quandel
