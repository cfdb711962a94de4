#include "converters/deck/reader/sacs/hydro_table_reader.h"

#include "converters/deck/conversion_messages.h"
#include "converters/deck/reader/card_kinds.h"
#include "converters/deck/run_state.h"
#include "platform/card_fields.h"

namespace quandel::deck {

namespace {

// Levels are given in metres or feet, all other lengths in centimetres or inches.
float levelFactor(const DeckModel& model) {
  return (model.UNITSYS == "MN" ? 100.0F : 12.0F) * model.INLENFAC;
}

MarineGrowthZone growthZoneOf(CardFields& card, const DeckModel& model) {
  const float level = levelFactor(model), length = model.INLENFAC;
  const float defaultRoughness = model.UNITSYS == "MN" ? 2.54E-4F : 1.0E-4F;
  const float roughness = card.isBlank(41, 48) ? defaultRoughness : card.real(41, 48);
  return {.level = card.real(9, 16) * level,
          .topLevel = card.real(17, 24) * level,
          .thickness = card.real(25, 32) * length,
          .roughness = roughness * length,
          .density = card.real(49, 56) * model.INDENSFAC,
          .coefficient1 = card.real(57, 64),
          .coefficient2 = card.real(65, 72)};
}

}  // namespace

int READMGROV(DeckModel& MODEL) {
  constexpr std::size_t mostZones = 15;
  const std::span<const std::string> cards = dataCards(lists::marineGrowth);
  for (const std::string& card : cards) {
    CardFields fields(card);
    if (fields.isBlank(9, 72)) continue;
    const MarineGrowthZone zone = growthZoneOf(fields, MODEL);
    const float mudline = fields.real(33, 40) * levelFactor(MODEL);
    if (fields.status() != ioSuccess)
      return unreadableCard(messages::badMarineGrowth, card, fields);
    if (MODEL.MGZONES.size() == mostZones) {
      nameLeftOut(Output::log, {"Warning: Max number of MGROV cards (15) exceeded", card});
      continue;
    }
    MODEL.MGZONES.push_back(zone);
    constexpr float rounding = 10;  // mm
    if (!fields.isBlank(33, 40) && std::abs(mudline - MODEL.MUDLINEZ) > rounding) {
      nameLeftOut(Output::log, {"Warning: The mudline of a MGROV card (columns 33 to 40) is not "
                                "converted, that of LDOPT holds:",
                                card});
    }
    constexpr float thinnest = 1.0E-4F;
    if (zone.thickness < thinnest && &card != &cards.front() && &card != &cards.back()) {
      put(Output::log, "Warning: Marine growth thickness is zero in intermediate zone.");
      put(Output::log, "         Please inspect the corresponding Hydro property in Velto.");
      put(Output::log, card);
    }
  }
  return 0;
}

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
      table = {{50.8F, clean, fouled}, {5080.0F, clean, fouled}};
      return 0;
    }
    if (option == "WE") {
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
    fields.reals(7, 6, value);
    if (fields.status() != ioSuccess) return unreadableCard(messages::badDragInertia, card, fields);
    table.push_back({value[0] * MODEL.INLENFAC,
                     {value[1], value[2], value[3], value[4]},
                     {value[5], value[6], value[7], value[8]}});
  }
  return 0;
}

int READWINSHL(DeckModel& MODEL) {
  constexpr std::size_t mostZones = 4;
  const float level = levelFactor(MODEL);
  for (const std::string& card : CONVERSIONRUN.cards(lists::windShields)) {
    CardFields fields(card);
    if (upperCase(fields.text(1, 6)) != "WINSHL") continue;
    for (int column = 11; column <= 59; column += 16) {
      const bool hasLower = !fields.isBlank(column, column + 7);
      const bool hasUpper = !fields.isBlank(column + 8, column + 15);
      if (hasLower != hasUpper) {
        nameLeftOut(Output::log, {"Warning: Wind shield zone with one elevation skipped:", card});
      }
      if (!hasLower || !hasUpper) continue;
      const WindShield zone{fields.real(column, column + 7) * level,
                            fields.real(column + 8, column + 15) * level};
      if (fields.status() != ioSuccess)
        return unreadableCard(messages::badWindShield, card, fields);
      if (MODEL.WSZONES.size() == mostZones) {
        SACSMSG(messages::tooManyWindShields, mostZones);
        SACSMSG(messages::badWindShield);
        return -1;
      }
      MODEL.WSZONES.push_back(zone);
    }
  }
  return 0;
}

}  // namespace quandel::deck
