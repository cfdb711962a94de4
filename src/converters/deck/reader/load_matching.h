// load_matching.h: member loads are measured from end A of their member.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Turns round the loads that name their member from end B; message 69 for one without a member.
// Loads on joints that were merged name the joint that stays.
[[nodiscard]] int CHECKLOADS(DeckModel& MODEL);

// How the positions of loads count along a member. In a SACS run they begin at its offset end A, in
// a StruCAD*3D run at its joint A.
struct LoadedMember {
  float length = 0;                          // from where they count at one end to the other
  float flexibleStart = 0, flexibleEnd = 0;  // positions of the offset ends
};
LoadedMember loadedMember(const DeckModel& MODEL, int member);

}  // namespace quandel::deck
