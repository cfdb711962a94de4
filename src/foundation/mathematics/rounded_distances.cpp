/*
 * Tells when rounding to float spoils a distance that subtracting an origin first would have kept.
 * isDistanceLost puts the question to isLost twice, with the numbers as they are and as beforeCard
 * restores them, and both must say yes. RoundedSteps asks it about neighbouring values of a
 * series, with the first value as origin.
 */
#include "foundation/mathematics/rounded_distances.h"

#include <charconv>
#include <cmath>
#include <cstddef>

namespace quandel {
namespace {

double single(double number) { return static_cast<float>(number); }

// A number as it was before a card showed nine digits of it.
double beforeCard(double number) {
  constexpr int decimals = 8;
  std::array<char, 40> card;
  const auto end = std::to_chars(card.begin(), card.end(), static_cast<float>(number),
                                 std::chars_format::scientific, decimals)
                       .ptr;
  double shown = 0;
  (void)std::from_chars(card.begin(), end, shown);
  // 0.100000001 is what nine digits show of the float nearest to it, so that float is returned;
  // 0.1 is not, and stays.
  return shown == number ? single(number) : number;
}

// NUMBER: what stands for a coordinate.
template <class NumberOf>
bool isLost(std::span<const double> from, std::span<const double> to,
            std::span<const double> origin, NumberOf number) {
  double exact = 0, kept = 0, shifted = 0;
  for (std::size_t i = 0; i < from.size(); ++i) {
    const auto square = [](double a, double b) { return (a - b) * (a - b); };
    const double a = number(from[i]), b = number(to[i]);
    exact += square(a, b);
    kept += square(single(a), single(b));
    shifted += square(single(a - origin[i]), single(b - origin[i]));
  }
  const auto changes = [length = std::sqrt(exact)](double squared) {
    return std::abs(std::sqrt(squared) - length) > 0.01 * length;
  };
  return changes(kept) && !changes(shifted);
}

}  // namespace

bool isDistanceLost(std::span<const double> from, std::span<const double> to,
                    std::span<const double> origin) {
  return isLost(from, to, origin, [](double number) { return number; }) &&
         isLost(from, to, origin, beforeCard);
}

bool RoundedSteps::add(double value) {
  const std::array now = {value};
  // The first value is its own predecessor: a step of length 0, which is not lost.
  if (!hasValue_) first_ = last_ = now;
  hasValue_ = true;
  const bool isLost = isDistanceLost(last_, now, first_);
  lost_ += isLost ? 1 : 0;
  last_ = now;
  return isLost;
}

}  // namespace quandel
