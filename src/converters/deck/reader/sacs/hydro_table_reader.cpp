/*
 * Reads marine growth zones, drag and inertia rows by diameter, and wind shield zones from their
 * cards into the tables of the model. Each reader appends in card order, converts with the unit
 * factors of the model and stops at the first card with an unreadable number, leaving what it
 * added before. They differ at the size limit: surplus growth and CDM cards are named and skipped,
 * while a surplus wind shield zone ends the reading.
 */
#include "converters/deck/reader/sacs/hydro_table_reader.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/reader/load_case_cards.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Reads eight fields of eight columns from column 9 and leaves the fourth out of the zone. The
// caller has to check the status of the card before it uses the result.
MarineGrowthZone growthZoneOf(CardFields& card, const DeckUnits& units) {
  constexpr float usualRoughness = 0.00254F;  // mm
  std::array<float, 8> value{};               // the fourth is the mudline
  card.reals(9, 8, value);
  return {.level = value[0] * units.coarse,
          .topLevel = value[1] * units.coarse,
          .thickness = value[2] * units.length,
          .roughness = card.isBlank(41, 48) ? usualRoughness : value[4] * units.length,
          .density = value[5] * units.density,
          .coefficient1 = value[6],
          .coefficient2 = value[7]};
}

}  // namespace

int READMGROV(DeckModel& MODEL) {
  constexpr std::size_t mostZones = 15;
  const std::span<const std::string> cards = dataCards(lists::marineGrowth);
  for (const std::string& card : cards) {
    CardFields fields(card);
    if (fields.isBlank(9, 72)) continue;
    const MarineGrowthZone zone = growthZoneOf(fields, MODEL.units);
    if (fields.status() != ioSuccess)
      return unreadableCard(messages::badMarineGrowth, card, fields);
    // Stands behind the status check, so an unreadable card ends the reading even when the table
    // is full.
    if (MODEL.MGZONES.size() == mostZones) {
      nameLeftOut(Output::log, {"Warning: Max number of MGROV cards (15) exceeded", card});
      continue;
    }
    MODEL.MGZONES.push_back(zone);
    nameOtherMudline(MODEL, "MGROV", card, fields);
    constexpr float thinnest = 1.0E-4F;
    // Thin growth is reported only between the first and the last card of the list. The addresses
    // tell the place of a card, so the loop variable must stay a reference; a copy would match
    // neither end.
    if (zone.thickness < thinnest && &card != &cards.front() && &card != &cards.back()) {
      put(Output::log, "Warning: Marine growth thickness is zero in intermediate zone.");
      put(Output::log, "         Please inspect the corresponding Hydro property in Velto.");
      put(Output::log, card);
    }
  }
  return 0;
}

// Columns 5 and 6 may hold an option that decides the whole table: AP and WE replace the rows read
// so far, WD keeps them, and all three end the reading, so later cards are not looked at.
int READCDM(DeckModel& MODEL) {
  constexpr std::size_t mostRows = 20;
  std::vector<DragInertiaRow>& table = MODEL.CDMTABLE;
  for (const std::string& card : dataCards(lists::dragInertia)) {
    CardFields fields(card);
    if (fields.isBlank(5, 80)) continue;
    if (table.size() == mostRows) {
      nameLeftOut(Output::log, {"Warning: Max number of CDM cards (20) exceeded", card});
      continue;
    }
    const std::string option = upperCase(fields.text(5, 6));
    if (option == "AP") {
      constexpr DragInertiaRow::Set clean{.normalDrag = 0.65F, .normalInertia = 1.6F};
      constexpr DragInertiaRow::Set fouled{.normalDrag = 1.05F, .normalInertia = 1.2F};
      // Both rows have the same two sets, so the coefficients are the same at either diameter.
      table = {{50.8F, clean, fouled}, {5080.0F, clean, fouled}};
      return 0;
    }
    if (option == "WE") {
      // A single row whose diameter is the marker ownDragTable instead of a size; it has no
      // coefficients of its own.
      table = {{.diameter = ownDragTable}};
      put(Output::log,
          "Warning: 'Option WE on CDM card is detected - API card enabling effect 'of global wake "
          "encounter is written.");
      put(Output::log, card);
      return 0;
    }
    if (option == "WD") {
      nameLeftOut(Output::log,
                  {"Warning: 'Option WD on CDM card is not support - CDM data skipped", card});
      return 0;
    }
    std::array<float, 9> value{};
    // Nine fields of six columns, 7 to 60: the diameter, four values for the clean member and four
    // for the fouled one. Only the diameter has a unit to convert.
    fields.reals(7, 6, value);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badDragInertia, card, fields);
    table.push_back({value[0] * MODEL.units.length,
                     {value[1], value[2], value[3], value[4]},
                     {value[5], value[6], value[7], value[8]}});
  }
  return 0;
}

int READWINSHL(DeckModel& MODEL) {
  constexpr std::size_t mostZones = 4;
  const float level = MODEL.units.coarse;
  for (const std::string& card : CONVERSIONRUN.cards(lists::windShields)) {
    CardFields fields(card);
    if (upperCase(fields.text(1, 6)) != "WINSHL") continue;
    // Up to four zones on a card, at columns 11, 27, 43 and 59. Each has its lower level in the
    // first eight columns and its upper one in the next eight, so 11 to 18 and 19 to 26 for the
    // first.
    for (int column = 11; column <= 59; column += 16) {
      const bool hasLower = !fields.isBlank(column, column + 7);
      const bool hasUpper = !fields.isBlank(column + 8, column + 15);
      if (hasLower != hasUpper) {
        nameLeftOut(Output::log, {"Warning: Wind shield zone with one elevation skipped:", card});
      }
      // A zone with both fields blank is passed over without a word, and the zones behind it are
      // still read.
      if (!hasLower || !hasUpper) continue;
      const WindShield zone{fields.real(column, column + 7) * level,
                            fields.real(column + 8, column + 15) * level};
      if (fields.status() != ioSuccess)
        return unreadableCard(messages::badWindShield, card, fields);
      // Checked for each zone, not for each card: the fifth complete zone ends the reading, and
      // the four before it stay in the model.
      if (MODEL.WSZONES.size() == mostZones) {
        return limitReached(messages::tooManyWindShields, mostZones, messages::badWindShield);
      }
      MODEL.WSZONES.push_back(zone);
    }
  }
  return 0;
}

}  // namespace quandel::deck
