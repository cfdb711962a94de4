/*
 * Numbers and writes the elements: beams, then plates, then the references of both. WRITMEMS3D
 * sets NMEMBWRITE first, because putBeams lengthens MEMBERLIST with the inner tubes of grouted
 * members, and isInnerTube knows them by a number above that mark. Plates are numbered behind the
 * lengthened list, so the beams must be complete before putPlates starts. A step that fails keeps
 * the later ones from running.
 */
#include "converters/deck/writer/strucad_member_writer.h"

#include <algorithm>
#include <array>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/material_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/sacs/wishbone.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/beam_reference.h"
#include "converters/deck/writer/end_release_writer.h"
#include "converters/deck/writer/fem_card.h"
#include "converters/deck/writer/fem_records.h"
#include "converters/deck/writer/grouted_tubes.h"
#include "converters/deck/writer/member_section.h"
#include "converters/deck/writer/member_writer.h"
#include "converters/deck/writer/plate_writer.h"
#include "converters/deck/writer/wave_load_members.h"
#include "foundation/elements/kavel_types.h"

namespace quandel::deck {

namespace {

bool isInnerTube(const DeckModel& model, int member) { return member > model.NMEMBWRITE; }

int putBeams(DeckModel& model) {
  if (CONVERSIONRUN.REPORTFLAG && !model.MEMBERLIST.empty()) putMemberTableHead();
  StrucadWaveLoadMembers waveLoads;
  // The size is read anew on each pass: an inner tube appended for member 2 of 3 gets its own turn
  // as element 4.
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {  // inner tubes are appended meanwhile
    const int type = isWishboneElement(model, i) ? kavelTwoNodeSpring : kavelBeam;
    std::array<int, 2> node{};
    for (int end = 0; end < 2; ++end) {
      if (FINDJOINT(model.MEMBERLIST(i).end[end], model, node[end]) != 0) return -1;
    }
    if (isReleasedAltogether(model.MEMBERLIST(i))) {
      sayLeftOut(messages::wrongReleases, i, " ", memberText(model.MEMBERLIST(i)));
    }
    putRecord(GELMNT1{.number = i, .internal = i, .type = type, .nodes = {node[0], node[1]}});
    bool isGrouted = false;
    // Inner tubes skip the check for grout, so they cannot bring forth further tubes.
    if (!isInnerTube(model, i) && GRTUBMEMCHK(model, i, isGrouted) != 0) return -1;
    if (isGrouted && ADDINNERMEMB(model, i) != 0) return -1;
    if (CONVERSIONRUN.REPORTFLAG) putMemberTableRow(model, i);
    waveLoads.add(model, i);
  }
  waveLoads.end(model);
  return 0;
}

int putPlates(DeckModel& model) {
  const bool hasTable = CONVERSIONRUN.REPORTFLAG;
  const bool areMembranes = hasTable && CONVERSIONRUN.PLATESETOPT == 1;
  if (hasTable && !model.PLATELIST.empty()) putPlateTableHead();
  // Internal numbers have no gaps, while element numbers keep the place in PLATELIST. With 10
  // members and plate 2 left out, plate 3 is element 13 with internal number 12.
  int internal = model.MEMBERLIST.size();
  for (int k = 1; k <= model.PLATELIST.size(); ++k) {
    PlateCorners corners;
    if (findCorners(model, model.PLATELIST(k), corners) != 0) return -1;
    if (isDegenerateShape(corners)) {
      leaveOutDegenerate(model, k);
      continue;
    }
    auto& node = corners.joint;
    // Corners given as 1, 2, 4, 3 become 1, 2, 3, 4, so that the nodes go round the plate.
    if (areCrossed(corners)) std::swap(node[2], node[3]);
    const int type = corners.count == 3 ? (areMembranes ? kavelMembraneTriangle : kavelTriangle)
                                        : (areMembranes ? kavelMembrane : kavelQuadrilateral);
    putRecord(GELMNT1{.number = model.MEMBERLIST.size() + k,
                      .internal = ++internal,
                      .type = type,
                      .nodes = {node.begin(), node.begin() + corners.count}});
    if (hasTable) putPlateTableRow(model, k, corners.count, node);
  }
  if (hasTable) put(Output::check, "");
  return 0;
}

int putReference(DeckModel& model, int number) {
  BeamReference reference;
  int row = 0;
  if (FINDMEMSECT(model, number, reference.section, row) != 0) return -1;
  const Group& group = model.GROUPLIST(row);
  int& material = reference.material;
  material = FINDMATER(model, {group.youngsModulus, group.yieldStress, group.density});
  if (material == 0) {
    sayLeftOut(messages::materialNotFound, number, " ", memberText(model.MEMBERLIST(number)));
    // An unknown material does not end the conversion: after the message the member takes the
    // first row of the table.
    material = 1;
  }
  // Sections of inner tubes are numbered behind SECTIONLIST, so the difference is the row of the
  // grouted section: 4 - 2 = 2 with two sections. The alias material carries the result of
  // GROUTMATER into the reference.
  if (isInnerTube(model, number) && GROUTMATER(model, reference.section - model.SECTIONLIST.size(),
                                               row, group.density, material) != 0) {
    return -1;
  }
  const Member& member = model.MEMBERLIST(number);
  for (int end = 0; end < 2; ++end) {
    // Each member has two numbers of its own, used or not, so no count need be kept: the ends of
    // member 3 have 5 and 6.
    if (isEndReleased(member, end)) reference.fixity[end] = 2 * number - 1 + end;
  }
  reference.hasOffsets = hasOffsets(member);
  putBeamReference(number, reference);
  return 0;
}

int putReferences(DeckModel& model) {
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
    const bool isSpring = CONVERSIONRUN.REPORTFLAG && isWishboneElement(model, i);
    if ((isSpring ? WRITWBREF(model, i) : putReference(model, i)) != 0) return -1;
  }
  return 0;
}

}  // namespace

int WRITMEMS3D(DeckModel& MODEL) {
  MODEL.NMEMBWRITE = MODEL.MEMBERLIST.size();
  putStrucadWaveLoadHead(MODEL);
  if (putBeams(MODEL) != 0 || putPlates(MODEL) != 0 || putReferences(MODEL) != 0) return -1;
  putPlateReferences(MODEL);
  return 0;
}

}  // namespace quandel::deck
