/*
 * Describes marine growth as bands over the height and averages it along a member. growthBands
 * turns the zones of the deck into bands, which growthBetween then searches; it relies on their
 * running from the bottom up.
 */
#include "converters/deck/writer/growth_profile.h"

#include <algorithm>

namespace quandel::deck {

std::vector<GrowthBand> growthBands(const std::vector<MarineGrowthZone>& zones) {
  std::vector<GrowthBand> bands;
  for (std::size_t i = 0; i < zones.size(); ++i) {
    const MarineGrowthZone& zone = zones[i];
    GrowthBand band{zone.level, zone.topLevel, zone.thickness, zone.thickness};
    if (zone.topLevel == 0) {
      // For the last zone the next one is the zone itself, which gives a band of no height.
      const MarineGrowthZone& next = zones[std::min(i + 1, zones.size() - 1)];
      band.top = next.level;
      band.thicknessAtTop = next.thickness;
    }
    band.top = std::max(band.top, band.bottom);
    bands.push_back(band);
  }
  return bands;
}

namespace {

float thicknessAt(const GrowthBand& band, float level) {
  // Also keeps the division below from a zero height.
  if (band.top <= band.bottom) return band.thickness;
  const float share =
      (std::clamp(level, band.bottom, band.top) - band.bottom) / (band.top - band.bottom);
  return band.thickness * (1 - share) + band.thicknessAtTop * share;
}

}  // namespace

float growthBetween(const std::vector<GrowthBand>& bands, float level1, float level2) {
  const auto [low, high] = std::minmax(level1, level2);
  const float middle = (low + high) / 2;
  const bool isFouled = std::ranges::any_of(bands, [middle](const GrowthBand& band) {
    return band.bottom <= middle && middle <= band.top;
  });
  // Past this point a band holds the middle, so the search below finds one and the list is not
  // empty.
  if (!isFouled) return 0;
  // An end without growth counts as the nearest place towards the middle that has some.
  const auto first =
      std::ranges::find_if(bands, [low = low](const GrowthBand& band) { return low <= band.top; });
  // Goes down from the top to the highest band that begins below the upper level.
  auto last = bands.end() - 1;
  while (last != first && high <= last->bottom) --last;
  return (thicknessAt(*first, low) + thicknessAt(*last, high)) / 2;
}

}  // namespace quandel::deck
