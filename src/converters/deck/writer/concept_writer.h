// concept_writer.h: member concepts with their code-check data.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITCONCEPT(DeckModel& MODEL);  // 0 or -1

}  // namespace quandel::deck
