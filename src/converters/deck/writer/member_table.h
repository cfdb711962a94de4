// member_table.h: the member table of the check file, for both kinds of run.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

void putMemberTableHead();
void putMemberTableRow(const DeckModel& MODEL, int member);

}  // namespace quandel::deck
