/*
 * Ties each load to its member and makes its positions count from end A. For a member load,
 * findMember looks up the two joints, drops a distributed load that starts past the far end and,
 * if the joints come in reverse, swaps them and lets turnRound mirror the positions. loadedMember
 * supplies the length and offset ends for both steps. A load that fails is reported with its card
 * and stays in the list with the kind none.
 */
#include "converters/deck/reader/load_matching.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

// The end of the member, from the end that a load names first.
float farEnd(const LoadedMember& member, bool isReversed) {
  return isReversed ? member.length - member.flexibleStart : member.flexibleEnd;
}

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
    // Values under 1 count as not given: without a start the load begins at the offset end,
    // without a length it runs to the far one.
    const bool hasStart = std::abs(start) >= 1.0F, hasLength = loaded >= 1.0F;
    if (hasLength) {  // without a start it begins at the offset end
      // On a member of 10000, start 1000 and length 2000 from end B give 10000 - 1000 - 2000 =
      // 7000 from end A.
      value[loadStart] = (hasStart ? length - start : member.flexibleEnd) - loaded;
    } else if (hasStart) {  // it ran to the far end, which is end A
      // At least 1 is kept, because a smaller length would count as none and the load would spread
      // over the whole member.
      value[loadLength] = std::max(farEnd(member, true) - start, 1.0F);
      value[loadStart] = 0;
    }
    std::swap(value[loadIntensity], value[loadEndIntensity]);
  }
}

bool hasJoint(const DeckModel& model, int loadCase, const Load& load) {
  if (model.JOINTLIST.find(load.joint[0]) != 0) return true;
  sayLeftOut(messages::jointNotFound, 0, load.joint[0].view(), loadAndCard(model, loadCase, load));
  return false;
}

bool findMember(const DeckModel& model, const MembersByCard& members, int loadCase, Load& load) {
  const auto [row, isReversed] = members.find(load.joint[0], load.joint[1]);
  if (row == 0) {
    sayLeftOut(messages::noMemberForLoad, 0, load.joint[0].text() + " and " + load.joint[1].text(),
               loadAndCard(model, loadCase, load));
    return false;
  }
  const LoadedMember member = loadedMember(model, row);
  const float start = load.value[loadStart];
  // Tested on the position as given, so this has to come before the load is turned. A start of 0
  // passes, as it stands for the offset end.
  if (load.kind == LoadKind::distributed && start > 0 && start >= farEnd(member, isReversed)) {
    nameLeftOut(Output::log, {"Warning: Load begins beyond its member, and is left out:",
                              loadAndCard(model, loadCase, load)});
    return false;
  }
  load.member = row;
  // The swapped joints also mark the load as turned, so a second run leaves it alone.
  if (isReversed) {
    std::swap(load.joint[0], load.joint[1]);
    turnRound(load, member);
  }
  return true;
}

}  // namespace

LoadedMember loadedMember(const DeckModel& model, int member) {
  const MemberGeometry& geometry = model.MEMGEOM(member);
  // With a flexible length of 9000 between offsets of 400 and 600 this gives {9000, 0, 9000}, and
  // the StruCAD*3D form below gives {10000, 400, 9400}.
  if (!CONVERSIONRUN.isStrucad) return {geometry.flexibleLength, 0, geometry.flexibleLength};
  const auto& [end1, end2] = geometry.endDistance;
  return {end1 + geometry.flexibleLength + end2, end1, end1 + geometry.flexibleLength};
}

std::string loadAndCard(const DeckModel& model, int loadCase, const Load& load) {
  const std::vector<std::string>& cards = CONVERSIONRUN.cards(lists::loads);
  const bool hasCard = load.card >= 0 && load.card < static_cast<int>(cards.size());
  const bool hasName = loadCase <= model.LCNAMES.size();
  return "LOADCN " + (hasName ? model.LCNAMES(loadCase).text() : std::to_string(loadCase)) + ": " +
         (hasCard ? cards[load.card] : load.joint[0].text() + load.joint[1].text());
}

int CHECKLOADS(DeckModel& MODEL) {
  const MembersByCard members(MODEL);
  for (int number = 1; number <= MODEL.LOADCASES.size(); ++number) {
    for (Load& load : MODEL.LOADCASES(number).loads) {
      // Loads that an earlier run left out are not reported again.
      if (load.kind == LoadKind::none) continue;
      const bool isFound = load.kind == LoadKind::joint ? hasJoint(MODEL, number, load)
                                                        : findMember(MODEL, members, number, load);
      if (!isFound) load.kind = LoadKind::none;
    }
  }
  return 0;
}

}  // namespace quandel::deck
