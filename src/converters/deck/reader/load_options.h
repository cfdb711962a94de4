// load_options.h: the LDOPT card.
#pragma once
#include <string>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Takes the densities, the mudline and the water depth as they are typed; a density or depth 0
// counts like a blank one. A deck joined from two has two such cards: what the later one leaves
// blank stays. False when a number can't be read.
[[nodiscard]] bool readLoadOptions(DeckModel& MODEL, const std::string& CARD, bool isLater,
                                   int DECIMALS = 0);

}  // namespace quandel::deck
