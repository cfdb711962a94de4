#include "converters/deck/reader/load_case_cards.h"

#include "converters/deck/run_state.h"

namespace quandel::deck {

bool beginDead(DeadCard& DEAD, const CardFields& card, const std::string& WHERE) {
  const bool isBare = card.isBlank(5, 72);
  if (DEAD.given && isBare) return false;
  if (DEAD.given && !DEAD.isBare) {
    nameLeftOut(Output::log,
                {"Warning: More than one DEAD card in a load case, the last one is used: ", WHERE});
  }
  DEAD = {.given = true, .isBare = isBare};
  return true;
}

void nameReplacedWave(const WaveCard& WAVE, const std::string& WHERE) {
  if (!WAVE.accepted) return;
  nameLeftOut(Output::log,
              {"Warning: More than one wave in a load case, the last one is used: ", WHERE});
}

void takeWaveLength(const std::string& CARD, float length, WaveCard& WAVE) {
  constexpr float linear = 1.1F, stream = 6;
  if (!(length > 0)) return;
  if (WAVE.theory < stream || WAVE.period == 0) WAVE.length = length;
  if (WAVE.theory == linear) return;
  nameLeftOut(Output::log,
              {WAVE.length > 0 ? "Warning: The length of a wave (WAVE columns 31 to 38) becomes "
                                 "the period of a linear wave:"
                               : "Warning: The length of a stream function wave (WAVE columns 31 "
                                 "to 38) is not converted. Its period holds:",
               CARD});
}

}  // namespace quandel::deck
