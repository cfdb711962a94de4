#include "converters/deck/writer/script_combinations.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/script_lines.h"
#include "converters/deck/writer/script_names.h"

namespace quandel::deck {

namespace {

bool isCombination(const DeckModel& model, const LoadName& name) {
  return model.LCOMBNAMES.findJustified(name) != 0;
}

// The name under which the script has a load case or a combination.
std::string objectName(const DeckModel& model, const LoadName& name) {
  return isCombination(model, name) ? combinationName(name) : loadConditionName(name);
}

// The first component whose wave stands in all positions: its load case, 0 without one.
int firstWave(const DeckModel& model, const LoadCombination& combination) {
  for (const auto& component : combination.components) {
    const int loadCase = FINDLCINDEX(component.name, model);
    if (wavePositions(model, loadCase) >= 0) return loadCase;
  }
  return 0;
}

class CombinationWriter {
 public:
  CombinationWriter(const DeckModel& model, int number)
      : model_(model),
        components_(model.LCOMBLIST(number).components),
        name_(combinationName(model.LCOMBNAMES(number))),
        wave_(firstWave(model, model.LCOMBLIST(number))) {}

  void write() const {
    if (std::ranges::any_of(components_, [this](const auto& one) { return isOtherWave(one); })) {
      const std::string rest = "Illegal multiple wave load cases in load combination " + name_ +
                               ". Only first wave component written.";
      put(Output::combinations, "// " + rest);
      nameLeftOut(Output::log, {"Warning: " + rest});
    }
    if (wave_ == 0) return writeObject(name_, 0);
    for (int k = 1; k <= wavePositions(model_, wave_); ++k) writeObject(positionName(name_, k), k);
  }

 private:
  using Component = LoadCombination::Component;

  bool isOtherWave(const Component& component) const {
    const int loadCase = FINDLCINDEX(component.name, model_);
    return loadCase != wave_ && wavePositions(model_, loadCase) >= 0;
  }

  void writeObject(const std::string& name, int position) const {
    putCombinationObject(name);
    for (const Component& component : components_) {
      if (isOtherWave(component)) continue;
      const std::string reference = objectName(model_, component.name);
      const bool isWave = wave_ != 0 && FINDLCINDEX(component.name, model_) == wave_ &&
                          wavePositions(model_, wave_) > 1;
      putCase(name, isWave ? positionName(reference, position) : reference, component.factor);
    }
  }

  const DeckModel& model_;
  const std::vector<Component>& components_;
  const std::string name_;
  const int wave_;
};

std::string conditionOf(float factor) {
  constexpr float storm = 1.33F, operating = 1.0F, tolerance = 0.01F;
  if (std::abs(factor - storm) < tolerance) return "lcStorm";
  if (std::abs(factor - operating) < tolerance) return "lcOperating";
  return scriptFactor(factor);
}

void putDesignCondition(const DeckModel& model, const StressModifiers::Pair& pair) {
  const std::string name = objectName(model, pair.name);
  const std::string rest = ".designCondition = " + conditionOf(pair.factor) + ";";
  const int combination = model.LCOMBNAMES.findJustified(pair.name);
  const bool isCombinationOfWaves = combination != 0;
  const int wave = isCombinationOfWaves ? firstWave(model, model.LCOMBLIST(combination))
                                        : FINDLCINDEX(pair.name, model);
  const int positions = wavePositions(model, wave);
  // A single position has a load condition under its plain name; combinations number it, too.
  if (positions < 0 || (positions == 1 && !isCombinationOfWaves)) {
    put(Output::combinations, name + rest);
    return;
  }
  for (int k = 1; k <= positions; ++k) put(Output::combinations, positionName(name, k) + rest);
}

}  // namespace

void WRITLCOMJS(const DeckModel& MODEL) {
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) CombinationWriter(MODEL, c).write();
}

void WRITDESCOND(const DeckModel& MODEL) {
  constexpr std::string_view supported[] = {"UC", "AA", "10", "16", "19"};
  if (std::ranges::find(supported, MODEL.CODECHECK.view()) == std::end(supported)) return;
  for (const StressModifiers& card : MODEL.AMODLIST) {
    for (const StressModifiers::Pair& pair : card.pairs) {
      if (pair.factor > 0) putDesignCondition(MODEL, pair);
    }
  }
}

}  // namespace quandel::deck
