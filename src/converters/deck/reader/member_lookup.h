// member_lookup.h: members by their end joints and by their group, for whoever would otherwise go
// through all members for every load, card or group.
#pragma once
#include <utility>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

using JointPair = std::pair<JointName, JointName>;

// Members by the joints that the cards of loads and overrides name. A pile and its leg may end at
// the same nodes: their own MEMBER cards tell them apart.
class MembersByCard {
 public:
  explicit MembersByCard(const DeckModel& model);
  struct Found {
    int row = 0;  // 0: none
    bool isReversed = false;
  };
  // The first member whose card names these joints, in either order, or else joints that stand for
  // the same ones.
  Found find(const JointName& one, const JointName& other) const;

 private:
  JointName standingJoint(const JointName& name) const;

  const DeckModel& model_;
  RowIndex<JointPair> byCard_, byEnds_;
};

// As the tables are now; rows of one key come in table order.
RowIndex<GroupLabel> membersByGroup(const DeckModel& model);

// "MEMBER" and the joints of its card, for reports.
std::string memberText(const Member& member);
// The group row of a member's segment; 0 when its label has no row.
int groupRow(const DeckModel& model, const Member& member);

}  // namespace quandel::deck
