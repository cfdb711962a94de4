#include "operations/create/point_layouts.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/messages/message_library.h"
#include "kiftool/result_definitions.h"
#include "workspace/run_outcome.h"

namespace quandel {
namespace {

bool haveSamePlaces(const PointLayout& one, const PointLayout& other) {
  if (one.places.size() != other.places.size()) return false;
  if (one.places.empty()) return true;
  const auto [least, most] = std::ranges::minmax(one.places);
  const float rounding = 0.0001F * std::max(std::abs(least), std::abs(most));
  return std::ranges::equal(one.places, other.places,
                            [&](float a, float b) { return std::abs(a - b) <= rounding; });
}

}  // namespace

const PointLayout* PointLayouts::find(int number) {
  const auto [layout, isNew] = known_.try_emplace(number);
  if (isNew) {
    constexpr int widestGrid = 100;
    ResultPoints grid;
    grid.ND2 = widestGrid;
    if (KIFDPT(element_, number, grid) == 0)
      layout->second = {grid.N6, grid.ND1, grid.N5, std::move(grid.COORD)};
  }
  return layout->second.points > 0 ? &layout->second : nullptr;
}

bool PointLayouts::agree() const {
  const PointLayout* first = nullptr;
  for (const auto& [number, layout] : known_) {
    if (layout.points < 1) continue;
    if (first != nullptr && !haveSamePlaces(*first, layout)) return false;
    first = &layout;
  }
  return true;
}

void tellOtherPlaces(int element) {
  say(asWarning,
      {"WARNING: ELEMENT $$$$$$$$ HAS OTHER RESULT POINTS IN SOME RESULT CASES.",
       "A POINT IN THE FILE STANDS FOR SEVERAL PLACES."},
      element);
  noteFailedCommand();
}

}  // namespace quandel
