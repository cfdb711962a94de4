/*
 * Reads the load cards of a deck into the load cases of the model. A LOADCN card adds a case and
 * makes it the current one; each wind, current, wave, dead or load card after it goes into that
 * case, converted to newtons and millimetres. What cannot be converted is named in the log and the
 * reading goes on, while an exceeded limit or an unreadable number ends it with a status other
 * than 0. The check file gets a table that pairs each LOADCN card with its number in the model.
 */
#include "converters/deck/reader/sacs/load_cards.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/card_letters.h"
#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/reader/load_case_cards.h"
#include "converters/deck/reader/load_case_names.h"
#include "converters/deck/reader/sacs/load_lines.h"
#include "converters/deck/run_state.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Gives the index of the word, or the size of the list when it is not there; callers must test for
// that before using the result.
template <std::size_t count>
int placeOf(const std::array<std::string_view, count>& words, std::string_view word) {
  return std::ranges::find(words, word) - words.begin();
}

// A label has the name of its load case, and may stand anywhere.
bool isLabel(std::string_view card) { return equalIgnoringCase(card.substr(0, 6), "LOADLB"); }

// Holds the state that lasts from card to card: the current load case, the velocity unit of its
// current profile, and whether its own wave kinematics were already named.
class LoadReader {
 public:
  explicit LoadReader(DeckModel& model)
      : model_(model), units_(model.units), coarse_(units_.coarse) {}

  int readAll() {
    for (const char* line :
         {"", "Relation table: SACS LOADCASE - Velto loadcase", "SACS loadcase   Velto loadcase",
          "     SACS Load label", "----------------------------------------------"}) {
      put(Output::check, line);
    }
    const std::span<const std::string> all = dataCards(lists::loads);
    for (const std::string& card : all) {
      CardFields fields(card);
      // The place comes from the address of the card, so the loop has to run over references into
      // the span. It counts from 0 and identifies the load in messages.
      card_ = &card - all.data();
      // Numbers are picked out while the card is being read, so the status of the fields is known
      // only afterwards. A damaged card may have left values in the model by then, but the reading
      // ends.
      if (const int status = read(card, fields); status != 0) return status;
      if (fields.status() != ioSuccess) return unreadableCard(messages::badLoad, card, fields);
    }
    return 0;
  }

 private:
  int read(const std::string& card, CardFields& fields) {
    // The order of these tests matters: a load case must be seen before the check for a current
    // one, and labels too, as they may precede the first LOADCN.
    if (isLoadCase(card)) return startCase(card, fields);
    const std::string kind = cardKey(card);
    if (isLabel(card)) {
      put(Output::check, "     " + card.substr(0, 78));
      return 0;
    }
    // There is no load case to put the card in. A line that is blank after its key is just a head
    // line and goes by silently.
    if (number_ == 0) {
      if (!fields.isBlank(5, 72)) {
        nameLeftOut(Output::log, {"Warning: Card before the first LOADCN card skipped:", card});
      }
      return 0;
    }
    // These two and single loads have limits and return a status; waves and dead loads only
    // replace or report, so they fall through to 0.
    if (kind == "WIND") return readWind(card, fields);
    if (kind == "CURR") return readCurrent(card, fields);
    if (kind == "WAVE") {
      readWave(card, fields);
    } else if (kind == "DEAD") {
      readDead(card, fields);
    } else if (!isLoadLine(card)) {
      nameLeftOut(Output::log, {"Warning: LOAD card not understood:", card});
    } else if (!fields.isBlank(5, 80)) {  // else it is the head line of a block
      return readLoad(fields);
    }
    return 0;
  }

