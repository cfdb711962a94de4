// section_centroid.h: where the centroid of a beam's cross section lies: offsets of ANSYS sections
// count from it, those of the suite from the section's own reference point.
#pragma once
#include <span>

#include "converters/ansys/shared_state.h"

namespace quandel {

// The centroid (0, y, z) from the reference point of a section. CODE: RealConstantCode; SECTION:
// the fields of its record behind the geometry number; AREA: of its GBEAMG record. The reference
// point itself for other codes and without an area.
Vector3 ANCCRS(int CODE, std::span<const float> SECTION, float AREA);

}  // namespace quandel
