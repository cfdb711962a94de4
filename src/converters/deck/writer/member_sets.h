// member_sets.h: named sets of elements or nodes in the written model.
#pragma once
#include <span>
#include <string_view>
#include <vector>

#include "converters/deck/model_tables.h"
#include "kiftool/model_records.h"

namespace quandel::deck {

// The whole set: its name in `width` columns and one blank, its members in records of 1000. The
// number is the caller's: ++MODEL.NSETNO when it opens the set.
void putSet(int number, std::string_view name, int width, SetKind kind,
            std::span<const int> members);

void WRITGRUPSET(DeckModel& MODEL);  // the sets of the groups
void WRITRESGRUP(DeckModel& MODEL);  // RES_GRUP: all elements but those of class 9
void WRITRESGMOD(DeckModel& MODEL);  // RES_GRUP_MOD: these without the deleted ones
// BELOWMDL: the members below the mudline. -1: a joint is missing.
[[nodiscard]] int WRITBELOWMDL(DeckModel& MODEL);

}  // namespace quandel::deck
