// end_release_writer.h: releases and offsets of the member ends.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void WRITFIXSACS(const DeckModel& MODEL);  // BELFIX of RELCODELIST
void WRITFIXS3D(const DeckModel& MODEL);   // BELFIX 2i - 1 and 2i of member i
void WRITECCEN(const DeckModel& MODEL);    // GECCEN 2i - 1 and 2i of member i

// The releases of both ends as numbers such as 10011, 1 for a released degree of freedom.
std::array<int, 2> RELFIXCODE(const Member& MEMBER);

}  // namespace quandel::deck
