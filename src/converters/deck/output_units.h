// output_units.h: the units of the written model and the factors to them.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Whether the answers (1 to 4: mm, m, ft, in; 1 to 3: N, kN, kip) belong to one system; reports
// message 2 when not.
bool outputUnitsAgree(int lengthUnit, int forceUnit);
// Sets LENFAC, FORCEFAC, DENSFAC and TEMPFAC (`temperatureUnit` 3: Fahrenheit); -1 after message 7.
[[nodiscard]] int setOutputFactors(DeckModel& model, int lengthUnit, int forceUnit,
                                   int temperatureUnit = 1);

}  // namespace quandel::deck
