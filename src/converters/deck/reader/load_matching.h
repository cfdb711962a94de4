// load_matching.h: member loads are measured from end A of their member.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Turns round the loads that name their member from end B; message 69 for one without a member.
// A SACS run measures between the offset ends (A13), a StruCAD*3D run between the joints (A10).
[[nodiscard]] int CHECKLOADS(DeckModel& MODEL);

}  // namespace quandel::deck
