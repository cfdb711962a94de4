// member_lookup.h: members by their end joints and by their group, for whoever would otherwise go
// through all members for every load, card or group.
#pragma once
#include <utility>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

using JointPair = std::pair<JointName, JointName>;
JointPair jointPair(const JointName& a, const JointName& b);  // the same for either order

// As the tables are now; rows of one key come in table order.
RowIndex<JointPair> membersByEnds(const DeckModel& MODEL);
RowIndex<GroupLabel> membersByGroup(const DeckModel& MODEL);

// The group row of a member's segment; 0 when its label has no row.
int groupRow(const DeckModel& MODEL, const Member& member);

}  // namespace quandel::deck
