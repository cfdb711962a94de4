/*
 * Turns GRUP cards into rows of GROUPLIST and adds the sections that cards give by size or by a
 * taper to SECTIONLIST. Successive cards with one label are gathered first and converted together
 * when the label changes or the cards end, since a tapered segment needs its neighbour. Gathered
 * cards keep the deck's units except for the material, which is converted at once because a blank
 * field takes it over from the card before, across groups too. Cards must therefore be taken in
 * deck order. A full table just sets a flag while rows are added; the loop over the cards looks at
 * it.
 */
#include "converters/deck/reader/sacs/group_cards.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/section_library.h"
#include "converters/deck/reader/section_match.h"
#include "converters/deck/reader/usual_steel.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// One card as read. Sizes, lengths and density are in the deck's units until a row is made; the
// two moduli and the yield stress are in the model's units once setMaterial has run.
struct GroupCard {
  GroupLabel label;
  char mark = ' ';  // B and E: the ends of a tapered segment
  SectionName section;
  float diameter = 0, thickness = 0;
  int gapType = 0;
  float youngsModulus = 0, shearModulus = 0, yieldStress = 0;
  bool hasSecondLength = false;
  float classCode = 0, secondLength = 0;
  std::array<float, 2> lengthFactor{};
  float firstLength = 0, factor = 0;
  Name<3> flooding;
  float density = 0, segmentLength = 0;

  // Set by findKinds, and not exclusive: a card that names a cone and gives a diameter and
  // thickness is both cone and tube.
  bool isTube = false, isCone = false, isBox = false, isDented = false;
  int segment = 0;  // within its group, from 1
};

// A field that cannot be read does not stop this; the caller has to ask the card for its status
// before it uses the result.
GroupCard fieldsOf(CardFields& card) {
  GroupCard group;
  group.label = card.text(6, 8);
  group.mark = letterAt(card, 9);
  group.section = SectionName::left(card.text(10, 16));
  group.diameter = card.real(18, 23);
  group.thickness = card.real(24, 29);
  group.gapType = gapTypeAt(card, 30);
  group.youngsModulus = card.real(31, 35);
  group.shearModulus = card.real(36, 40);
  group.yieldStress = card.real(41, 45);
  group.hasSecondLength = letterAt(card, 46) == 'B';
  group.classCode = card.real(47, 47);
  group.secondLength = card.real(48, 51);
  // Two fields of four columns, 52-55 and 56-59.
  card.reals(52, 4, group.lengthFactor);
  group.firstLength = card.real(60, 64);
  group.factor = card.real(65, 69);
  group.flooding = floodingOfGroup(card);
  group.density = card.real(71, 76);
  group.segmentLength = card.real(77, 80);
  return group;
}

// Ten numbers of a section, as its card gives them.
std::array<float, 10> valuesOf(const Section& section) {
  std::array<float, 10> values{};
  std::ranges::copy(section.dimension, values.begin());
  // The six dimensions fill 0 to 5, so the properties begin at 6.
  values[6] = section.area;
  values[7] = section.torsionConstant;
  values[8] = section.inertiaY;
  values[9] = section.inertiaZ;
  return values;
}

// The kind is that of a, so both must be of one kind. The name stays blank for the caller to set.
Section meanOf(const Section& a, const Section& b) {
  const auto mean = [](float x, float y) { return 0.5F * (x + y); };
  Section section{.name = {}, .kind = a.kind};
  std::ranges::transform(a.dimension, b.dimension, section.dimension.begin(), mean);
  for (const auto own :
       {&Section::area, &Section::torsionConstant, &Section::inertiaY, &Section::inertiaZ}) {
    // A property that one end lacks has no mean: half of the other's value would be wrong, so the
    // field stays as in a new Section.
    if (a.*own > 0 && b.*own > 0) section.*own = mean(a.*own, b.*own);
  }
  return section;
}

// Serves one pass over the cards. cards_, coneSegment_, firstRow_, longest_ and hasNoStiffness_
// belong to the current group and are reset by startGroup; the material entered last, the warnings
// told and the status last for the whole deck.
class GroupReader {
 public:
  explicit GroupReader(DeckModel& model) : model_(model), sections_(model), units_(model.units) {}

