/*
 * Turns the PGRUP and PLATE cards of a deck into rows of the model's tables, scaled by the units
 * of the deck. Groups are read before plates, so that a plate can use the row of its label or
 * share a group with equal properties. Both readers start from steel or from the values of a
 * group, let the typed fields replace them, and look for an equal group before they add one. A
 * card that cannot be read or a full table ends the reading with -1, and the rows added until then
 * stay in the model.
 */
#include "converters/deck/reader/sacs/plate_reader.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/member_list.h"
#include "converters/deck/reader/plate_groups.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Both ends belong to the field and count from 1: {11, 16} is six characters wide.
struct Columns {
  int first, last;
};
struct PropertyColumns {
  Columns thickness, youngsModulus, poissonsRatio, yieldStress, density;
};
constexpr PropertyColumns groupColumns{{11, 16}, {18, 23}, {24, 29}, {30, 35}, {73, 80}};
constexpr PropertyColumns plateColumns{{33, 38}, {48, 54}, {55, 59}, {60, 64}, {70, 74}};

bool isBlank(const CardFields& card, const Columns& columns) {
  return card.isBlank(columns.first, columns.last);
}

// What a blank field of a card stands for.
PlateGroup usualPlate(const DeckModel& model) {
  return {.youngsModulus = model.units.steel.youngsModulus,
          .poissonsRatio = 0.3F,
          .yieldStress = model.units.steel.yieldStress,
          .density = usualDensity(model)};
}

// The typed values of a card take the place of others.
void takeTyped(CardFields& card, const PropertyColumns& columns, const DeckUnits& units,
               PlateGroup& group) {
  // A blank field leaves the value as it is, so the caller has to fill the group with defaults
  // first. A typed 0 is not blank and does replace the default.
  const auto take = [&](const Columns& field, float PlateGroup::*value, float unit) {
    if (!isBlank(card, field)) group.*value = card.real(field.first, field.last) * unit;
  };
  take(columns.thickness, &PlateGroup::thickness, units.size);
  take(columns.youngsModulus, &PlateGroup::youngsModulus, units.modulus);
  take(columns.poissonsRatio, &PlateGroup::poissonsRatio, 1);
  take(columns.yieldStress, &PlateGroup::yieldStress, units.stress);
  // Density has no test for blank here: densityOr chooses between the typed value and the present
  // one. A typed 0.00 leaves the present one.
  const float density = card.real(columns.density.first, columns.density.last);
  group.density = densityOr(density * units.density, group.density);
}

constexpr PlateGroups::Tolerance ofGroups{0.01F, 1, 0.001F}, ofPlates{0.05F, 1, 0.001F};

// Told once.
void tellUsualSteel(const CardFields& card, const PropertyColumns& columns, bool& isTold) {
  // A blank Poisson's ratio becomes 0.3 without a warning.
  const bool isUsed = isBlank(card, columns.youngsModulus) || isBlank(card, columns.yieldStress) ||
                      isBlank(card, columns.density);
  if (!isUsed || isTold) return;
  isTold = true;
  put(Output::log,
      "Warning: Plates without Young's modulus, yield stress or density have those of steel.");
}

// A typed 0 leads here, since blank fields already have the modulus of steel or of the group.
void nameNoStiffness(const PlateGroup& group, std::string_view card) {
  if (group.youngsModulus != 0) return;
  nameLeftOut(Output::log, {"Warning: Plates without Young's modulus have no stiffness:", card});
}

int groupsFull() {
  SACSMSG(messages::badPlateGroup);
  return -1;
}

// Holds what must last from card to card. Plates have to be added in the order of the deck,
// because setGroup takes the last row of PLATELIST for the plate before.
class PlateReader {
 public:
  explicit PlateReader(DeckModel& model) : model_(model), groups_(model) {}

  int readAll() {
    for (const std::string& card : dataCards(lists::plates)) {
      CardFields fields(card);
      // This also passes over the head line, which has nothing behind its key.
      if (fields.isBlank(6, 80)) continue;
      // Has to come before plateOf, which would read the word OFFSETS as a name and corners.
      if (isOffsetsCard(card)) {
        nameLeftOut(Output::log, {"Warning: Plate offsets cannot be converted !", card});
        continue;
      }
      if (model_.PLATELIST.full()) {
        SACSMSG(messages::tooManyPlates, model_.PLATELIST.limit());
        return -1;
      }
      Plate plate = plateOf(fields);
      const bool hasRoom = setGroup(fields, card, plate);
      // The status is tested after setGroup, which reads the numbers, and before hasRoom, so that
      // an unreadable card is not reported as a full list.
      if (fields.status() != ioSuccess) return unreadableCard(messages::badPlate, card, fields);
      if (!hasRoom) return groupsFull();
      if (model_.PLATELIST.add(plate) == 0) return -1;
      repeated_.add({&card, 1});
    }
    repeated_.tell();
    return 0;
  }

