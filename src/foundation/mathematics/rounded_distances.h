// rounded_distances.h: what single precision leaves of short distances far from 0. Of 6,700 km it
// keeps half metres, of ten hours 4 milliseconds.
#pragma once
#include <array>
#include <span>

namespace quandel {

// Whether the distance of two points changes by more than 1 % in single precision, and would not if
// `origin` was 0. What cards show of numbers that were in single precision before counts as these.
bool isDistanceLost(std::span<const double> from, std::span<const double> to,
                    std::span<const double> origin);

// The steps of a series, such as times, whose values come one after the other.
class RoundedSteps {
 public:
  bool add(double value);  // whether the step to this value is lost
  int lost() const { return lost_; }

 private:
  std::array<double, 1> first_{}, last_{};
  bool hasValue_ = false;
  int lost_ = 0;
};

}  // namespace quandel
