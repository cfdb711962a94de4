#include "converters/deck/reader/sacs/hydro_override_reader.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/reader/sacs/card_sorting.h"
#include "converters/deck/run_state.h"
#include "foundation/text/number_text.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

char capital(std::string_view column) { return column.empty() ? ' ' : upperCase(column)[0]; }

// What a card says about a group or a member. A blank field changes nothing.
struct Override {
  int loadCase = 0;  // 0: the card holds for all of them
  char growthOption = ' ', flooding = ' ';
  std::optional<float> density, diameter;
  std::array<std::optional<float>, 2> buoyancyArea;
  std::optional<HydroCoefficients> coefficients;
  bool areFactors = false;

  template <class Row>  // a Group or a Member
  void changeCommonValues(Row& row) const {
    if (growthOption == 'N' || growthOption == 'B') row.withoutMarineGrowth = true;
    if (density) row.density = *density;
    if (diameter) row.diameter = *diameter;
    for (int i = 0; i < 2; ++i) {
      if (buoyancyArea[i]) row.buoyancyArea[i] = *buoyancyArea[i];
    }
    if (loadCase == 0 && coefficients) {
      row.coefficients = *coefficients;
      row.coefficientsAreFactors = areFactors;
    }
  }
};

// Goes through the cards of a kind, with the LOADCN and WAVE cards between them.
class OverrideCards {
 public:
  OverrideCards(const DeckModel& model, Cards kind, std::string_view reader)
      : length_(model.INLENFAC), density_(model.INDENSFAC), kind_(kind) {
    findWaveDirections(reader);
  }

  // Calls apply(override, card, fields) for each card. Answers 0, or -1 after message `reading`.
  template <class Apply>
  int forEach(Message reading, Apply apply) {
    int loadCase = 0;
    for (const std::string& card : cards()) {
      if (cardKey(card) == "WAVE") continue;
      if (isLoadCase(card)) {
        ++loadCase;
        continue;
      }
      CardFields fields(card);
      if (fields.isBlank(6, 90)) continue;
      Override override = overrideOf(fields);
      override.loadCase = loadCase;
      if (fields.status() != ioSuccess) return unreadableCard(reading, card, fields);
      ++count_;
      if (override.growthOption != ' ' && override.growthOption != 'N')
        unprocessed_.push_back(card);
      apply(override, card, fields);
    }
    return 0;
  }

  // The coefficients for each load case with a wave that the card holds for.
  void setDirections(DirectionalTable& table, int row, const Override& override) {
    if (!override.coefficients) return;
    const auto isReplaced = [this](const DirectionalCoefficients& entry) {
      return waveDirections_.contains(entry.loadCase);
    };
    if (override.loadCase == 0 && std::ranges::all_of(table.of(row), isReplaced)) {
      table.share(row, forAllWaves_, rowForAllWaves(override));
      return;
    }
    const auto set = [&](int loadCase, float direction) {
      table.set(row, {loadCase, *override.coefficients, direction, override.areFactors});
    };
    if (override.loadCase == 0) {
      for (const auto& [loadCase, direction] : waveDirections_) set(loadCase, direction);
    } else if (const auto wave = waveDirections_.find(override.loadCase);
               wave != waveDirections_.end()) {
      set(wave->first, wave->second);
    }
  }

  // Cards with an option that is not converted; 1 when there are any.
  int reportUnprocessed(std::initializer_list<std::string_view> header, Message message) const {
    if (unprocessed_.empty()) return 0;
    putRemark(Output::check, "");
    for (const std::string_view line : header) putRemark(Output::check, line);
    for (const std::string& card : unprocessed_) nameLeftOut(Output::check, {card});
    putRemark(Output::check, "");
    SACSMSG(message, unprocessed_.size());
    return 1;
  }

  int count() const { return count_; }

