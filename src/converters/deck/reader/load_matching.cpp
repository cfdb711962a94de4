#include "converters/deck/reader/load_matching.h"

#include <algorithm>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"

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

}  // namespace

LoadedMember loadedMember(const DeckModel& MODEL, int member) {
  const MemberGeometry& geometry = MODEL.MEMGEOM(member);
  const bool isSacs = MODEL.UNITSYS == "MN" || MODEL.UNITSYS == "EN";
  if (isSacs) return {geometry.flexibleLength, 0, geometry.flexibleLength};
  const auto& [end1, end2] = geometry.endDistance;
  return {end1 + geometry.flexibleLength + end2, end1, end1 + geometry.flexibleLength};
}

std::string loadAndCard(const DeckModel& MODEL, int loadCase, const Load& load) {
  const std::vector<std::string>& cards = CONVERSIONRUN.cards(Cards::loads);
  const bool hasCard = load.card >= 0 && load.card < static_cast<int>(cards.size());
  const bool hasName = loadCase <= MODEL.LCNAMES.size();
  return "LOADCN " + (hasName ? MODEL.LCNAMES(loadCase).text() : std::to_string(loadCase)) + ": " +
         (hasCard ? cards[load.card] : load.joint[0].text() + load.joint[1].text());
}

int CHECKLOADS(DeckModel& MODEL) {
  const MembersByCard members(MODEL);
  for (int number = 1; number <= MODEL.LOADCASES.size(); ++number) {
    for (Load& load : MODEL.LOADCASES(number).loads) {
      if (load.kind == LoadKind::none) continue;
      if (load.kind == LoadKind::joint) {
        if (MODEL.JOINTLIST.find(load.joint[0]) != 0) continue;
        sayLeftOut(Message::jointNotFound, 0, load.joint[0].view(),
                   loadAndCard(MODEL, number, load));
        load.kind = LoadKind::none;
        continue;
      }
      const auto [member, isReversed] = members.find(load.joint[0], load.joint[1]);
      load.member = member;
      if (member == 0) {
        sayLeftOut(Message::noMemberForLoad, 0,
                   load.joint[0].text() + " and " + load.joint[1].text(),
                   loadAndCard(MODEL, number, load));
        load.kind = LoadKind::none;
      } else if (isReversed) {
        std::swap(load.joint[0], load.joint[1]);
        if (load.reference == 1) turnRound(load, loadedMember(MODEL, member));
      }
    }
  }
  return 0;
}

}  // namespace quandel::deck
