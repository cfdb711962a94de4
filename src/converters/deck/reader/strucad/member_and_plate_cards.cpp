/*
 * Reads the member and plate cards into MEMBERLIST and PLATELIST. Members may be followed by cards
 * with their offsets, so that reader works on a shrinking span of cards, whereas plates go card by
 * card and may need a plate group made for them. Both note their cards in RepeatedCards and let it
 * report once at the end. Values are converted on the way, which needs the units settled, and a
 * full table or an unreadable card returns -1.
 */
#include "converters/deck/reader/strucad/member_and_plate_cards.h"

#include <cmath>
#include <span>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_cards.h"
#include "converters/deck/reader/member_list.h"
#include "converters/deck/reader/plate_groups.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// The group of a plate without a label: the first one with its properties, or a new one. 0 when the
// list is full.
int groupFor(const PlateGroup& own, PlateGroups& groups) {
  constexpr PlateGroups::Tolerance tolerance{0.05F, 0.99F, 0.1F};
  const auto any = [](const PlateGroup&) { return true; };
  const int row = groups.find(own, tolerance, any);
  return row != 0 ? row : groups.add(own);
}

// Blank material fields fall back on the usual steel. A field that can't be read shows only in the
// status of the card, so the caller has to check it before using the result.
PlateGroup propertiesOf(CardFields& card, const DeckModel& model) {
  const DeckUnits& units = model.units;
  const float density = card.real(70, 74, 2) * units.density;
  return {.thickness = card.real(33, 38, 2) * units.size,
          .youngsModulus = valueOr(units.steel.youngsModulus, card.real(48, 54, 2), units.modulus),
          .poissonsRatio = card.real(55, 59, 2),
          .yieldStress = valueOr(units.steel.yieldStress, card.real(60, 64, 2), units.stress),
          .density = densityOr(density, usualDensity(model))};
}

}  // namespace

int READS3DMEMB(DeckModel& MODEL) {
  beginMemberList("StruCAD");
  std::span<const std::string> cards = CONVERSIONRUN.cards(lists::members);
  RepeatedCards repeated("MEMBER");
  while (!cards.empty()) {
    // Remembers the cards from this one on. If 10 were left here and 8 are left after the offsets
    // were taken, the first 2 belong to this member and go to repeated together.
    const std::span<const std::string> all = cards;
    const std::string& card = cards.front();
    cards = cards.subspan(1);
    CardFields fields(card);
    // Offsets are taken together with their member below, so a card that arrives here has no
    // member to go to.
    if (isOffsetsCard(card)) {
      nameLeftOut(Output::check, {"Warning: Offsets of a member that has none:", card});
      continue;
    }
    Member member = memberOf(MODEL, fields, 2);
    const float density = fields.real(65, 70, 4);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badMember, card, fields);
    if (const int status = takeOffsets(MODEL, card, 1, cards, member); status != 0) return status;
    // The angle is only reported, not changed. An angle of exactly 0 counts as not given and
    // brings no warning.
    if (member.chordAngle != 0 && std::abs(member.chordAngle) < 1.0F) {
      nameLeftOut(Output::check, {"Warning: chord angle below 1 degree is not used:", card});
    }
    // Densities below 0.001 count as none: 0.0005 gives 0.5, which is cut to 0.
    if (std::trunc(1000 * density) != 0) {
      nameLeftOut(
          Output::check,
          {"Member density over-ride not handled:" + fixedColumns(density, 5, 2) + " see below",
           card.substr(0, 80)});
    }
    for (int end = 0; end < 2; ++end) {
      // The row of the joint, or 0 when it is not in the list. A missing joint does not stop the
      // reading; the member is added anyway.
      member.deckEnd[end] = MODEL.JOINTLIST.find(member.end[end]);
      int missing = 0;
      if (CONVERSIONRUN.JOINTALNUM && member.deckEnd[end] == 0) {
        (void)FINDJOINT(member.end[end], MODEL, missing);  // it tells the user
      }
    }
    const int row = MODEL.MEMBERLIST.add(member);
    if (row == 0) {
      SACSMSG(messages::tooManyMembers, MODEL.MEMBERLIST.limit());
      return -1;
    }
    listMember(MODEL, row, fields);
    repeated.add(all.first(all.size() - cards.size()));
  }
  endMemberList();
  repeated.tell();
  return 0;
}

int READS3DPLATE(DeckModel& MODEL) {
  PlateGroups groups(MODEL);
  RepeatedCards repeated("PLATE");
  for (const std::string& card : CONVERSIONRUN.cards(lists::plates)) {
    CardFields fields(card);
    if (isOffsetsCard(card)) {
      nameLeftOut(Output::check, {"Plate offsets cannot be converted !", card.substr(0, 80)});
      continue;
    }
    // Tested before the card is read, so a full list is reported with its limit and no plate group
    // is made for a plate that has no room.
    if (MODEL.PLATELIST.full()) {
      SACSMSG(messages::tooManyPlates, MODEL.PLATELIST.limit());
      return -1;
    }
    Plate plate;
    for (int i = 0; i < 4; ++i) {
      // The corners stand in 12 to 15, 16 to 19, 20 to 23 and 24 to 27.
      plate.corner[i] = JointName::right(fields.text(12 + 4 * i, 15 + 4 * i));
    }
    // A triangle may repeat its third corner as the fourth, so corners A, B, C, C are stored as A,
    // B, C and a blank.
    if (plate.corner[3] == plate.corner[2]) plate.corner[3] = {};
    plate.group = fields.text(28, 30);
    const PlateGroup own = propertiesOf(fields, MODEL);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badPlate, card, fields);
    const bool hasMaterial = !fields.isBlank(48, 64) || !fields.isBlank(70, 74);
    // A plate with neither label, thickness nor material takes the group of the plate before it.
    // The first plate has none before it, so it goes on to groupFor even when it is blank.
    const bool isLikeOneBefore =
        plate.group.blank() && own.thickness == 0 && !hasMaterial && !MODEL.PLATELIST.empty();
    if (isLikeOneBefore) {
      const Plate& before = MODEL.PLATELIST(MODEL.PLATELIST.size());
      plate.group = before.group;
      // The row is copied along with the label, because a plate whose group came from groupFor has
      // a row but a blank label. A run of such plates thus passes the same group on.
      plate.groupRow = before.groupRow;
    } else if (plate.group.blank()) {
      plate.groupRow = groupFor(own, groups);
      if (plate.groupRow == 0) {
        SACSMSG(messages::tooManyPlates, MODEL.PGRUPLIST.limit());
        return -1;
      }
    } else if (own.thickness != 0 || hasMaterial) {
      // Only a warning: a label wins over the plate's own values, which are then dropped.
      nameLeftOut(Output::check,
                  {"Warning: PLATE has properties of its own. Those of its group hold:", card});
    }
    if (MODEL.PLATELIST.add(plate) == 0) return -1;
    repeated.add({&card, 1});
  }
  repeated.tell();
  return 0;
}

}  // namespace quandel::deck
