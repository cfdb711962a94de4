// seastate_cards.h: cards of the wave-load input's load block that both kinds of deck write.
#pragma once
#include <string>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// A number in its columns; one that is too wide has fewer decimals, or no point.
std::string numberColumns(double value, int width, int decimals);

// A factor in five columns, with as many decimals as it has and they hold: " 1.00", " .865".
std::string factorColumns(float factor);

// The direction of a wave: whole degrees have no decimals.
std::string directionColumns(float degrees);

// " 1, 2, STRM": those whose card is lost in the majority of the others.
std::string namesOfCases(const DeckModel& model, const std::vector<int>& numbers);

// Says which load cases have loads that are in the files for the wave-load program alone.
void tellWaveLoads(const DeckModel& model, std::string_view files);

// The head of the load block, up to the mudline.
void putLoadHead(const DeckModel& model);

// Whether the sea is written with another water depth or mudline than a card gives: those of LDOPT.
bool losesDepth(const DeckModel& model, float depth, float mudline);

struct SeaCard {
  int loadCase = 0;
  float theory = 9, height = 0, period = 0;  // calm water
  float crestStart = 0, crestStep = 0, stepCount = 1;
  bool byTime = false;  // crest positions in seconds, else in degrees
};
void putSea(const SeaCard& card);

// Of a linear wave: its length for a period, and the other way round (mm, s).
double waveLengthOf(double period, double depth, double gravity);
double wavePeriodOf(double length, double depth, double gravity);

// The wave of a load case. False when its crest positions can't be used: message 47 is written.
bool seaCardOf(const DeckModel& model, int loadCase, SeaCard& card);

}  // namespace quandel::deck
