// member_writer.h: the elements of a SACS model.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Beams, plates, their references, GAP and plate-type sets, the relation tables, and the head and
// member cards of the wave-load input. Appends the inner tubes to MEMBERLIST. 0 or -1.
[[nodiscard]] int WRITMEM(DeckModel& MODEL);

// The member table of the check file, for both kinds of run.
void putMemberTableHead();
void putMemberTableRow(const DeckModel& model, int member);

}  // namespace quandel::deck
