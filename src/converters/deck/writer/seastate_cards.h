// seastate_cards.h: cards of the wave-load input's load block that both kinds of deck write.
#pragma once
#include <string>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// A number in its columns; one that is too wide has fewer decimals, or no point.
std::string numberColumns(double value, int width, int decimals);

// The direction of a wave: whole degrees have no decimals.
std::string directionColumns(float degrees);

// The head of the load block, up to the mudline.
void putLoadHead(const DeckModel& MODEL);

// Whether the sea is written with another water depth or mudline than a card gives: those of LDOPT.
bool losesDepth(const DeckModel& MODEL, float depth, float mudline);

struct SeaCard {
  int loadCase = 0;
  float theory = 9, height = 0, period = 0;  // calm water
  float crestStart = 0, crestStep = 0, stepCount = 1;
  bool byTime = false;  // crest positions in seconds, else in degrees
};
void putSea(const SeaCard& card);

// The wave of a load case. False when its crest positions can't be used: message 47 is written.
bool seaCardOf(const DeckModel& MODEL, int loadCase, SeaCard& card);

}  // namespace quandel::deck
