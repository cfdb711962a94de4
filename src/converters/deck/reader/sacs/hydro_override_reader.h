// hydro_override_reader.h: the GRPOV and MEMOV cards of a SACS deck: wave-load data of groups and
// members.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Change GROUPLIST and GRPDIRCOEF, or MEMBERLIST and MEMDIRCOEF; COUNT becomes the number of cards
// read. 0, 1 with warnings, -1.
[[nodiscard]] int READGRPOV(DeckModel& MODEL, int& COUNT);
[[nodiscard]] int READMEMOV(DeckModel& MODEL, int& COUNT);

}  // namespace quandel::deck
