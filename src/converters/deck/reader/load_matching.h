// load_matching.h: member loads are measured from end A of their member.
#pragma once
#include "converters/deck/model_tables.h"

namespace quandel::deck {

// Finds the member of each load, and turns round the loads that name it from end B. A load without
// its joint or member is named and left out.
[[nodiscard]] int CHECKLOADS(DeckModel& MODEL);

// The load case of a load and its card, as the user finds them in the deck.
std::string loadAndCard(const DeckModel& model, int loadCase, const Load& load);

// How the positions of loads count along a member. In a SACS run they begin at its offset end A, in
// a StruCAD*3D run at its joint A.
struct LoadedMember {
  float length = 0;                          // from where they count at one end to the other
  float flexibleStart = 0, flexibleEnd = 0;  // positions of the offset ends
};
LoadedMember loadedMember(const DeckModel& model, int member);

}  // namespace quandel::deck
