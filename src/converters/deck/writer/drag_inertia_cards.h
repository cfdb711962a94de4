// drag_inertia_cards.h: drag, inertia and marine-growth cards of the wave-load input.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void DEFCDMTAB(DeckModel& MODEL);  // default rows for an empty CDMTABLE
void WRITCDFN(DeckModel& MODEL);   // drag and inertia by diameter: CDFN
void WRITMGRW(DeckModel& MODEL);   // marine growth by level: MGRW

}  // namespace quandel::deck
