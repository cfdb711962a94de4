// current_element.h: elements that are given by their nodes alone ("E"): they have the next number
// and the attributes that TYPE, REAL, MAT, SECNUM and ESYS set before.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

[[nodiscard]] int APEADD(int UNIT, const AnsysFields& FIELDS);  // E
// TYPE, REAL, MAT, SECNUM and ESYS.
[[nodiscard]] int APEATT(int UNIT, const AnsysFields& FIELDS);

}  // namespace quandel
