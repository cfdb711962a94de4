/*
 * Estimates how wide a section is and warns when the widths noted by SectionUnits look mostly
 * wrong.
 */
#include "converters/neutral/intergraph/section_units.h"

#include <algorithm>
#include <cmath>

#include "foundation/messages/message_library.h"
#include "foundation/sections/beam_sections.h"

namespace quandel {

float widthOfSection(std::span<const float> properties) {
  constexpr float radii = 3;  // a solid bar is 3.5 radii of gyration high, a tube 2.8
  const float area = properties[sectionArea];
  const float inertia = std::max(properties[inertiaY], properties[inertiaZ]);
  // Area 100 and inertia 10000 give 3 * 10 = 30. Without inertia the root of the area serves, and
  // a negative area counts as 0.
  return area > 0 && inertia > 0 ? radii * std::sqrt(inertia / area)
                                 : std::sqrt(std::max(area, 0.0F));
}

void SectionUnits::tell() const {
  // Exactly half is not enough: 5 of 10 stay silent, 6 of 10 are told. Without any entry nothing
  // is said.
  if (2 * unlikely_ <= all_) return;
  say(asNews,
      {"Most beam sections are far too wide or too thin ($$$$$$$$ of $$$$$$$$).",
       "Are the units of the model those that were answered to \"Current units\"?"},
      unlikely_, all_);
}

}  // namespace quandel
