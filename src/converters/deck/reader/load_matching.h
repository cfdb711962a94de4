// load_matching.h: member loads are measured from end A of their member.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Turns round the loads that name their member from end B; message 69 for one without a member.
// Loads on joints that were merged name the joint that stays.
[[nodiscard]] int CHECKLOADS(DeckModel& MODEL);

// The length along which the positions of loads count: in a SACS run between the offset ends of the
// member, in a StruCAD*3D run between its joints.
float loadedLength(const DeckModel& MODEL, int member);

}  // namespace quandel::deck
