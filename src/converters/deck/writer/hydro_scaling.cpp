#include "converters/deck/writer/hydro_scaling.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/writer/member_section.h"
#include "converters/deck/writer/wave_load_runs.h"

namespace quandel::deck {

namespace {

using Factors = DragInertiaRow::Set;

Factors between(const Factors& a, const Factors& b, float share) {
  const auto mean = [share](float x, float y) { return x * (1 - share) + y * share; };
  return {mean(a.normalDrag, b.normalDrag), mean(a.axialDrag, b.axialDrag),
          mean(a.normalInertia, b.normalInertia), mean(a.axialInertia, b.axialInertia)};
}

Factors factorsAt(const std::vector<DragInertiaRow>& table, float diameter, bool isFouled) {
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

// What the factors of a member are multiplied with; nothing when its section or a joint is missing.
std::optional<Factors> tableFactors(DeckModel& MODEL, int member) {
  int section = 0, group = 0;
  if (FINDMEMSECT(MODEL, member, section, group) != 0 || section == 0) return std::nullopt;
  float growth = 0;
  if (!MODEL.MEMBERLIST(member).withoutMarineGrowth && MGTHICK(MODEL, member, growth) != 0) {
    return std::nullopt;
  }
  if (MODEL.CDMTABLE.size() < 2) return Factors{1, 1, 1, 1};
  const float diameter = MODEL.SECTIONLIST(section).dimension[0];
  return factorsAt(MODEL.CDMTABLE, diameter + 2 * growth, growth > 0);
}

HydroCoefficients operator*(const HydroCoefficients& c, const Factors& f) {
  return {c.axialDrag * f.axialDrag,          c.normalDrag1 * f.normalDrag,
          c.normalDrag2 * f.normalDrag,       c.axialInertia * f.axialInertia,
          c.normalInertia1 * f.normalInertia, c.normalInertia2 * f.normalInertia};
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
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    Member& member = MODEL.MEMBERLIST(i);
    if (!member.coefficientsAreFactors || !(sumOf(member.coefficients) > 0)) continue;
    const std::optional<Factors> factors = tableFactors(MODEL, i);
    member.coefficients = factors ? member.coefficients * *factors : HydroCoefficients();
  }
}

void SCALEHYDCOF(DeckModel& MODEL) {
  const auto isScaled = [](const DirectionalCoefficients& entry) {
    return entry.areFactors && sumOf(entry.coefficients) > 0;
  };
  // Members that share their entries and have the same factors share the outcome.
  using Source = std::pair<const DirectionalTable::Entries*, std::array<float, 4>>;
  std::map<Source, int> rows;
  DirectionalTable scaled;
  const DirectionalTable before = MODEL.MEMDIRCOEF;
  for (int i = 1; i <= before.rows(); ++i) {
    const DirectionalTable::Entries& entries = before.of(i);
    if (std::ranges::none_of(entries, isScaled)) continue;
    const std::optional<Factors> factors = tableFactors(MODEL, i);
    const Factors f = factors.value_or(Factors{-1, -1, -1, -1});
    const Source source{&entries, {f.normalDrag, f.axialDrag, f.normalInertia, f.axialInertia}};
    const auto [place, isNew] = rows.try_emplace(source, scaled.rows() + 1);
    if (isNew) {
      scaled.share(place->second, before, i);
      for (DirectionalCoefficients entry : entries) {
        if (!isScaled(entry)) continue;
        entry.coefficients = factors ? entry.coefficients * *factors : HydroCoefficients();
        if (!factors) entry.waveDirection = 0;
        scaled.set(place->second, entry);
      }
    }
    MODEL.MEMDIRCOEF.share(i, scaled, place->second);
  }
}

}  // namespace quandel::deck