  int startCase(const std::string& card, CardFields& fields) {
    // NLCEST is tested first and the table's own limit again at add, both with the same message.
    if (number_ >= CONVERSIONRUN.NLCEST)
      return limitReached(messages::tooManyLoadCases, CONVERSIONRUN.NLCEST, messages::badLoad);
    LoadCase started;
    std::array<float, 5>& factor = started.factor;
    fields.reals(12, 7, factor);
    bool hasZero = false;  // typed: a blank factor is 1, that of buoyancy the one of the weight
    // Going upwards matters: when the fifth factor is blank it takes the second, which has already
    // been completed. With 2.5 and 3.0 in the second and third place the factors become 1, 2.5, 3,
    // 1, 2.5.
    for (int i = 0; i < 5; ++i) {
      if (factor[i] != 0) continue;
      // For the second factor this looks at columns 19 to 25. A typed 0.00 there becomes 1 as
      // well, but is reported.
      hasZero |= !fields.isBlank(12 + 7 * i, 18 + 7 * i);
      factor[i] = i == 4 ? factor[1] : 1;
    }
    if (hasZero) {
      nameLeftOut(Output::log,
                  {"Warning: A factor 0 of a LOADCN card counts like a blank one:", card});
    }
    const int number = model_.LOADCASES.add(started);
    if (number == 0)
      return limitReached(messages::tooManyLoadCases, CONVERSIONRUN.NLCEST, messages::badLoad);
    // Changed only once the row exists, so later cards find a valid case.
    number_ = number;
    const LoadName name = nameOfCase(card);
    const int first = model_.LCNAMES.findJustified(name);
    // The search gives the first case of that name. If that is another row than this one, the name
    // occurs twice; the load case is kept and only reported.
    if (first != 0 && first != number) {
      nameLeftOut(Output::log,
                  {"Warning: LOADCN has the name of load case " +
                       std::string(name.left().trimmed()) + ", which combinations have:",
                   card});
    }
    // Each load case names its own kinematics anew.
    hasKinematics_ = false;
    put(Output::check, padded(card, 11) + std::string(10, ' ') + integerColumns(number_, 7));
    return 0;
  }

  // Needs a current load case, which read makes sure of before it calls the functions that use
  // this.
  LoadCase& loadCase() { return model_.LOADCASES(number_); }

  // --- seastates ----------------------------------------------------------------------------

  // BREKA counts all heights from the water surface of LDOPT.
  void nameOtherSurface(const std::string& line, const CardFields& card) const {
    constexpr float rounding = 10;  // mm
    float given = 0;
    const std::string_view height = card.text(33, 40);
    const bool isElevation = letterAt(card, 6) == 'S';
    if (isBlank(height)) return;
    // TXTOR4 works on the text alone, so a word in these columns is reported below and does not
    // make the card unreadable.
    const bool isNumber = TXTOR4(height, given) == 0;
    // A zero without S in column 6 counts like a blank height.
    if (isNumber && given == 0 && !isElevation) return;
    const float surface = model_.MUDLINEZ + model_.WATERDEPTH;
    // Without S the number counts from the mudline. With a mudline at -80 m and a depth of 80 m, a
    // typed 80 gives 80000 - 80000 = 0, which is the surface; with S it has to be 0.
    const float wanted = given * coarse_ + (isElevation ? 0 : model_.MUDLINEZ);
    if (isNumber && std::abs(wanted - surface) <= rounding) return;
    nameLeftOut(Output::log, {"Warning: The water surface of a WIND card (columns 6 and 33 to 40) "
                              "is not converted, that of LDOPT holds:",
                              line});
  }

  int readWind(const std::string& line, CardFields& card) {
    // A second wind of the same case ends the reading rather than replacing the first.
    if (loadCase().wind) return limitReached(messages::tooManyWindsOfCase, 1, messages::badLoad);
    WindCard wind;
    for (int i = 0; i < 3; ++i) wind.option[i] = letterAt(card, 6 + i);
    wind.velocity = card.real(9, 16);
    wind.pressure = card.real(17, 24);
    wind.direction = card.real(25, 32);
    wind.code = upperCase(card.text(41, 44));
    nameOtherSurface(line, card);
    constexpr float milesPerHour = 447.04F;  // mm/s
    const char unit = units_.isMetric ? ' ' : wind.option[2];
    // The letter in column 8 counts only in English decks: 10 with M is 4470.4 mm/s there, but 10
    // in a metric deck is 10000 mm/s whatever the letter.
    wind.velocity *= unit == 'M' ? milesPerHour : unit == 'F' ? feetPerSecond : units_.velocity;
    // The code decides what columns 17 to 24 mean: for 21AP a number that defaults to 1, for AP
    // with two more characters or no code a height, for ABS2 without a velocity a force per area.
    // In the other cases the number stays as typed.
    if (wind.hasCode("21AP")) {
      if (wind.pressure == 0) wind.pressure = 1;
    } else if (wind.hasCode("AP&&") || wind.code.blank()) {  // a height
      constexpr float tenMetres = 10000, feet33 = 10058.4F;
      wind.pressure *= coarse_;
      // Blank and 0 both give the usual height, 10 m or 33 ft.
      if (wind.pressure == 0) wind.pressure = units_.isMetric ? tenMetres : feet33;
    } else if (wind.hasCode("ABS2") && wind.velocity == 0) {
      // In a metric deck the factor is 1000 / (1000 * 1000), from kN/m2 to N/mm2.
      wind.pressure *= units_.force / (coarse_ * coarse_);
    }
    loadCase().wind = wind;
    return 0;
  }

