/*
 * Writes the GELREF1 record that ties a beam element to its material, section, releases and
 * offsets. WRITBEAMREF collects these for ordinary members and inner tubes, WRITWBREF for
 * wishbones, and putBeamReference turns either result into a card. Materials and release patterns
 * are looked up in the model's tables and added when new, so both functions may change the model,
 * and the numbers on the cards are rows of MATTABLE and RELCODELIST.
 */
#include "converters/deck/writer/beam_reference.h"

#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/material_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/grouted_tubes.h"
#include "converters/deck/writer/member_section.h"

namespace quandel::deck {

namespace {

// The row of these releases in the list, which has room for those of all members.
int fixityNumber(DeckModel& model, const std::array<int, 6>& release) {
  // The digits joined are the key of the row: {0, 0, 0, 0, 1, 1} becomes "000011".
  std::string digits;
  for (const int digit : release) digits += std::to_string(digit);
  const int known = model.RELCODELIST.find(digits);
  return known != 0 ? known : model.RELCODELIST.add({digits});
}

// GAP elements of the types N, T and C have no releases; segments are beams.
bool mayBeReleased(const Member& member) {
  constexpr int gapTypeN = 1;
  return member.gapType != gapTypeN && !isGapTruss(member);
}

}  // namespace

// The first segment is known by its link, later ones by their number. The -1 that ends a chain is
// no link.
bool isSegmented(const Member& member) { return member.segment > 1 || member.nextSegment > 0; }

bool isGapTruss(const Member& member) {
  constexpr int tensionAlone = 2, compressionAlone = 3;
  return (member.gapType == tensionAlone || member.gapType == compressionAlone) &&
         !isSegmented(member);
}

void putBeamReference(int member, const BeamReference& reference) {
  constexpr int byNode = -1;
  const auto& [fixity1, fixity2] = reference.fixity;
  GELREF1 record{.element = member,
                 .material = reference.material,
                 .section = {reference.section},
                 .axes = {member}};
  if (fixity1 != 0 || fixity2 != 0) record.fixation = {byNode, {fixity1, fixity2}};
  // The numbers follow from the member's alone: member 3 has 5 and 6, even if members 1 and 2 have
  // no offsets.
  if (reference.hasOffsets) record.eccentricity = {byNode, {2 * member - 1, 2 * member}};
  putRecord(record);
}

int takeMaterial(DeckModel& model, const Material& material, int& number) {
  number = FINDMATER(model, material);
  // A 0 from the look-up means a new material, a 0 from add a full table. Only the second is an
  // error.
  if (number == 0) number = model.MATTABLE.add(material);
  if (number != 0) return 0;
  SACSMSG(messages::tooManyMaterials, model.MATTABLE.limit());
  return -1;
}

int WRITBEAMREF(DeckModel& MODEL, int MEMBER) {
  constexpr float densityOfGroup = -1;
  BeamReference reference;
  int group = 0;
  if (FINDMEMSECT(MODEL, MEMBER, reference.section, group) != 0) return -1;
  const Member& member = MODEL.MEMBERLIST(MEMBER);
  int status = 0;
  const Group& row = MODEL.GROUPLIST(group);
  const float density = member.density == densityOfGroup ? row.density : member.density;
  // Members behind NMEMBWRITE are inner tubes, whose section numbers go on after those of
  // SECTIONLIST: with 2 sections, number 4 is that of row 2.
  if (MEMBER > MODEL.NMEMBWRITE) {
    const int section = reference.section - MODEL.SECTIONLIST.size();
    status = GROUTMATER(MODEL, section, group, density, reference.material);
  } else {
    status = takeMaterial(MODEL, {row.youngsModulus, row.yieldStress, density}, reference.material);
  }
  if (status != 0) return status;
  // One released end is enough for both to get a number, since the record takes them as a pair.
  if (mayBeReleased(member) && (isEndReleased(member, 0) || isEndReleased(member, 1))) {
    for (int end = 0; end < 2; ++end) {
      reference.fixity[end] = fixityNumber(MODEL, member.release[end]);
    }
  }
  reference.hasOffsets = hasOffsets(member);
  putBeamReference(MEMBER, reference);
  return 0;
}

int WRITWBREF(DeckModel& MODEL, int MEMBER) {
  if (!CONVERSIONRUN.REPORTFLAG) return 0;
  const auto [code1, code2] = RELFIXCODE(MODEL.MEMBERLIST(MEMBER));
  int material = 0;
  // The material of a wishbone has the release codes of its ends in place of yield stress and
  // density. Wishbones with the same two codes thus share a row, and the comparison is of rounded
  // values because the table keeps them as floats.
  for (int k = 1; k <= MODEL.MATTABLE.size() && material == 0; ++k) {
    const Material& row = MODEL.MATTABLE(k);
    if (std::lround(row.youngsModulus) == std::lround(wishboneSpring) &&
        std::lround(row.yieldStress) == code1 && std::lround(row.density) == code2) {
      material = k;
    }
  }
  if (material == 0) {
    material = MODEL.MATTABLE.add({wishboneSpring, float(code1), float(code2)});
  }
  if (material == 0) {
    SACSMSG(messages::tooManyAllowedMaterials, MODEL.MATTABLE.limit());
    return -1;
  }
  // The section stays 0, as do the releases and offsets.
  putBeamReference(MEMBER, {.material = material});
  return 0;
}

}  // namespace quandel::deck
