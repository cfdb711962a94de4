/*
 * Builds the load cases from the load cards, which depend on their order: a LOADCN card opens a
 * case, and the dead, current, wave and member loads behind it go into that case. LoadReader keeps
 * the number of the open case and the place of the current card, and converts values with the
 * units of the model, which must be settled before it is made. Loads that can't be transferred are
 * reported and still stored, whereas a full table or an unreadable card ends the reading with -1.
 */
#include "converters/deck/reader/strucad/load_cards.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/load_case_cards.h"
#include "converters/deck/reader/load_case_names.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Widens but does not shorten: with a width of 3, 7 becomes "  7" and 1234 stays whole.
std::string atLeast(int number, std::size_t width) {
  const std::string digits = std::to_string(number);
  return digits.size() < width ? rightAligned(digits, width) : digits;
}

class LoadReader {
 public:
  explicit LoadReader(DeckModel& model)
      : model_(model), units_(model.units), coarse_(units_.coarse) {}

  int readAll() {
    const std::vector<std::string>& all = CONVERSIONRUN.cards(lists::loads);
    for (const std::string& card : all) {
      CardFields fields(card);
      // The index comes from the address, so card must stay a reference into the list; a copy
      // would give a meaningless difference.
      card_ = &card - all.data();
      const std::string kind = upperCase(padded(card, 6));
      if (kind == "LOADCN") {
        // Tested before the case is added, so that number_ can't fall back to 0 in the middle of
        // the deck and loadCase() has a row to return.
        if (model_.LOADCASES.full()) {
          SACSMSG(messages::tooManyLoadCases, mostLoadCases);
          return -1;
        }
        startCase(card);
      } else {
        read(kind, card, fields);
      }
      if (fields.status() != ioSuccess) return unreadableCard(messages::badLoad, card, fields);
    }
    return 0;
  }

 private:
  LoadCase& loadCase() { return model_.LOADCASES(number_); }

  void startCase(const std::string& card) {
    // Each case adds one row to LOADCASES and one to LCNAMES, even when the name is taken.
    // Combinations rely on this, because they use the row of a name as the number of the load
    // case.
    number_ = model_.LOADCASES.add({});
    const LoadName name = nameOfCase(card);
    // Looked up before the name is added, otherwise each case would find itself.
    if (model_.LCNAMES.findJustified(name) != 0) {
      nameLeftOut(Output::check,
                  {"Warning: LOADCN has the name of load case " +
                       std::string(name.left().trimmed()) + ", which combinations have:",
                   card});
    }
    model_.LCNAMES.add(name);
    put(Output::check,
        "StruCAD LoadCN: " + padded(card, 11) + " ==> KAVEL LoadCase: " + atLeast(number_, 3));
  }

  // The order of the tests matters. Labels are printed even before the first case, and the two
  // tests of number_ keep the branches below from asking for a load case that does not exist yet.
  void read(const std::string& kind, const std::string& card, CardFields& fields) {
    if (kind == "LOADLB") {
      put(Output::check, " " + card.substr(0, 78));
    } else if (number_ == 0 && fields.isBlank(5, 72)) {
      return;  // a head line
    } else if (number_ == 0) {
      nameLeftOut(Output::check, {"Warning: Card before the first LOADCN card skipped:", card});
    } else if (kind.starts_with("CURR")) {
      readCurrent(fields);
    } else if (kind.starts_with("WAVE")) {
      readWave(card, fields);
    } else if (kind.starts_with("DEAD")) {
      DeadCard& dead = loadCase().dead;
      if (beginDead(dead, fields, caseText())) dead.direction = upperCase(fields.text(11, 12));
    } else if (kind.starts_with("LOAD ")) {
      readLoad(card, fields);
    } else {
      nameLeftOut(Output::check, {"Warning: LOAD card not understood:", card});
    }
  }

  void readCurrent(CardFields& card) {
    std::vector<CurrentPoint>& points = loadCase().current.points;
    if (!points.empty() && !card.isBlank(25, 32) &&
        card.real(25, 32, 2) != points.front().direction) {
      nameLeftOut(Output::check,
                  {"Warning: Current has the direction of its first CURR card: " + caseText()});
    }
    CurrentPoint point{card.real(9, 16, 3) * coarse_, card.real(17, 24, 3) * units_.velocity};
    // The points of a current share one direction: if the first card says 30 and the second 45,
    // both points get 30 and the warning above appears.
    point.direction = points.empty() ? card.real(25, 32, 2) : points.front().direction;
    points.push_back(point);
  }

