/*
 * Compares the result points and axes that one element or node has in several result cases, to
 * find out whether its values can stand under one number. PointLayouts::find reads a layout once
 * and keeps it in known_; placesAgree and axesAgree look just at what is kept, so the layouts in
 * question must be found first. NodeAxes likewise needs its add calls before agree. The two
 * functions at the end tell the user about a disagreement.
 */
#include "operations/create/point_layouts.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>

#include "foundation/elements/result_components.h"
#include "foundation/messages/message_library.h"
#include "kiftool/model_records.h"
#include "kiftool/record_reader.h"
#include "kiftool/result_definitions.h"
#include "kiftool/result_records.h"
#include "operations/create/stress_measures.h"

namespace quandel {
namespace {

// A ten thousandth of the largest.
float roundingOf(std::span<const float> numbers) {
  // minmax must not be called on an empty range.
  if (numbers.empty()) return 0;
  const auto [least, most] = std::ranges::minmax(numbers);
  // With 2000 as the largest size, numbers up to 0.2 apart count as equal.
  return 0.0001F * std::max(std::abs(least), std::abs(most));
}
bool areEqual(std::span<const float> some, std::span<const float> others, float rounding) {
  return std::ranges::equal(some, others,
                            [&](float a, float b) { return std::abs(a - b) <= rounding; });
}
bool areEqual(std::span<const float> some, std::span<const float> others) {
  return areEqual(some, others, roundingOf(some));
}

bool haveSamePlaces(const PointLayout& one, const PointLayout& other, int point) {
  constexpr std::size_t size = 3;
  // Points count from 1: point 2 takes three numbers from index 3 on. A point that one layout
  // lacks leaves a shorter or empty range, and empty ranges agree.
  const std::size_t both = std::min(one.places.size(), other.places.size()),
                    first = point > 0 ? std::min(size * (point - 1), both) : 0,
                    count = point > 0 ? std::min(size, both - first) : both;
  // The rounding comes from all places of the layout, so a point near the origin is not held to a
  // far smaller tolerance than the others.
  return areEqual(std::span(one.places).subspan(first, count),
                  std::span(other.places).subspan(first, count), roundingOf(one.places));
}

using Axes = std::array<float, 9>;  // three unit vectors

// How much of each part of a tensor a component along some axes has. SLOT: as STRMAP answers it.
Axes partsOfTensor(const Axes& axes, int slot) {
  constexpr std::array<std::pair<int, int>, 6> places = {
      {{0, 0}, {1, 1}, {2, 2}, {0, 1}, {0, 2}, {1, 2}}};
  const auto [row, column] = places[slot - 1];
  Axes parts{};
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::size_t x = i / 3, y = i % 3;
    // The sum of both orders makes the parts symmetric, and turning an axis to its opposite leaves
    // a normal component unchanged. For slot 3 with its axis along z just the last part is set, to
    // 2, however the other two axes are turned.
    parts[i] = axes[3 * row + x] * axes[3 * column + y] + axes[3 * row + y] * axes[3 * column + x];
  }
  return parts;
}

// SLOT: of a component of a tensor; else all axes matter.
bool haveSameAxes(const PointLayout& one, const PointLayout& other, std::optional<int> slot) {
  // Without axes the results stand along those that TRANSFORM turns from.
  constexpr Axes usual = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  const auto at = [&](const PointLayout& layout, std::size_t point) {
    const Axes& axes =
        layout.axes.empty() ? usual : layout.axes[std::min(point, layout.axes.size() - 1)];
    return slot ? partsOfTensor(axes, *slot) : axes;
  };
  const std::size_t systems = std::max(one.axes.size(), other.axes.size());
  for (std::size_t point = 0; point < systems; ++point) {
    if (!areEqual(at(one, point), at(other, point))) return false;
  }
  return true;
}

}  // namespace

const PointLayout* PointLayouts::find(int number) {
  // A layout that can't be read stays here with 0 points, so it is neither read nor reported
  // again. Pointers handed out stay valid, because a map does not move its entries.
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
    // Moves on, so each layout is compared with the one before it by number, not with the lowest.
    first = &layout;
  }
  return true;
}
bool PointLayouts::placesAgree(int point) const {
  return agree([&](const PointLayout& one, const PointLayout& other) {
    return haveSamePlaces(one, other, point);
  });
}
bool PointLayouts::axesAgree(int componentType, int component) const {
  constexpr int stress = 4, strain = 5;
  // An invariant has the same value along any axes.
  if (componentType == stress && isInvariantStress(component)) return true;
  std::optional<int> slot;
  if (componentType == stress || componentType == strain) {
    int used = 0;
    std::vector<int> map;
    (void)STRMAP({&component, 1}, used, map);
    // Without a slot all three axes have to match.
    if (used > 0) slot = map.front();
  }
  return agree([&](const PointLayout& one, const PointLayout& other) {
    return haveSameAxes(one, other, slot);
  });
}

bool NodeAxes::agree(int component) const {
  // Just one kind in all cases leaves nothing to compare.
  if (!hasOwn_ || !hasGlobal_) return true;
  RecordReader reader;
  BNDOF directions;
  if (reader.fetch(directions, {node_}) != 0) return true;
  constexpr int firstRotation = 4;
  const int axes = component < firstRotation ? directions.translationAxes : directions.rotationAxes;
  if (axes == 0) return true;
  BNTRCOS own;
  // The node names axes of its own that can't be read, so they are not taken for the global ones.
  if (reader.fetch(own, {axes}) != 0) return false;
  // Translations 1 to 3 and rotations 4 to 6 both become axes 0 to 2. Component 5 gives axis 1, so
  // cosines 1, 4 and 7 are compared with 0, 1, 0.
  const int axis = (component - 1) % 3;
  std::array<float, 3> global{}, local{};
  global[axis] = 1;
  for (int part = 0; part < 3; ++part) local[part] = own.cosines[3 * part + axis];
  return areEqual(global, local);
}

void tellOtherPlaces(int element) {
  say(asLost(1),
      {"WARNING: ELEMENT $$$$$$$$ HAS OTHER RESULT POINTS IN SOME RESULT CASES.",
       "A POINT IN THE FILE STANDS FOR SEVERAL PLACES."},
      element);
}

void tellOtherAxes(std::string_view part, int number) {
  // PART fills the braces and the number the dollar signs, so the arguments follow the order in
  // the text.
  say(asLost(1),
      {"WARNING: THE RESULTS OF {} $$$$$$$$ STAND ALONG OTHER AXES",
       "IN SOME RESULT CASES. ITS VALUES IN THE FILE CAN'T BE COMPARED WITH EACH OTHER."},
      part, number);
}

}  // namespace quandel
