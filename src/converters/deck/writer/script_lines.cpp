#include "converters/deck/writer/script_lines.h"

#include <algorithm>
#include <string>

#include "converters/deck/run_state.h"
#include "platform/number_editing.h"

namespace quandel::deck {

void putCombinationObject(std::string_view name) {
  put(Output::combinations,
      std::string(name) + "  = LoadCombination(" + CONVERSIONRUN.ANALYSISNAME + ");");
}

void putCase(std::string_view object, std::string_view loadCase, float factor) {
  put(Output::combinations, std::string(object) + ".addCase(" + std::string(loadCase) + "," +
                                scriptFactor(factor) + ");");
}

std::string scriptFactor(float factor) { return fixedColumns(factor, 10, 4); }

int wavePositions(const DeckModel& MODEL, int loadCase) {
  if (loadCase < 1 || loadCase > MODEL.LOADCASES.size()) return -1;
  const WaveCard& wave = MODEL.LOADCASES(loadCase).wave;
  if (!wave.accepted || wave.criterion != 0) return -1;
  constexpr float most = 10000;  // of steps: the deck has four columns for them
  return std::clamp(wave.stepCount, 0.0F, most);
}

std::string positionName(std::string_view name, int position) {
  return std::string(name) + "_" + std::to_string(position);
}

}  // namespace quandel::deck
