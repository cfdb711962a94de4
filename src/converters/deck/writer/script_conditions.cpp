/*
 * Writes a script object for each load case, or one for each position of its wave, and adds up the
 * static case and the wave-load cases with the LOADCN factors. The wave-load cases are numbered
 * first, because the script refers to them by the numbers kept in WLCNUM. WINDIDX has to be filled
 * before, with a row for each load case. At the end the load cases whose factors are not all 1 are
 * named, in full in the log and shortened in the message.
 */
#include "converters/deck/writer/script_conditions.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "converters/deck/conversion_messages.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/script_lines.h"
#include "converters/deck/writer/script_names.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

// The wave-load program numbers its load cases in the order of their seastates.
void numberWaveLoadCases(DeckModel& model) {
  model.WLCNUM.assign(mostLoadCases, 0);
  int count = 0;
  bool isFull = false;
  // Numbers below 1 mean no case and use up no number. Cases beyond the table use up none either,
  // and are reported once at the end.
  const auto number = [&](int loadCase) {
    if (loadCase < 1) return;
    if (loadCase > mostLoadCases) {
      isFull = true;
    } else {
      model.WLCNUM[loadCase - 1] = ++count;
    }
  };
  const auto numberStillWater = [&](const SeastateCases& one) {
    number(one.stillWater);
    number(one.repeated);
  };
  const std::vector<SeastateCases>& all = model.WINDIDX;
  // Seastates with a wave come first, their still-water cases after all the waves. Waves 1 and 2
  // with repeated cases 11 and 13 and still-water cases 12 and 14 are numbered in the order 1, 11,
  // 2, 13, 12, 14.
  for (const SeastateCases& one : all) {
    if (one.wave < 1) continue;
    number(one.wave);
    number(one.repeated);
  }
  for (const SeastateCases& one : all) {
    if (one.wave > 0) number(one.stillWater);
  }
  // Two rounds over the seastates without a wave: all winds are numbered before the first current.
  for (int SeastateCases::*own : {&SeastateCases::wind, &SeastateCases::current}) {
    for (const SeastateCases& one : all) {
      if (one.wave != -1 || one.*own < 1) continue;
      number(one.*own);
      numberStillWater(one);
    }
  }
  for (const SeastateCases& one : all) {
    const bool isAlone = one.wave == -1 && one.wind == -1 && one.current == -1;
    if (isAlone && one.stillWater > 0 && one.repeated > 0) numberStillWater(one);
  }
  if (!isFull) return;
  sayLeftOut(messages::tooManyLoadConditions, mostLoadCases);
}

class ConditionWriter {
 public:
  ConditionWriter(const DeckModel& model, int loadCase)
      : model_(model),
        number_(loadCase),
        cases_(model.WINDIDX[loadCase - 1]),
        factor_(model.LOADCASES(loadCase).factor),
        name_(loadConditionName(model.LCNAMES(loadCase))),
        static_(PREFIXNAME(CONVERSIONRUN.NAMEPREFIX, staticCaseName(model.LCNAMES(loadCase)), 9)) {}

  void write(bool& isHelpTold) {
    // By their use below, f1 scales every term, f2 still water and acceleration, f3 wave, wind and
    // current, f4 the static case, and f5 the repeated case.
    const auto [f1, f2, f3, f4, f5] = factor_;
    const bool isStatic = cases_.wave < 1 && cases_.stillWater < 1 && cases_.repeated < 1 &&
                          cases_.wind < 1 && cases_.current < 1;
    const int positions = isStatic ? -1 : wavePositions(model_, number_);
    // A negative count means no wave, and a single position needs no number, so both keep the
    // plain name.
    if (positions < 0 || positions == 1) {
      writeCondition(name_, 1);
    } else {
      for (int k = 1; k <= positions; ++k) writeCondition(positionName(name_, k), k);
    }
    if (omitted_ > 0) {
      putRemark(Output::combinations,
                "// Wave loadcase(s) could not be added. Check LOG file for more info.");
      putRemark(Output::log,
                "Warning: Wave loadcase(s) could not be added to a combination because the SACS "
                "input file was not imported into an analysis.");
      // The flag belongs to the caller, so the help appears once for all load cases.
      if (!std::exchange(isHelpTold, true)) {
        putRemark(
            Output::log,
            "         Run sacstmp_BREKA.INP in one. Then put its name in the place of ANALYSIS "
            "in sacstmp_CMB.JS, and take the // from the lines that have it.");
      }
    }
    // The condition takes the static case times f4 * f1, so dividing by f4 here leaves f1 * f2 on
    // the acceleration. With f1 = 1, f2 = 1.2 and f4 = 1.5 it is scaled by 0.8, and 0.8 * 1.5 =
    // 1.2. The script line multiplies the present value, so it must stand once per load case and
    // not once per position.
    put(Output::combinations, static_ + ".setAcceleration(" + static_ + ".acceleration()*" +
                                  scriptFactor(f2 / f4) + ");");
  }