 private:
  // A list that begins with a load case has no head line.
  std::span<const std::string> cards() const {
    const std::vector<std::string>& all = DECKUNITS.cards(kind_);
    const bool hasHead = !all.empty() && !isLoadCase(all.front()) && cardKey(all.front()) != "WAVE";
    return hasHead ? cardsBehindHead(kind_) : std::span(all);
  }

  void findWaveDirections(std::string_view reader) {
    int loadCase = 0;
    for (const std::string& card : DECKUNITS.cards(kind_)) {
      if (isLoadCase(card)) ++loadCase;
      if (cardKey(card) != "WAVE") continue;
      float direction = 0;
      if (TXTOR4(CardFields(card).text(39, 44), direction) != 0) continue;
      if (loadCase == 0) {
        putRemark(Output::check, std::string(reader) + ": Illegal load condition index found.");
      } else {
        waveDirections_[loadCase] = direction;
      }
    }
  }

  Override overrideOf(CardFields& card) const {
    const auto value = [&card](int first, int last, float factor) {
      const float number = card.real(first, last) * factor;
      return card.isBlank(first, last) ? std::nullopt : std::optional(number);
    };
    Override override;
    override.growthOption = capital(card.text(19, 19));
    override.flooding = capital(card.text(20, 20));
    override.density = value(21, 26, density_);
    override.buoyancyArea = {value(27, 33, length_ * length_), value(34, 40, length_ * length_)};
    override.diameter = std::max(value(41, 46, length_), value(47, 52, length_));
    if (!card.isBlank(53, 76)) {
      std::array<float, 6> k{};
      card.reals(53, 4, k);
      override.coefficients = {.axialDrag = k[4],
                               .normalDrag1 = k[0],
                               .normalDrag2 = k[1],
                               .axialInertia = k[5],
                               .normalInertia1 = k[2],
                               .normalInertia2 = k[3]};
    }
    override.areFactors = capital(card.text(77, 77)) == 'F';
    return override;
  }

  // The row of forAllWaves_ with these coefficients.
  int rowForAllWaves(const Override& override) {
    const HydroCoefficients& c = *override.coefficients;
    const std::array<float, 7> key{c.axialDrag,
                                   c.normalDrag1,
                                   c.normalDrag2,
                                   c.axialInertia,
                                   c.normalInertia1,
                                   c.normalInertia2,
                                   override.areFactors ? 1.0F : 0.0F};
    const auto [place, isNew] = rowsForAllWaves_.try_emplace(key, rowsForAllWaves_.size() + 1);
    if (!isNew) return place->second;
    for (const auto& [loadCase, direction] : waveDirections_) {
      forAllWaves_.set(place->second, {loadCase, c, direction, override.areFactors});
    }
    return place->second;
  }

  const float length_, density_;
  const Cards kind_;
  DirectionalTable forAllWaves_;  // cards that say the same share a row
  std::map<std::array<float, 7>, int> rowsForAllWaves_;
  std::map<int, float> waveDirections_;  // of the load cases with a wave
  std::vector<std::string> unprocessed_;
  int count_ = 0;
};

// The rows of a label; `place` counts the cards of this label that came just before.
std::vector<int> groupRows(const DeckModel& model, const GroupLabel& label, bool all, int place) {
  std::vector<int> rows;
  for (int row = model.GROUPLIST.find(label); row != 0; row = model.GROUPLIST.next(row)) {
    if (all || place-- == 0) rows.push_back(row);
  }
  return rows;
}

// Members by the joints that their cards name, and their segments with them.
class MembersByCard {
 public:
  explicit MembersByCard(const DeckModel& model) : model_(model) {
    for (int row = 1; row <= model.MEMBERLIST.size(); ++row) {
      const auto& end = model.MEMBERLIST(row).deckEnd;
      rows_.add(jointPair(nameOf(end[0]), nameOf(end[1])), row);
    }
  }
  int first(std::string_view a, std::string_view b) const {  // 0: none
    const int joint1 = model_.JOINTLIST.find(JointName::right(a));
    const int joint2 = model_.JOINTLIST.find(JointName::right(b));
    if (joint1 == 0 || joint2 == 0) return 0;
    return rows_.first(
        jointPair(nameOf(finalJoint(model_, joint1)), nameOf(finalJoint(model_, joint2))));
  }
  int next(int row) const { return rows_.next(row); }

