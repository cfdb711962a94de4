// selected_components.h: components that are named after what is selected: NSEL or ESEL, then CM.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

// NSEL, ESEL, ALLSEL and others that select. A selection by anything but numbers is only remembered
// as unknown.
[[nodiscard]] int APSELE(int UNIT, const AnsysFields& FIELDS);
[[nodiscard]] int APCOMP(int UNIT, const AnsysFields& FIELDS);  // CM

}  // namespace quandel
