#include "operations/create/point_layouts.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "foundation/messages/message_library.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_definitions.h"
#include "kiftool/result_records.h"

namespace quandel {
namespace {

// But for a ten thousandth of the largest.
bool areEqual(std::span<const float> some, std::span<const float> others) {
  if (some.size() != others.size()) return false;
  if (some.empty()) return true;
  const auto [least, most] = std::ranges::minmax(some);
  const float rounding = 0.0001F * std::max(std::abs(least), std::abs(most));
  return std::ranges::equal(some, others,
                            [&](float a, float b) { return std::abs(a - b) <= rounding; });
}

bool haveSamePlaces(const PointLayout& one, const PointLayout& other) {
  return areEqual(one.places, other.places);
}

bool haveSameAxes(const PointLayout& one, const PointLayout& other) {
  // Without axes the results stand along those that TRANSFORM turns from.
  constexpr std::array<float, 9> usual = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  const auto at = [&](const PointLayout& layout, std::size_t point) -> const auto& {
    if (layout.axes.empty()) return usual;
    return layout.axes[std::min(point, layout.axes.size() - 1)];
  };
  const std::size_t systems = std::max(one.axes.size(), other.axes.size());
  for (std::size_t point = 0; point < systems; ++point) {
    if (!areEqual(at(one, point), at(other, point))) return false;
  }
  return true;
}

}  // namespace

const PointLayout* PointLayouts::find(int number) {
  const auto [layout, isNew] = known_.try_emplace(number);
  if (isNew) {
    constexpr int widestGrid = 100;
    ResultPoints grid;
    grid.ND2 = widestGrid;
    if (KIFDPT(element_, number, grid) == 0) {
      RDPOINTS record;
      (void)RecordReader().fetch(record, {number, element_});  // it was read just now
      layout->second = {grid.N6, grid.ND1, grid.N5, std::move(grid.COORD), std::move(record.axes)};
    }
  }
  return layout->second.points > 0 ? &layout->second : nullptr;
}

template <class Compare>
bool PointLayouts::agree(Compare areSame) const {
  const PointLayout* first = nullptr;
  for (const auto& [number, layout] : known_) {
    if (layout.points < 1) continue;
    if (first != nullptr && !areSame(*first, layout)) return false;
    first = &layout;
  }
  return true;
}
bool PointLayouts::placesAgree() const { return agree(haveSamePlaces); }
bool PointLayouts::axesAgree() const { return agree(haveSameAxes); }

bool NodeAxes::agree() const {
  if (!hasOwn_ || !hasGlobal_) return true;
  BNDOF directions;
  if (RecordReader().fetch(directions, {node_}) != 0) return true;
  return directions.translationAxes == 0 && directions.rotationAxes == 0;
}

void tellOtherPlaces(int element) {
  say(asLost(1),
      {"WARNING: ELEMENT $$$$$$$$ HAS OTHER RESULT POINTS IN SOME RESULT CASES.",
       "A POINT IN THE FILE STANDS FOR SEVERAL PLACES."},
      element);
}

void tellOtherAxes(std::string_view part, int number) {
  say(asLost(1),
      {"WARNING: THE RESULTS OF {} $$$$$$$$ STAND ALONG OTHER AXES IN SOME RESULT CASES.",
       "ITS VALUES IN THE FILE CAN'T BE COMPARED WITH EACH OTHER."},
      part, number);
}

}  // namespace quandel
