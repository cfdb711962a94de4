// section_comparison.h: whether the general properties (GBEAMG) beside a shape tell another beam.
// Who writes a section by its dimensions loses what GBEAMG tells otherwise.
#pragma once
#include <span>
#include <string_view>

namespace quandel {

// Names what the general properties of a section have otherwise than its shape, and by how much.
// False: nothing. NAME: that of the section, or empty.
// Both as GBEAMG has them, by SectionProperty (foundation/sections/beam_sections.h). A general
// property of 0 says nothing.
[[nodiscard]] bool tellOtherProperties(int SECTION, std::string_view NAME,
                                       std::span<const float> GENERAL,
                                       std::span<const float> OFSHAPE);

}  // namespace quandel
