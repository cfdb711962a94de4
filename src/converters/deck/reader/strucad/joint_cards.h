// joint_cards.h: the JOINT cards of a StruCAD*3D deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int READS3DJOIN(DeckModel& MODEL);  // JOINTLIST and SUPPORTLIST; 0 or -1

}  // namespace quandel::deck
