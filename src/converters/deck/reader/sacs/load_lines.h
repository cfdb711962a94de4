// load_lines.h: the forces and moments on joints and members, from the LOAD cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// The load of a card, whose place among all load cards is `place`. One that is not carried over is
// named, counted and of no kind.
Load readLoadLine(const DeckModel& model, int loadCase, int place, CardFields& card);

}  // namespace quandel::deck
