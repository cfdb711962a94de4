#include "foundation/utility/model_sketch.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <vector>

#include "foundation/mathematics/digests.h"

namespace quandel {
namespace {

constexpr std::size_t mostChosen = 32, sketchDigits = 8;
constexpr char isSketch = '~';

// Evenly spread, so that the lowest ones are a fair choice.
std::uint32_t spread(std::string_view joint) {
  return static_cast<std::uint32_t>(mixed(digestOfText(joint)) >> 32);
}

std::vector<std::string_view> jointsOf(std::string_view sketch) {
  std::vector<std::string_view> joints;
  for (sketch.remove_prefix(1); sketch.size() >= sketchDigits; sketch.remove_prefix(sketchDigits))
    joints.push_back(sketch.substr(0, sketchDigits));
  return joints;
}

}  // namespace

void ModelSketch::add(std::string_view joint) {
  chosen_.insert(spread(joint));
  if (chosen_.size() > mostChosen) chosen_.erase(std::prev(chosen_.end()));
}

std::string ModelSketch::text() const {
  std::string text(1, isSketch);
  for (const std::uint32_t joint : chosen_) {
    for (int shift = 28; shift >= 0; shift -= 4) text += "0123456789abcdef"[joint >> shift & 15];
  }
  return text;
}

bool areOfOneModel(std::string_view one, std::string_view other) {
  if (one == other || !one.starts_with(isSketch) || !other.starts_with(isSketch))
    return one == other;
  const std::vector<std::string_view> ones = jointsOf(one), others = jointsOf(other);
  std::vector<std::string_view> all;
  std::ranges::set_union(ones, others, std::back_inserter(all));
  all.resize(std::min(all.size(), mostChosen));  // one may have joints behind them that it left out
  const auto isShared = [&](std::string_view joint) {
    return std::ranges::binary_search(ones, joint) && std::ranges::binary_search(others, joint);
  };
  return 2 * std::ranges::count_if(all, isShared) >= std::ssize(all);
}

}  // namespace quandel
