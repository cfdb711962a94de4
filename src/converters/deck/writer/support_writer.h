// support_writer.h: supports and springs to ground.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

[[nodiscard]] int WRITBNBCD(const DeckModel& MODEL);  // fixed joints; 0 or -1
// The stiffnesses of the elastic supports, numbered behind the materials; answers how many.
int WRITSPRSTIF(const DeckModel& MODEL);
// Their elements, numbered behind members and plates. 0 or -1.
[[nodiscard]] int WRITSPRELEM(const DeckModel& MODEL);

}  // namespace quandel::deck
