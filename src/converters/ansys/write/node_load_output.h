// node_load_output.h: accelerations, node loads and prescribed displacements of a load case.
//
// All load writers walk the records that exist, in the order of their nodes or elements, and answer
// a status whose failure they have told. UNIT is the loadcase file or the loadstep file.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP17(int UNIT, int LOADCASE, AnsysCounts& COUNTS);
// IDENTIFIER: nodeForcePacket or displacementPacket.
[[nodiscard]] int ANPP07(int UNIT, int IDENTIFIER, int LOADCASE, AnsysCounts& COUNTS);

}  // namespace quandel