 private:
  static Plate plateOf(const CardFields& card) {
    Plate plate;
    for (int i = 0; i < 4; ++i) {
      // Four characters for each corner: i = 3 reads columns 24 to 27.
      plate.corner[i] = JointName::right(card.text(12 + 4 * i, 15 + 4 * i));
    }
    // A triangle may repeat its third corner: 101 102 103 103 leaves the fourth blank.
    if (plate.corner[3] == plate.corner[2]) plate.corner[3] = {};
    plate.name = JointName::right(card.text(7, 10));
    plate.group = card.text(28, 30);
    return plate;
  }

  // Its own values hold over those of its group. Without group and thickness it has the properties
  // of the plate before it. False when the list of groups is full.
  bool setGroup(CardFields& fields, std::string_view card, Plate& plate) {
    const bool isThick = !isBlank(fields, plateColumns.thickness);
    const auto isTyped = [&fields](const Columns& field) { return !isBlank(fields, field); };
    const bool hasMaterial = isTyped(plateColumns.youngsModulus) ||
                             isTyped(plateColumns.poissonsRatio) ||
                             isTyped(plateColumns.yieldStress) || isTyped(plateColumns.density);
    const Plate* before =
        model_.PLATELIST.empty() ? nullptr : &model_.PLATELIST(model_.PLATELIST.size());
    // Label and row are both taken over, since the plate before may have its group by either.
    if (plate.group.blank() && !isThick && before != nullptr) {
      plate.group = before->group;
      plate.groupRow = before->groupRow;
    }
    const bool hasGroup = !plate.group.blank() || plate.groupRow != 0;
    // With nothing typed, the label or row is enough, and no group is searched or added.
    if (hasGroup && !isThick && !hasMaterial) return true;
    const int row = plateGroupRow(model_, plate);
    PlateGroup own = row != 0 ? model_.PGRUPLIST(row) : usualPlate(model_);
    // The values may now differ from those of the labelled group, so the label goes. The type
    // stays and counts in the search.
    own.label = {};
    takeTyped(fields, plateColumns, model_.units, own);
    if (row == 0) tellUsualSteel(fields, plateColumns, toldSteel_);
    // A larger size afterwards means that groupFor added a row. A group that is shared is not
    // named again.
    const int known = model_.PGRUPLIST.size();
    plate.group = {};
    plate.groupRow = groupFor(own);
    if (model_.PGRUPLIST.size() > known) nameNoStiffness(own, card);
    return plate.groupRow != 0;
  }

  int groupFor(const PlateGroup& own) {
    const auto isIsotropic = [](const PlateGroup& group) {
      return group.type.blank() || group.type == "I";
    };
    const int row = groups_.find(own, ofPlates, [&](const PlateGroup& other) {
      return other.type == own.type || (isIsotropic(other) && isIsotropic(own));
    });
    return row != 0 ? row : groups_.add(own);
  }

  DeckModel& model_;
  PlateGroups groups_;
  RepeatedCards repeated_{"PLATE"};
  bool toldSteel_ = false;
};

}  // namespace

int READPGRUP(DeckModel& MODEL, int& COUNT) {
  COUNT = 0;
  PlateGroups groups(MODEL);
  bool isTold = false;
  for (const std::string& card : dataCards(lists::plateGroups)) {
    CardFields fields(card);
    if (fields.isBlank(6, 80)) continue;
    ++COUNT;
    PlateGroup group = usualPlate(MODEL);
    group.label = fields.text(7, 9);
    group.type = upperCase(fields.text(17, 17));
    takeTyped(fields, groupColumns, MODEL.units, group);
    // Tested before the warnings, so that none of them is about a card that could not be read.
    if (fields.status() != ioSuccess) return unreadableCard(messages::badPlateGroup, card, fields);
    tellUsualSteel(fields, groupColumns, isTold);
    nameNoStiffness(group, card);
    // Set to 0 before the search, so that cards with 0.5 and 0.7 have equal densities there.
    if (group.density < MODEL.units.density) {  // below 1 in the unit of the deck
      if (group.density != 0) {
        nameLeftOut(Output::check, {"Warning: Density below 1 taken as 0:", card});
      }
      group.density = 0;
    }
    const int kept = groups.find(
        group, ofGroups, [&group](const PlateGroup& other) { return other.type == group.type; });
    if (kept != 0) {
      if (MODEL.PGRUPTYPE.add({group.label, MODEL.PGRUPLIST(kept).label}) == 0) return groupsFull();
      continue;
    }
    // Only a group with other properties gets this far, as an equal one was merged above. It is
    // still added, under the same label.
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
