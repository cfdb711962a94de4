// member_reader.h: the MEMBER cards of a SACS deck.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Fills MEMBERLIST and the member list file. A member shorter than MINMEMBLEN is removed and its
// ends become one joint in JOINTMAP. 0 or -1.
[[nodiscard]] int READMEMB(DeckModel& MODEL);

}  // namespace quandel::deck