  int readCurrent(const std::string& line, CardFields& card) {
    CurrentProfile& current = loadCase().current;
    std::vector<CurrentPoint>& points = current.points;
    // The limit counts points, including the one added at the bottom, not cards.
    if (points.size() >= mostCurrents) {
      return limitReached(messages::tooManyCurrents, mostCurrents, messages::badLoad);
    }
    CurrentPoint point{card.real(9, 16), card.real(17, 24), card.real(25, 32)};
    // Factor, options and velocity unit belong to the whole profile and are read from its first
    // card only.
    if (points.empty()) {
      current.factor = card.real(41, 48);
      if (current.factor == 0) current.factor = 1;
      current.option = {upperCase(card.text(57, 58)), upperCase(card.text(60, 61)),
                        upperCase(card.text(71, 72)), upperCase(card.text(67, 68))};
      // Kept in the reader because the later cards of the profile are converted with it too.
      isFeetPerSecond_ = !units_.isMetric && upperCase(card.text(63, 65)) == "FPS";
      nameCurrentOptions(line, card);
      // A profile that starts above the bottom gets a point of no velocity at elevation 0. One
      // starting at 25 m has two points after its first card.
      if (point.elevation > 0) points.push_back({0, 0, point.direction});
    } else if (card.isBlank(25, 32)) {
      // Only a blank direction is inherited; a typed 0 is a direction. There is always a point
      // before, as the list is not empty here.
      point.direction = points.back().direction;
    }
    const bool isPercentage = current.option[3] == "WD";  // of the water depth
    // With WD in columns 67 and 68 of the first card, 100 stays 100 percent and does not become
    // 100000 mm.
    if (!isPercentage) point.elevation *= coarse_;
    point.velocity *= isFeetPerSecond_ ? feetPerSecond : units_.velocity;
    points.push_back(point);
    return 0;
  }

  void nameCurrentOptions(const std::string& line, CardFields& card) const {
    const Name<2> stretching = upperCase(card.text(60, 61));
    // Nothing is changed here; the function only tells the user what will differ.
    nameOtherMudline(model_, "CURR", line, card);
    if (!stretching.blank() && stretching != "CN" && stretching != "LN") {
      nameLeftOut(Output::log,
                  {"Warning: The stretching of a current in the crest (CURR columns 60 "
                   "and 61) becomes linear:",
                   line});
    }
  }

