/*
 * Turns the members and plates of a deck model into element records, along with their references,
 * sets, relation tables and wave-load cards. WRITMEM drives the sequence: MemberElements goes
 * through MEMBERLIST, which may grow by inner tubes on the way, and collects GAP members by type.
 * Plates and references follow once the list has its final length, and the collected GAP and plate
 * types become sets at the end. A status other than 0 from a step ends the run at that point.
 */
#include "converters/deck/writer/member_writer.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/beam_reference.h"
#include "converters/deck/writer/drag_inertia_cards.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/gap_sets.h"
#include "converters/deck/writer/grouted_tubes.h"
#include "converters/deck/writer/hydro_scaling.h"
#include "converters/deck/writer/node_writer.h"
#include "converters/deck/writer/plate_writer.h"
#include "converters/deck/writer/wave_load_members.h"
#include "foundation/elements/kavel_types.h"

namespace quandel::deck {

namespace {

struct BeamType {
  int type, addition;
};
constexpr BeamType wishbone{40, 0};
// The index runs from 0 to 4, and entry 0 is the ordinary beam. Type 4 has the same values as
// entry 0, but its members still get a set of their own.
constexpr BeamType beamTypes[] = {{kavelBeam, 0},
                                  {kavelBeam, 1},
                                  {kavelTruss, 2},
                                  {kavelTruss, 3},
                                  {kavelBeam, 0}};  // by GAP type
// Needs a type from 0 to 4, since it indexes the table without a check.
bool isTrussType(int gapType) { return beamTypes[gapType].type == kavelTruss; }

// Keeps a reference to the model, which must outlive it. The GAP lists are complete only after
// putAll has returned 0.
class MemberElements {
 public:
  explicit MemberElements(DeckModel& model) : model_(model) {}

  // Members that are appended meanwhile come at the end.
  int putAll(WaveLoadMembers& waveLoads) {
    // The size is read again in each round, so an appended tube gets its own element in a later
    // one. With three members of which the second is grouted, the tube becomes row 4 and the loop
    // runs four times.
    for (int i = 1; i <= model_.MEMBERLIST.size(); ++i) {
      const bool isWishbone = isWishboneElement(model_, i);
      if (const int status = putElement(i, isWishbone); status != 0) return status;
      int innerTube = 0;
      // NMEMBWRITE is the number of members before tubes were appended. The limit keeps a tube
      // from being examined for a tube of its own and from getting a row in the member table.
      if (CONVERSIONRUN.REPORTFLAG && i <= model_.NMEMBWRITE) {
        // A wishbone is a spring: an inner tube would be the same spring again.
        if (!isWishbone && appendInnerTube(i, innerTube) != 0) return -1;
        putMemberTableRow(model_, i);
      }
      if (!isWishbone) waveLoads.add(model_, i, innerTube);
    }
    if (segmentedGaps_ > 0) {
      nameLeftOut(Output::log, {"Warning: " + std::to_string(segmentedGaps_) +
                                " GAP member(s) of type T or C have several segments. They are "
                                "beams in the model, in the set of their type."});
    }
    return 0;
  }

  const GapMembers& gapMembers() const { return gapMembers_; }
  bool hasGapMembers() const {
    for (const auto& members : gapMembers_) {
      if (!members.empty()) return true;
    }
    return false;
  }

 private:
  // Returns -1 when an end joint is not found. Wrong releases only give a message, and the element
  // is still put, so that element numbers stay equal to rows of MEMBERLIST.
  int putElement(int i, bool isWishbone) {
    const Member& member = model_.MEMBERLIST(i);
    const bool isGap = member.gapType >= 1 && member.gapType <= 4;
    if (isGap) gapMembers_[member.gapType - 1].push_back(i);
    // A segmented member of a truss type falls back to the beam entry but stays in the list of its
    // GAP type. Types outside 1 to 4, such as 7, also take entry 0, so the index below stays
    // within the table.
    const bool isBeam = !isGap || (isSegmented(member) && isTrussType(member.gapType));
    // Counting the first segment alone gives one for a member of several rows.
    if (isGap && isBeam && member.segment == 1) ++segmentedGaps_;
    const auto [type, addition] = isWishbone ? wishbone : beamTypes[isBeam ? 0 : member.gapType];
    int a = 0, b = 0;
    if (FINDJOINT(member.end[0], model_, a) != 0 || FINDJOINT(member.end[1], model_, b) != 0) {
      return -1;
    }
    if (isReleasedAltogether(member)) {
      sayLeftOut(messages::wrongReleases, i, " ", memberText(member));
    }
    putRecord(GELMNT1{
        .number = i, .internal = i, .type = type, .additionalType = addition, .nodes = {a, b}});
    return 0;
  }