  int readAll(int estimate) {
    for (const std::string& line : dataCards(lists::groups)) {
      CardFields fields(line);
      GroupCard card = fieldsOf(fields);
      // Asked before setMaterial, so a damaged number never becomes the value that later blanks
      // take over.
      if (fields.status() != ioSuccess) return unreadableCard(messages::badGroup, line, fields);
      setMaterial(fields, card);
      findKinds(card);
      // Compared with the card before alone: LG1, LG2, LG1 are three groups, and startGroup
      // reports the third as defined again.
      const bool isNewGroup = cards_.empty() || cards_.back().label != card.label;
      if (isNewGroup) {
        // finishGroup comes first, as it needs the gathered cards and startGroup clears them.
        // startGroup in turn comes before the lines below, because it can take isCone back from
        // the card.
        finishGroup();
        startGroup(card);
      }
      card.segment = static_cast<int>(cards_.size()) + 1;
      if (card.isCone) coneSegment_ = card.segment;
      addLengths(card);
      cards_.push_back(card);
      // Tells of the rows of the group before, which finishGroup has just added. Those of the last
      // group are looked at after the loop.
      if (isFull_) return groupsAreFull();
    }
    finishGroup();
    if (isFull_) return groupsAreFull();
    // Rows are compared with the estimate, not cards: a lone pair of B and E is two cards but one
    // row.
    if (model_.GROUPLIST.size() != estimate) {
      put(Output::check, "");
      put(Output::check, "Warning: Estimated number of GRUP lines (" + std::to_string(estimate) +
                             ") does not match actual number (" +
                             std::to_string(model_.GROUPLIST.size()) + ").");
    }
    return status_;
  }

 private:
  int groupsAreFull() const {
    return tableFull("groups or sections", model_.GROUPLIST.limit(), messages::badGroup);
  }

  // A blank field has the value that was entered last.
  void setMaterial(const CardFields& fields, GroupCard& card) {
    // Returns whether the field was entered. A written 0 counts as entered and is handed on to
    // later blanks. The value is kept converted: 20.0 in a deck with MN becomes 200000 N/mm2, and
    // a blank after it gets 200000 without a second conversion.
    const auto take = [&](int first, int last, float factor, float& value, float& before) {
      if (fields.isBlank(first, last)) {
        value = before;
        return false;
      }
      value *= factor;
      before = value;
      return true;
    };
    const bool hasModulus =
        take(31, 35, units_.modulus, card.youngsModulus, entered_.youngsModulus);
    // The result is not used: a blank shear modulus alone brings no warning.
    take(36, 40, units_.modulus, card.shearModulus, entered_.shearModulus);
    const bool hasYield = take(41, 45, units_.stress, card.yieldStress, entered_.yieldStress);
    // The exchange stands last, so the flag is set when the warning is due and not before; it is
    // told once per deck.
    if ((!hasModulus || !hasYield) && !std::exchange(toldMaterial_, true)) {
      put(Output::log,
          "Warning: GRUP cards without Young's modulus or yield stress have the ones "
          "before them, the first ones those of steel.");
    }
    // From G = E / (2 (1 + v)). With E 20.0 and G 8.0 this gives 20 / 16 - 1 = 0.25, which is 0.05
    // from 0.3 and is told. It counts just when both moduli are above 0.
    const float ratio = card.youngsModulus / (2 * card.shearModulus) - 1;
    constexpr float rounding = 0.01F;
    if (card.shearModulus > 0 && card.youngsModulus > 0 && std::abs(ratio - 0.3F) > rounding &&
        !std::exchange(toldRatio_, true)) {
      put(Output::log,
          "Warning: The shear modulus of GRUP cards means another Poisson's ratio than "
          "0.3. It is 0.3 in the model.");
    }
  }

  void findKinds(GroupCard& card) const {
    if (!card.section.blank()) {
      // Several rows may have the name, so the flags gather the kinds of them all.
      for (int row = model_.SECTIONLIST.find(card.section); row != 0;
           row = model_.SECTIONLIST.next(row)) {
        const SectionName& kind = model_.SECTIONLIST(row).kind;
        card.isCone |= kind == "CON";
        card.isTube |= kind == "TUB";
        card.isBox |= kind == "BOX";
        card.isDented |= kind == "DTB";
      }
    }
    card.isTube |= card.diameter > 0 && card.thickness > 0;
  }

  // --- groups -------------------------------------------------------------------------------

  void startGroup(GroupCard& card) {
    if (card.isCone) {
      SACSMSG(messages::coneAtFirstSegment, 0, card.label.view());
      // Without the flag, readAll does not note this segment as a cone and addLengths does not
      // take its length as that of one.
      card.isCone = false;
    }
    if (model_.GROUPLIST.find(card.label) != 0) {
      // This is a warning: the rows of the second definition are still added.
      nameLeftOut(Output::check, {"Warning: GRUP " + card.label.text() +
                                  " is defined again. Its members have the first definition."});
    }
    hasNoStiffness_ = false;
    cards_.clear();
    coneSegment_ = 0;
    // Right only when the rows of the group before are in, hence after finishGroup.
    firstRow_ = model_.GROUPLIST.size() + 1;
    longest_ = {};
  }

