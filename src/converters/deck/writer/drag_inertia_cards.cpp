#include "converters/deck/writer/drag_inertia_cards.h"

#include <algorithm>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/seastate_cards.h"
#include "platform/number_editing.h"

namespace quandel::deck {

void DEFCDMTAB(DeckModel& MODEL) {
  if (!MODEL.CDMTABLE.empty()) return;
  struct Row {
    float diameter, normalDrag, normalInertia;
  };
  constexpr Row rows[] = {
      {304.8F, 0.61F, 1.39F},  {609.6F, 0.665F, 1.40F},  {1219.2F, 0.72F, 1.45F},
      {1828.8F, 0.756F, 1.6F}, {2438.4F, 0.781F, 1.67F}, {3048.0F, 0.799F, 1.71F},
  };
  for (const Row& row : rows) {
    const DragInertiaRow::Set set{.normalDrag = row.normalDrag, .normalInertia = row.normalInertia};
    MODEL.CDMTABLE.push_back({row.diameter, set, set});
  }
}

void WRITCDFN(DeckModel& MODEL) {
  constexpr std::size_t mostRows = 12;
  std::vector<DragInertiaRow>& table = MODEL.CDMTABLE;
  if (table.size() == 1 && table.front().diameter == ownDragTable) return;
  if (table.size() > mostRows) {
    nameLeftOut(Output::log,
                {"Warning: Data output suppressed. Max number of CDFN cards (12) exceeded"});
    table.resize(mostRows);  // the factors of the directional coefficients go by these, too
  }
  for (const DragInertiaRow& row : table) {
    std::string card = "CDFN    " + numberColumns(row.diameter * MODEL.LENFAC, 8, 3);
    for (const DragInertiaRow::Set& set : {row.fouled, row.clean}) {
      for (const float value :
           {set.normalDrag, set.axialDrag, set.normalInertia, set.axialInertia}) {
        card += numberColumns(value, 8, 3);
      }
    }
    put(Output::waveLoad, card);
  }
}

namespace {

using Zones = std::vector<MarineGrowthZone>;

void putGrowth(const DeckModel& model, const Zones& zones) {
  const float length = model.LENFAC;
  for (const MarineGrowthZone& zone : zones) {
    const bool hasDensity = zone.density != 0 && model.SEADENS != 0;
    const float submerged = hasDensity ? zone.density / model.SEADENS - 1 : 0.0F;
    const auto putAt = [&](float level) {
      put(Output::waveLoad,
          "MGRW      " + numberColumns(-1, 10, 2) + numberColumns(level * length, 10, 2) +
              exponentColumns(zone.thickness * length, 10, 4) +
              exponentColumns(zone.roughness * length, 10, 5) + numberColumns(1, 10, 0) +
              numberColumns(0, 5, 0) + numberColumns(submerged, 10, 5));
    };
    if (zone.topLevel == 0) {
      putAt(zone.level);
      continue;
    }
    constexpr float gap = 10;  // mm between the top of one zone and the next one
    putAt(&zone == &zones.front() ? 0.0F : zone.level + gap);
    putAt(zone.topLevel);
  }
}

void putCoefficients(const DeckModel& model, const Zones& zones) {
  const auto putBand = [&](float lower, float upper, float first, float second) {
    put(Output::waveLoad, "COEF      " + numberColumns(lower * model.LENFAC, 10, 2) +
                              numberColumns(upper * model.LENFAC, 10, 2) +
                              numberColumns(first, 10, 5) + std::string(10, ' ') +
                              numberColumns(second, 10, 5));
  };
  const bool isStepped = std::ranges::none_of(
      zones.begin(), zones.end() - 1, [](const MarineGrowthZone& z) { return z.topLevel == 0; });
  for (auto zone = zones.begin(); zone != zones.end(); ++zone) {
    if (zone->coefficient1 == 0 && zone->coefficient2 == 0) continue;
    if (isStepped) {
      putBand(zone->level, zone->topLevel, zone->coefficient1, zone->coefficient2);
    } else if (const auto next = zone + 1; next != zones.end()) {
      putBand(zone->level, next->level, (zone->coefficient1 + next->coefficient1) / 2,
              (zone->coefficient2 + next->coefficient2) / 2);
    }
  }
}

}  // namespace

void WRITMGRW(const DeckModel& MODEL) {
  const Zones& zones = MODEL.MGZONES;
  if (!zones.empty()) {
    const bool hasDensity =
        std::ranges::any_of(zones, [](const MarineGrowthZone& z) { return z.density != 0; });
    if (hasDensity && MODEL.SEADENS == 0) {
      nameLeftOut(Output::log, {"Warning: No water density on an LDOPT card. Marine growth is "
                                "written without its weight."});
    }
    putGrowth(MODEL, zones);
    putCoefficients(MODEL, zones);
  }
  put(Output::waveLoad, "C        ");
}

}  // namespace quandel::deck
