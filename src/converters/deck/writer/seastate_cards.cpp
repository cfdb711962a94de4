/*
 * Formats cards of the load block and converts a wave of the deck into the values of a SEA card.
 * The column functions fit numbers into fixed widths, and the cards are put together from their
 * texts. seaCardOf fills a SeaCard, using the two formulas of the linear wave to change between
 * period and length, and putSea writes it. Warnings and wave values take WATERDEPTH as it stands
 * in the model at the time of the call.
 */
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
  // Gives up one decimal at a time until the text has no asterisks: 112.5 in five columns is too
  // wide as 112.50 and fits with one decimal.
  for (; decimals >= 0; --decimals) {
    const std::string columns = fixedColumns(value, width, decimals);
    if (columns.find('*') == std::string::npos) return columns;
  }
  // Now only the point is left to save: 12345 for five columns is made in six, with a point at the
  // end that is then dropped. A number too wide even for that stays asterisks, cut to the width.
  const std::string columns = fixedColumns(value, width + 1, 0);
  return columns.ends_with('.') ? columns.substr(0, width) : columns.substr(1);
}

std::string factorColumns(float factor) {
  constexpr int width = 5, mostDecimals = 4;
  constexpr double rounding = 0.001;  // of the last decimal
  int decimals = 2;
  double scaled = 100.0 * factor;
  // Looks for the first power of ten that makes the factor whole: 0.865 gives 86.5, then 865, so
  // it has three decimals. The tolerance absorbs the rounding of a float.
  for (; decimals < mostDecimals && std::abs(scaled - std::round(scaled)) > rounding; ++decimals) {
    scaled *= 10;
  }
  const std::string columns = numberColumns(factor, width, decimals);
  // A zero in the first column gives way to a blank.
  return columns.starts_with("0.") ? " " + columns.substr(1) : columns;
}

std::string directionColumns(float degrees) {
  return numberColumns(degrees, 5, degrees == std::trunc(degrees) ? 0 : 2);
}

std::string namesOfCases(const DeckModel& model, const std::vector<int>& numbers) {
  std::string names;
  for (const int number : numbers) {
    // A number beyond the list of names stands for itself.
    const bool hasName = number <= model.LCNAMES.size();
    names +=
        (names.empty() ? " " : ", ") +
        (hasName ? std::string(trimmedBoth(model.LCNAMES(number).view())) : std::to_string(number));
  }
  return names;
}

namespace {

// Waves, currents and buoyancy act through the density of the water.
void nameMissingDensity(const DeckModel& model) {
  if (model.SEADENS > 0) return;
  // ALLDRY rules out buoyancy whatever the depth is.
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
    // A load case with a wave is judged by the wave alone; its current is not looked at.
    return one.wave.accepted ? one.wave.depth == 0 : !one.current.points.empty();
  });
  if (!isNeeded) return;
  nameLeftOut(Output::log, {"Warning: The LDOPT card gives no water depth. Breka finds no loads of "
                            "waves and currents."});
}

}  // namespace

void tellWaveLoads(const DeckModel& model, std::string_view files) {
  constexpr std::size_t mostNames = 10;
  const bool hasBuoyancy = !CONVERSIONRUN.ALLDRY && model.WATERDEPTH > 0;
  std::vector<int> numbers;
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    const LoadCase& one = model.LOADCASES(number);
    // Dead load counts only through its buoyancy, and not when isStrucad is set.
    const bool isInFiles = one.wave.accepted || one.wind || !one.current.points.empty() ||
                           (one.dead.given && hasBuoyancy && !CONVERSIONRUN.isStrucad);
    if (isInFiles) numbers.push_back(number);
  }
  // Taken before the list is cut: 13 load cases give ten names and " and 3 more".
  const std::size_t count = numbers.size();
  if (count == 0 && model.LCOMBLIST.empty()) return;
  say(asText, " READ and WRITE don't carry what stands in the {} alone:", files);
  if (count > 0) {
    numbers.resize(std::min(count, mostNames));
    const std::string others =
        count > mostNames ? " and " + std::to_string(count - mostNames) + " more" : "";
    say(asText, {" - waves, current, wind and buoyancy of load case(s){}{}"},
        namesOfCases(model, numbers), others);
  }
  if (!model.LCOMBLIST.empty()) say(asText, " - {} combination(s)", model.LCOMBLIST.size());
}

void putLoadHead(const DeckModel& model) {
  nameMissingDensity(model);
  nameMissingDepth(model);
  put(Output::waveLoad, "C    " + std::string(33, '-'));
  put(Output::waveLoad, "LOAD   ");
  put(Output::waveLoad, "C      ");
  put(Output::waveLoad, "MOMT      " + numberColumns(0, 10, 2) + numberColumns(0, 10, 2) +
                            numberColumns(model.MUDLINEZ * model.LENFAC, 10, 2));
}

