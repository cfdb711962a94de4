// combination_reader.h: the LCOMB, LDCOMB and AMOD cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"
#include "converters/deck/reader/load_case_names.h"

namespace quandel::deck {

// Fill LCOMBNAMES with LCOMBLIST, and AMODLIST. 0 or -1. Each combination stands behind those that
// it refers to, and LCRENAME has its name, too, when that changed.
[[nodiscard]] int READLDCOMB(DeckModel& MODEL, RenamedCases& LCRENAME);
[[nodiscard]] int READAMOD(DeckModel& MODEL, const RenamedCases& LCRENAME);

// Tells which load cases and combinations LCSEL cards name that the deck does not have: its sea
// file may have them.
void tellMissingCases(const DeckModel& model, const RenamedCases& renamedCases);

}  // namespace quandel::deck
