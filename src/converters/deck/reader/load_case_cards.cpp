#include "converters/deck/reader/load_case_cards.h"

#include "converters/deck/run_state.h"

namespace quandel::deck {

bool beginDead(DeadCard& dead, const CardFields& card, const std::string& where) {
  const bool isBare = card.isBlank(5, 72);
  if (dead.given && isBare) return false;
  if (dead.given && !dead.isBare) {
    nameLeftOut(Output::log,
                {"Warning: More than one DEAD card in a load case, the last one is used: ", where});
  }
  dead = {.given = true, .isBare = isBare};
  return true;
}

void nameReplacedWave(const WaveCard& wave, const std::string& where) {
  if (!wave.accepted) return;
  nameLeftOut(Output::log,
              {"Warning: More than one wave in a load case, the last one is used: ", where});
}

void takeWaveLength(const std::string& card, float length, WaveCard& wave) {
  constexpr float linear = 1.1F, stream = 6;
  if (!(length > 0)) return;
  if (wave.theory < stream || wave.period == 0) wave.length = length;
  if (wave.theory == linear) return;
  nameLeftOut(Output::log,
              {wave.length > 0 ? "Warning: The length of a wave (WAVE columns 31 to 38) becomes "
                                 "the period of a linear wave:"
                               : "Warning: The length of a stream function wave (WAVE columns 31 "
                                 "to 38) is not converted. Its period holds:",
               card});
}

}  // namespace quandel::deck
