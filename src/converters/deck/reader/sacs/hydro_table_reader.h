// hydro_table_reader.h: the MGROV, CDM and WINSHL cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fill MGZONES, CDMTABLE and WSZONES. 0 or -1.
[[nodiscard]] int READMGROV(DeckModel& MODEL);
[[nodiscard]] int READCDM(DeckModel& MODEL);
[[nodiscard]] int READWINSHL(DeckModel& MODEL);

}  // namespace quandel::deck