  // Leaves innerTube as it is when the member is not grouted. After an append the tube is the last
  // row, so the new size is its number.
  int appendInnerTube(int i, int& innerTube) {
    bool isGrouted = false;
    if (const int status = GRTUBMEMCHK(model_, i, isGrouted); status != 0) return status;
    if (!isGrouted) return 0;
    if (const int status = ADDINNERMEMB(model_, i); status != 0) return status;
    innerTube = model_.MEMBERLIST.size();
    return 0;
  }

  DeckModel& model_;
  GapMembers gapMembers_;
  int segmentedGaps_ = 0;
};

// Runs over the list with the inner tubes in it, so they get references like the other members.
int putMemberReferences(DeckModel& model) {
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
    const bool isSpring = CONVERSIONRUN.REPORTFLAG && isWishboneElement(model, i);
    const int status = isSpring ? WRITWBREF(model, i) : WRITBEAMREF(model, i);
    if (status != 0) return status;
  }
  return 0;
}

}  // namespace

void putMemberTableHead() {
  put(Output::check, "");
  put(Output::check, "Relation table: SACS MEMBER BY END JOINTS - Velto element data");
  put(Output::check,
      "     SACS                     Velto                       End nodes         Original ends "
      "(if different)");
  put(Output::check,
      "     End1     End2   Segment  Element number     Type     End1     End2     End1     End2");
  put(Output::check, std::string(104, '-'));
}

void putMemberTableRow(const DeckModel& model, int member) {
  const Member& row = model.MEMBERLIST(member);
  const auto number = [&model](int joint) {
    return "   " + integerColumns(externalNode(model, joint), 6);
  };
  std::string line, nodes, deckNodes;
  for (int end = 0; end < 2; ++end) {
    const int joint = model.JOINTLIST.find(row.end[end]);
    const int given = row.deckEnd[end];
    const bool isKnown = given >= 1 && given <= model.JOINTLIST.size();
    // A joint that became one with another keeps its name here, so that a pile is told from its
    // leg.
    const bool isOfCard = isKnown && model.JOINTLIST(given).name == row.end[end];
    line += "    " + (isOfCard ? row.cardEnd[end] : row.end[end]).text();
    nodes += number(joint);
    deckNodes += number(isKnown ? given : joint);
  }
  line += integerColumns(row.segment, 10) + "      " + integerColumns(member, 10) + "  Beam_2n";
  // With ends 103 and 104 and original joints 102 and 104, the row shows the nodes 103 104 and
  // then 102 104. Both original ends are shown even when only one differs.
  put(Output::check, line + nodes + (deckNodes == nodes ? "" : deckNodes));
}

int WRITMEM(DeckModel& MODEL) {
  constexpr int setsOfPlateTypes = 2;
  // Must be set before putAll, which takes this number as the border between members of the deck
  // and appended tubes.
  MODEL.NMEMBWRITE = MODEL.MEMBERLIST.size();
  DEFCDMTAB(MODEL);
  putWaveLoadHead(MODEL);
  if (CONVERSIONRUN.REPORTFLAG && MODEL.NMEMBWRITE > 0) putMemberTableHead();
  HYDCOEFMEM(MODEL);
  putGrowthProfileCard(MODEL);

  MemberElements members(MODEL);
  WaveLoadMembers waveLoads;
  if (const int status = members.putAll(waveLoads); status != 0) return status;
  waveLoads.end(MODEL);
  if (const int status = waveLoads.putInnerTubes(MODEL); status != 0) return status;

  PlateElements plates;
  // Plates come after putAll because their element numbers follow the last member or tube: with
  // three members and one tube, the first plate is element 5. The call also fills plates.ofType
  // for the sets below.
  if (const int status = putPlateElements(MODEL, plates); status != 0) return status;
  put(Output::check, "");
  if (const int status = putMemberReferences(MODEL); status != 0) return status;
  putPlateReferences(MODEL);
  waveLoads.putBuoyancyTables(MODEL);

  // Sets refer to element numbers, which are settled by now. Without GAP members neither the sets
  // nor their table are written.
  if (members.hasGapMembers()) {
    WRITGAPSET(MODEL, members.gapMembers());
    WRITGAPTAB(members.gapMembers());
  }
  if (CONVERSIONRUN.PLATESETOPT == setsOfPlateTypes) {
    WRITPLTYSET(MODEL, plates.ofType);
    WRITPLTYTAB(plates.ofType);
  }
  return 0;
}

}  // namespace quandel::deck
