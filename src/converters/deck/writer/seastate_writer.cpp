/*
 * Writes the load block of the wave-load input and notes in WINDIDX which of its seastates belong
 * to a load case of the model. One counter, total_, hands out the numbers above the count of load
 * cases, so the order of the steps in writeAll decides the numbering. Separate wind and current
 * cases are numbered before any card is written. Depths, currents and winds come next, since the
 * seastates refer to them by number; waves follow, and then the calm seas for wind, current and
 * buoyancy.
 */
#include "converters/deck/writer/seastate_writer.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/script_lines.h"
#include "converters/deck/writer/seastate_cards.h"
#include "foundation/text/number_text.h"
#include "platform/number_editing.h"

namespace quandel::deck {

namespace {

constexpr int mostDepths = 20;

// findDepth applies the same limit to differences, so depths less than 0.1 apart count as one.
bool isDepth(float depth) { return std::abs(depth) >= 0.1F; }  // else the deck gave none

// What tells the wind's growth with height on a WINX card.
struct WindProfile {
  float factor = 0, referenceHeight = 0, exponent = 0, value7 = 0, formula = 0;
};

// False when there is none for the code.
bool profileOf(const WindCard& wind, WindProfile& profile) {
  constexpr float tenMetres = 10000;
  // The place of wind.pressure depends on the code: it is the reference height for AP&& and a
  // blank code, the exponent for ABS2 and value7 for 21AP.
  int year = 0;
  if (wind.hasCode("21AP")) {
    profile = {0, tenMetres, 0, wind.pressure, 3};
  } else if (wind.hasCode("AP&&")) {
    // The third and fourth characters are a number whose reciprocal is the exponent: AP08 gives
    // 1/8 = 0.125. Text that is no number, or a number below 1, refuses the wind, which also
    // prevents a division by zero.
    if (TXTOI4(wind.code.view().substr(2, 2), year) != 0 || year < 1) return false;
    profile = {1, wind.pressure, 1.0F / year, 0, 0};
  } else if (wind.hasCode("ABS2")) {
    profile = {1, tenMetres, wind.pressure, 0, 4};
  } else if (wind.code.blank()) {
    profile = {1, wind.pressure, 0.01F, 0, 0};
  } else {
    return false;
  }
  return true;
}

// The numbers behind the load case on a SEAOPT card.
struct SeaOptions {
  // Callers with a calm sea name only what differs from these defaults. Their designated
  // initializers must keep the order of the members, which is also the order on the card.
  float direction = 0, kinematicsFactor = 1;
  int current = 0;
  float currentFactor = 1;
  int blocked = -1, buoyancy = 3, criterion = 0, wind = 0, depth = 1, apparent = -1;
};

void putOptions(int loadCase, const SeaOptions& s) {
  const auto whole = [](int value) { return numberColumns(value, 5, 0); };
  put(Output::waveLoad, "SEAOPT    " + whole(loadCase) + directionColumns(s.direction) +
                            factorColumns(s.kinematicsFactor) + whole(s.current) +
                            factorColumns(s.currentFactor) + whole(s.blocked) + whole(s.buoyancy) +
                            whole(s.criterion) + whole(s.wind) + "     " + whole(s.depth) +
                            whole(s.apparent));
}

// The vectors by load case have one element more than there are load cases, so that they are
// indexed from 1 like LOADCASES. WINDIDX starts at 0, and cases() makes up for that. An object
// serves for one writeAll, since the depths it collects are not cleared.
class SeastateWriter {
 public:
  explicit SeastateWriter(DeckModel& model)
      : model_(model),
        count_(model.LOADCASES.size()),
        windCase_(count_ + 1),
        currentCase_(count_ + 1),
        writtenWind_(count_ + 1) {}

  void writeAll() {
    model_.WINDIDX.assign(count_, {});
    // Its own number means that a load case has no separate seastate for wind or current;
    // numberOwnCases replaces it where there is one.
    for (int i = 1; i <= count_; ++i) windCase_[i] = currentCase_[i] = i;
    numberOwnCases();
    // Must come before putDepths: the head warns of a missing water depth, and putDepths puts a
    // default into the model.
    putLoadHead(model_);
    putDepths();
    put(Output::waveLoad, "C      ");
    for (int i = 1; i <= count_; ++i) putCurrent(i);
    // Must come before the waves, because putWave takes the number of the wind from writtenWind_,
    // which is filled here.
    for (int i = 1; i <= count_; ++i) putWind(i);
    for (int i = 1; i <= count_; ++i) {
      if (loadCase(i).wave.accepted) putWave(i);
    }
    if (total_ > mostLoadCases) sayLeftOut(messages::tooManySeastates, mostLoadCases);
    // These numbers are drawn now, right behind those of the waves, though the cards are written
    // last: the two loops in between draw numbers too.
    const std::vector<int> others = numberStillWater();
    for (int i = 1; i <= count_; ++i) putWindOnly(i);
    for (int i = 1; i <= count_; ++i) putCurrentOnly(i);
    for (const int i : others) putNumberedStillWater(i);
    put(Output::waveLoad, "END");
    model_.NWINDIDX = total_;
  }

