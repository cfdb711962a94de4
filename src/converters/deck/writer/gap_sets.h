// gap_sets.h: sets and tables of GAP members and of plate types.
#pragma once
#include <array>
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

using GapMembers = std::array<std::vector<int>, 4>;    // of the types N, T, C, F
using PlatesByType = std::array<std::vector<int>, 5>;  // of the types I, M, S, X, Y
void WRITGAPSET(DeckModel& MODEL, const GapMembers& MEMBERS);
void WRITGAPTAB(const GapMembers& MEMBERS);
void WRITPLTYSET(DeckModel& MODEL, const PlatesByType& PLATES);
void WRITPLTYTAB(const PlatesByType& PLATES);

}  // namespace quandel::deck
