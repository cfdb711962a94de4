// wave_load_runs.h: the wave-load input names neighbouring elements with the same data on one card.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

template <class Data>
struct ElementRun {
  int first = 0, last = 0;
  Data data{};
};

// The open run of one card kind. Elements come in ascending order; those without data are not
// given.
template <class Data>
class ElementRuns {
 public:
  // Answers the run that ended, which is to be written, when the element does not continue it.
  std::optional<ElementRun<Data>> add(int element, const Data& data) {
    if (open_ && open_->last + 1 == element && open_->data == data) {
      open_->last = element;
      return std::nullopt;
    }
    return std::exchange(open_, ElementRun<Data>{element, element, data});
  }
  std::optional<ElementRun<Data>> end() { return std::exchange(open_, std::nullopt); }

 private:
  std::optional<ElementRun<Data>> open_;
};

// Columns 11-40 of a card: one element and 20 blanks, or the first, the last and the step 1. SACS
// runs write the numbers with a point, StruCAD*3D runs without.
std::string elementColumns(int first, int last, bool withPoint = true);
std::string rangeColumns(int first, int last, bool withPoint = true);  // never one element alone

// Columns 1-50 of a card for elements: its name, theirs, and the superelement.
std::string elementCard(std::string_view name, std::string_view elements);

// The six values in the order of the cards: normal drag 1, axial drag, normal drag 2, then inertia.
std::array<float, 6> inCardOrder(const HydroCoefficients& coefficients);
// They side by side on a card, in 5 columns each.
std::string coefficientColumns(const std::array<float, 6>& inOrder, int decimals);

}  // namespace quandel::deck
