#include "converters/deck/writer/seastate_cards.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/number_editing.h"

namespace quandel::deck {

std::string numberColumns(double value, int width, int decimals) {
  for (; decimals >= 0; --decimals) {
    const std::string columns = fixedColumns(value, width, decimals);
    if (columns.find('*') == std::string::npos) return columns;
  }
  const std::string columns = fixedColumns(value, width + 1, 0);
  return columns.ends_with('.') ? columns.substr(0, width) : columns.substr(1);
}

std::string factorColumns(float factor) {
  constexpr int width = 5, mostDecimals = 4;
  constexpr double rounding = 0.001;  // of the last decimal
  int decimals = 2;
  double scaled = 100.0 * factor;
  for (; decimals < mostDecimals && std::abs(scaled - std::round(scaled)) > rounding; ++decimals) {
    scaled *= 10;
  }
  const std::string columns = numberColumns(factor, width, decimals);
  return columns.starts_with("0.") ? " " + columns.substr(1) : columns;
}

std::string directionColumns(float degrees) {
  return numberColumns(degrees, 5, degrees == std::trunc(degrees) ? 0 : 2);
}

std::string namesOfCases(const DeckModel& MODEL, const std::vector<int>& NUMBERS) {
  std::string names;
  for (const int number : NUMBERS) {
    const bool hasName = number <= MODEL.LCNAMES.size();
    names +=
        (names.empty() ? " " : ", ") +
        (hasName ? std::string(trimmedBoth(MODEL.LCNAMES(number).view())) : std::to_string(number));
  }
  return names;
}

namespace {

// Waves, currents and buoyancy act through the density of the water.
void nameMissingDensity(const DeckModel& model) {
  if (model.SEADENS > 0) return;
  const bool hasBuoyancy = !CONVERSIONRUN.ALLDRY && model.WATERDEPTH > 0;
  const bool isNeeded = std::ranges::any_of(model.LOADCASES, [&](const LoadCase& one) {
    return one.wave.accepted || !one.current.points.empty() || (one.dead.given && hasBuoyancy);
  });
  if (!isNeeded) return;
  nameLeftOut(Output::log, {"Warning: The LDOPT card gives no density of the water. Breka finds no "
                            "loads of waves, currents and buoyancy."});
}

// A wave with a depth of its own is named by it.
void nameMissingDepth(const DeckModel& model) {
  if (model.WATERDEPTH > 0) return;
  const bool isNeeded = std::ranges::any_of(model.LOADCASES, [](const LoadCase& one) {
    return one.wave.accepted ? one.wave.depth == 0 : !one.current.points.empty();
  });
  if (!isNeeded) return;
  nameLeftOut(Output::log, {"Warning: The LDOPT card gives no water depth. Breka finds no loads of "
                            "waves and currents."});
}

}  // namespace

void tellWaveLoads(const DeckModel& MODEL, std::string_view FILES) {
  constexpr std::size_t mostNames = 10;
  const bool hasBuoyancy = !CONVERSIONRUN.ALLDRY && MODEL.WATERDEPTH > 0;
  std::vector<int> numbers;
  for (int number = 1; number <= MODEL.LOADCASES.size(); ++number) {
    const LoadCase& one = MODEL.LOADCASES(number);
    const bool isInFiles = one.wave.accepted || one.wind || !one.current.points.empty() ||
                           (one.dead.given && hasBuoyancy && !CONVERSIONRUN.isStrucad);
    if (isInFiles) numbers.push_back(number);
  }
  const std::size_t count = numbers.size();
  if (count == 0 && MODEL.LCOMBLIST.empty()) return;
  say(asText, " READ and WRITE don't carry what stands in the {} alone:", FILES);
  if (count > 0) {
    numbers.resize(std::min(count, mostNames));
    const std::string others =
        count > mostNames ? " and " + std::to_string(count - mostNames) + " more" : "";
    say(asText, {" - waves, current, wind and buoyancy of load case(s){}{}"},
        namesOfCases(MODEL, numbers), others);
  }
  if (!MODEL.LCOMBLIST.empty()) say(asText, " - {} combination(s)", MODEL.LCOMBLIST.size());
}

void putLoadHead(const DeckModel& MODEL) {
  nameMissingDensity(MODEL);
  nameMissingDepth(MODEL);
  put(Output::waveLoad, "C    " + std::string(33, '-'));
  put(Output::waveLoad, "LOAD   ");
  put(Output::waveLoad, "C      ");
  put(Output::waveLoad, "MOMT      " + numberColumns(0, 10, 2) + numberColumns(0, 10, 2) +
                            numberColumns(MODEL.MUDLINEZ * MODEL.LENFAC, 10, 2));
}

void putSea(const SeaCard& card) {
  const std::string unused(10, ' '), step = numberColumns(card.crestStep, 10, 3);
  put(Output::waveLoad,
      "SEA       " + numberColumns(card.loadCase, 5, 0) + numberColumns(card.theory, 5, 2) +
          numberColumns(card.height, 10, 3) + numberColumns(card.period, 10, 3) +
          numberColumns(card.crestStart, 10, 3) + (card.byTime ? step + unused : unused + step) +
          numberColumns(card.byTime ? card.stepCount : -card.stepCount, 10, 0));
}

bool losesDepth(const DeckModel& MODEL, float depth, float mudline) {
  constexpr float rounding = 1;  // mm
  const bool isOtherDepth = depth > 0 && std::abs(depth - MODEL.WATERDEPTH) > rounding;
  const bool isOtherMudline = mudline != 0 && std::abs(mudline - MODEL.MUDLINEZ) > rounding;
  return (CONVERSIONRUN.MULTIDEPTH == 0 && isOtherDepth) || isOtherMudline;
}

double waveLengthOf(double PERIOD, double DEPTH, double GRAVITY) {
  constexpr double pi = std::numbers::pi;
  if (!(PERIOD > 0)) return 0;
  const double inDeepWater = GRAVITY * PERIOD * PERIOD / (2 * pi);
  // y tanh y = x, where y is 2 pi times depth over length, and x the same for deep water.
  const double x = 2 * pi * DEPTH / inDeepWater;
  if (!(x > 0)) return inDeepWater;
  double y = x / std::sqrt(std::tanh(x));
  for (int step = 0; step < 10; ++step) {
    const double t = std::tanh(y);
    y -= (y * t - x) / (t + y * (1 - t * t));
  }
  return 2 * pi * DEPTH / y;
}

double wavePeriodOf(double LENGTH, double DEPTH, double GRAVITY) {
  const double number = 2 * std::numbers::pi / LENGTH;
  return 2 * std::numbers::pi / std::sqrt(GRAVITY * number * std::tanh(number * DEPTH));
}

bool seaCardOf(const DeckModel& MODEL, int loadCase, SeaCard& card) {
  enum CrestUnit { length = 1, degrees, time };
  const WaveCard& wave = MODEL.LOADCASES(loadCase).wave;
  if (losesDepth(MODEL, wave.depth, wave.mudline)) {
    nameLeftOut(Output::log,
                {"Warning: The water depth and mudline of a WAVE card are not converted, those of "
                 "LDOPT hold: ",
                 "Loadcase: " + integerColumns(loadCase, 4)});
  }
  card = {loadCase,       wave.theory,           static_cast<float>(wave.height * MODEL.LENFAC),
          wave.period,    wave.crestStart,       wave.crestStep,
          wave.stepCount, wave.crestUnit == time};
  const double depth = wave.depth > 0 ? wave.depth : MODEL.WATERDEPTH;
  if (wave.length > 0) card.period = wavePeriodOf(wave.length, depth, MODEL.GRAVACC);
  const double waveLength =
      wave.length > 0 ? wave.length : waveLengthOf(wave.period, depth, MODEL.GRAVACC);
  if (wave.crestUnit == length && waveLength > 0) {
    card.crestStart *= 360 / waveLength;
    card.crestStep *= 360 / waveLength;
    return true;
  }
  if (wave.crestUnit == degrees || wave.crestUnit == time) return true;
  sayLeftOut(messages::crestNotUnderstood);
  return false;
}

}  // namespace quandel::deck
