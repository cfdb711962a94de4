/*
 * Lays out the fixed columns that the element cards of the wave-load input share. Three fields of
 * ten columns name the elements, elementCard() puts the name and the superelement around them, and
 * the data of the card starts at column 51.
 */
#include "converters/deck/writer/wave_load_runs.h"

#include <numeric>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/seastate_cards.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr int width = 10;

std::string column(int number, bool withPoint) {
  return withPoint ? fixedColumns(number, width, 0) : integerColumns(number, width);
}

}  // namespace

std::string elementColumns(int first, int last, bool withPoint) {
  if (first != last) return rangeColumns(first, last, withPoint);
  // Two blank fields keep the width at 30, so the superelement stays in columns 42 to 45.
  return column(first, withPoint) + std::string(2 * width, ' ');
}

std::string rangeColumns(int first, int last, bool withPoint) {
  return column(first, withPoint) + column(last, withPoint) + column(1, withPoint);
}

std::string elementCard(std::string_view name, std::string_view elements) {
  return padded(name, width) + std::string(elements) + " " +
         numberColumns(CONVERSIONRUN.superelement, 4, 0) + "     ";
}

std::array<float, 6> inCardOrder(const HydroCoefficients& c) {
  // The three drags go before the three inertias.
  return {c.normalDrag1,    c.axialDrag,    c.normalDrag2,
          c.normalInertia1, c.axialInertia, c.normalInertia2};
}

std::string coefficientColumns(const std::array<float, 6>& inOrder, int decimals) {
  std::string columns;
  // Full fields stand without a blank between them: 0.7 and 1 with three decimals give 0.7001.000.
  for (const float value : inOrder) columns += numberColumns(value, 5, decimals);
  return columns;
}

}  // namespace quandel::deck
