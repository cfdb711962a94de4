// element_load_output.h: line loads of beams and pressures of shells of a load case.
//
// ELMDAT and NODDAT hold what was written (model_to_stores.h): an element of type 0 is not in the
// model file, secondHalfOf has the rest of a beam that went out as two, and a beam without a local
// z axis was given that of usualBeamZ.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP06(int UNIT, int LOADCASE, AnsysCounts& COUNTS);  // beams
[[nodiscard]] int ANPP14(int UNIT, int LOADCASE, AnsysCounts& COUNTS);  // shells

}  // namespace quandel
