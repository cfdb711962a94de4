// growth_profile.h: the marine growth of a SACS deck by height.
#pragma once
#include <vector>

#include "converters/deck/model_tables.h"

namespace quandel::deck {

// A zone of growth: levels above the mudline, and the thickness at both. Between two bands there
// may be a gap without growth.
struct GrowthBand {
  float bottom = 0, top = 0;
  float thickness = 0, thicknessAtTop = 0;
};

// One for each zone. A zone without a top varies up to the next one; the last one ends at once
// then.
std::vector<GrowthBand> growthBands(const std::vector<MarineGrowthZone>& zones);

// The mean growth between two levels; none when the middle between them has none.
float growthBetween(const std::vector<GrowthBand>& bands, float level1, float level2);

}  // namespace quandel::deck
