/*
 * Interprets the dead load and wave cards of a load case and tells the user what the conversion
 * drops. waveOf fills a wave from fixed columns, and takeWaveLength then adds its length, which it
 * weighs against the theory and period read before. beginDead and nameReplacedWave speak up before
 * a later card takes the place of an earlier one.
 */
#include "converters/deck/reader/load_case_cards.h"

#include <algorithm>
#include <cmath>

#include "converters/deck/reader/card_letters.h"
#include "converters/deck/run_state.h"

namespace quandel::deck {

namespace {

constexpr float linearWave = 1.1F, stokesWave = 5, streamWave = 6;  // theories of the SEA card

// Stream functions carry their order in the hundredths: order 7 gives 6 + 7 / 100 = 6.07.
// takeWaveLength therefore compares with < streamWave, not for equality.
float theoryOf(CardFields& card) {
  const std::string type = upperCase(card.text(9, 12));
  if (type == "AIRY") return linearWave;
  if (type == "STOK") return stokesWave;
  return type == "STRE" || type == "STRN" ? streamWave + card.real(77, 78) / 100 : 0;  // its order
}

}  // namespace

bool beginDead(DeadCard& dead, const CardFields& card, const std::string& where) {
  // A bare card after another changes nothing. A full card after a bare one replaces it without a
  // warning, as nothing is lost.
  const bool isBare = card.isBlank(5, 72);
  if (dead.given && isBare) return false;
  if (dead.given && !dead.isBare) {
    nameLeftOut(Output::log,
                {"Warning: More than one DEAD card in a load case, the last one is used: ", where});
  }
  dead = {.given = true, .isBare = isBare};
  return true;
}

WaveCard waveOf(CardFields& card, const DeckUnits& units, int decimals) {
  const char crest = letterAt(card, 51);
  const float crestLength = crest == 'L' ? units.coarse : 1;
  WaveCard wave;
  // A blank factor means 1, but a written 0 stays 0. At most one decimal is implied, whatever the
  // other fields have.
  wave.kinematicsFactor = card.isBlank(5, 8) ? 1 : card.real(5, 8, std::min(decimals, 1));
  wave.theory = theoryOf(card);
  wave.height = card.real(13, 18, decimals) * units.coarse;
  wave.depth = card.real(19, 24, decimals) * units.coarse;
  wave.period = card.real(25, 30, decimals);
  wave.direction = card.real(39, 44, decimals);
  wave.mudline = card.real(45, 50, decimals) * units.coarse;
  wave.crestUnit = std::string_view("LDT").find(crest) + 1;  // npos + 1 is 0
  wave.crestStart = card.real(52, 58, decimals) * crestLength;
  wave.crestStep = card.real(59, 64, decimals) * crestLength;
  return wave;
}

void nameReplacedWave(const WaveCard& wave, const std::string& where) {
  if (!wave.accepted) return;
  nameLeftOut(Output::log,
              {"Warning: More than one wave in a load case, the last one is used: ", where});
}

void nameOtherMudline(const DeckModel& model, std::string_view kind, const std::string& line,
                      CardFields& card) {
  constexpr float rounding = 10;  // mm
  const float mudline = card.real(33, 40) * model.units.coarse;
  // Both sides are compared in mm, so MUDLINEZ must be scaled by now.
  if (card.isBlank(33, 40) || std::abs(mudline - model.MUDLINEZ) <= rounding) return;
  nameLeftOut(Output::log, {"Warning: The mudline of a " + std::string(kind) +
                                " card (columns 33 to 40) is not converted, that of LDOPT holds:",
                            line});
}

void takeWaveLength(const std::string& card, float length, WaveCard& wave) {
  if (!(length > 0)) return;
  // A stream function takes the length only when it has no period, the other theories in either
  // case. The warning below tells the two apart by wave.length, which has to be 0 on entry for
  // that.
  if (wave.theory < streamWave || wave.period == 0) wave.length = length;
  if (wave.theory == linearWave) return;
  nameLeftOut(Output::log,
              {wave.length > 0 ? "Warning: The length of a wave (WAVE columns 31 to 38) becomes "
                                 "the period of a linear wave:"
                               : "Warning: The length of a stream function wave (WAVE columns 31 "
                                 "to 38) is not converted. Its period holds:",
               card});
}

}  // namespace quandel::deck
