#include "converters/deck/reader/strucad/load_cards.h"

#include <algorithm>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/load_case_cards.h"
#include "converters/deck/reader/strucad/deck_units.h"
#include "converters/deck/run_state.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

constexpr int mostCases = 2000;
constexpr float knots = 514.44446F;  // mm/s

std::string atLeast(int number, std::size_t width) {
  const std::string digits = std::to_string(number);
  return digits.size() < width ? rightAligned(digits, width) : digits;
}

class LoadReader {
 public:
  explicit LoadReader(DeckModel& model)
      : model_(model),
        units_(model),
        fine_(units_.isSi ? 1.0F : units_.length),
        coarse_(units_.coarse) {}

  int readAll() {
    const std::vector<std::string>& all = CONVERSIONRUN.cards(lists::loads);
    for (const std::string& card : all) {
      CardFields fields(card);
      card_ = &card - all.data();
      const std::string kind = upperCase(padded(card, 6));
      if (kind == "LOADCN") {
        if (model_.LOADCASES.size() == mostCases) {
          SACSMSG(messages::tooManyLoadCases, mostCases);
          return -1;
        }
        startCase(card, fields);
      } else {
        read(kind, card, fields);
      }
      if (fields.status() != ioSuccess) return unreadableCard(messages::badLoad, card, fields);
    }
    return 0;
  }

 private:
  LoadCase& loadCase() { return model_.LOADCASES(number_); }

  void startCase(const std::string& card, const CardFields& fields) {
    number_ = model_.LOADCASES.add({});
    const std::string name = padded(fields.text(7, 10), 4);
    if (model_.LCNAMES.findJustified(name) != 0) {
      nameLeftOut(Output::check, {"Warning: LOADCN has the name of load case " +
                                      std::string(trimmedBoth(name)) + ", which combinations have:",
                                  card});
    }
    model_.LCNAMES.add(name);
    put(Output::check,
        "StruCAD LoadCN: " + padded(card, 11) + " ==> KAVEL LoadCase: " + atLeast(number_, 3));
  }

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
    CurrentPoint point{card.real(9, 16, 3) * coarse_,
                       card.real(17, 24, 3) * (units_.isUs ? coarse_ : knots)};
    point.direction = points.empty() ? card.real(25, 32, 2) : points.front().direction;
    points.push_back(point);
  }

  void readWave(const std::string& line, CardFields& card) {
    const std::string type = upperCase(padded(card.text(9, 12), 4));
    const std::string crest = upperCase(padded(card.text(51, 51), 1));
    const std::string criterion = upperCase(padded(card.text(69, 70), 2));
    const auto unit = std::string_view("LDT").find(crest);
    const float lengthOr1 = crest == "L" ? coarse_ : 1.0F;
    WaveCard wave;
    wave.kinematicsFactor = card.isBlank(5, 8) ? 1 : card.real(5, 8, 1);
    if (type == "STRE") wave.theory = 6.0F + card.real(77, 78) / 100.0F;
    if (type == "STOK") wave.theory = 5.0F;
    wave.height = card.real(13, 18, 2) * coarse_;
    wave.depth = card.real(19, 24, 2) * coarse_;
    wave.period = card.real(25, 30, 2);
    wave.direction = card.real(39, 44, 2);
    wave.mudline = card.real(45, 50, 2) * coarse_;
    wave.crestUnit = unit == std::string_view::npos ? 0 : unit + 1;
    wave.crestStart = card.real(52, 58, 2) * lengthOr1;
    wave.crestStep = card.real(59, 64, 2) * lengthOr1;
    wave.stepCount = card.real(65, 68);
    wave.criterion = criterion == "MM" ? 3 : criterion == "MS" ? 2 : 0;

    wave.accepted = true;
    const auto refuse = [&](std::string_view reason, const std::string& detail) {
      nameLeftOut(Output::check, {"Warning: Wave load not transferred, " + std::string(reason),
                                  caseText() + " Wavetype: " + type + detail});
      wave.accepted = false;
    };
    if (wave.crestUnit == 0) refuse("crest differ from L/D/T:", " Step size: " + crest);
    if (wave.criterion == 0) refuse("designation not MM or MS:", " Criterion: " + criterion);
    if (wave.theory == 0) refuse("unsupported type: ", "");
    if (wave.accepted) takeWaveLength(line, card.real(31, 38, 2) * coarse_, wave);
    nameReplacedWave(loadCase().wave, caseText());
    loadCase().wave = wave;
  }

  void readLoad(const std::string& card, CardFields& fields) {
    const std::string first = padded(fields.text(8, 11), 4);
    const std::string second = padded(fields.text(12, 15), 4);
    const std::string reference = upperCase(fields.text(61, 64));
    const std::string kind = upperCase(fields.text(66, 69));
    const std::string direction = upperCase(fields.text(6, 6));
    const int line = loadCase().loads.size() + 1;
    const auto place = [&] {
      return "Member: " + first + second + " " + caseText() + " Line:" + atLeast(line, 3);
    };
    Load load;
    load.card = card_;
    load.joint = {JointName::right(first), JointName::right(second)};
    fields.reals(17, 7, std::span(load.value).first(4), 2);
    fields.reals(46, 7, std::span(load.value).last(2), 2);
    constexpr std::array<std::string_view, 3> kinds{"JOIN", "CONC", "UNIF"};
    const auto* known = std::ranges::find(kinds, kind);
    const auto axis = std::string_view("XYZ").find(direction.empty() ? "Z" : direction);
    if (reference != "GLOB" || known == kinds.end()) {
      nameLeftOut(Output::check, {"Warning: Load on member not transferred: ", place() + ", i.e.",
                                  card.substr(0, 80)});
    } else if (axis == std::string_view::npos) {
      nameLeftOut(Output::check, {"Warning: Load not transferred, error in direction: ", place(),
                                  card.substr(0, 80)});
    } else {
      load.kind = static_cast<LoadKind>(known - kinds.begin() + 1);
      load.direction = axis + 1;
      convert(load);
      if (load.kind == LoadKind::distributed && fields.isBlank(38, 44)) {
        load.value[loadEndIntensity] = load.value[loadIntensity];
      }
    }
    loadCase().loads.push_back(load);
  }

  void convert(Load& load) const {
    auto& value = load.value;
    const float force = units_.force;
    if (load.kind == LoadKind::joint) {
      for (int i = 0; i < 6; ++i) value[i] *= i < 3 ? force : force * fine_;
      return;
    }
    const bool isDistributed = load.kind == LoadKind::distributed;
    value[loadStart] *= coarse_;
    value[loadIntensity] *= isDistributed ? force / coarse_ : force;
    value[loadLength] *= coarse_;
    value[loadEndIntensity] *= isDistributed ? force / coarse_ : force * fine_;
  }

  std::string caseText() const { return "Loadcase: " + atLeast(number_, 2); }

  DeckModel& model_;
  const StrucadUnits units_;
  const float fine_, coarse_;  // mm of the lengths in moments, and elsewhere
  int card_ = 0;               // the place of the card among the others
  int number_ = 0;             // of the load case, 0 before the first one
};

}  // namespace

int READS3DLOAD(DeckModel& MODEL) { return LoadReader(MODEL).readAll(); }

}  // namespace quandel::deck
