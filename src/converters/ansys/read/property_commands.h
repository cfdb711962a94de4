// property_commands.h: materials, real constants and beam sections.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

[[nodiscard]] int APMISO(int UNIT, const AnsysFields& FIELDS);  // MP
[[nodiscard]] int APMATD(int UNIT, const AnsysFields& FIELDS);  // MPDATA
[[nodiscard]] int APREAL(int UNIT, const AnsysFields& FIELDS);  // R
[[nodiscard]] int APSECT(int UNIT, const AnsysFields& FIELDS);  // SECTYPE
[[nodiscard]] int APSECD(int UNIT, const AnsysFields& FIELDS);  // SECDATA
[[nodiscard]] int APSECO(int UNIT, const AnsysFields& FIELDS);  // SECOFFSET

}  // namespace quandel
