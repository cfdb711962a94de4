/*
 * Writes single statements of the combination script and works out the texts and counts they need.
 * putCase has its factor formatted by scriptFactor, which reads its attempts back to judge them.
 * wavePositions tells whether a load case has one condition or several, and positionName spells
 * the name of one of them.
 */
#include "converters/deck/writer/script_lines.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <utility>

#include "converters/deck/run_state.h"
#include "platform/io_status.h"
#include "platform/number_editing.h"

namespace quandel::deck {

void putCombinationObject(std::string_view name) {
  put(Output::combinations,
      std::string(name) + "  = LoadCombination(" + CONVERSIONRUN.ANALYSISNAME + ");");
}

void putCase(std::string_view object, std::string_view loadCase, float factor) {
  put(Output::combinations, std::string(object) + ".addCase(" + std::string(loadCase) + "," +
                                scriptFactor(factor) + ");");
}

// Four decimals are tried first, then more. Fewer come last, for numbers whose whole part needs
// the columns: 123456.5 is too wide with four and fits as 123456.500.
std::string scriptFactor(float factor) {
  constexpr int width = 10;
  constexpr double rounding = 2.0E-6;  // products of factors have no more digits
  const auto errorOf = [&](const std::string& columns) {
    double written = 0;
    // Asterisks stand for a number that didn't fit; such a text loses against one that can be
    // read.
    if (columns.find('*') != columns.npos || readReal(columns, written) != ioSuccess)
      return std::numeric_limits<double>::infinity();
    return std::abs(written - factor);
  };
  std::string best;
  for (const int decimals : {4, 5, 6, 7, 8, 3, 2, 1}) {
    std::string columns = fixedColumns(factor, width, decimals);
    const double error = errorOf(columns);
    if (error <= rounding * std::abs(factor)) return columns;
    if (best.empty() || error < errorOf(best)) best = std::move(columns);
  }
  // Of very small and very large ones an exponent leaves more digits.
  for (int decimals = 5; decimals >= 2; --decimals) {
    std::string columns = exponentColumns(factor, width, decimals, 1);
    if (errorOf(columns) < errorOf(best)) best = std::move(columns);
  }
  return best;
}

int wavePositions(const DeckModel& model, int loadCase) {
  if (loadCase < 1 || loadCase > model.LOADCASES.size()) return -1;
  const WaveCard& wave = model.LOADCASES(loadCase).wave;
  if (!wave.accepted || wave.criterion != 0) return -1;
  constexpr float most = 10000;  // of steps: the deck has four columns for them
  // A count of 0 or less gives 0, which is not the -1 above: the wave has positions, but there are
  // none of them.
  return std::clamp(wave.stepCount, 0.0F, most);
}

std::string positionName(std::string_view name, int position) {
  return std::string(name) + "_" + std::to_string(position);
}

}  // namespace quandel::deck
