// deck_lines.h: what the lines of a deck are, whatever its format.
#pragma once
#include <string>
#include <string_view>

namespace quandel::deck {

std::string cardKey(std::string_view line);  // columns 1-4 in capitals, the key of its kind
bool isPassedOver(std::string_view line);    // blank lines and remarks
bool endsDeck(std::string_view line);
bool isLoadCase(std::string_view line);     // a LOADCN card
bool isLoadLine(std::string_view line);     // a LOAD card with a load
bool isOffsetsCard(std::string_view line);  // of the MEMBER or PLATE card before it

// Whether a line in front of the model is its title although it begins like a card: "PLATFORM A",
// "DEAD AND LIVE LOADS".
bool isTitle(std::string_view line);

// Whether a card is about design checks, reports, sets or files. Wherever it stands, the model is
// the same.
bool isOfChecks(std::string_view line);

}  // namespace quandel::deck
