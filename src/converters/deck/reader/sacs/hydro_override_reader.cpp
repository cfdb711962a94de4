/*
 * Lays the data of GRPOV and MEMOV cards over the groups and members of a model, and over their
 * coefficients for the load cases with a wave. OverrideCards first gathers the wave directions
 * from its card list, then hands the overrides it reads to a callback of READGRPOV or READMEMOV,
 * which picks the rows to change. Cards for all load cases go first and those of one load case
 * after them, because the later change stays. READMEMOV also goes through the GRPOV cards between
 * its own two passes, so that list must still be filled by then.
 */
#include "converters/deck/reader/sacs/hydro_override_reader.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// What a card says about a group or a member. What is 0 or blank changes nothing.
struct Override {
  int loadCase = 0;  // 0: the card holds for all of them
  char growthOption = ' ', flooding = ' ';
  float density = 0;
  std::array<float, 2> buoyancyArea{}, waveWidth{};
  HydroCoefficients coefficients;
  // Set by an F in column 77: the six numbers then multiply coefficients instead of being
  // coefficients themselves.
  bool areFactors = false;

  // With the F even six blank fields count, because a factor of 0 is a value. Without it six zeros
  // are the same as no coefficients, and the row keeps what it has.
  bool hasCoefficients() const { return areFactors || coefficients != HydroCoefficients{}; }

  template <class Row>  // a Group or a Member
  void changeCommonValues(Row& row) const {
    // N, B and A each switch marine growth off and G switches it on again. A blank is not among
    // these letters, so it leaves the row as it was.
    if (std::string_view("NBA").find(growthOption) != std::string_view::npos) {
      row.withoutMarineGrowth = true;
    }
    if (growthOption == 'G') row.withoutMarineGrowth = false;
    if (density > 0) row.density = density;
    for (int i = 0; i < 2; ++i) {
      if (buoyancyArea[i] > 0) row.buoyancyArea[i] = buoyancyArea[i];
      if (waveWidth[i] > 0) row.waveWidth[i] = waveWidth[i];
    }
    if (hasCoefficients()) row.hydro.take(coefficients, areFactors);
  }
};

enum class HoldsFor { allCases, oneCase };

// Goes through the cards of a kind, with the LOADCN and WAVE cards between them.
class OverrideCards {
 public:
  // The directions have to be complete before the first override is read: a WAVE card may stand
  // behind the override card of its own load case, and both read() and setDirections() ask whether
  // the case has a wave.
  OverrideCards(const DeckModel& model, const CardList& kind, std::string_view name)
      : length_(model.units.size), density_(model.units.density), kind_(kind), name_(name) {
    findWaveDirections();
  }

  // Calls apply(override, card, fields) for each card that holds for all load cases, or for each
  // one of a single load case: these win, wherever they stand. Answers 0, or -1 after message
  // `reading`.
  template <class Apply>
  int forEach(HoldsFor kind, const Message& reading, Apply apply) {
    // A load case is known by its place among the LOADCN cards, not by the number written on the
    // card. The count goes on behind an LDOPT card while loadCase falls back to 0: after LOADCN,
    // LDOPT, LOADCN the last one is case 2, and cards between the latter two hold for all cases.
    int cases = 0, loadCase = 0;
    for (const std::string& card : dataCards(kind_)) {
      const std::string key = cardKey(card);
      if (isLoadCase(card)) loadCase = ++cases;
      if (key == "LDOP") loadCase = 0;
      if (isLoadCase(card) || key == "LDOP" || key == "WAVE") continue;
      // A card is passed over here in one pass and read in the other, so callers that make both
      // passes read and count it once.
      if ((loadCase == 0) != (kind == HoldsFor::allCases)) continue;
      // The first card that can't be read ends the pass. What the cards before it changed stays
      // changed.
      if (const int status = read(card, loadCase, reading, apply); status != 0) return status;
    }
    return 0;
  }

  // The coefficients for each load case with a wave that the card holds for.
  void setDirections(DirectionalTable& table, int row, const Override& override) {
    if (!override.hasCoefficients()) return;
    if (override.loadCase == 0) {
      // The row gives up its own entries for a shared set that already has the card worked into
      // it.
      table.share(row, forAllWaves_, rowForAllWaves(table, row, override));
    } else if (waveDirections_.contains(override.loadCase)) {
      set(table, row, override, override.loadCase);
    }
  }

