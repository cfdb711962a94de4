#include "converters/deck/reader/member_lookup.h"

#include <algorithm>

namespace quandel::deck {

JointPair jointPair(const JointName& a, const JointName& b) {
  return a < b ? JointPair{a, b} : JointPair{b, a};
}

RowIndex<JointPair> membersByEnds(const DeckModel& MODEL) {
  RowIndex<JointPair> rows;
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    const auto& end = MODEL.MEMBERLIST(i).end;
    rows.add(jointPair(end[0], end[1]), i);
  }
  return rows;
}

RowIndex<GroupLabel> membersByGroup(const DeckModel& MODEL) {
  RowIndex<GroupLabel> rows;
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) rows.add(MODEL.MEMBERLIST(i).group, i);
  return rows;
}

int groupRow(const DeckModel& MODEL, const Member& member) {
  const int first = MODEL.GROUPLIST.find(member.group);
  if (first == 0) return 0;
  const int row = first + std::max(member.segment, 1) - 1;  // a wishbone has segment -1
  const bool isOfGroup =
      row <= MODEL.GROUPLIST.size() && MODEL.GROUPLIST(row).label == member.group;
  return isOfGroup ? row : first;
}

}  // namespace quandel::deck