  void readWave(const std::string& line, CardFields& card) {
    const std::string type = upperCase(padded(card.text(9, 12), 4));
    const std::string crest = upperCase(padded(card.text(51, 51), 1));
    const std::string criterion = upperCase(padded(card.text(69, 70), 2));
    WaveCard wave = waveOf(card, units_, 2);
    // Other wave types lose their theory here, which makes the check below refuse them.
    if (type != "STOK" && type != "STRE") wave.theory = 0;
    wave.stepCount = card.real(65, 68);
    wave.criterion = criterion == "MM" ? 3 : criterion == "MS" ? 2 : 0;

    wave.accepted = true;
    // Can run more than once for a wave, so the user sees each reason that applies and not just
    // the first.
    const auto refuse = [&](std::string_view reason, const std::string& detail) {
      nameLeftOut(Output::check, {"Warning: Wave load not transferred, " + std::string(reason),
                                  caseText() + " Wavetype: " + type + detail});
      wave.accepted = false;
    };
    if (wave.crestUnit == 0) refuse("crest differ from L/D/T:", " Step size: " + crest);
    if (wave.criterion == 0) refuse("designation not MM or MS:", " Criterion: " + criterion);
    if (wave.theory == 0) refuse("unsupported type: ", "");
    if (wave.accepted) takeWaveLength(line, card.real(31, 38, 2) * coarse_, wave);
    // Must come before the assignment, as it needs the wave that is about to be replaced. A
    // refused wave is stored too, with accepted set to false.
    nameReplacedWave(loadCase().wave, caseText());
    loadCase().wave = wave;
  }

  void readLoad(const std::string& card, CardFields& fields) {
    const std::string first = padded(fields.text(8, 11), 4);
    const std::string second = padded(fields.text(12, 15), 4);
    const std::string reference = upperCase(fields.text(61, 64));
    const std::string kind = upperCase(fields.text(66, 69));
    // The number this load will have in its case. Refused loads are stored as well, so they count
    // in it.
    const int line = loadCase().loads.size() + 1;
    const auto place = [&] {
      return "Member: " + first + second + " " + caseText() + " Line:" + atLeast(line, 3);
    };
    Load load;
    load.card = card_;
    load.direction = directionOfLoad(fields);
    load.joint = {JointName::right(first), JointName::right(second)};
    // Four values of seven columns fill 17 to 44, and two more fill 46 to 59. Column 45 belongs to
    // none of them.
    fields.reals(17, 7, std::span(load.value).first(4), 2);
    fields.reals(46, 7, std::span(load.value).last(2), 2);
    constexpr std::array<std::string_view, 3> kinds{"JOIN", "CONC", "UNIF"};
    const auto* known = std::ranges::find(kinds, kind);
    if (reference != "GLOB" || known == kinds.end()) {
      nameLeftOut(Output::check, {"Warning: Load on member not transferred: ", place() + ", i.e.",
                                  card.substr(0, 80)});
    } else if (load.direction == 0) {
      nameLeftOut(Output::check, {"Warning: Load not transferred, error in direction: ", place(),
                                  card.substr(0, 80)});
    } else {
      // The order of kinds must match the values of LoadKind: JOIN becomes 1, CONC 2 and UNIF 3.
      // Loads refused above keep the kind they were made with and are not converted.
      load.kind = static_cast<LoadKind>(known - kinds.begin() + 1);
      convert(load);
      // A blank end means a constant load, while a written 0 lets it fall to nothing. The start
      // value is copied after convert, so it is already in the units of the model.
      if (load.kind == LoadKind::distributed && fields.isBlank(38, 44)) {
        load.value[loadEndIntensity] = load.value[loadIntensity];
      }
    }
    loadCase().loads.push_back(load);
  }

  // The meaning of the values depends on the kind, so kind must be set first. Joint loads have
  // three forces and then three moments; the others have distances and intensities.
  void convert(Load& load) const {
    auto& value = load.value;
    if (load.kind == LoadKind::joint) {
      for (int i = 0; i < 6; ++i) value[i] *= i < 3 ? units_.force : units_.moment();
      return;
    }
    const bool isDistributed = load.kind == LoadKind::distributed;
    // A distributed load is a force per length: 1 kN/m is 1000 N over 1000 mm, so its factor is 1.
    const float intensity = isDistributed ? units_.force / coarse_ : units_.force;
    value[loadStart] *= coarse_;
    value[loadIntensity] *= intensity;
    value[loadLength] *= coarse_;
    value[loadEndIntensity] *= intensity;
  }

  std::string caseText() const { return "Loadcase: " + atLeast(number_, 2); }

  DeckModel& model_;
  // Declared before coarse_, which is set from it; members are initialized in the order of their
  // declaration.
  const DeckUnits& units_;
  const float coarse_;  // mm of the deck's lengths
  int card_ = 0;        // the place of the card among the others
  int number_ = 0;      // of the load case, 0 before the first one
};

}  // namespace

int READS3DLOAD(DeckModel& MODEL) { return LoadReader(MODEL).readAll(); }

}  // namespace quandel::deck
