// property_commands.h: materials, real constants and sections.
#pragma once
#include "converters/ansys/read/input_parser.h"
#include "converters/ansys/real_constant_store.h"

namespace quandel {

[[nodiscard]] int APMISO(int UNIT, const AnsysFields& FIELDS);  // MP
[[nodiscard]] int APMATD(int UNIT, const AnsysFields& FIELDS);  // MPDATA
[[nodiscard]] int APUIMP(int UNIT, const AnsysFields& FIELDS);  // UIMP
[[nodiscard]] int APREAL(int UNIT, const AnsysFields& FIELDS);  // R
[[nodiscard]] int APSECT(int UNIT, const AnsysFields& FIELDS);  // SECTYPE
[[nodiscard]] int APSECD(int UNIT, const AnsysFields& FIELDS);  // SECDATA
[[nodiscard]] int APSECO(int UNIT, const AnsysFields& FIELDS);  // SECOFFSET

// The section that SECDATA, SECBLOCK and SECOFFSET belong to; null: told.
RealConstantSet* currentSection(std::string_view handler);
// Adds the layer that begins in this field to the section of a shell. False: it has a word in place
// of a number.
bool addLayer(RealConstantSet& section, AnsysNumbers& numbers, int field);

}  // namespace quandel
