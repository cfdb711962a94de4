// load_options.h: cards in front of the model that matter to its loads, whatever the format.
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Takes the densities, the mudline and the water depth as they are typed; a density or depth 0
// counts like a blank one. A deck joined from two has two such cards: what the later one leaves
// blank stays. False when a number can't be read.
[[nodiscard]] bool readLoadOptions(DeckModel& model, const std::string& line, bool isLater,
                                   int decimals = 0);

// Whether it is an LCFAC card. One that changes the loads of a static analysis is named.
bool nameCaseFactors(const std::string& line);
// Whether the deck has cards of these kinds among its loads.
bool hasLoads(std::initializer_list<std::string_view> keys);
// Says that the water has the density of the sea, in a deck with waves or currents that gives none.
void tellUsualSeaDensity();

}  // namespace quandel::deck