void putSea(const SeaCard& card) {
  // The step goes into one of two neighbouring fields, the first for seconds and the second for
  // degrees, and the other stays blank. The sign of the count differs too: seconds keep it,
  // degrees turn it.
  const std::string unused(10, ' '), step = numberColumns(card.crestStep, 10, 3);
  put(Output::waveLoad,
      "SEA       " + numberColumns(card.loadCase, 5, 0) + numberColumns(card.theory, 5, 2) +
          numberColumns(card.height, 10, 3) + numberColumns(card.period, 10, 3) +
          numberColumns(card.crestStart, 10, 3) + (card.byTime ? step + unused : unused + step) +
          numberColumns(card.byTime ? card.stepCount : -card.stepCount, 10, 0));
}

bool losesDepth(const DeckModel& model, float depth, float mudline) {
  constexpr float rounding = 1;  // mm
  const bool isOtherDepth = depth > 0 && std::abs(depth - model.WATERDEPTH) > rounding;
  const bool isOtherMudline = mudline != 0 && std::abs(mudline - model.MUDLINEZ) > rounding;
  // MULTIDEPTH lets a wave have another depth, but the load head holds a single mudline, so a
  // different mudline is lost either way.
  return (CONVERSIONRUN.MULTIDEPTH == 0 && isOtherDepth) || isOtherMudline;
}

double waveLengthOf(double period, double depth, double gravity) {
  constexpr double pi = std::numbers::pi;
  // Put this way round, the test also catches a period that is not a number.
  if (!(period > 0)) return 0;
  const double inDeepWater = gravity * period * period / (2 * pi);
  // y tanh y = x, where y is 2 pi times depth over length, and x the same for deep water.
  const double x = 2 * pi * depth / inDeepWater;
  // With a depth of 0 the first guess below would be 0 divided by 0; the length in deep water is
  // the answer instead.
  if (!(x > 0)) return inDeepWater;
  double y = x / std::sqrt(std::tanh(x));
  for (int step = 0; step < 10; ++step) {
    const double t = std::tanh(y);
    // Newton's step: the divisor is the derivative of y tanh y. For 10 s, 20000 mm of water and a
    // gravity of 9810 mm/s2, x is 0.805 and y settles near 1.037, which makes the length about
    // 121000 mm.
    y -= (y * t - x) / (t + y * (1 - t * t));
  }
  return 2 * pi * depth / y;
}

double wavePeriodOf(double length, double depth, double gravity) {
  // The length must be above 0; seaCardOf calls this only then.
  const double number = 2 * std::numbers::pi / length;
  return 2 * std::numbers::pi / std::sqrt(gravity * number * std::tanh(number * depth));
}

bool seaCardOf(const DeckModel& model, int loadCase, SeaCard& card) {
  enum CrestUnit { length = 1, degrees, time };
  const WaveCard& wave = model.LOADCASES(loadCase).wave;
  if (losesDepth(model, wave.depth, wave.mudline)) {
    nameLeftOut(Output::log,
                {"Warning: The water depth and mudline of a WAVE card are not converted, those of "
                 "LDOPT hold: ",
                 "Loadcase: " + integerColumns(loadCase, 4)});
  }
  // The height is already in the unit of the output here. Crest values are still as the deck gives
  // them, and those measured as lengths are converted further down.
  card = {loadCase,       wave.theory,           static_cast<float>(wave.height * model.LENFAC),
          wave.period,    wave.crestStart,       wave.crestStep,
          wave.stepCount, wave.crestUnit == time};
  const double depth = wave.depth > 0 ? wave.depth : model.WATERDEPTH;
  // A SEA card has a field for the period and none for the length, so a given length replaces the
  // period.
  if (wave.length > 0) card.period = wavePeriodOf(wave.length, depth, model.GRAVACC);
  const double waveLength =
      wave.length > 0 ? wave.length : waveLengthOf(wave.period, depth, model.GRAVACC);
  if (wave.crestUnit == length && waveLength > 0) {
    // A whole wave is 360 degrees: with a length of 120000 mm, a step of 10000 mm becomes 30
    // degrees.
    card.crestStart *= 360 / waveLength;
    card.crestStep *= 360 / waveLength;
    return true;
  }
  // These need no conversion. Crest positions given as lengths get past this line too when no wave
  // length could be found, and end with the message.
  if (wave.crestUnit == degrees || wave.crestUnit == time) return true;
  sayLeftOut(messages::crestNotUnderstood);
  return false;
}

}  // namespace quandel::deck
