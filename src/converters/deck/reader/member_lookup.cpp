/*
 * Indexes the members by end joints and by group, so that a search doesn't go through the whole
 * table. MembersByCard has two indexes, by the joints as typed and by those that stand for them,
 * and find tries them in that order. The indexes hold row numbers from when they were built:
 * members added later are not in them.
 */
#include "converters/deck/reader/member_lookup.h"

#include "converters/deck/reader/joint_lookup.h"

#include <algorithm>

namespace quandel::deck {

namespace {

// Gives both directions of a member the same key.
JointPair inOrder(const JointName& a, const JointName& b) {
  return a < b ? JointPair{a, b} : JointPair{b, a};
}

}  // namespace

MembersByCard::MembersByCard(const DeckModel& model) : model_(model) {
  for (int row = 1; row <= model.MEMBERLIST.size(); ++row) {
    const Member& member = model.MEMBERLIST(row);
    byCard_.add(inOrder(member.cardEnd[0], member.cardEnd[1]), row);
    byEnds_.add(inOrder(standingJoint(member.cardEnd[0]), standingJoint(member.cardEnd[1])), row);
  }
}

JointName MembersByCard::standingJoint(const JointName& name) const {
  const int joint = model_.JOINTLIST.find(name);
  // A name that isn't in the joint table stands for itself.
  return joint == 0 ? name : model_.JOINTLIST(finalJoint(model_, joint)).name;
}

MembersByCard::Found MembersByCard::find(const JointName& one, const JointName& other) const {
  if (const int row = byCard_.first(inOrder(one, other)); row != 0) {
    return {row, one != model_.MEMBERLIST(row).cardEnd[0]};
  }
  const JointName a = standingJoint(one), b = standingJoint(other);
  const int row = byEnds_.first(inOrder(a, b));
  // Both sides are compared as standing joints, since the typed names may differ here.
  return {row, row != 0 && a != standingJoint(model_.MEMBERLIST(row).cardEnd[0])};
}

RowIndex<GroupLabel> membersByGroup(const DeckModel& model) {
  RowIndex<GroupLabel> rows;
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) rows.add(model.MEMBERLIST(i).group, i);
  return rows;
}

int groupRow(const DeckModel& model, const Member& member) {
  const int first = model.GROUPLIST.find(member.group);
  if (first == 0) return 0;
  // A group whose rows start at 5 has its segment 3 in row 7. When that row is past the table or
  // has another label, the first row is taken.
  const int row = first + std::max(member.segment, 1) - 1;  // a wishbone has segment -1
  const bool isOfGroup =
      row <= model.GROUPLIST.size() && model.GROUPLIST(row).label == member.group;
  return isOfGroup ? row : first;
}

std::string memberText(const Member& member) {
  return "MEMBER " + member.cardEnd[0].text() + member.cardEnd[1].text();
}

}  // namespace quandel::deck
