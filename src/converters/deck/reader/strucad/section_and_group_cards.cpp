/*
 * Turns the SECT, GRUP and PGRUP cards of a deck into rows of the section, group and plate group
 * tables. Each reader walks through its own list of cards in CONVERSIONRUN, takes the fields by
 * column, and stops at the first unreadable card or when a table is full. Data that find no place
 * in the tables are named on the check output while the reading goes on. Moduli and yield stresses
 * pass through a Stiffnesses object that lives as long as one reader runs, so it can warn card by
 * card and sum up at the end. Groups without a section look for a tube among the sections already
 * in the table.
 */
#include "converters/deck/reader/strucad/section_and_group_cards.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/section_match.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

constexpr std::string_view supportedKinds[] = {"TUB", "CON", "WF",  "ANG", "BOX",
                                               "CHL", "PLG", "PRI", "WFC"};

// The values of the card, in the units of the deck.
Section sectionOf(CardFields& card) {
  // Name and dimensions stay in deck units here; settleSection gets the size unit afterwards. The
  // kind is put in capitals, so a typed "wf" passes the same comparisons as "WF".
  Section section{.name = SectionName::left(card.text(6, 12)),
                  .kind = SectionName::left(upperCase(card.text(16, 18)))};
  auto& size = section.dimension;
  size = {card.real(50, 55, 2), card.real(56, 60, 2), card.real(61, 66, 2), card.real(67, 71, 2),
          card.real(72, 76, 2)};
  // Only these two kinds take properties from columns 19 to 48. For the others READS3DSECT names
  // the card if something is typed there.
  if (section.kind == "PRI" || section.kind == "TUB") {
    section.area = card.real(19, 24, 1);
    section.torsionConstant = card.real(25, 32, 3);
    section.inertiaY = card.real(33, 40, 3);
    section.inertiaZ = card.real(41, 48, 3);
  }
  return section;
}

// Moduli and yield stresses as the card has them. One below 0.1 counts as blank: where something
// was typed, a report names what the group got.
class Stiffnesses {
 public:
  explicit Stiffnesses(const DeckUnits& units) : units_(units) {}

  float youngsModulus(float typed) {
    return take("Young's modulus", units_.steel.youngsModulus, typed, units_.modulus);
  }
  float shearModulus(float typed) {
    return take("shear modulus", units_.steel.shearModulus, typed, units_.modulus);
  }
  float yieldStress(float typed) {
    return take("yield stress", units_.steel.yieldStress, typed, units_.stress);
  }
  // Behind the fields of each card.
  void report(std::string_view kind, const GroupLabel& label, const std::string& card) {
    // Silent unless take() has noted something since the last report. It has to run once per card,
    // or the notes of two cards would end up in one warning.
    if (got_.empty()) return;
    const std::string group = std::string(kind) + " " + std::string(trimmed(label.view()));
    put(Output::check, "Warning: " + group +
                           " has values below 0.1, which count as blank. It gets a " +
                           std::exchange(got_, {}) + ":");
    put(Output::check, card);
    // Segments that follow each other are listed once: with "GRUP LG1" at the end of the list, a
    // second LG1 card adds nothing.
    if (!groups_.ends_with(group)) groups_ += (groups_.empty() ? "" : ", ") + group;  // or segment
  }
  // Behind the last card.
  void tell() const {
    if (groups_.empty()) return;
    say(asNews,
        {"WARNING: MODULI OR YIELD STRESSES BELOW 0.1 COUNT AS BLANK, AND BECOME THOSE OF STEEL:",
         "{}"},
        groups_);
  }

 private:
  float take(std::string_view what, float usual, float typed, float unit) {
    // A blank field reads as 0 and is replaced in silence, while 0.05 gives trunc(0.5) = 0 and is
    // replaced with a note. The usual value is already converted, so the note divides it by the
    // stress unit to show it as the deck would: 210000 N/mm2 reads 2100000 in a metric deck.
    // lround takes off the rounding error of the floats.
    if (typed != 0 && isAsBlank(typed)) {
      got_ += (got_.empty() ? "" : ", a ") + std::string(what) + " of " +
              std::to_string(std::lround(usual / units_.stress)) + " " +
              std::string(units_.stressName);
    }
    return valueOr(usual, typed, unit);
  }

  // A reference to the units of the model, which must outlive this object.
  const DeckUnits& units_;
  std::string got_, groups_;
};

Group groupOf(CardFields& card, const DeckModel& model, Stiffnesses& stiffnesses) {
  const DeckUnits& units = model.units;
  Group group;
  group.label = card.text(6, 8);
  group.section = SectionName::left(card.text(10, 16));
  // The tube fields count only when no section is named. A diameter of 60.00 in a metric deck
  // becomes 600 mm.
  if (group.section.blank()) {
    group.tubeDiameter = card.real(18, 23, 2) * units.size;
    group.tubeThickness = card.real(24, 29, 3) * units.size;
  }
  group.youngsModulus = stiffnesses.youngsModulus(card.real(31, 35, 2));
  group.shearModulus = stiffnesses.shearModulus(card.real(36, 40, 2));
  group.yieldStress = stiffnesses.yieldStress(card.real(41, 45, 2));
  group.classCode = card.integer(47, 47);
  // A factor without a unit: below 0.1 it counts as blank and becomes 1.
  group.factor = valueOr(1, card.real(65, 69, 1));
  group.flooding = floodingOfGroup(card);
  group.density = densityOr(card.real(71, 76, 2) * units.density, usualDensity(model));
  group.segmentLength = card.real(77, 80, 2) * units.coarse;
  return group;
}

}  // namespace

