// member_and_plate_cards.h: the MEMBER and PLATE cards of a StruCAD*3D deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fill MEMBERLIST with the member list file, and PLATELIST with groups for plates without a label.
// 0 or -1.
[[nodiscard]] int READS3DMEMB(DeckModel& MODEL);
[[nodiscard]] int READS3DPLATE(DeckModel& MODEL);

}  // namespace quandel::deck
