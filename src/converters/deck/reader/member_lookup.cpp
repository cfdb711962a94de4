#include "converters/deck/reader/member_lookup.h"

#include "converters/deck/reader/joint_lookup.h"

#include <algorithm>

namespace quandel::deck {

namespace {

JointPair inOrder(const JointName& a, const JointName& b) {
  return a < b ? JointPair{a, b} : JointPair{b, a};
}

}  // namespace

MembersByCard::MembersByCard(const DeckModel& MODEL) : model_(MODEL) {
  for (int row = 1; row <= MODEL.MEMBERLIST.size(); ++row) {
    const Member& member = MODEL.MEMBERLIST(row);
    byCard_.add(inOrder(member.cardEnd[0], member.cardEnd[1]), row);
    byEnds_.add(inOrder(standingJoint(member.cardEnd[0]), standingJoint(member.cardEnd[1])), row);
  }
}

JointName MembersByCard::standingJoint(const JointName& name) const {
  const int joint = model_.JOINTLIST.find(name);
  return joint == 0 ? name : model_.JOINTLIST(finalJoint(model_, joint)).name;
}

MembersByCard::Found MembersByCard::find(const JointName& A, const JointName& B) const {
  if (const int row = byCard_.first(inOrder(A, B)); row != 0) {
    return {row, A != model_.MEMBERLIST(row).cardEnd[0]};
  }
  const JointName a = standingJoint(A), b = standingJoint(B);
  const int row = byEnds_.first(inOrder(a, b));
  return {row, row != 0 && a != standingJoint(model_.MEMBERLIST(row).cardEnd[0])};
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

std::string memberText(const Member& MEMBER) {
  return "MEMBER " + MEMBER.cardEnd[0].text() + MEMBER.cardEnd[1].text();
}

}  // namespace quandel::deck