 private:
  void writeCondition(const std::string& name, int position) {
    const auto [f1, f2, f3, f4, f5] = factor_;
    putCombinationObject(name);
    putCase(name, static_, f4 * f1);
    if (CONVERSIONRUN.WAVECASEREF == 0) return;
    // Cases numbered above the named load cases were added for the seastates; the checks below
    // take only these, while a wave counts when it has the number of this load case.
    const int basic = model_.LCNAMES.size();
    const bool hasWave = cases_.wave == number_;
    const std::string step = padded(std::to_string(position), 4);
    if (hasWave) putWaveCase(name, cases_.wave, step, f1 * f3);
    if (cases_.wind > basic) putWaveCase(name, cases_.wind, "1", f1 * f3);
    if (cases_.current > basic) putWaveCase(name, cases_.current, "1", f3 * f1);
    if (cases_.stillWater > basic) putWaveCase(name, cases_.stillWater, "1", f2 * f1);
    // The repeated case steps along with the wave if there is one; the other added cases have a
    // single position.
    if (cases_.repeated > basic) putWaveCase(name, cases_.repeated, hasWave ? step : "1", f1 * f5);
  }

  void putWaveCase(const std::string& name, int loadCase, const std::string& step, float factor) {
    const std::string& analysis = CONVERSIONRUN.ANALYSISNAME;
    // The check also guards the index: cases beyond the table have no entry and get 0.
    const int number = loadCase <= mostLoadCases ? model_.WLCNUM[loadCase - 1] : 0;
    const std::string place = ".WLC(" + std::to_string(number) + "," + step + ")";
    if (isBlank(analysis)) {  // the user puts it in
      ++omitted_;
      // The slashes before the name turn the whole line into a script comment, to be activated
      // once the analysis is known.
      putCase("// " + name, "ANALYSIS" + place, factor);
    } else {
      putCase(name, analysis + place, factor);
    }
  }

  const DeckModel& model_;
  const int number_;
  const SeastateCases cases_;
  const std::array<float, 5> factor_;
  const std::string name_, static_;
  int omitted_ = 0;
};

// The model and the wave-load input have the loads as they stand on their cards.
void nameFactors(const DeckModel& model) {
  // The one empty line gives back() something to work on, and it is still empty at the end if no
  // load case has factors.
  std::vector<std::string> names{""};
  for (int i = 1; i <= model.LOADCASES.size(); ++i) {
    const std::array<float, 5>& factors = model.LOADCASES(i).factor;
    if (std::ranges::all_of(factors, [](float factor) { return factor == 1; })) continue;
    constexpr std::size_t longestLine = 70;
    // Checked before a name is added, so a line may pass the limit by one name.
    if (names.back().size() > longestLine) names.emplace_back();
    names.back() += " " + std::string(trimmedBoth(model.LCNAMES(i).view()));
  }
  if (names.front().empty()) return;
  constexpr std::string_view text[] = {
      "Warning: The factors of LOADCN cards stand in the script alone. The model has",
      "the loads of these load cases without them:"};
  for (const std::string_view line : text) put(Output::log, line);
  for (const std::string& line : names) put(Output::log, line);
  constexpr std::size_t mostLines = 10;
  if (names.size() > mostLines) {
    // The log has had every line by now. Of twelve lines the message shows the first nine and this
    // note.
    names.resize(mostLines);
    names.back() = " ... (all of them are in the LOG file)";
  }
  // The views point into names, so they are taken only after it has been shortened.
  std::vector<std::string_view> lines(std::begin(text), std::end(text));
  lines.insert(lines.end(), names.begin(), names.end());
  say(asLost(0, asError), lines, {});
}

}  // namespace

void WRITLCNDJS(DeckModel& MODEL) {
  if (CONVERSIONRUN.WAVECASEREF != 0) numberWaveLoadCases(MODEL);
  bool isHelpTold = false;
  for (int i = 1; i <= MODEL.LOADCASES.size(); ++i) ConditionWriter(MODEL, i).write(isHelpTold);
  nameFactors(MODEL);
}

}  // namespace quandel::deck