 private:
  JointName nameOf(int joint) const {
    const bool exists = joint >= 1 && joint <= model_.JOINTLIST.size();
    return exists ? model_.JOINTLIST(joint).name : JointName();
  }
  const DeckModel& model_;
  RowIndex<JointPair> rows_;
};

}  // namespace

int READGRPOV(DeckModel& MODEL, int& COUNT) {
  OverrideCards cards(MODEL, Cards::groupOverrides, "READGRPOV");
  GroupLabel label;
  int loadCase = -1, place = 0;  // of the card before
  const auto apply = [&](const Override& override, const std::string& card, CardFields& fields) {
    const bool isRepeated = label == fields.text(16, 18) && loadCase == override.loadCase;
    place = isRepeated ? place + 1 : 0;
    label = fields.text(16, 18);
    loadCase = override.loadCase;
    const bool isForAll = upperCase(fields.text(6, 7)) == "AL";
    const std::vector<int> rows = groupRows(MODEL, label, isForAll, place);
    if (MODEL.GROUPLIST.find(label) == 0) {
      SACSMSG(Message::groupOfOverrideNotFound, 0, label.view());
      ++DECKUNITS.leftOut;
    } else if (rows.empty()) {
      nameLeftOut(
          Output::check,
          {"Warning: More GRPOV cards than segments of GRUP " + label.text() + ". Skipped:", card});
    }
    for (const int row : rows) {
      Group& group = MODEL.GROUPLIST(row);
      override.changeCommonValues(group);
      if (override.flooding == 'F') group.flooding = "F";
      if (override.flooding == 'N') group.flooding = "N";
      cards.setDirections(MODEL.GRPDIRCOEF, row, override);
    }
  };
  const int status = cards.forEach(Message::badGroupOverride, apply);
  COUNT = cards.count();
  if (status != 0) return status;
  return cards.reportUnprocessed({"Warning: Unprocessed data on the GRPOV cards -",
                                  "Only Marine growth elimination option (col.19) is supported"},
                                 Message::unprocessedGroupOverrides);
}

int READMEMOV(DeckModel& MODEL, int& COUNT) {
  OverrideCards cards(MODEL, Cards::memberOverrides, "READMEMOV");
  const MembersByCard members(MODEL);
  // End joints, segment and load case of what was changed: the first card counts, and of members
  // side by side the first one.
  std::set<std::array<int, 4>> changed;
  const auto apply = [&](const Override& override, const std::string&, CardFields& fields) {
    const std::string_view end1 = trimmedBoth(fields.text(8, 11));
    const std::string_view end2 = trimmedBoth(fields.text(12, 15));
    const int first = members.first(end1, end2);
    if (first == 0) {
      SACSMSG(Message::memberOfOverrideNotFound, 0, std::string(end1) + " " + std::string(end2));
      ++DECKUNITS.leftOut;
    }
    for (int row = first; row != 0; row = members.next(row)) {
      Member& member = MODEL.MEMBERLIST(row);
      const auto [low, high] = std::minmax(member.deckEnd[0], member.deckEnd[1]);
      if (!changed.insert({low, high, member.segment, override.loadCase}).second) continue;
      override.changeCommonValues(member);
      if (override.flooding == 'F') member.flooding = 1;
      if (override.flooding == 'N') member.flooding = 0;
      cards.setDirections(MODEL.MEMDIRCOEF, row, override);
    }
  };
  const int status = cards.forEach(Message::badMemberOverride, apply);
  COUNT = cards.count();
  if (status != 0) return status;
  return cards.reportUnprocessed({"Warning: Unprocessed data on the MEMOV cards. Only Marine"
                                  " growth elimination option (col.19) is supported"},
                                 Message::unprocessedMemberOverrides);
}

}  // namespace quandel::deck
