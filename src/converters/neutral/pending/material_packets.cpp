// Until material_packets.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/material_packets.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP03(WriteState&) { return refuseUnavailable("PAPP03"); }
int PAGP03(ReadState&) { return refuseUnavailable("PAGP03"); }

}  // namespace quandel
