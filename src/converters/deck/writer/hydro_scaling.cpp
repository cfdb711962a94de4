#include "converters/deck/writer/hydro_scaling.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_section.h"

namespace quandel::deck {

namespace {

using Coefficients = DragInertiaRow::Set;

Coefficients between(const Coefficients& a, const Coefficients& b, float share) {
  const auto mean = [share](float x, float y) { return x * (1 - share) + y * share; };
  return {mean(a.normalDrag, b.normalDrag), mean(a.axialDrag, b.axialDrag),
          mean(a.normalInertia, b.normalInertia), mean(a.axialInertia, b.axialInertia)};
}

Coefficients coefficientsAt(const std::vector<DragInertiaRow>& table, float diameter,
                            bool isFouled) {
  const auto of = [isFouled](const DragInertiaRow& row) {
    return isFouled ? row.fouled : row.clean;
  };
  if (diameter <= table.front().diameter) return of(table.front());
  if (diameter >= table.back().diameter) return of(table.back());
  auto upper = table.begin() + 1;
  while ((upper - 1)->diameter >= diameter || diameter > upper->diameter) ++upper;
  const DragInertiaRow& lower = *(upper - 1);
  return between(of(lower), of(*upper),
                 (diameter - lower.diameter) / (upper->diameter - lower.diameter));
}

// The coefficients of the CDM table for a member; nothing when it has no section, or when the
// wave-load program's own table holds.
std::optional<HydroCoefficients> tableCoefficients(DeckModel& MODEL, int member) {
  int section = 0, group = 0;
  if (FINDMEMSECT(MODEL, member, section, group) != 0 || section == 0) return std::nullopt;
  if (MODEL.CDMTABLE.empty() || MODEL.CDMTABLE.front().diameter == ownDragTable) {
    return std::nullopt;
  }
  float growth = 0;
  if (!MODEL.MEMBERLIST(member).withoutMarineGrowth && MGTHICK(MODEL, member, growth) != 0) {
    return std::nullopt;
  }
  const float diameter = MODEL.SECTIONLIST(section).dimension[0];
  const Coefficients c = coefficientsAt(MODEL.CDMTABLE, diameter + 2 * growth, growth > 0);
  return HydroCoefficients{c.axialDrag,    c.normalDrag,    c.normalDrag,
                           c.axialInertia, c.normalInertia, c.normalInertia};
}

// What the cards leave open is that of the table: -1 tells the wave-load program to take its own.
HydroCoefficients complete(const HydroCoefficients& given, const HydroCoefficients& factors,
                           const std::optional<HydroCoefficients>& table) {
  HydroCoefficients all = given;
  for (const auto value : hydroValues) {
    if (given.*value > 0) continue;
    const float factor = factors.*value > 0 ? factors.*value : 1.0F;
    all.*value = table ? factor * (*table).*value : -1.0F;
  }
  return all;
}

// The growth at an end joint, and which part of the profile it lies in.
struct GrowthAtEnd {
  int part = 0;  // 0 below the profile, -1 above it, else the zone
  float thickness = 0;
  float height = 0;  // of the joint
};

float topOf(const MarineGrowthZone& zone) {
  constexpr float none = 1.0E-5F;
  return std::abs(zone.topLevel) < none ? zone.level : zone.topLevel;
}

GrowthAtEnd growthAt(const std::vector<MarineGrowthZone>& zones, float mudline, float height) {
  if (height <= zones.front().level + mudline) return {0, zones.front().thickness, height};
  if (height >= topOf(zones.back()) + mudline) return {-1, zones.back().thickness, height};
  const int count = zones.size();
  for (int k = 1; k < count; ++k) {
    const MarineGrowthZone &zone = zones[k - 1], &next = zones[k];
    if (height <= zone.level + mudline || height > next.level + mudline) continue;
    if (zone.topLevel != 0) return {k, zone.thickness, height};
    const float share = (height - zone.level - mudline) / (next.level - zone.level);
    return {k, zone.thickness * (1 - share) + next.thickness * share, height};
  }
  return {count, zones.back().thickness, height};
}

}  // namespace

int MGTHICK(const DeckModel& MODEL, int MEMBER, float& THICKNESS) {
  const std::vector<MarineGrowthZone>& zones = MODEL.MGZONES;
  THICKNESS = 0;
  if (zones.empty()) return 0;
  std::array<GrowthAtEnd, 2> ends;
  for (int i = 0; i < 2; ++i) {
    int joint = 0;
    if (FINDJOINT(MODEL.MEMBERLIST(MEMBER).end[i], MODEL, joint) != 0) {
      THICKNESS = -1;
      return -1;
    }
    ends[i] = growthAt(zones, MODEL.MUDLINEZ, MODEL.JOINTLIST(joint).at[2]);
  }
  const float middle = (ends[0].height + ends[1].height) / 2;
  if (middle < zones.front().level + MODEL.MUDLINEZ ||
      middle > topOf(zones.back()) + MODEL.MUDLINEZ) {
    return 0;
  }
  THICKNESS = ends[0].part == ends[1].part ? ends[0].thickness
                                           : (ends[0].thickness + ends[1].thickness) / 2;
  return 0;
}

void HYDCOEFMEM(DeckModel& MODEL) {
  int lost = 0;
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    Member& member = MODEL.MEMBERLIST(i);
    const bool hasFactors = isAnyGiven(member.factors);
    if (!hasFactors && !isAnyGiven(member.coefficients)) continue;
    const std::optional<HydroCoefficients> table = tableCoefficients(MODEL, i);
    member.coefficients = complete(member.coefficients, member.factors, table);
    if (hasFactors && !table) ++lost;
  }
  if (lost == 0) return;
  nameLeftOut(Output::log, {"Warning: " + std::to_string(lost) +
                            " member(s) have factors on drag and inertia coefficients that the "
                            "deck does not give. The factors are left out."});
}

void SCALEHYDCOF(DeckModel& MODEL) {
  // Members that share their entries and have the same table values share the outcome.
  using Source = std::pair<const DirectionalTable::Entries*, std::array<float, 6>>;
  std::map<Source, int> rows;
  DirectionalTable scaled;
  const DirectionalTable before = MODEL.MEMDIRCOEF;
  for (int i = 1; i <= before.rows(); ++i) {
    const DirectionalTable::Entries& entries = before.of(i);
    if (entries.empty()) continue;
    const std::optional<HydroCoefficients> table = tableCoefficients(MODEL, i);
    Source source{&entries, {}};
    std::ranges::transform(hydroValues, source.second.begin(),
                           [&](const auto value) { return table ? (*table).*value : -1.0F; });
    const auto [place, isNew] = rows.try_emplace(source, rows.size() + 1);
    if (isNew) {
      for (DirectionalCoefficients entry : entries) {
        entry.coefficients = complete(entry.coefficients, entry.factors, table);
        if (isAnyGiven(entry.coefficients)) scaled.set(place->second, entry);
      }
    }
    MODEL.MEMDIRCOEF.share(i, scaled, place->second);
  }
}

}  // namespace quandel::deck
