/*
 * Reads LDOPT cards into the model and tells the user which settings are not taken over.
 * readLoadOptions stores densities, water depth and mudline in the units of the card and leaves
 * the remaining options to nameOtherOptions, which just warns. The other functions look at LCFA
 * cards and at the load cards in CONVERSIONRUN, which must be collected before hasLoads is asked.
 */
#include "converters/deck/reader/load_options.h"

#include <algorithm>

#include "converters/deck/reader/deck_lines.h"
#include "converters/deck/run_state.h"
#include "foundation/messages/message_library.h"
#include "foundation/text/text_fields.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Members are flooded as their groups say, and z points up.
void nameOtherOptions(const std::string& line, const CardFields& card) {
  const std::string flooding = upperCase(trimmedBoth(card.text(13, 14)));
  const std::string upwards = upperCase(trimmedBoth(card.text(15, 16)));
  const auto isOneOf = [](std::string_view word, std::initializer_list<std::string_view> known) {
    return std::ranges::find(known, word) != known.end();
  };
  if (!isOneOf(flooding, {"", "NF", "SF"})) {
    nameLeftOut(Output::log, {"Warning: The flooding option of LDOPT (columns 13 and 14) is not "
                              "converted. Members are flooded as their groups and cards say:",
                              line});
  }
  if (!isOneOf(upwards, {"", "Z", "+Z"})) {
    nameLeftOut(Output::log, {"Warning: The vertical axis of LDOPT (columns 15 and 16) is not "
                              "converted. The model has Z upwards:",
                              line});
  }
}

}  // namespace

bool readLoadOptions(DeckModel& model, const std::string& line, bool isLater, int decimals) {
  CardFields card(line);
  bool isOther = false;
  const auto take = [&](int first, float& value) {
    const float given = card.real(first, first + 7, decimals);
    // Zero counts as not given, so a later card with an empty field keeps the earlier value.
    if (given == 0) return;
    // Compared before it is overwritten. A value that was 0 so far is filled in, which is no
    // difference.
    isOther |= value != 0 && given != value;
    value = given;
  };
  take(17, model.SEADENS);
  take(25, model.MEMBDENS);
  take(41, model.WATERDEPTH);
  // A mudline of 0 can be meant, so here the blank field decides. A 0 makes the mudline known only
  // beside a water depth, which is why the depth is taken first.
  if (const float mudline = card.real(33, 40, decimals); !card.isBlank(33, 40)) {
    isOther |= model.isMudlineKnown && mudline != model.MUDLINEZ;
    model.MUDLINEZ = mudline;
    model.isMudlineKnown |= mudline != 0 || model.WATERDEPTH != 0;
  }
  if (isLater && isOther) {
    nameLeftOut(Output::log, {"Warning: A second LDOPT card differs from the first one. Its values "
                              "hold for the whole deck:",
                              line});
  }
  nameOtherOptions(line, card);
  return card.status() == ioSuccess;
}

// Returns true for an LCFA card whether or not it warns. Kinds DY and PD pass in silence, as does
// a factor that is blank or 1.
bool nameCaseFactors(const std::string& line) {
  if (cardKey(line) != "LCFA") return false;
  CardFields card(line);
  const std::string kind = upperCase(card.text(7, 8));  // of masses, of P-delta
  if (kind != "DY" && kind != "PD" && !card.isBlank(11, 16) && card.real(11, 16) != 1)
    nameLeftOut(Output::log, {"Warning: Load cases have factors that are not converted:", line});
  return true;
}

bool hasLoads(std::initializer_list<std::string_view> keys) {
  return std::ranges::any_of(CONVERSIONRUN.cards(lists::loads), [&](const std::string& card) {
    return std::ranges::find(keys, cardKey(card)) != keys.end();
  });
}

void tellUsualSeaDensity() {
  // Neither sets a density nor looks whether one is missing: the caller has to know that.
  if (!hasLoads({"WAVE", "CURR"})) return;
  say(asNews, {"WARNING: THE DECK HAS WAVES OR CURRENTS, BUT NO DENSITY OF THE WATER.",
               "         THAT OF THE SEA HOLDS: 1,028 kg/m3, 64.2 lb/ft3."});
}

}  // namespace quandel::deck
