// property_records.h: thicknesses, beam properties and masses from real constants and sections.
#pragma once
#include <string_view>

#include "converters/ansys/element_store.h"

namespace quandel {

// The property that an element's set or section became, made when it is first asked for. DATATYPE:
// GBEAMG, GELTH or MGMASS (then PROPERTY is a material number). PROPERTY 0: the set is missing or
// incomplete, which is told once a set; the status is 0 then, too.
[[nodiscard]] int ANPROP(std::string_view DATATYPE, const AnsysElement& ELEMENT, int& PROPERTY);

}  // namespace quandel
