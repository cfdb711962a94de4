// deck_reader.h: the cards of a StruCAD*3D deck go to their readers.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Sorts the deck, settles its units and runs the readers. 0 or -1.
[[nodiscard]] int READS3D(DeckModel& MODEL);

}  // namespace quandel::deck