  // Does nothing before the first card, when no group is open yet.
  void finishGroup() {
    if (cards_.empty()) return;
    addSegments();
    const int segments = static_cast<int>(cards_.size());
    // coneSegment_ is the last cone of the group, so a cone between two other segments passes.
    if (segments > 1 && coneSegment_ == segments) {
      SACSMSG(messages::coneAtLastSegment, 0, cards_.back().label.view());
    }
    // No row was added because the table is full, so there is none to take the lengths.
    if (model_.GROUPLIST.size() < firstRow_) return;
    Group& first = model_.GROUPLIST(firstRow_);
    // The first row holds the lengths for the whole group, here turned into mm: 6.0 m is 6000.
    for (int i = 0; i < 4; ++i) first.checkLength[i] = longest_[i] * units_.coarse;
  }

  // Keeps the longest of each kind over the segments. Which entry a length goes to depends on the
  // section: columns 65-69 are a factor for a tube, but a length for sections that are neither
  // tube, cone, box nor dented.
  void addLengths(const GroupCard& card) {
    const auto take = [this](int i, float length) { longest_[i] = std::max(longest_[i], length); };
    if (card.isDented) return;
    if (card.isTube) take(2, card.firstLength);
    if (card.isCone) take(3, card.firstLength);
    if (card.isTube || card.isCone) return;
    take(0, card.firstLength);
    if (card.hasSecondLength) take(1, card.secondLength);
    if (!card.isBox) take(2, card.factor);
  }

  // --- segments -----------------------------------------------------------------------------

  // B: from this card's section to that of the next one; E: from that of the card before to this
  // one's. A group of just these two cards is one segment, in longer ones each card is.
  void addSegments() {
    const auto count = cards_.size();
    const bool isPair = count == 2 && cards_[0].mark == 'B' && cards_[1].mark == 'E';
    // In a pair the loop ends after the first card, so the E card gives its section and nothing
    // else.
    for (std::size_t i = 0; i < (isPair ? 1 : count); ++i) {
      const GroupCard& card = cards_[i];
      if (card.mark == 'B') {
        // B on the last card has no next one and is paired with itself; the mean is then its own
        // section. The same holds for E on the first card below.
        addTapered(card, cards_[std::min(i + 1, count - 1)], card.segment);
      } else if (card.mark == 'E') {
        addTapered(card, cards_[i == 0 ? 0 : i - 1], card.segment);
      } else {
        addSegment(card);
      }
    }
  }

  // A row with all but the section, the diameter and the thickness.
  Group commonValues(const GroupCard& card) {
    // Told once per group, however many of its segments lack the modulus.
    if (card.youngsModulus == 0 && !std::exchange(hasNoStiffness_, true)) {
      nameLeftOut(Output::check,
                  {"Warning: GRUP " + card.label.text() + " has no Young's modulus."});
    }
    Group group;
    group.label = card.label;
    group.flooding = card.flooding;
    group.youngsModulus = card.youngsModulus;
    group.shearModulus = card.shearModulus;
    group.yieldStress = card.yieldStress;
    group.classCode = card.classCode;
    // The minus sign marks a density that is not from an override. One on the card goes before the
    // usual one: 7.85 becomes -7.85E-9.
    group.density = -densityOr(card.density * units_.density, usualDensity(model_));
    group.segmentLength = card.segmentLength * units_.coarse;
    for (int i = 0; i < 2; ++i) {
      const float factor = card.lengthFactor[i];
      // A blank reads as 0 and becomes -1, so that it differs from a factor that was entered.
      group.lengthFactor[i] = std::abs(factor) < 0.01F ? -1.0F : factor;
    }
    return group;
  }

  // Blank or nearly 0 means 1: 0.05 gives 1, while 0.8 stays.
  static float factorOr1(float factor) { return std::abs(factor) < 0.1F ? 1.0F : factor; }

  void addSegment(const GroupCard& card) {
    Group group = commonValues(card);
    group.section = card.section;
    group.gapType = card.gapType;
    group.factor = card.isTube ? factorOr1(card.factor) : card.factor;
    // A named section wins: diameter and thickness on such a card do not reach the row.
    if (card.section.blank()) {
      group.tubeDiameter = card.diameter * units_.size;
      group.tubeThickness = card.thickness * units_.size;
      // A tube like one already in the table needs no new section. The row carries the size and
      // leaves its section name blank either way.
      if (card.isTube && sections_.findTube(group.tubeDiameter, group.tubeThickness) == 0) {
        addSection({.name = freeSectionName(model_, 'G', card.segment, card.label),
                    .kind = "TUB",
                    .dimension = {group.tubeDiameter, group.tubeThickness}});
      }
    }
    add(group);
  }

