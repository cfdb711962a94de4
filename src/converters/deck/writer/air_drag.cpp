/*
 * Gives the members above the water their air drag, as sets in the model and as CDWN cards in the
 * wave-load input. WRITAIRDRAG first sorts the members into shielded, tubular and other ones, then
 * lets the WIND cards decide which of these sets are written. What can't be sorted is named and
 * left out.
 */
#include "converters/deck/writer/air_drag.h"

#include <algorithm>
#include <string>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_sets.h"
#include "converters/deck/writer/script_names.h"
#include "converters/deck/writer/seastate_cards.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

// What the loading options of the WIND cards ask for.
enum class AirDrag { none, shieldedOnly, all };

// The larger number of load cases wins, since all members share one air drag. Options W, W and
// blank give shieldedOnly and name the third case as left out; one W against one blank is a tie
// and gives all. Other letters count for neither side, and without W or blank the answer is none.
AirDrag wantedAirDrag(const DeckModel& model) {
  std::vector<int> onMembers, blank;
  for (int number = 1; number <= model.LOADCASES.size(); ++number) {
    const auto& wind = model.LOADCASES(number).wind;
    if (!wind) continue;
    if (wind->option[1] == 'W') onMembers.push_back(number);
    if (wind->option[1] == ' ') blank.push_back(number);
  }
  const bool isOwnDrag = blank.size() < onMembers.size();
  if (!blank.empty() && !onMembers.empty()) {
    nameLeftOut(Output::log,
                {"Warning: WIND cards with and without W in column 7. All members have "
                 "one air drag, not that of LOADCN" +
                 namesOfCases(model, isOwnDrag ? blank : onMembers)});
  }
  if (isOwnDrag) return AirDrag::shieldedOnly;
  return blank.empty() ? AirDrag::none : AirDrag::all;
}

bool isTubular(const SectionName& kind) {
  constexpr std::string_view kinds[] = {"TUB", "GRT", "CON", "DTB"};
  return std::ranges::find(kinds, kind.view().substr(0, 3)) != std::end(kinds);
}

// An empty set writes neither members nor a card, so no card refers to a set that the model lacks.
struct DragSet {
  std::string_view name;
  float coefficient;
  std::vector<int> members;

  void putMembers(DeckModel& model) const {
    // The number is counted up only for a set with members, which leaves no gaps.
    if (!members.empty()) putSet(++model.NSETNO, name, 8, setOfElements, members);
  }
  void putCard(std::string_view prefix) const {
    if (members.empty()) return;
    constexpr int nameWidth = 30;
    const std::string value = "     " + numberColumns(coefficient, 5, 2);
    // The name fills columns 11 to 40 and the superelement 42 to 45; the coefficient stands twice,
    // in 51 to 55 and 61 to 65.
    put(Output::waveLoad, "CDWN      " + padded(PREFIXNAME(prefix, name, nameWidth), nameWidth) +
                              " " + numberColumns(CONVERSIONRUN.superelement, 4, 0) + value +
                              value);
  }
};

// The members that reach above the water.
struct DryMembers {
  DragSet shielded{"CDWN_SHL", 0.0F, {}};
  DragSet tubular{"CDWN_TUB", 0.5F, {}};
  DragSet others{"CDWN_NTB", 1.5F, {}};

  int collect(const DeckModel& model) {
    for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
      if (isWishboneElement(model, i)) continue;
      const Member& member = model.MEMBERLIST(i);
      int joint1 = 0, joint2 = 0;
      if (FINDJOINT(member.end[0], model, joint1) != 0) return -1;
      if (FINDJOINT(member.end[1], model, joint2) != 0) {
        nameLeftOut(Output::log,
                    {"Warning: Member without drag in the wind: " + memberText(member)});
        continue;
      }
      const auto [low, high] =
          std::minmax({model.JOINTLIST(joint1).at[2], model.JOINTLIST(joint2).at[2]});
      // One end above still water is enough, and the member then counts as a whole. With the
      // mudline at -100000 and a depth of 100000 the limit is 0: a member that ends at 0 stays
      // out.
      if (high > model.MUDLINEZ + model.WATERDEPTH) add(model, i, low, high);
    }
    return 0;
  }

 private:
  void add(const DeckModel& model, int number, float low, float high) {
    const Member& member = model.MEMBERLIST(number);
    const int row = groupRow(model, member);
    if (row == 0) {
      sayLeftOut(messages::groupNotFoundForAirDrag, 0, member.group.view());
      return;
    }
    // One zone must hold the whole member, its bounds included. This is asked before the section,
    // so a shielded member needs none.
    if (std::ranges::any_of(model.WSZONES, [&](const WindShield& zone) {
          return zone.lower <= low && high <= zone.upper;
        })) {
      shielded.members.push_back(number);
      return;
    }
    const SectionName& name = model.GROUPLIST(row).section;
    const int section = name.blank() ? 0 : model.SECTIONLIST.find(name);
    if (!name.blank() && section == 0) {
      SACSMSG(messages::sectionNotFoundForAirDrag, 0,
              name.view());  // the element without section was counted
      return;
    }
    // A blank name counts as a tube and must be tested first, because section is 0 then and no row
    // of the list.
    const bool isTube = name.blank() || isTubular(model.SECTIONLIST(section).kind);
    (isTube ? tubular : others).members.push_back(number);
  }
};

}  // namespace

int WRITAIRDRAG(DeckModel& MODEL) {
  DryMembers dry;
  // Comes before the look at the wind, so a failure here gives -1 even for a deck without WIND
  // cards.
  if (dry.collect(MODEL) != 0) return -1;
  const AirDrag wanted = wantedAirDrag(MODEL);
  if (wanted == AirDrag::none) return 0;
  dry.shielded.putMembers(MODEL);
  if (wanted == AirDrag::shieldedOnly) {
    put(Output::log,
        "Warning: Member Loading Option value W on the WIND cards is the dominating "
        "and wind forces will be calculated");
    put(Output::log,
        "         using default air drag coefficients of Breka if no action is taken "
        "by the user. See chapter 5.7 of ");
    put(Output::log, "         the Guidelines document for more info.");
    say(asNews, {"WARNING: WIND CARDS HAVE W IN COLUMN 7: TUBES WITH THE DRAG OF THE CURRENT.",
                 "         BREKA TAKES ITS OWN AIR DRAG UNTIL ITS FILE HAS OTHER COEFFICIENTS."});
    dry.shielded.putCard("");
  } else {
    dry.tubular.putMembers(MODEL);
    dry.others.putMembers(MODEL);
    for (const DragSet* set : {&dry.shielded, &dry.tubular, &dry.others}) {
      set->putCard(CONVERSIONRUN.NAMEPREFIX);
    }
  }
  // Ends the cards in both modes, also when every set was empty.
  put(Output::waveLoad, "C        ");
  return 0;
}

}  // namespace quandel::deck
