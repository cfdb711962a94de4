#include "converters/deck/reader/strucad/member_and_plate_cards.h"

#include <cmath>
#include <span>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_letters.h"
#include "converters/deck/reader/member_list.h"
#include "converters/deck/reader/member_offsets.h"
#include "converters/deck/reader/strucad/deck_units.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

Member memberOf(CardFields& card) {
  Member member;
  member.offsetKind = card.integer(7, 7);
  member.cardEnd = {JointName::right(card.text(8, 11)), JointName::right(card.text(12, 15))};
  member.end = member.cardEnd;
  member.group = card.text(17, 19);
  for (int end = 0; end < 2; ++end) card.integers(23 + 6 * end, 1, member.release[end]);
  member.chordAngle = card.real(36, 41, 2);
  member.referenceJoint = JointName::right(card.text(42, 45));
  const bool hasAngle = std::abs(member.chordAngle) >= 1.0F;
  member.orientation = (hasAngle ? 1 : 0) + (member.referenceJoint.blank() ? 0 : 2);
  member.flooding = floodingOfMember(card.text(46, 46));
  return member;
}

// The group of a plate without a label: the first one with its properties, or a new one.
class PlateGroups {
 public:
  explicit PlateGroups(DeckModel& model) : model_(model) {
    for (int row = 1; row <= model.PGRUPLIST.size(); ++row) index(row);
  }

  int groupFor(const PlateGroup& own) {  // 0 when the list is full
    int row = rows_.find(own.thickness, halfYield(own), [&](int candidate) {
      const PlateGroup& group = model_.PGRUPLIST(candidate);
      const auto differ = [&](float PlateGroup::*value) {
        return std::abs(group.*value - own.*value);
      };
      return differ(&PlateGroup::thickness) < 0.05F && differ(&PlateGroup::youngsModulus) < 1 &&
             differ(&PlateGroup::poissonsRatio) < 0.001F &&
             differ(&PlateGroup::yieldStress) < 0.1F &&
             differ(&PlateGroup::density) / model_.INDENSFAC < 0.1F;
    });
    if (row != 0) return row;
    row = model_.PGRUPLIST.add(own);
    if (row != 0) index(row);
    return row;
  }

 private:
  // Half of it: two that differ by the tolerance are found for certain.
  static float halfYield(const PlateGroup& group) { return 0.5F * group.yieldStress; }
  void index(int row) {
    const PlateGroup& group = model_.PGRUPLIST(row);
    rows_.add(group.thickness, halfYield(group), row);
  }

  DeckModel& model_;
  RowsBySize rows_;
};

PlateGroup propertiesOf(CardFields& card, const StrucadUnits& units, float usualDensity) {
  const float density = card.real(70, 74, 2);
  return {.thickness = card.real(33, 38, 2) * units.size,
          .youngsModulus = valueOr(card.real(48, 54, 2), units.usualYoungs) * units.modulus,
          .poissonsRatio = card.real(55, 59, 2),
          .yieldStress = valueOr(card.real(60, 64, 2), units.usualYield) * units.stress,
          .density = densityOr(density, usualDensity) * units.density};
}

}  // namespace

int READS3DMEMB(DeckModel& MODEL) {
  beginMemberList("StruCAD");
  std::span<const std::string> cards = CONVERSIONRUN.cards(lists::members);
  RepeatedCards repeated("MEMBER");
  while (!cards.empty()) {
    const std::span<const std::string> all = cards;
    const std::string& card = cards.front();
    cards = cards.subspan(1);
    CardFields fields(card);
    if (isOffsetsCard(card)) {
      nameLeftOut(Output::check, {"Warning: Offsets of a member that has none:", card});
      continue;
    }
    Member member = memberOf(fields);
    const float density = fields.real(65, 70, 4);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badMember, card, fields);
    if (const int status = takeOffsets(MODEL, card, 1, cards, member); status != 0) return status;
    if (member.chordAngle != 0 && std::abs(member.chordAngle) < 1.0F) {
      nameLeftOut(Output::check, {"Warning: chord angle below 1 degree is not used:", card});
    }
    if (std::trunc(1000 * density) != 0) {
      nameLeftOut(
          Output::check,
          {"Member density over-ride not handled:" + fixedColumns(density, 5, 2) + " see below",
           card.substr(0, 80)});
    }
    for (int end = 0; end < 2; ++end) {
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
  const StrucadUnits units(MODEL);
  PlateGroups groups(MODEL);
  RepeatedCards repeated("PLATE");
  for (const std::string& card : CONVERSIONRUN.cards(lists::plates)) {
    CardFields fields(card);
    if (isOffsetsCard(card)) {
      nameLeftOut(Output::check, {"Plate offsets cannot be converted !", card.substr(0, 80)});
      continue;
    }
    if (MODEL.PLATELIST.full()) {
      SACSMSG(messages::tooManyPlates, MODEL.PLATELIST.limit());
      return -1;
    }
    Plate plate;
    for (int i = 0; i < 4; ++i) {
      plate.corner[i] = JointName::right(fields.text(12 + 4 * i, 15 + 4 * i));
    }
    if (plate.corner[3] == plate.corner[2]) plate.corner[3] = {};
    plate.group = fields.text(28, 30);
    const PlateGroup own = propertiesOf(fields, units, MODEL.MEMBDENS);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badPlate, card, fields);
    const bool hasMaterial = !fields.isBlank(48, 64) || !fields.isBlank(70, 74);
    const bool isLikeOneBefore =
        plate.group.blank() && own.thickness == 0 && !hasMaterial && !MODEL.PLATELIST.empty();
    if (isLikeOneBefore) {
      const Plate& before = MODEL.PLATELIST(MODEL.PLATELIST.size());
      plate.group = before.group;
      plate.groupRow = before.groupRow;
    } else if (plate.group.blank()) {
      plate.groupRow = groups.groupFor(own);
      if (plate.groupRow == 0) {
        SACSMSG(messages::tooManyPlates, MODEL.PGRUPLIST.limit());
        return -1;
      }
    } else if (own.thickness != 0 || hasMaterial) {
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
