// point_masses_and_sets.h: point masses of nodes as mass elements, and sets as components.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP16();                               // point masses to real constants
[[nodiscard]] int ANPP13();                               // sets to components
[[nodiscard]] int ANPP15(int UNIT, AnsysCounts& COUNTS);  // the mass elements, behind all elements

}  // namespace quandel
