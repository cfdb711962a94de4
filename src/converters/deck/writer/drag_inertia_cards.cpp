/*
 * Writes the drag and inertia table as CDFN cards and the marine growth as MGRW and COEF cards.
 * DEFCDMTAB supplies rows where the deck has none, and WRITCDFN writes the table and may shorten
 * it in place. WRITMGRW reads the same table for a coefficient that a growth zone leaves open, so
 * it sees the rows as the earlier calls left them. Levels count in mm from the mudline, and LENFAC
 * is applied only when a card is written.
 */
#include "converters/deck/writer/drag_inertia_cards.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "converters/deck/run_state.h"
#include "converters/deck/writer/growth_profile.h"
#include "converters/deck/writer/hydro_scaling.h"
#include "converters/deck/writer/member_section.h"
#include "converters/deck/writer/seastate_cards.h"
#include "platform/number_editing.h"

namespace quandel::deck {

void DEFCDMTAB(DeckModel& MODEL) {
  // A table with rows stays as it is, also when its one row is the marker ownDragTable.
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
  // This marker asks for the wave-load program's own table, so no card is written.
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

void putGrowthCard(const DeckModel& model, const MarineGrowthZone& zone, float level) {
  const float length = model.LENFAC;
  const bool hasDensity = zone.density != 0 && model.SEADENS != 0;
  // The density ratio less one: 1.5E-9 in water of 1.0E-9 gives 0.5. Without either density it is
  // 0, which also avoids a division by zero.
  const float submerged = hasDensity ? zone.density / model.SEADENS - 1 : 0.0F;
  put(Output::waveLoad,
      "MGRW      " + numberColumns(-1, 10, 2) + numberColumns(level * length, 10, 2) +
          exponentColumns(zone.thickness * length, 10, 4) +
          exponentColumns(zone.roughness * length, 10, 5) + numberColumns(1, 10, 0) +
          numberColumns(0, 5, 0) + numberColumns(submerged, 10, 5));
}

// The wave-load program interpolates between the levels of these cards.
void putZoneGrowth(const DeckModel& model, const std::vector<GrowthBand>& bands) {
  constexpr float step = 10;  // mm between two levels where the growth changes at once
  // From here on, next is the lowest level still free for a card. It starts at the mudline, or
  // below it if the first zone does.
  float next = std::min(bands.front().bottom, 0.0F);  // the lowest level that a card can have
  for (std::size_t i = 0; i < bands.size(); ++i) {
    const MarineGrowthZone& zone = model.MGZONES[i];
    // A gap of more than 10 mm gets two cards without growth, at its lower and upper ends, or the
    // program would interpolate growth into it. Zones at 30000 to 40000 and from 50000 give none
    // at 0 and 29990, growth from 30000 to 40000, none at 40010 and 50000, and growth again at
    // 50010.
    if (zone.level > next + step) {  // no growth below it
      putGrowthCard(model, {}, next);
      next = i == 0 ? zone.level : zone.level + step;
      putGrowthCard(model, {}, next - step);
    }
    // Keeps the levels rising where zones meet: one that starts at 10000, where the last one ends,
    // gets its card at 10010.
    const float bottom = std::max(zone.level, next);
    putGrowthCard(model, zone, bottom);
    next = bottom + step;
    // A zone without a top level has one card, and the growth runs on from there to the card of
    // the next zone.
    if (zone.topLevel == 0) {
      next = bands[i].top;
      continue;
    }
    putGrowthCard(model, zone, zone.topLevel);
    next = zone.topLevel + step;
  }
}

// The coefficients that the CDM table has for the members in a zone, with its growth.
std::vector<float> coefficientsOfMembers(DeckModel& model, const GrowthBand& band,
                                         float DragInertiaRow::Set::*value) {
  const std::vector<DragInertiaRow>& table = model.CDMTABLE;
  // An empty result means that there is no table to read, and the caller relies on this.
  if (table.empty() || table.front().diameter == ownDragTable) return {};
  std::vector<float> all;
  for (int i = 1; i <= model.NMEMBWRITE; ++i) {
    const Member& member = model.MEMBERLIST(i);
    std::array<float, 2> level{};
    for (int end = 0; end < 2; ++end) {
      const int joint = model.JOINTLIST.find(member.end[end]);
      if (joint != 0) level[end] = model.JOINTLIST(joint).at[2] - model.MUDLINEZ;
    }
    const auto [low, high] = std::minmax(level[0], level[1]);
    int section = 0, group = 0;
    // A member that only touches the edge of the band doesn't count. The section is looked up
    // last, just for members that reach into the band.
    if (member.withoutMarineGrowth || high <= band.bottom || low >= band.top ||
        FINDMEMSECT(model, i, section, group) != 0 || section == 0) {
      continue;
    }
    // The thicknesses at both ends of the band add up to twice their mean. A tube of 100 mm with
    // 50 mm at both levels is looked up at 200 mm.
    const float growth = band.thickness + band.thicknessAtTop;  // on both sides of the member
    const float diameter = std::abs(model.SECTIONLIST(section).dimension[0]) + growth;
    all.push_back(coefficientsAt(table, diameter, true).*value);
  }
  if (all.empty()) all.push_back(table.front().fouled.*value);  // nothing that it could act on
  return all;
}

void putZoneCoefficients(DeckModel& model, const std::vector<GrowthBand>& bands) {
  for (std::size_t i = 0; i < bands.size(); ++i) {
    const MarineGrowthZone& zone = model.MGZONES[i];
    const GrowthBand& band = bands[i];
    std::array<float, 2> value{zone.coefficient1, zone.coefficient2};
    if (value[0] == 0 && value[1] == 0) continue;
    const std::string place =
        " MGROV card, " + std::to_string(std::lround(band.bottom)) + " mm above the mudline";
    // A zone without height can't have a COEF card. The message is spared if the zone below has
    // the same two coefficients.
    if (band.top <= band.bottom) {  // the last one, without a top
      const bool isSameBelow = i > 0 && value[0] == model.MGZONES[i - 1].coefficient1 &&
                               value[1] == model.MGZONES[i - 1].coefficient2;
      if (!isSameBelow) {
        nameLeftOut(Output::log, {"Warning: Drag and inertia coefficients of a zone that has no "
                                  "height are left out:" +
                                  place});
      }
      continue;
    }
    bool isKnown = true;
    constexpr std::array values{&DragInertiaRow::Set::normalDrag,
                                &DragInertiaRow::Set::normalInertia};
    // Zones without both values have been skipped, so at most one of them is looked up here and
    // isKnown is set at most once.
    for (std::size_t k = 0; k < value.size(); ++k) {
      if (value[k] != 0) continue;
      const std::vector<float> open = coefficientsOfMembers(model, band, values[k]);
      isKnown = !open.empty();
      if (!isKnown) {
        nameLeftOut(Output::log, {"Warning: Drag or inertia alone can't be given for a zone when "
                                  "the deck has no CDM table. It is left out:" +
                                  place});
        continue;
      }
      const auto [least, greatest] = std::ranges::minmax(open);
      value[k] = greatest;
      constexpr float rounding = 0.0005F;
      // Differences of up to 0.0005 count as rounding and cause no message.
      if (greatest - least <= rounding) continue;
      nameLeftOut(Output::log,
                  {"Warning: A zone has drag or inertia alone, and the other one differs from "
                   "member to member. The greatest one holds for all:" +
                   place});
    }
    if (!isKnown) continue;
    put(Output::waveLoad, "COEF      " + numberColumns(band.bottom * model.LENFAC, 10, 2) +
                              numberColumns(band.top * model.LENFAC, 10, 2) +
                              numberColumns(value[0], 10, 5) + std::string(10, ' ') +
                              numberColumns(value[1], 10, 5));
  }
}

}  // namespace

void WRITMGRW(DeckModel& MODEL) {
  const std::vector<MarineGrowthZone>& zones = MODEL.MGZONES;
  if (!zones.empty()) {
    const bool hasDensity =
        std::ranges::any_of(zones, [](const MarineGrowthZone& z) { return z.density != 0; });
    if (hasDensity && MODEL.SEADENS == 0) {
      nameLeftOut(Output::log, {"Warning: No water density on an LDOPT card. Marine growth is "
                                "written without its weight."});
    }
    // Both functions take bands[i] as the extent of zone i, so the two lists have to stay in step.
    const std::vector<GrowthBand> bands = growthBands(zones);
    putZoneGrowth(MODEL, bands);
    putZoneCoefficients(MODEL, bands);
  }
  // This card closes the group and is written even if there are no zones.
  put(Output::waveLoad, "C        ");
}

}  // namespace quandel::deck