  // What the cards ask for and the model does not have; 1 when there is any.
  int reportUnprocessed(std::initializer_list<std::string_view> header,
                        const Message& message) const {
    // The log gets a short notice, while the cards themselves go to the check file.
    if (!lostOfCases_.empty()) {
      put(Output::log, "Warning: Load case specific " + name_ + " card(s) detected and skipped.");
      put(Output::log,
          "         Those for all load cases stand in front of the first LOADCN card, "
          "or behind the LDOPT card of a sea file that was joined with the model. The CHK file "
          "lists them.");
      putRemark(Output::check, "");
      putRemark(Output::check, "Warning: Of " + name_ +
                                   " cards behind LOADCN only the coefficients are converted, and "
                                   "these only with a wave:");
      for (const std::string& card : lostOfCases_) nameLeftOut(Output::check, {card});
    }
    if (!unprocessed_.empty()) {
      putRemark(Output::check, "");
      for (const std::string_view line : header) putRemark(Output::check, line);
      for (const std::string& card : unprocessed_) nameLeftOut(Output::check, {card});
      putRemark(Output::check, "");
      SACSMSG(message, unprocessed_.size());
    }
    return unprocessed_.empty() && lostOfCases_.empty() ? 0 : 1;
  }
  int count() const { return count_; }

 private:
  template <class Apply>
  int read(const std::string& card, int loadCase, const Message& reading, Apply apply) {
    CardFields fields(card);
    // A bare header card such as "GRPOV" ends here and is not counted.
    if (fields.isBlank(6, 80)) return 0;
    Override override = overrideOf(fields);
    override.loadCase = loadCase;
    // One check after all the fields are read is enough to stop a bad number before it reaches the
    // model.
    if (fields.status() != ioSuccess) return unreadableCard(reading, card, fields);
    ++count_;
    if (loadCase != 0) {
      // A card of one load case can change directional coefficients and nothing else. It is listed
      // when its case has no wave to hang them on, or when columns 19 to 52 (growth, flooding,
      // density, areas, widths) have an entry. Such a card still goes on to apply(), so its
      // coefficients are taken if there is a wave.
      const bool isLost = override.hasCoefficients() && !waveDirections_.contains(loadCase);
      if (isLost || !fields.isBlank(19, 52)) lostOfCases_.push_back(card);
    } else if (override.growthOption != ' ' && override.growthOption != 'N') {
      // B, A and G are listed here although changeCommonValues() acts on them. This happens before
      // apply(), so a card is also listed when its group or member is not found.
      unprocessed_.push_back(card);
    }
    apply(override, card, fields);
    return 0;
  }

  // Counts the LOADCN cards just as forEach() does, and the two must agree, since the number is
  // the key. A case without a readable WAVE card gets no entry and counts as one without a wave;
  // of several WAVE cards in a case the last one stays.
  void findWaveDirections() {
    int loadCase = 0;
    for (const std::string& card : dataCards(kind_)) {
      if (isLoadCase(card)) ++loadCase;
      if (cardKey(card) != "WAVE") continue;
      CardFields fields(card);
      const float direction = fields.real(39, 44);
      if (fields.status() != ioSuccess) continue;
      if (loadCase == 0) {
        putRemark(Output::check, "READ" + name_ + ": Illegal load condition index found.");
      } else {
        waveDirections_[loadCase] = direction;
      }
    }
  }

  Override overrideOf(CardFields& card) const {
    // Areas take the length factor twice. With a factor of 10, an area of 10.0 on the card becomes
    // 10 * 10 * 10 = 1000, and a width of 50.0 becomes 500.
    const float area = length_ * length_;
    Override override;
    override.growthOption = letterAt(card, 19);
    override.flooding = letterAt(card, 20);
    override.density = card.real(21, 26) * density_;
    override.buoyancyArea = {card.real(27, 33) * area, card.real(34, 40) * area};
    override.waveWidth = {card.real(41, 46) * length_, card.real(47, 52) * length_};
    std::array<float, 6> k{};
    // Six fields of four columns, 53 to 76. The card has the two normal drags, the two normal
    // inertias, then axial drag and axial inertia, hence the mixed indices below.
    card.reals(53, 4, k);
    override.coefficients = {.axialDrag = k[4],
                             .normalDrag1 = k[0],
                             .normalDrag2 = k[1],
                             .axialInertia = k[5],
                             .normalInertia1 = k[2],
                             .normalInertia2 = k[3]};
    override.areFactors = letterAt(card, 77) == 'F';
    return override;
  }

