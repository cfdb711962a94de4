// node_load_output.h: accelerations, node loads and prescribed displacements of a load case.
//
// All load writers walk the records that exist, in the order of their nodes or elements. UNIT is
// the loadcase file or the loadstep file. They answer a negative status, which they have told, or
// the positive one of the first write that failed.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int ANPP17(int UNIT, int LOADCASE, AnsysCounts& COUNTS);
// IDENTIFIER: nodeForcePacket or displacementPacket.
[[nodiscard]] int ANPP07(int UNIT, int IDENTIFIER, int LOADCASE, AnsysCounts& COUNTS);

}  // namespace quandel
