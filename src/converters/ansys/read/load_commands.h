// load_commands.h: supports, loads, accelerations and local coordinate systems.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

[[nodiscard]] int APBNBC(int UNIT, const AnsysFields& FIELDS);  // D
[[nodiscard]] int APFCUM(int UNIT, const AnsysFields& FIELDS);  // FCUM
[[nodiscard]] int APLCLR(int UNIT, const AnsysFields& FIELDS);  // LSCLEAR
[[nodiscard]] int APBNLO(int UNIT, const AnsysFields& FIELDS);  // F
[[nodiscard]] int APBELO(int UNIT, const AnsysFields& FIELDS);  // SFBEAM
[[nodiscard]] int APBEUS(int UNIT, const AnsysFields& FIELDS);  // SFE
[[nodiscard]] int APBRAC(int UNIT, const AnsysFields& FIELDS);  // ACEL, CGLOC, DOMEGA
[[nodiscard]] int APLOCD(int UNIT, const AnsysFields& FIELDS);  // LOCAL

}  // namespace quandel
