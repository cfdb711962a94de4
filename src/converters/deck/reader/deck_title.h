// deck_title.h: titles that begin like a card.
#pragma once
#include <string_view>

namespace quandel::deck {

// Whether a line in front of the model is its title although it begins like a card: "PLATFORM A",
// "DEAD AND LIVE LOADS".
bool isTitle(std::string_view line);

}  // namespace quandel::deck
