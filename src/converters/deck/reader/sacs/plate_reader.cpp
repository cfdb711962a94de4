#include "converters/deck/reader/sacs/plate_reader.h"

#include <cmath>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/member_offsets.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

struct Tolerance {
  float thickness, youngsModulus, poissonsRatio, yieldStress, density;
};
constexpr float anyRatio = 1.0E30F;
constexpr Tolerance ofGroups{0.01F, 1, anyRatio, 0.1F, 0.001F};
constexpr Tolerance ofPlates{0.05F, 1, 0.01F, 0.1F, 0.001F};

// The groups by their properties.
class PlateGroups {
 public:
  explicit PlateGroups(DeckModel& model)
      : model_(model), stress_(model.INFORCEFAC / (model.INLENFAC * model.INLENFAC)) {
    for (int row = 1; row <= model.PGRUPLIST.size(); ++row) index(row);
  }

  // From the units of the deck.
  PlateGroup converted(PlateGroup group) const {
    group.thickness *= model_.INLENFAC;
    group.youngsModulus *= 1000.0F * stress_;
    group.yieldStress *= stress_;
    group.density *= model_.INDENSFAC;
    return group;
  }

  // The first group like it; 0: none.
  template <class Fits>
  int find(const PlateGroup& wanted, const Tolerance& tolerance, Fits fits) const {
    return rows_.find(wanted.thickness, halfYield(wanted), [&](int row) {
      const PlateGroup& group = model_.PGRUPLIST(row);
      const auto isClose = [&](float PlateGroup::*value, float difference) {
        return std::abs(group.*value - wanted.*value) <= difference;
      };
      return isClose(&PlateGroup::thickness, tolerance.thickness) &&
             isClose(&PlateGroup::youngsModulus, tolerance.youngsModulus) &&
             isClose(&PlateGroup::poissonsRatio, tolerance.poissonsRatio) &&
             isClose(&PlateGroup::yieldStress, tolerance.yieldStress) &&
             isClose(&PlateGroup::density, tolerance.density * model_.INDENSFAC) && fits(group);
    });
  }

  int add(const PlateGroup& group) {  // 0 when the list is full
    const int row = model_.PGRUPLIST.add(group);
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
  const float stress_;  // N/mm2 of the deck's stress unit
  RowsBySize rows_;
};

void nameMissing(const PlateGroup& group, bool hasDensity, std::string_view card) {
  if (!hasDensity) {
    nameLeftOut(Output::log, {"Warning: Plates without a density have no weight:", card});
  }
  if (group.youngsModulus == 0) {
    nameLeftOut(Output::log, {"Warning: Plates without Young's modulus have no stiffness:", card});
  }
}

int groupsFull() {
  SACSMSG(Message::badPlateGroup);
  return -1;
}

class PlateReader {
 public:
  explicit PlateReader(DeckModel& model) : model_(model), groups_(model) {}

  int readAll() {
    for (const std::string& card : cardsBehindHead(Cards::plates)) {
      CardFields fields(card);
      if (fields.isBlank(6, 80)) continue;
      if (isOffsetsCard(card)) {
        nameLeftOut(Output::log, {"Warning: Plate offsets cannot be converted !", card});
        continue;
      }
      if (model_.PLATELIST.full()) {
        SACSMSG(Message::tooManyPlates, model_.PLATELIST.limit());
        return -1;
      }
      Plate plate = plateOf(fields);
      const PlateGroup own{.thickness = fields.real(33, 38),
                           .youngsModulus = fields.real(48, 54),
                           .poissonsRatio = fields.real(55, 59),
                           .yieldStress = fields.real(60, 64),
                           .density = fields.real(70, 74)};
      if (fields.status() != ioSuccess) return unreadableCard(Message::badPlate, card, fields);
      if (plate.group.blank()) {
        model_.hasOtherRatio |= isOtherRatio(own.poissonsRatio);
        const int known = model_.PGRUPLIST.size();
        plate.groupRow = groupFor(groups_.converted(own));
        if (model_.PGRUPLIST.size() > known) nameMissing(own, !fields.isBlank(70, 74), card);
        if (plate.groupRow == 0) return groupsFull();
      } else if (own.thickness != 0 || own.youngsModulus != 0 || own.density != 0) {
        nameLeftOut(Output::check,
                    {"Warning: PLATE has properties of its own. Those of its group hold:", card});
      }
      if (model_.PLATELIST.add(plate) == 0) return -1;
    }
    return 0;
  }

 private:
  static Plate plateOf(const CardFields& card) {
    Plate plate;
    for (int i = 0; i < 4; ++i) {
      plate.corner[i] = JointName::right(card.text(12 + 4 * i, 15 + 4 * i));
    }
    if (plate.corner[3] == plate.corner[2]) plate.corner[3] = {};
    plate.name = JointName::right(card.text(7, 10));
    plate.group = card.text(28, 30);
    return plate;
  }

  int groupFor(const PlateGroup& own) {
    const int row = groups_.find(own, ofPlates, [](const PlateGroup&) { return true; });
    return row != 0 ? row : groups_.add(own);
  }

  DeckModel& model_;
  PlateGroups groups_;
};

}  // namespace

int READPGRUP(DeckModel& MODEL, int& COUNT) {
  COUNT = 0;
  PlateGroups groups(MODEL);
  for (const std::string& card : cardsBehindHead(Cards::plateGroups)) {
    CardFields fields(card);
    if (fields.isBlank(6, 80)) continue;
    ++COUNT;
    PlateGroup group{.label = fields.text(7, 9),
                     .type = upperCase(fields.text(17, 17)),
                     .thickness = fields.real(11, 16),
                     .youngsModulus = fields.real(18, 23),
                     .poissonsRatio = fields.real(24, 29),
                     .yieldStress = fields.real(30, 35),
                     .density = fields.real(73, 80)};
    if (fields.status() != ioSuccess) return unreadableCard(Message::badPlateGroup, card, fields);
    MODEL.hasOtherRatio |= isOtherRatio(group.poissonsRatio);
    nameMissing(group, !fields.isBlank(73, 80), card);
    if (group.density < 1) {
      if (group.density != 0) {
        nameLeftOut(Output::check, {"Warning: Density below 1 taken as 0:", card});
      }
      group.density = 0;
    }
    group = groups.converted(group);
    const int kept = groups.find(
        group, ofGroups, [&group](const PlateGroup& other) { return other.type == group.type; });
    if (kept != 0) {
      if (MODEL.PGRUPTYPE.add({group.label, MODEL.PGRUPLIST(kept).label}) == 0) return groupsFull();
      continue;
    }
    if (!group.label.blank() && MODEL.PGRUPLIST.find(group.label) != 0) {
      nameLeftOut(Output::check,
                  {"Warning: PGRUP is defined again. Its plates have the first definition:", card});
    }
    if (groups.add(group) == 0) return groupsFull();
  }
  return 0;
}

int READPLATE(DeckModel& MODEL) { return PlateReader(MODEL).readAll(); }

}  // namespace quandel::deck