 private:
  const LoadCase& loadCase(int i) const { return model_.LOADCASES(i); }
  SeastateCases& cases(int i) { return model_.WINDIDX[i - 1]; }
  bool hasCurrent(int i) const { return !loadCase(i).current.points.empty(); }

  // --- numbers ------------------------------------------------------------------------------

  // Wind and current without a wave get load cases of their own.
  void numberOwnCases() {
    total_ = count_;
    const auto number = [this](std::vector<int>& cases, auto isWanted) {
      for (int i = 1; i <= count_; ++i) {
        // The counter moves only for wanted load cases, as the conditions before it end the test
        // early. If load case 1 has a wave, 2 a wind and 3 a current, the wind of 2 gets 4 and the
        // current of 3 gets 5.
        if (!loadCase(i).wave.accepted && isWanted(i) && ++total_ <= mostLoadCases)
          cases[i] = total_;
      }
      if (total_ > mostLoadCases) sayLeftOut(messages::tooManySeastates, mostLoadCases);
    };
    number(windCase_, [this](int i) {
      const auto& wind = loadCase(i).wind;
      return wind && (wind->hasCode("21AP") || wind->hasCode("AP&&") || wind->hasCode("ABS2") ||
                      wind->code.blank());
    });
    // Needs the winds numbered first: a load case with a wind case of its own has its current in
    // that seastate and gets no second one.
    number(currentCase_, [this](int i) { return windCase_[i] == i && hasCurrent(i); });
  }

  // The counter runs on past the limit, so that total_ still shows afterwards that numbers were
  // refused. Callers write no card for -1.
  int newNumber() { return ++total_ <= mostLoadCases ? total_ : -1; }

  // --- depths -------------------------------------------------------------------------------

  void putDepths() {
    const auto put1 = [this](float depth, float number) {
      put(Output::waveLoad,
          "DPTH      " + numberColumns(depth * model_.LENFAC, 10, 2) + numberColumns(number, 5, 2));
    };
    constexpr float usualDepth = 10;
    const bool isGiven = isDepth(model_.WATERDEPTH);
    // The default stays in the model, and the currents and waves written later use it as well.
    if (!isGiven) model_.WATERDEPTH = usualDepth;
    if (CONVERSIONRUN.MULTIDEPTH == 0) return put1(model_.WATERDEPTH, 0);

    // The depth of LDOPT goes in first and so has number 1, on which depthNumber falls back.
    if (isGiven) {
      depths_.push_back(model_.WATERDEPTH);
    } else {
      putRemark(Output::log, "Warning: No water depth defined on LDOPT card.");
    }
    collectDepths([](const LoadCase& one) { return one.wave.accepted ? one.wave.depth : 0.0F; });
    collectDepths([](const LoadCase& one) { return one.dead.given ? one.dead.waterDepth : 0.0F; });
    if (depths_.empty()) {
      depths_.push_back(model_.WATERDEPTH);
      putRemark(Output::log, "Warning: Default depth set equal to 10 mm.");
    } else if (!isGiven) {
      putRemark(Output::log, "Warning: Default depth set equal to first override depth.");
    }
    for (std::size_t j = 0; j < depths_.size(); ++j) put1(depths_[j], j + 1);
  }

  template <class Depth>
  void collectDepths(Depth depthOf) {
    for (int i = 1; i <= count_; ++i) {
      const float depth = depthOf(loadCase(i));
      if (!isDepth(depth) || findDepth(depth) != 0) continue;
      // A depth that finds no room is not listed, and depthNumber answers 1 for it.
      if (depths_.size() == mostDepths) return sayLeftOut(messages::tooManyDepths, mostDepths);
      depths_.push_back(depth);
    }
  }
  int findDepth(float depth) const {  // 0: none
    const auto place =
        std::ranges::find_if(depths_, [&](float one) { return !isDepth(one - depth); });
    return place == depths_.end() ? 0 : place - depths_.begin() + 1;
  }
  int depthNumber(float depth) const { return std::max(findDepth(depth), 1); }
  int stillWaterDepth(int i) const {
    // With a wave its depth decides, even if the dead load has another.
    const LoadCase& one = loadCase(i);
    return depthNumber(one.wave.accepted ? one.wave.depth : one.dead.waterDepth);
  }

  // --- currents and winds -------------------------------------------------------------------

