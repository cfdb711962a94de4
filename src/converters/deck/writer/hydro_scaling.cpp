/*
 * Completes the drag and inertia coefficients that override cards leave open. For a member,
 * tableCoefficients finds the section, adds twice the growth from MGTHICK to the diameter and
 * interpolates in the CDM table; complete then merges the result with what was given. HYDCOEFMEM
 * does this for the members' own values and SCALEHYDCOF for those by wave direction. Both replace
 * the model's data in place.
 */
#include "converters/deck/writer/hydro_scaling.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "converters/deck/reader/joint_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/growth_profile.h"
#include "converters/deck/writer/member_section.h"

namespace quandel::deck {

namespace {

// The coefficients of the CDM table for a member; nothing when it has no section, or when the
// wave-load program's own table holds.
std::optional<HydroCoefficients> tableCoefficients(DeckModel& model, int member) {
  int section = 0, group = 0;
  if (FINDMEMSECT(model, member, section, group) != 0 || section == 0) return std::nullopt;
  if (model.CDMTABLE.empty() || model.CDMTABLE.front().diameter == ownDragTable) {
    return std::nullopt;
  }
  float growth = 0;
  // A member marked as without growth keeps growth 0 and so takes the clean columns. Otherwise a
  // missing end joint means no table values.
  if (!model.MEMBERLIST(member).withoutMarineGrowth && MGTHICK(model, member, growth) != 0) {
    return std::nullopt;
  }
  const float diameter = std::abs(model.SECTIONLIST(section).dimension[0]);
  const DragInertiaRow::Set c = coefficientsAt(model.CDMTABLE, diameter + 2 * growth, growth > 0);
  // The table has one normal value, which serves both normal directions. The order differs from
  // that of DragInertiaRow::Set, where normal comes before axial.
  return HydroCoefficients{c.axialDrag,    c.normalDrag,    c.normalDrag,
                           c.axialInertia, c.normalInertia, c.normalInertia};
}

// What the cards leave open is that of the table: -1 tells the wave-load program to take its own.
HydroOverride complete(const HydroOverride& given, const std::optional<HydroCoefficients>& table) {
  HydroOverride all = given;
  bool isOwn = true;
  for (const auto value : hydroValues) {
    float& coefficient = all.coefficients.*value;
    const float factor = given.factors.*value < 0 ? 1 : given.factors.*value;
    // A coefficient above 0 stands as given and its factor is ignored. Otherwise the table value
    // is multiplied, an open (negative) factor counting as 1: 0.6925 with factor 2 gives 1.385.
    // Without a table only factor 0 has a known outcome, namely 0.
    if (!(coefficient > 0)) coefficient = table ? factor * (*table).*value : factor == 0 ? 0 : -1;
    isOwn &= coefficient < 0;
  }
  // When all six are -1 the override says nothing, so an empty one is returned and isGiven() no
  // longer holds.
  return isOwn ? HydroOverride{} : all;
}

bool needsTable(const HydroOverride& given) {
  return std::ranges::any_of(hydroValues,
                             [&given](const auto value) { return given.factors.*value > 0; });
}

}  // namespace

// The table must have a row and its diameters must rise. Outside its range the first or last row
// holds unchanged.
DragInertiaRow::Set coefficientsAt(const std::vector<DragInertiaRow>& table, float diameter,
                                   bool isFouled) {
  const auto of = [isFouled](const DragInertiaRow& row) {
    return isFouled ? row.fouled : row.clean;
  };
  if (diameter <= table.front().diameter) return of(table.front());
  if (diameter >= table.back().diameter) return of(table.back());
  // The two returns above leave a diameter strictly inside the table, so the search ends at a pair
  // with lower < diameter <= upper, and the share never divides by zero.
  auto upper = table.begin() + 1;
  while ((upper - 1)->diameter >= diameter || diameter > upper->diameter) ++upper;
  const DragInertiaRow& lower = *(upper - 1);
  const float share = (diameter - lower.diameter) / (upper->diameter - lower.diameter);
  const DragInertiaRow::Set a = of(lower), b = of(*upper);
  const auto mean = [share](float x, float y) { return x * (1 - share) + y * share; };
  return {mean(a.normalDrag, b.normalDrag), mean(a.axialDrag, b.axialDrag),
          mean(a.normalInertia, b.normalInertia), mean(a.axialInertia, b.axialInertia)};
}

int MGTHICK(const DeckModel& MODEL, int MEMBER, float& THICKNESS) {
  THICKNESS = 0;
  // Without zones the joints are not looked up, so a missing one goes unnoticed.
  if (MODEL.MGZONES.empty()) return 0;
  std::array<float, 2> level{};
  for (int i = 0; i < 2; ++i) {
    int joint = 0;
    if (FINDJOINT(MODEL.MEMBERLIST(MEMBER).end[i], MODEL, joint) != 0) {
      THICKNESS = -1;
      return -1;
    }
    // Zones count from the mudline: z = -50000 over a mudline at -100000 is level 50000.
    level[i] = MODEL.JOINTLIST(joint).at[2] - MODEL.MUDLINEZ;
  }
  THICKNESS = growthBetween(growthBands(MODEL.MGZONES), level[0], level[1]);
  return 0;
}

void HYDCOEFMEM(DeckModel& MODEL) {
  int lost = 0;
  for (int i = 1; i <= MODEL.MEMBERLIST.size(); ++i) {
    Member& member = MODEL.MEMBERLIST(i);
    if (!member.hydro.isGiven()) continue;
    const std::optional<HydroCoefficients> table = tableCoefficients(MODEL, i);
    // Has to look at the member before complete replaces its override.
    if (!table && needsTable(member.hydro)) ++lost;
    member.hydro = complete(member.hydro, table);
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
  // A copy, because the loop changes MEMDIRCOEF while the addresses of the old entries serve as
  // keys in rows.
  const DirectionalTable before = MODEL.MEMDIRCOEF;
  for (int i = 1; i <= before.rows(); ++i) {
    const DirectionalTable::Entries& entries = before.of(i);
    if (entries.empty()) continue;
    const std::optional<HydroCoefficients> table = tableCoefficients(MODEL, i);
    Source source{&entries, {}};
    std::ranges::transform(hydroValues, source.second.begin(),
                           [&](const auto value) { return table ? (*table).*value : -1.0F; });
    // Rows of scaled are numbered from 1 in the order in which new sources turn up; for a known
    // source the number passed here is not used.
    const auto [place, isNew] = rows.try_emplace(source, rows.size() + 1);
    if (isNew) {
      for (DirectionalCoefficients entry : entries) {
        entry.hydro = complete(entry.hydro, table);
        // An entry that ended up with nothing but -1 is dropped, and the others of the row remain.
        if (entry.hydro.isGiven()) scaled.set(place->second, entry);
      }
    }
    MODEL.MEMDIRCOEF.share(i, scaled, place->second);
  }
}

}  // namespace quandel::deck