  void set(DirectionalTable& table, int row, const Override& override, int loadCase) const {
    // Starting from the entry that is there keeps the coefficients the card leaves blank. The
    // direction is written anew from the WAVE card. at() needs a case that has a wave, which both
    // callers make sure of.
    DirectionalCoefficients entry = table.find(row, loadCase);
    entry.waveDirection = waveDirections_.at(loadCase);
    entry.hydro.take(override.coefficients, override.areFactors);
    table.set(row, entry);
  }

  // The row of forAllWaves_ that has the entries of a row, changed by the card. Rows that had the
  // same ones share it.
  int rowForAllWaves(const DirectionalTable& table, int row, const Override& override) {
    // The F flag takes the first place, so that equal numbers meant once as coefficients and once
    // as factors do not share a row.
    std::array<float, 7> values{override.areFactors ? 1.0F : 0.0F};
    std::ranges::transform(hydroValues, values.begin() + 1,
                           [&](const auto value) { return override.coefficients.*value; });
    const int next = forAllWaves_.rows() + 1;
    // The key holds the address of the old entries, not their content. Two segments that shared
    // entries and get the same card end up on one new row; rows with equal but separate entries
    // get a row each.
    const auto [place, isNew] = rowsForAllWaves_.try_emplace({&table.of(row), values}, next);
    if (!isNew) return place->second;
    before_.share(next, table, row);  // so that no other entries come to stand in its place
    forAllWaves_.share(next, table, row);
    for (const auto& wave : waveDirections_) set(forAllWaves_, next, override, wave.first);
    return next;
  }

  const float length_, density_;
  const CardList kind_;
  const std::string name_;
  DirectionalTable forAllWaves_, before_;
  std::map<std::pair<const DirectionalTable::Entries*, std::array<float, 7>>, int> rowsForAllWaves_;
  std::map<int, float> waveDirections_;  // of the load cases with a wave
  std::vector<std::string> unprocessed_, lostOfCases_;
  int count_ = 0;
};

// The group rows that GRPOV cards hold for: without "AL" the first card of a label changes the
// first segment, the next one the next.
class GroupsOfCards {
 public:
  explicit GroupsOfCards(const DeckModel& model) : model_(model) {}
  // Picks the rows by counting cards that follow each other with the same label and load case.
  // Another label in between starts the count again: after LG1, LG2, LG1 the last card goes to the
  // first LG1 segment. It must be called once per card, in card order, and label() then tells the
  // label of that card.
  std::vector<int> next(const Override& override, const CardFields& card) {
    const bool isRepeated = label_ == card.text(16, 18) && loadCase_ == override.loadCase;
    place_ = isRepeated ? place_ + 1 : 0;
    label_ = card.text(16, 18);
    loadCase_ = override.loadCase;
    const bool isForAll = upperCase(card.text(6, 7)) == "AL";
    std::vector<int> rows;
    int before = place_;
    for (int row = model_.GROUPLIST.find(label_); row != 0; row = model_.GROUPLIST.next(row)) {
      // With place_ 2 the count runs 2, 1, 0 and the third segment is taken. A surplus card never
      // meets 0 and gets an empty list.
      if (isForAll || before-- == 0) rows.push_back(row);
    }
    return rows;
  }
  const GroupLabel& label() const { return label_; }

 private:
  const DeckModel& model_;
  GroupLabel label_;
  // No card has load case -1, so the first card can't pass for a repeated one, even with a blank
  // label.
  int loadCase_ = -1, place_ = 0;  // of the card before
};

// Members that their own cards have changed for all load cases: those of their groups for one load
// case win over that.
int takeGroupCardsOfCases(DeckModel& model, const std::set<int>& members) {
  std::map<int, std::vector<int>> membersOf;  // by the row of their group
  for (const int member : members) {
    membersOf[groupRow(model, model.MEMBERLIST(member))].push_back(member);
  }
  // A reader of its own, so that these cards do not enter the count and the report of the MEMOV
  // cards.
  OverrideCards cards(model, lists::groupOverrides, "GRPOV");
  GroupsOfCards groups(model);
  return cards.forEach(HoldsFor::oneCase, messages::badGroupOverride,
                       [&](const Override& override, const std::string&, const CardFields& fields) {
                         // The cards of groups without a changed member have to pass through
                         // next() too, or the count of segments would go wrong.
                         for (const int group : groups.next(override, fields)) {
                           const auto found = membersOf.find(group);
                           if (found == membersOf.end()) continue;
                           for (const int member : found->second) {
                             cards.setDirections(model.MEMDIRCOEF, member, override);
                           }
                         }
                       });
}

}  // namespace

