// section_and_group_cards.h: the SECT, GRUP and PGRUP cards of a StruCAD*3D deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fill SECTIONLIST, GROUPLIST (with a section for each tube) and PGRUPLIST. 0 or -1.
[[nodiscard]] int READS3DSECT(DeckModel& MODEL);
[[nodiscard]] int READS3DGRUP(DeckModel& MODEL);
[[nodiscard]] int READS3DPGRUP(DeckModel& MODEL);

}  // namespace quandel::deck
