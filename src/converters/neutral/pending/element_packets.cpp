// Until element_packets.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/element_packets.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP02(WriteState&) { return refuseUnavailable("PAPP02"); }
int PAPM02(WriteState&) { return refuseUnavailable("PAPM02"); }
int PAGP02(ReadState&) { return refuseUnavailable("PAGP02"); }

}  // namespace quandel
