// card_columns.h: which columns of a SACS card the conversion takes.
#pragma once
#include <initializer_list>

#include "converters/deck/run_state.h"

namespace quandel::deck {

// Names in the log file, once for each kind of card, the filled columns that no reader takes and
// that could change the model or its loads, and counts each kind as left out. (Of the cards in
// front of the model they are named alone.)
void nameUnusedColumns(std::initializer_list<Cards> lists);

}  // namespace quandel::deck