  // One segment from a pair of cards: a section between those of its ends, and all else from the
  // chosen one.
  void addTapered(const GroupCard& chosen, const GroupCard& other, int segment) {
    Group group = commonValues(chosen);
    group.factor = factorOr1(chosen.factor);
    group.section = freeSectionName(model_, 'T', segment, chosen.label);
    // Both are copies, so a library section that the second call adds to SECTIONLIST cannot
    // disturb the first.
    const std::optional<Section> own = sectionOf(chosen), end = sectionOf(other);
    if (own && end && own->kind == end->kind) {
      Section mean = meanOf(*own, *end);
      mean.name = group.section;
      use(mean, chosen.section.blank(), group);
    } else if (own || end) {
      // One end is unknown or the kinds differ, so there is no mean. The chosen card's section
      // goes first, the other's serves if that is missing.
      use(own ? *own : *end, chosen.section.blank(), group);
      sayLeftOut(messages::existingSectionUsed, 0, chosen.label.view());
      status_ = 1;
    } else {
      sayLeftOut(messages::noTaperedSection, 0, chosen.label.view());
    }
    add(group);
  }

  // The section at an end of a tapered segment: its name is blank when the card gives a tube.
  std::optional<Section> sectionOf(const GroupCard& card) {
    if (!card.section.blank()) {
      const int row = findSection(card.section);
      return row == 0 ? std::nullopt : std::optional(model_.SECTIONLIST(row));
    }
    // Neither a name nor a full tube size: this end is unknown.
    if (!card.isTube) return std::nullopt;
    return Section{.name = {},
                   .kind = "TUB",
                   .dimension = {card.diameter * units_.size, card.thickness * units_.size}};
  }

  // Gives a group the section, or the first one like it.
  void use(Section section, bool asTube, Group& group) {
    if (asTube) {
      group.tubeDiameter = section.dimension[0];
      group.tubeThickness = section.dimension[1];
    }
    const int row =
        asTube ? sections_.findTube(group.tubeDiameter, group.tubeThickness) : findEqual(section);
    if (row != 0) {
      group.section = model_.SECTIONLIST(row).name;
    } else {
      section.name = group.section;
      addSection(section);
    }
  }

  // Names play no part. Kind and all ten values must agree within 0.01: 10.005 matches 10.0, 10.02
  // does not.
  int findEqual(const Section& wanted) {
    return sections_.find(wanted.dimension[0], wanted.dimension[1], [&](const Section& section) {
      constexpr float tolerance = 0.01F;
      const auto isClose = [](float a, float b) { return std::abs(a - b) < tolerance; };
      return section.kind == wanted.kind &&
             std::ranges::equal(valuesOf(section), valuesOf(wanted), isClose);
    });
  }

  // The row of a section of the deck or of the library; 0: none.
  int findSection(const SectionName& name) {
    if (name.blank()) return 0;
    const int row = model_.SECTIONLIST.find(name);
    if (row != 0) return row;
    // A section found in the library is added as the last row, so the size of the table is its
    // row.
    return SECTLIBGET(name, model_, false) ? model_.SECTIONLIST.size() : 0;
  }

  // Called deep within a group, so a full table is flagged and not returned; readAll ends the
  // reading.
  void addSection(const Section& section) {
    if (model_.SECTIONLIST.add(section) == 0) isFull_ = true;
  }
  void add(const Group& group) {
    if (model_.GROUPLIST.add(group) == 0) isFull_ = true;
  }

  DeckModel& model_;
  SectionsBySize sections_;
  // Must stay before entered_, which is initialised from it in the order of declaration.
  const DeckUnits& units_;

  // A copy in the model's units, made with the reader: the deck's units have to be settled by
  // then.
  DeckUnits::Steel entered_ = units_.steel;  // last
  bool toldMaterial_ = false, toldRatio_ = false;
  std::vector<GroupCard> cards_;  // of the group being read
  int coneSegment_ = 0, firstRow_ = 0;
  // In the deck's units until finishGroup.
  std::array<float, 4> longest_{};
  int status_ = 0;
  bool isFull_ = false;
  bool hasNoStiffness_ = false;  // the group lacks a Young's modulus, and the user was told
};

}  // namespace

int READGRUP(DeckModel& MODEL, int ESTIMATE) { return GroupReader(MODEL).readAll(ESTIMATE); }

}  // namespace quandel::deck
