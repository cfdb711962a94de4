// grouted_tubes.h: a member with an inner tube becomes two elements, the inner one carrying the
// grout's mass. For both kinds of run.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Whether a member has a section with an inner tube; -1, after message 50, when its group is
// missing.
[[nodiscard]] int GRTUBMEMCHK(const DeckModel& MODEL, int MEMBER, bool& GROUTED);
// Appends the inner tube's member; -1 after message 46.
[[nodiscard]] int ADDINNERMEMB(DeckModel& MODEL, int MEMBER);
// The material of the inner tube of SECTION (its row in SECTIONLIST) in GROUP, whose steel has this
// density, added when it is new; -1 after message 92.
[[nodiscard]] int GROUTMATER(DeckModel& MODEL, int SECTION, int GROUP, float DENSITY,
                             int& MATERIAL);

}  // namespace quandel::deck
