// combination_cards.h: the load combinations and group overrides of a StruCAD*3D deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int READS3DLCOMB(DeckModel& MODEL);  // LCOMBLIST; 0 or -1
[[nodiscard]] int READS3DGRPOV(DeckModel& MODEL);  // diameters in GROUPLIST; 0 or -1

}  // namespace quandel::deck
