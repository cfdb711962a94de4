// member_section.h: which section a member has.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// SECTION is its number, that of the inner tube for members above NMEMBWRITE, 0 after a remark when
// it is unknown; GROUP its group row. A library section is appended to SECTIONLIST. Answers -1,
// after message 50, when the group is missing.
[[nodiscard]] int FINDMEMSECT(DeckModel& MODEL, int MEMBER, int& SECTION, int& GROUP);

}  // namespace quandel::deck