  void readWave(const std::string& line, CardFields& card) {
    const std::string label = upperCase(card.text(11, 14));
    constexpr std::array<std::string_view, 8> kinematics{"HEAD", "DRAG", "INER", "SURD",
                                                         "SURF", "SURI", "XLOC", "YLOC"};
    if (std::ranges::find(kinematics, label) != kinematics.end()) {
      // After the first such card of a load case the others pass silently, except for a further
      // HEAD card, which is named again.
      if (hasKinematics_ && label != "HEAD") return;  // they belong to the one that was named
      hasKinematics_ = true;
      nameLeftOut(Output::log, {"Warning: User defined wave kinematics not transferred: ",
                                caseText() + " Wave label: " + label});
      return;
    }
    WaveCard& wave = loadCase().wave;
    // A load case has one wave and the last card holds, so the earlier one is named before it is
    // overwritten.
    nameReplacedWave(wave, caseText());
    wave = waveOf(card, units_);
    wave.stepCount = card.real(67, 68);
    const std::string type = padded(upperCase(card.text(9, 12)), 4);
    // A refused wave stays in the model with its values but is not marked accepted. The first
    // reason ends the function, so each wave is reported once.
    const auto refuse = [&](std::string_view reason, const std::string& detail) {
      nameLeftOut(Output::log, {"Warning: Wave load not transferred, " + std::string(reason),
                                caseText() + " Wavetype: " + type + detail});
    };
    if (wave.crestUnit == 0) {
      return refuse("crest differ from L/D/T:", std::string(" Crest pos: ") + letterAt(card, 51));
    }
    const std::string criterion = padded(upperCase(card.text(69, 70)), 2);
    constexpr std::array<std::string_view, 6> criteria{"AL", "", "MS", "MM", "NS", "NM"};
    // The model keeps the place in this list as a number, for example 2 for MS and 3 for MM, so
    // the order of the words must not change. A word that is not listed gives 6, which is reset to
    // 0 before the wave is refused.
    wave.criterion = placeOf(criteria, criterion);
    if (wave.criterion == static_cast<int>(criteria.size())) {
      wave.criterion = 0;
      return refuse("criterion not MM or MS:", " Criterion: " + criterion);
    }
    if (wave.theory == 0) return refuse("unsupported type: ", "");
    // Set only after crest, criterion and theory have passed; the wave length is looked at for
    // accepted waves alone.
    wave.accepted = true;
    takeWaveLength(line, card.real(31, 38) * coarse_, wave);
    // The wave stays accepted, and this is a note in the log, not a card left out.
    if (type != "STRE") return;
    put(Output::log,
        "Warning: The current velocity is ignored when solving the wave equation for stream "
        "function waves: ");
    put(Output::log, caseText() + " Wavetype: " + type);
  }

  std::string caseText() const { return "Loadcase: " + integerColumns(number_, 4); }

  void readDead(const std::string& line, CardFields& card) {
    DeadCard& dead = loadCase().dead;
    // beginDead may turn the card down; then nothing of it is read and the dead load stays as it
    // is.
    if (!beginDead(dead, card, caseText())) return;
    dead.direction = upperCase(card.text(11, 12));
    dead.buoyancyMethod = upperCase(card.text(45, 45));
    dead.belowMudline = upperCase(card.text(47, 49));
    dead.waterDepth = card.real(21, 28) * coarse_;
    dead.mudline = card.real(29, 36) * coarse_;
    dead.density = card.real(37, 44) * units_.density;
    if (upperCase(card.text(51, 52)) == "MG") {
      dead = {};  // gravity would bring the weight of the steel
      nameLeftOut(Output::log, {"Warning: A dead load of marine growth alone (DEAD columns 51 and "
                                "52) is left out:",
                                line});
    }
  }

  int readLoad(CardFields& card) {
    std::vector<Load>& loads = loadCase().loads;
    // The limit holds for each load case on its own. Loads that cannot be transferred are stored
    // as well and count towards it.
    if (static_cast<int>(loads.size()) == CONVERSIONRUN.NLDEST)
      return limitReached(messages::tooManyLoads, CONVERSIONRUN.NLDEST, messages::badLoad);
    loads.push_back(readLoadLine(model_, number_, card_, card));
    return 0;
  }

  static constexpr std::size_t mostCurrents = 30;

  DeckModel& model_;
  const DeckUnits& units_;
  // Initialised from units_, which therefore has to be declared before it.
  const float coarse_;  // mm of the deck's lengths

  int card_ = 0;                  // the place of the card among the others
  int number_ = 0;                // of the load case, 0 before the first one
  bool isFeetPerSecond_ = false;  // its current
  bool hasKinematics_ = false;    // user defined, and named
};

}  // namespace

int READLOAD(DeckModel& MODEL) { return LoadReader(MODEL).readAll(); }

}  // namespace quandel::deck
