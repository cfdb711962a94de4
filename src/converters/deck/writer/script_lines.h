// script_lines.h: statements of the load-combination script.
#pragma once
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

void putCombinationObject(std::string_view name);
void putCase(std::string_view object, std::string_view loadCase, float factor);
// In ten columns: four decimals, or more where the factor needs them.
std::string scriptFactor(float factor);

// A load case whose wave stands in all positions has a load condition for each: its name and "_1",
// "_2" ... Answers their number; -1 when the load case has one condition under its plain name.
int wavePositions(const DeckModel& model, int loadCase);
std::string positionName(std::string_view name, int position);

}  // namespace quandel::deck
