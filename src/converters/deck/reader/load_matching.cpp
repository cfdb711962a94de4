#include "converters/deck/reader/load_matching.h"

#include <algorithm>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"

namespace quandel::deck {

namespace {

// Positions are told from 0 by their whole millimetres.
void turnRound(Load& load, const LoadedMember& member) {
  auto& value = load.value;
  const float length = member.length;
  if (load.kind == LoadKind::concentrated) {
    value[loadStart] = length - value[loadStart];
  } else if (load.kind == LoadKind::moment) {
    value[momentPosition] = length - value[momentPosition];
  } else if (load.kind == LoadKind::distributed) {
    const float start = value[loadStart], loaded = value[loadLength];
    const bool hasStart = start >= 1.0F, hasLength = loaded >= 1.0F;
    if (hasLength) {  // without a start it begins at the offset end
      value[loadStart] = (hasStart ? length - start : member.flexibleEnd) - loaded;
    } else if (hasStart) {  // it ran to the far end, which is end A
      value[loadLength] = length - start - member.flexibleStart;
      value[loadStart] = 0;
    }
    std::swap(value[loadIntensity], value[loadEndIntensity]);
  }
}

void nameStandingJoints(DeckModel& model) {
  if (std::ranges::all_of(model.JOINTMAP, [](int target) { return target == 0; })) return;
  for (LoadCase& loadCase : model.LOADCASES) {
    for (Load& load : loadCase.loads) {
      for (JointName& name : load.joint) {
        const int joint = model.JOINTLIST.find(name);
        if (joint != 0) name = model.JOINTLIST(finalJoint(model, joint)).name;
      }
    }
  }
}

}  // namespace

LoadedMember loadedMember(const DeckModel& MODEL, int member) {
  const MemberGeometry& geometry = MODEL.MEMGEOM(member);
  const bool isSacs = MODEL.UNITSYS == "MN" || MODEL.UNITSYS == "EN";
  if (isSacs) return {geometry.flexibleLength, 0, geometry.flexibleLength};
  const auto& [end1, end2] = geometry.endDistance;
  return {end1 + geometry.flexibleLength + end2, end1, end1 + geometry.flexibleLength};
}

int CHECKLOADS(DeckModel& MODEL) {
  nameStandingJoints(MODEL);
  const RowIndex<JointPair> members = membersByEnds(MODEL);
  for (LoadCase& loadCase : MODEL.LOADCASES) {
    for (Load& load : loadCase.loads) {
      if (load.kind == LoadKind::joint) continue;
      const int member = members.first(jointPair(load.joint[0], load.joint[1]));
      if (member == 0) {
        SACSMSG(Message::noMemberForLoad, 0, load.joint[0].text() + " and " + load.joint[1].text());
      } else if (load.joint[0] != MODEL.MEMBERLIST(member).end[0]) {
        std::swap(load.joint[0], load.joint[1]);
        if (load.reference == 1) turnRound(load, loadedMember(MODEL, member));
      }
    }
  }
  return 0;
}

}  // namespace quandel::deck
