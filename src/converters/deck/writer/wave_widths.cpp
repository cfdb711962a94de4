/*
 * Turns the two wave widths and the cross section that cards give a member into one diameter and
 * one density, written back into the model. Both passes go through the member list, skip members
 * without such a card value, and look the section up with FINDMEMSECT, where 0 means that the
 * search went well. What can't be carried over goes to the log through nameLeftOut. The density is
 * multiplied in place, so a second settleWeights would scale it again.
 */
#include "converters/deck/writer/wave_widths.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <tuple>

#include "converters/deck/reader/member_lookup.h"
#include "converters/deck/run_state.h"
#include "converters/deck/writer/member_section.h"
#include "converters/deck/writer/section_writer.h"
#include "foundation/text/text_fields.h"

namespace quandel::deck {

namespace {

// The sizes of a section that forces along local y and along local z meet.
std::array<float, 2> widthsOf(const Section& section) {
  const auto& d = section.dimension;
  const std::string_view kind = trimmed(section.kind.view().substr(0, 3));
  // A cone counts with the mean of its two end sizes: 800 and 1200 give 1000 both ways.
  if (kind == "CON") return {(d[0] + d[2]) / 2, (d[0] + d[2]) / 2};
  if (kind == "TEE" || kind == "CHL" || kind == "ANG") return {std::abs(d[0]), std::abs(d[1])};
  if (kind == "BOX" || kind == "PRI") return {d[0], d[2]};
  if (kind == "PGU") return {d[2], std::max(d[0], d[4])};
  // Forces along y meet the depth d[2], those along z the width d[0]: a beam of 300 by 600 gives
  // {600, 300}.
  if (kind == "WF" || kind == "WFC" || kind == "PLG") return {d[2], d[0]};
  return {d[0], d[0]};
}

}  // namespace

void settleWaveDiameters(DeckModel& model) {
  // Below this size there is no marine growth: 0.05 cm or 0.02 in.
  const float smallest = model.units.isMetric ? 0.5F : 0.508F;
  constexpr float rounding = 0.05F;
  std::map<std::tuple<GroupLabel, float, float>, int> differing;
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
    Member& member = model.MEMBERLIST(i);
    auto [alongY, alongZ] = member.waveWidth;
    if (alongY <= 0 && alongZ <= 0) continue;
    int section = 0, group = 0;
    // The section fills in just the width that is missing. If none is found, that width stays at 0
    // or less and the given one wins the maximum below.
    if ((alongY <= 0 || alongZ <= 0) && FINDMEMSECT(model, i, section, group) == 0 &&
        section != 0) {
      const auto [ownY, ownZ] = widthsOf(model.SECTIONLIST(section));
      if (alongY <= 0) alongY = ownY;
      if (alongZ <= 0) alongZ = ownZ;
    }
    member.diameter = std::max(alongY, alongZ);
    if (member.diameter < smallest) member.withoutMarineGrowth = true;
    // Members of one group with the same two widths share an entry, so the log gets one line with
    // their count instead of a line for each member.
    if (std::abs(alongY - alongZ) > rounding) ++differing[{member.group, alongY, alongZ}];
  }
  for (const auto& [widths, count] : differing) {
    const auto& [group, alongY, alongZ] = widths;
    const auto size = [](float width) { return std::to_string(std::lround(width)) + " mm"; };
    nameLeftOut(Output::log, {"Warning: GRPOV and MEMOV cards give " + std::to_string(count) +
                              " member(s) of GRUP " + group.text() + " " + size(alongY) +
                              " for waves along local y and " + size(alongZ) +
                              " along local z. The larger one holds for both."});
  }
}

void settleWeights(DeckModel& model) {
  for (int i = 1; i <= model.MEMBERLIST.size(); ++i) {
    Member& member = model.MEMBERLIST(i);
    int section = 0, group = 0;
    if (member.buoyancyArea[0] <= 0 || FINDMEMSECT(model, i, section, group) != 0 || section == 0) {
      continue;
    }
    const Section& own = model.SECTIONLIST(section);
    if (own.kind == "GRTUB") {  // two beams, and grout
      nameLeftOut(Output::log,
                  {"Warning: The cross section of a GRPOV or MEMOV card doesn't change "
                   "the weight of a member of two tubes: " +
                   memberText(member)});
      continue;
    }
    // The section itself stays as it is, so the density has to make up for the other area: 8800
    // given for a section of 17600 halves it. With an area of 0 there is nothing to divide by, and
    // the density stays.
    const float area = areaOf(own);
    if (area > 0) member.density *= member.buoyancyArea[0] / area;
  }
}

}  // namespace quandel::deck