int READGRPOV(DeckModel& MODEL, int& COUNT) {
  OverrideCards cards(MODEL, lists::groupOverrides, "GRPOV");
  GroupsOfCards groups(MODEL);
  const auto apply = [&](const Override& override, const std::string& card, CardFields& fields) {
    // next() comes before label(), which gives a reference to what next() has just stored.
    const std::vector<int> rows = groups.next(override, fields);
    const GroupLabel& label = groups.label();
    if (MODEL.GROUPLIST.find(label) == 0) {
      sayLeftOut(messages::groupOfOverrideNotFound, 0, label.view(), card);
    } else if (rows.empty()) {
      nameLeftOut(
          Output::check,
          {"Warning: More GRPOV cards than segments of GRUP " + label.text() + ". Skipped:", card});
    }
    for (const int row : rows) {
      cards.setDirections(MODEL.GRPDIRCOEF, row, override);
      // The values of the group itself hold for every load case, so a card of a single one must
      // not touch them.
      if (override.loadCase != 0) continue;
      Group& group = MODEL.GROUPLIST(row);
      override.changeCommonValues(group);
      if (override.flooding == 'F') group.flooding = "F";
      if (override.flooding == 'N') group.flooding = "N";
    }
  };
  int status = cards.forEach(HoldsFor::allCases, messages::badGroupOverride, apply);
  // The same GroupsOfCards serves both passes. The change from load case 0 to a higher one
  // restarts its count.
  if (status == 0) status = cards.forEach(HoldsFor::oneCase, messages::badGroupOverride, apply);
  COUNT = cards.count();
  if (status != 0) return status;
  return cards.reportUnprocessed({"Warning: Unprocessed data on the GRPOV cards -",
                                  "Only Marine growth elimination option (col.19) is supported"},
                                 messages::unprocessedGroupOverrides);
}

int READMEMOV(DeckModel& MODEL, int& COUNT) {
  OverrideCards cards(MODEL, lists::memberOverrides, "MEMOV");
  const MembersByCard members(MODEL);
  // Unlike for groups, the cards of a member need not follow each other: the count is kept for
  // each member and load case.
  std::map<std::pair<int, int>, int> cardsOf;  // members, by their first row, and load cases
  std::set<int> changed;                       // for all load cases
  const auto apply = [&](const Override& override, const std::string& card, CardFields& fields) {
    const std::string_view end1 = trimmedBoth(fields.text(8, 11));
    const std::string_view end2 = trimmedBoth(fields.text(12, 15));
    const int first = members.find(JointName::right(end1), JointName::right(end2)).row;
    if (first == 0) {
      sayLeftOut(messages::memberOfOverrideNotFound, 0, std::string(end1) + " " + std::string(end2),
                 card);
      return;
    }
    // The first card holds for all segments, each further one for those from the next segment on.
    int row = first;
    // For a member of rows 1 and 2, the first card changes both. The second steps on once and
    // changes row 2 alone; a third reaches -1 and is named as surplus.
    for (int before = cardsOf[{first, override.loadCase}]++; before > 0 && row != -1; --before) {
      row = MODEL.MEMBERLIST(row).nextSegment;
    }
    if (row == -1) {
      nameLeftOut(Output::check,
                  {"Warning: More MEMOV cards than segments of the member. Skipped:", card});
    }
    for (; row != -1; row = MODEL.MEMBERLIST(row).nextSegment) {
      cards.setDirections(MODEL.MEMDIRCOEF, row, override);
      if (override.loadCase != 0) continue;
      // Only a card with coefficients for all load cases can cover what a group's card said for
      // one case, so only these rows get the group's cards again.
      if (override.hasCoefficients()) changed.insert(row);
      Member& member = MODEL.MEMBERLIST(row);
      override.changeCommonValues(member);
      if (override.flooding == 'F') member.flooding = 1;
      if (override.flooding == 'N') member.flooding = 0;
    }
  };
  int status = cards.forEach(HoldsFor::allCases, messages::badMemberOverride, apply);
  // Has to stand between the two passes: after the member's cards for all cases, which it
  // overrules, and before those for one case, which overrule it.
  if (status == 0) status = takeGroupCardsOfCases(MODEL, changed);
  if (status == 0) status = cards.forEach(HoldsFor::oneCase, messages::badMemberOverride, apply);
  COUNT = cards.count();
  if (status != 0) return status;
  return cards.reportUnprocessed({"Warning: Unprocessed data on the MEMOV cards. Only Marine"
                                  " growth elimination option (col.19) is supported"},
                                 messages::unprocessedMemberOverrides);
}

}  // namespace quandel::deck