  void putCurrent(int i) {
    const CurrentProfile& current = loadCase(i).current;
    if (current.points.empty()) return;
    const WaveCard& wave = loadCase(i).wave;
    constexpr float smallestDepth = 10;
    const bool hasOwnDepth =
        CONVERSIONRUN.MULTIDEPTH == 1 && wave.accepted && wave.depth > smallestDepth;
    const float depth = hasOwnDepth ? wave.depth : model_.WATERDEPTH;
    const bool isPercentage = current.option[3] == "WD";  // of the depth
    // With WD, an elevation of 50 in 30000 mm of water becomes 50 * 300 = 15000 mm, before LENFAC
    // is applied.
    const float scale = (isPercentage ? depth / 100 : 1.0F) * model_.LENFAC;
    const auto values = [&](const CurrentPoint& point, float factor = 1) {
      return numberColumns(point.elevation * factor * scale, 10, 3) +
             numberColumns(point.velocity * model_.LENFAC, 10, 3) +
             numberColumns(point.direction, 10, 3);
    };
    put(Output::waveLoad, "CRNT " + numberColumns(currentCase_[i], 5, 1) + std::string(30, ' ') +
                              values(current.points.front()) + "       0.0");
    // As wide as the CRNT card is before its first value: 5 + 5 + 30 columns.
    const std::string unused(40, ' ');
    for (std::size_t k = 1; k < current.points.size(); ++k) {
      put(Output::waveLoad, unused + values(current.points[k]));
    }
    CurrentPoint top = current.points.back();
    // The last point is repeated at twice its elevation, and twice 0 would still be 0. A single
    // point at 0 in 30000 mm of water therefore ends at 60000 mm.
    if (top.elevation == 0) top.elevation = isPercentage ? 100 : depth;  // one card for all heights
    put(Output::waveLoad, unused + values(top, 2));
  }

  void putWind(int i) {
    const auto& wind = loadCase(i).wind;
    if (!wind) return;
    const std::string_view name = model_.LCNAMES(i).view();
    WindProfile profile;
    if (!profileOf(*wind, profile) || wind->velocity == 0) {
      // profileOf leaves the height at 0 for a code it refuses, and that selects the message.
      sayLeftOut(
          profile.referenceHeight == 0 ? messages::unsupportedWind : messages::windWithoutVelocity,
          0, name);
      return;
    }
    if (wind->code.blank()) SACSMSG(messages::blankWindCode, 0, name);
    // Set only when the card is sure to follow: a refused wind keeps 0 here, and the wave's SEAOPT
    // card then names no wind.
    const int number = writtenWind_[i] = windCase_[i];
    const float length = model_.LENFAC;
    put(Output::windMap, integerColumns(i, 12) + ";" + integerColumns(number, 12) + ";");
    put(Output::waveLoad,
        "WINX " + numberColumns(number, 5, 1) + numberColumns(wind->velocity * length, 10, 3) +
            numberColumns(wind->direction, 10, 3) + numberColumns(profile.factor, 10, 3) +
            numberColumns(profile.referenceHeight * length, 10, 3) +
            numberColumns(profile.exponent, 10, 5) + numberColumns(profile.value7, 10, 5) +
            numberColumns(profile.formula, 5, 2) + numberColumns(1, 5, 2));
  }
  // Such a wind can still have its WINX card, but the seastates name 0 in its place.
  bool isIgnoredWind(int i) const { return loadCase(i).wind && loadCase(i).wind->option[1] == 'I'; }

  // --- seastates ----------------------------------------------------------------------------

  void putWave(int i) {
    const LoadCase& one = loadCase(i);
    SeaCard card;
    // cases(i).wave is then not set either, so numberStillWater can still give the load case its
    // buoyancy.
    if (!seaCardOf(model_, i, card)) return;
    putSea(card);
    constexpr float smallest = 0.0001F;
    if (std::abs(card.crestStep) < smallest || std::abs(card.stepCount) < smallest) {
      // The script has no load condition for a wave in all positions when there are none.
      const std::string_view name = model_.LCNAMES(i).view();
      if (wavePositions(model_, i) == 0) {
        sayLeftOut(messages::noWaveSteps, 0, name);
      } else {
        SACSMSG(messages::noWaveSteps, 0, name);
      }
    }
    SeaOptions options;
    options.direction = one.wave.direction;
    options.kinematicsFactor = one.wave.kinematicsFactor;
    // The current of a wave stands under the load case's own number, since numberOwnCases passes
    // over load cases with a wave.
    options.current = hasCurrent(i) ? i : 0;
    options.currentFactor = one.current.factor;
    const Name<2>& stretching = one.current.option[1];
    const bool isConstantInCrest = stretching.blank() || stretching == "CN";
    options.blocked = hasCurrent(i) && isConstantInCrest ? -1 : 0;
    options.buoyancy = 5;
    options.criterion = one.wave.criterion;
    options.wind = isIgnoredWind(i) ? 0 : writtenWind_[i];
    options.depth = CONVERSIONRUN.MULTIDEPTH == 1 ? depthNumber(one.wave.depth) : 0;
    options.apparent = one.current.option[2] == "AW" ? 1 : -1;
    putOptions(i, options);
    cases(i).wave = i;
    if (!one.dead.given) return;
    // The same sea again under a new number, with 6 instead of 5 for buoyancy as the only change
    // in its options.
    if (const int number = newNumber(); number > 0) {
      card.loadCase = number;
      putSea(card);
      options.buoyancy = 6;
      putOptions(number, options);
      cases(i).repeated = number;
    }
    putStillWater(i);
  }