int READS3DSECT(DeckModel& MODEL) {
  for (const std::string& card : CONVERSIONRUN.cards(lists::sections)) {
    CardFields fields(card);
    const std::string kind = upperCase(trimmedBoth(fields.text(16, 18)));
    // Tested before the numbers are read, so a kind that is skipped cannot stop the run with an
    // unreadable field.
    if (std::ranges::find(supportedKinds, kind) == std::end(supportedKinds)) {
      nameLeftOut(Output::check, {"Warning: Kind of section not converted:", card});
      continue;
    }
    Section section = sectionOf(fields);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badSection, card, fields);
    settleSection(section, MODEL.units.size);
    if (kind != "TUB" && kind != "PRI" && !fields.isBlank(19, 48)) {
      nameLeftOut(Output::check, {"Warning: SECT has properties of its own. They are derived from "
                                  "its dimensions:",
                                  card});
    }
    // The search comes before add(), since afterwards it would find the new row itself. The
    // repeated section is still added, behind the first.
    if (!section.name.blank() && MODEL.SECTIONLIST.find(section.name) != 0) {
      nameLeftOut(Output::check,
                  {"Warning: SECT is defined again. Its members have the first definition:", card});
    }
    if (MODEL.SECTIONLIST.add(section) == 0) {
      return tableFull("sections", MODEL.SECTIONLIST.limit(), messages::badSection);
    }
  }
  return 0;
}

int READS3DGRUP(DeckModel& MODEL) {
  Stiffnesses stiffnesses(MODEL.units);
  SectionsBySize sections(MODEL);
  GroupLabel last;
  int segment = 0;
  for (const std::string& card : CONVERSIONRUN.cards(lists::groups)) {
    CardFields fields(card);
    const Group group = groupOf(fields, MODEL, stiffnesses);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badGroup, card, fields);
    stiffnesses.report("GRUP", group.label, card);
    if (!fields.isBlank(9, 9)) {
      nameLeftOut(Output::check, {"Warning: Taper of a GRUP (column 9) not converted:", card});
    }
    // Counts cards with the same label that follow each other: LG1, LG1, LG2 give 1, 2, 1. Further
    // segments are no second definition, so the search below runs for segment 1 alone.
    segment = segment > 0 && group.label == last ? segment + 1 : 1;
    if (segment == 1 && MODEL.GROUPLIST.find(group.label) != 0) {
      nameLeftOut(Output::check,
                  {"Warning: GRUP is defined again. Its members have the first definition:", card});
    }
    last = group.label;
    bool hasRoom = MODEL.GROUPLIST.add(group) != 0;
    // A tube of the same size is shared between groups. Otherwise one is added under a name made
    // from segment and label, such as G_2_LG1 for the second segment of LG1.
    if (group.section.blank() && sections.findTube(group.tubeDiameter, group.tubeThickness) == 0) {
      hasRoom = hasRoom && MODEL.SECTIONLIST.add(
                               {.name = freeSectionName(MODEL, 'G', segment, group.label),
                                .kind = "TUB",
                                .dimension = {group.tubeDiameter, group.tubeThickness}}) != 0;
    }
    if (!hasRoom)
      return tableFull("groups or sections", MODEL.GROUPLIST.limit(), messages::badGroup);
  }
  stiffnesses.tell();
  return 0;
}

int READS3DPGRUP(DeckModel& MODEL) {
  Stiffnesses stiffnesses(MODEL.units);
  for (const std::string& card : CONVERSIONRUN.cards(lists::plateGroups)) {
    CardFields fields(card);
    PlateGroup group;
    group.label = fields.text(7, 9);
    group.thickness = fields.real(11, 16, 2) * MODEL.units.size;
    group.type = upperCase(fields.text(17, 17));
    group.youngsModulus = stiffnesses.youngsModulus(fields.real(18, 23, 1));
    // Kept as typed, with neither a unit nor a usual value in place of a blank.
    group.poissonsRatio = fields.real(24, 29, 1);
    group.yieldStress = stiffnesses.yieldStress(fields.real(30, 35, 1));
    group.density = densityOr(fields.real(73, 80, 5) * MODEL.units.density, usualDensity(MODEL));
    if (fields.status() != ioSuccess) return unreadableCard(messages::badPlateGroup, card, fields);
    stiffnesses.report("PGRUP", group.label, card);
    // A blank type and "I" pass without a word. With another type the plate group is still stored,
    // after the warning.
    if (!group.type.blank() && group.type != "I") {
      nameLeftOut(Output::check, {"Warning: Plates of a PGRUP with a type (column 17) are written "
                                  "as ordinary isotropic plates:",
                                  card});
    }
    if (!fields.isBlank(36, 72)) {
      nameLeftOut(Output::check, {"Warning: Data in columns 36 to 72 of PGRUP left out:", card});
    }
    if (!group.label.blank() && MODEL.PGRUPLIST.find(group.label) != 0) {
      nameLeftOut(Output::check,
                  {"Warning: PGRUP is defined again. Its plates have the first definition:", card});
    }
    if (MODEL.PGRUPLIST.add(group) == 0) {
      return tableFull("plate groups", MODEL.PGRUPLIST.limit(), messages::badPlateGroup);
    }
  }
  stiffnesses.tell();
  return 0;
}

}  // namespace quandel::deck
