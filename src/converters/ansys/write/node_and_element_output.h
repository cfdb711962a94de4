// node_and_element_output.h: the nodes and elements of the ANSYS model file, blocked or as
// commands.
#pragma once
#include "converters/ansys/write/packet_report.h"

namespace quandel {

[[nodiscard]] int WNBDAT(int UNIT, AnsysCounts& COUNTS);  // nodes
[[nodiscard]] int WEBDAT(int UNIT, AnsysCounts& COUNTS);  // elements

}  // namespace quandel