  void putCalm(int number, const SeaOptions& options) {
    putSea({.loadCase = number, .stepCount = -1});  // its sign turns: 1 stands on the card
    putOptions(number, options);
  }

  void putWindOnly(int i) {
    if (windCase_[i] == i) return;
    // An ignored wind without a current leaves no seastate to write, but the still water below is
    // due all the same.
    if (!isIgnoredWind(i) || hasCurrent(i)) {
      // Beside a wind case the current has kept the number i, under which putCurrent wrote it.
      putCalm(windCase_[i], {.current = hasCurrent(i) ? currentCase_[i] : 0,
                             .currentFactor = loadCase(i).current.factor,
                             .buoyancy = 5,
                             .wind = isIgnoredWind(i) ? 0 : windCase_[i],
                             .depth = depthNumber(loadCase(i).dead.waterDepth)});
      cases(i).wind = windCase_[i];
    }
    putStillWater(i);
    putStillWaterWithCurrent(i);
  }

  void putCurrentOnly(int i) {
    if (currentCase_[i] == i) return;
    putCalm(currentCase_[i], {.current = currentCase_[i],
                              .currentFactor = loadCase(i).current.factor,
                              .buoyancy = 5,
                              .depth = depthNumber(loadCase(i).dead.waterDepth)});
    cases(i).current = currentCase_[i];
    putStillWater(i);
    putStillWaterWithCurrent(i);
  }

  bool hasStillWater(int i) const { return loadCase(i).dead.given && !CONVERSIONRUN.ALLDRY; }
  void putStillWater(int i) {
    if (!hasStillWater(i)) return;
    // Past the limit this stores -1, and the next call then writes no card.
    cases(i).stillWater = newNumber();
    putStillWaterSeastate(i);
  }
  void putStillWaterWithCurrent(int i) {
    if (!hasStillWater(i)) return;
    cases(i).repeated = newNumber();
    putStillWaterCurrentSeastate(i);
  }
  void putStillWaterSeastate(int i) {
    const int number = cases(i).stillWater;
    if (number > 0) putCalm(number, {.buoyancy = 3, .depth = stillWaterDepth(i)});
  }
  void putStillWaterCurrentSeastate(int i) {
    const int number = cases(i).repeated;
    if (number <= 0) return;
    putCalm(number, {.current = hasCurrent(i) ? currentCase_[i] : 0,
                     .currentFactor = loadCase(i).current.factor,
                     .buoyancy = 6,
                     .depth = stillWaterDepth(i)});
  }

  // Load cases with buoyancy alone: their numbers follow those of the waves.
  std::vector<int> numberStillWater() {
    std::vector<int> others;
    for (int i = 1; i <= count_; ++i) {
      // Load cases with a seastate for wave, wind or current draw their still-water numbers when
      // those are written; here only the others remain.
      const bool isAlone = cases(i).wave < 0 && windCase_[i] == i && currentCase_[i] == i;
      if (!hasStillWater(i) || !isAlone) continue;
      // Two numbers in a row: with 7 given out so far, the first load case gets 8 and 9.
      cases(i).stillWater = newNumber();
      cases(i).repeated = newNumber();
      others.push_back(i);
    }
    if (!others.empty() && total_ > mostLoadCases)
      sayLeftOut(messages::tooManySeastates, mostLoadCases);
    return others;
  }
  void putNumberedStillWater(int i) {
    // The numbers are drawn already, so this goes past the functions that would draw new ones.
    putStillWaterSeastate(i);
    putStillWaterCurrentSeastate(i);
  }

  DeckModel& model_;
  // Must be declared before the vectors: members are initialized in this order, and the
  // constructor sizes the vectors with it.
  const int count_;
  int total_ = 0;                                          // load cases of the model so far
  std::vector<int> windCase_, currentCase_, writtenWind_;  // by load case; its own number: none
  std::vector<float> depths_;
};

}  // namespace

int putSeastates(DeckModel& model) {
  SeastateWriter(model).writeAll();
  return 0;
}

}  // namespace quandel::deck
