// deck_title.h: lines that are no part of the model.
#pragma once
#include <string_view>

namespace quandel::deck {

// Whether a line in front of the model is its title although it begins like a card: "PLATFORM A",
// "DEAD AND LIVE LOADS".
bool isTitle(std::string_view line);

// Whether a card only chooses what the deck's own program reports: UCPART, GRPSEL, LCSEL.
bool choosesOutput(std::string_view line);

}  // namespace quandel::deck
