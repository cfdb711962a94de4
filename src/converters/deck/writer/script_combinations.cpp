#include "converters/deck/writer/script_combinations.h"

#include <cmath>
#include <string>
#include <vector>

#include "converters/deck/reader/load_case_names.h"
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

// The waves that stand in all positions. A combination steps through the wave of its first
// component that has one, which may be a combination itself.
class SteppingWaves {
 public:
  explicit SteppingWaves(const DeckModel& model) : model_(model) {
    for (const LoadCombination& combination : model.LCOMBLIST) {  // it refers to earlier ones
      int wave = 0;
      for (const auto& component : combination.components) {
        if (wave == 0) wave = of(component);
      }
      ofCombinations_.push_back(wave);
    }
  }

  // The load case with the wave of a load case or combination; 0: none.
  int of(const LoadName& name) const {
    const int combination = model_.LCOMBNAMES.findJustified(name);
    if (combination > static_cast<int>(ofCombinations_.size())) return 0;
    if (combination != 0) return ofCombinations_[combination - 1];
    const int loadCase = FINDLCNAME(name, model_.LCNAMES);
    return wavePositions(model_, loadCase) >= 0 ? loadCase : 0;
  }
  // The same for what a card refers to: one position has no further ones.
  template <class Referred>
  int of(const Referred& referred) const {
    return referred.position > 0 ? 0 : of(referred.name);
  }
  int ofCombination(int number) const { return ofCombinations_.at(number - 1); }

  // The script's name for a load case or combination at one position of its wave. A load case with
  // a single position has its plain name; combinations number it, too.
  template <class Referred>
  std::string nameAt(const Referred& referred, int step) const {
    const LoadName& name = referred.name;
    const int position = referred.position > 0 ? referred.position : step;
    const std::string plain = objectName(model_, name);
    const int wave = of(name);
    const bool isNumbered =
        wave != 0 && (isCombination(model_, name) || wavePositions(model_, wave) > 1);
    return isNumbered ? positionName(plain, position) : plain;
  }

 private:
  const DeckModel& model_;
  std::vector<int> ofCombinations_;
};

void writeCombination(const DeckModel& model, const SteppingWaves& waves, int number) {
  const std::string name = combinationName(model.LCOMBNAMES(number));
  const int wave = waves.ofCombination(number);
  std::vector<LoadCombination::Component> components = model.LCOMBLIST(number).components;
  const auto others = std::erase_if(components, [&](const auto& component) {
    const int own = waves.of(component);
    return own != 0 && own != wave;
  });
  if (others > 0) {
    const std::string rest = "Illegal multiple wave load cases in load combination " + name +
                             ". Only first wave component written.";
    put(Output::combinations, "// " + rest);
    nameLeftOut(Output::log, {"Warning: " + rest});
  }
  for (int k = 1; k <= (wave == 0 ? 1 : wavePositions(model, wave)); ++k) {
    const std::string object = wave == 0 ? name : positionName(name, k);
    putCombinationObject(object);
    for (const auto& component : components) {
      putCase(object, waves.nameAt(component, k), component.factor);
    }
  }
}

std::string conditionOf(float factor) {
  constexpr float storm = 1.33F, operating = 1.0F, tolerance = 0.01F;
  if (std::abs(factor - storm) < tolerance) return "lcStorm";
  if (std::abs(factor - operating) < tolerance) return "lcOperating";
  return scriptFactor(factor);
}

void putDesignCondition(const DeckModel& model, const SteppingWaves& waves,
                        const StressModifiers::Pair& pair) {
  const int wave = waves.of(pair);
  for (int k = 1; k <= (wave == 0 ? 1 : wavePositions(model, wave)); ++k) {
    put(Output::combinations,
        waves.nameAt(pair, k) + ".designCondition = " + conditionOf(pair.factor) + ";");
  }
}

}  // namespace

void WRITLCOMJS(const DeckModel& MODEL) {
  const SteppingWaves waves(MODEL);
  for (int c = 1; c <= MODEL.LCOMBLIST.size(); ++c) writeCombination(MODEL, waves, c);
}

void WRITDESCOND(const DeckModel& MODEL) {
  if (!MODEL.usesStressModifiers()) return;
  const SteppingWaves waves(MODEL);
  for (const StressModifiers& card : MODEL.AMODLIST) {
    for (const StressModifiers::Pair& pair : card.pairs) {
      if (pair.factor > 0) putDesignCondition(MODEL, waves, pair);
    }
  }
}

}  // namespace quandel::deck
