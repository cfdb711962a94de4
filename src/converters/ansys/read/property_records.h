// property_records.h: thicknesses, beam properties and masses from real constants and sections.
#pragma once
#include <array>
#include <string_view>
#include <vector>

#include "converters/ansys/cross_sections.h"
#include "converters/ansys/element_store.h"
#include "converters/ansys/real_constant_store.h"

namespace quandel {

// The record that an element's set or section became, made when it is first asked for. DATATYPE:
// GBEAMG, GELTH or MGMASS (then PROPERTY is a material number). PROPERTY 0: the set is missing or
// incomplete, which is told once a set; the status is 0 then, too.
[[nodiscard]] int ANPROP(std::string_view DATATYPE, const AnsysElement& ELEMENT, int& PROPERTY);

// The section of a BEAM188 or BEAM189, and of a SHELL181 that has one; the real-constant set of all
// others. Null: there is none.
RealConstantSet* setOf(const AnsysElement& element);
// The material of the layers of a shell, which stands for the element's own; 0: they have none.
int materialOfLayers(const AnsysElement& element);

}  // namespace quandel
