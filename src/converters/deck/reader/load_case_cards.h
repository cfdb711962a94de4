// load_case_cards.h: what holds for the cards of a load case in both formats. WHERE names the load
// case for the user.
#pragma once
#include <string>

#include "converters/deck/model_tables.h"
#include "platform/card_fields.h"

namespace quandel::deck {

// Whether a `dead` card has more to say than the ones before it in its load case. `dead` is fresh
// then. The last card holds, and whatever it replaces is named.
[[nodiscard]] bool beginDead(DeadCard& dead, const CardFields& card, const std::string& where);
// What a WAVE card has in both formats, in mm. Numbers without a point have `decimals`. Theory and
// unit of the crest are 0 when they are unknown.
WaveCard waveOf(CardFields& card, const DeckUnits& units, int decimals = 0);
// Names a wave that another one of its load case is about to replace.
void nameReplacedWave(const WaveCard& wave, const std::string& where);
// Names a CURR or MGROV card with another mudline than that of the deck.
void nameOtherMudline(const DeckModel& model, std::string_view kind, const std::string& line,
                      CardFields& card);
// Takes the length on a `wave` card, in mm. It holds over the period, but for stream functions,
// which need one.
void takeWaveLength(const std::string& card, float length, WaveCard& wave);

}  // namespace quandel::deck
