/*
 * Turns numeric answers about units into the model's output factors. Both functions first replace
 * an answer out of range by mm or N. outputUnitsAgree only reports a mixed pair, while
 * setOutputFactors writes to the model and fails for a pair without a density factor.
 */
#include "converters/deck/output_units.h"

#include "converters/deck/conversion_messages.h"

namespace quandel::deck {

namespace {

enum Length { millimetre = 1, metre, foot, inch };
enum Force { newton = 1, kilonewton, kip };

constexpr int lengthOf(int answer) {
  return answer >= metre && answer <= inch ? answer : millimetre;
}
constexpr int forceOf(int answer) {
  return answer == kilonewton || answer == kip ? answer : newton;
}

// The enum values are the places in these arrays, so their order must match; place 0 is never
// read.
constexpr double lengthFactors[] = {0, 1.0, 0.001, 0.0032808399, 0.039370079};
constexpr double forceFactors[] = {0, 1.0, 0.001, 0.000224809};

struct DensityFactor {
  int force, length;
  double factor;
};
// Steel of 7.85E-9 t/mm3 becomes 7850 with N and m, 7.85 with kN and m.
constexpr DensityFactor densityFactors[] = {
    {newton, millimetre, 1.0},  {newton, metre, 1.0E12}, {kilonewton, millimetre, 0.001},
    {kilonewton, metre, 1.0E9}, {kip, foot, 1936300.0},  {kip, inch, 93.631},
};

}  // namespace

bool outputUnitsAgree(int lengthUnit, int forceUnit) {
  const bool englishLength = lengthOf(lengthUnit) >= foot;
  const bool englishForce = forceOf(forceUnit) == kip;
  if (englishLength == englishForce) return true;
  SACSMSG(messages::mixedUnits);
  return false;
}

int setOutputFactors(DeckModel& model, int lengthUnit, int forceUnit, int temperatureUnit) {
  const int length = lengthOf(lengthUnit), force = forceOf(forceUnit);
  model.LENFAC = lengthFactors[length];
  model.FORCEFAC = forceFactors[force];
  constexpr int fahrenheit = 3;
  model.TEMPFAC = temperatureUnit == fahrenheit ? 5.0 / 9.0 : 1.0;
  // A pair that outputUnitsAgree accepts has a row here. For others, such as N with ft, DENSFAC
  // keeps its value though the other factors are already set.
  for (const DensityFactor& row : densityFactors) {
    if (row.force != force || row.length != length) continue;
    model.DENSFAC = row.factor;
    return 0;
  }
  SACSMSG(messages::unsupportedUnitPair);
  return -1;
}

}  // namespace quandel::deck
