/*
 * Models a grouted double tube as two elements. GRTUBMEMCHK tells whether a member's group leads
 * to a section of kind GRTUB, ADDINNERMEMB appends a second member between the same ends, and
 * GROUTMATER finds the material whose raised density lets the inner steel carry the grout.
 * Members, groups and sections are addressed by their row, with 0 for none.
 */
#include "converters/deck/writer/grouted_tubes.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/beam_reference.h"

namespace quandel::deck {

int GRTUBMEMCHK(const DeckModel& MODEL, int MEMBER, bool& GROUTED) {
  GROUTED = false;
  const Member& member = MODEL.MEMBERLIST(MEMBER);
  const int group = groupRow(MODEL, member);
  if (group == 0) {
    SACSMSG(messages::groupNotFoundForElement, 0, member.group.view());
    return -1;
  }
  const SectionName& name = MODEL.GROUPLIST(group).section;
  const int section = name.blank() ? 0 : MODEL.SECTIONLIST.find(name);
  // A section that is blank or not in the list is no error here: the member just counts as not
  // grouted. Only a missing group gives -1.
  GROUTED = section != 0 && MODEL.SECTIONLIST(section).kind == "GRTUB";
  return 0;
}

int ADDINNERMEMB(DeckModel& MODEL, int MEMBER) {
  const Member& outer = MODEL.MEMBERLIST(MEMBER);
  // Fields that are not named keep their defaults, among them hydro and withoutMarineGrowth, so
  // the inner member has no hydrodynamic override of its own. A new field of Member has to be
  // added here if the inner tube shall have it.
  const Member inner{.end = outer.end,
                     .referenceJoint = outer.referenceJoint,
                     .group = outer.group,
                     .deckEnd = outer.deckEnd,
                     .segment = outer.segment,
                     .offsetKind = outer.offsetKind,
                     .orientation = outer.orientation,
                     .release = outer.release,
                     .offset = outer.offset,
                     .density = outer.density,
                     .flooding = outer.flooding,
                     .lengthFactor = outer.lengthFactor,
                     .checkLength = outer.checkLength};
  const MemberGeometry geometry = MODEL.MEMGEOM(MEMBER);
  // Both lists grow together, because a member and its geometry are found under the same row
  // number.
  if (MODEL.MEMBERLIST.add(inner) == 0 || MODEL.MEMGEOM.add(geometry) == 0) {
    SACSMSG(messages::tooManyDivisionMembers);
    return -1;
  }
  return 0;
}

int GROUTMATER(DeckModel& MODEL, int SECTION, int GROUP, float DENSITY, int& MATERIAL) {
  constexpr float groutDensity = 2.40277E-9F;  // t/mm3
  const Section& section = MODEL.SECTIONLIST(SECTION);
  const Group& group = MODEL.GROUPLIST(GROUP);
  const auto& [diameter, thickness, innerDiameter, innerThickness, unused5, unused6] =
      section.dimension;
  const float outside = diameter / 2 - thickness;  // radii of the grout and of the inner tube
  const float middle = innerDiameter / 2, inside = middle - innerThickness;
  // Pi is left out because only the ratio of the two areas matters below.
  const float grout = outside * outside - middle * middle;  // areas, both without pi
  const float steel = middle * middle - inside * inside;
  float density = DENSITY;
  if (grout > 0 && steel > 0) {
    // The grout's mass is spread over the inner steel. Tubes of 1000 x 20 and 800 x 20 have radii
    // 480, 400 and 380, so grout 70400 and steel 15600: the density rises by 4.51 times that of
    // grout.
    density = (DENSITY * steel + groutDensity * grout) / steel;
  } else {
    nameLeftOut(Output::log, {"Warning: No room for grout between the tubes of section " +
                              section.name.text() + ". Its mass is left out."});
  }
  return takeMaterial(MODEL, {group.youngsModulus, group.yieldStress, density}, MATERIAL);
}

}  // namespace quandel::deck
