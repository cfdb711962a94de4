// code_check_properties.h: the code-check data of a member, from its cards and those of its group.
#pragma once
#include <array>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

using GroupLengths = std::array<float, 4>;  // of the member's groups; 0: none

// Whether an element gives its member code-check data; takes over the lengths of its group.
bool NEEDCODECHK(const DeckModel& MODEL, int ELEMENT, GroupLengths& LENGTHS);
// ELEMENT: the first segment that has such data.
void WRITSPROCODE(const DeckModel& MODEL, int CONCEPT, int ELEMENT, bool TUBULAR,
                  const GroupLengths& LENGTHS);

}  // namespace quandel::deck
