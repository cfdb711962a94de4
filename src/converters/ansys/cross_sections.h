// cross_sections.h: beam sections as ANSYS has them (SECDATA) and as the suite has them, both ways,
// and where ANSYS puts their centroid.
#pragma once
#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "converters/ansys/real_constant_store.h"
#include "foundation/sections/beam_sections.h"
#include "kiftool/model_records.h"

namespace quandel {

// A section of the suite: the fields of its record behind the geometry number, and what follows
// from them. Without a datatype: there is none.
struct CrossSection {
  std::string_view datatype;
  std::vector<float> fields;
  std::array<float, sectionPropertyCount> properties{};
  bool isOtherShape = false;  // than ANSYS has: the suite lacks that
};
// Of a section with this code (RealConstantCode) and these values of SECDATA.
CrossSection crossSectionOf(int code, std::span<const float> values);

// What SECDATA gets of a section of the suite.
struct SectionData {
  int code = plainSet;
  std::vector<float> values;
  // What the sections of ANSYS lack.
  bool hasShearFactors = false, isMirrored = false;
  std::array<float, 14> properties{};  // as GBEAMG has them
};
SectionData sectionDataOf(const GIORH& section);
SectionData sectionDataOf(const GLSEC& section);
SectionData sectionDataOf(const GCHAN& section);
SectionData sectionDataOf(const GPIPE& section);
SectionData sectionDataOf(const GBOX& section);
SectionData sectionDataOf(const GBARM& section);
GBEAMG generalPropertiesOf(const GUSYI& section);  // ANSYS has no such section

// The centroid (0, y, z) as seen from the section's origin, from which SECOFFSET counts. The origin
// itself for other codes and without an area.
Vector3 ANCCRS(int CODE, std::span<const float> VALUES);

}  // namespace quandel
