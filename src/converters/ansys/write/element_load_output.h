// element_load_output.h: line loads of beams and pressures of shells of a load case.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP06(int UNIT, int LOADCASE, AnsysCounts& COUNTS);  // beams
[[nodiscard]] int ANPP14(int UNIT, int LOADCASE, AnsysCounts& COUNTS);  // shells

}  // namespace quandel
