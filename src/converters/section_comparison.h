// section_comparison.h: whether the general properties (GBEAMG) beside a shape tell another beam.
// Who writes a section by its dimensions loses what GBEAMG tells otherwise.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// Names what the general properties of a section have otherwise than its shape, and by how much.
// False: nothing. `ownName`: that of the section, or empty.
// Both as GBEAMG has them, by SectionProperty (foundation/sections/beam_sections.h). A general
// property of 0 says nothing.
[[nodiscard]] bool tellOtherProperties(int section, std::string_view ownName,
                                       std::span<const float> general,
                                       std::span<const float> ofShape);

}  // namespace quandel
