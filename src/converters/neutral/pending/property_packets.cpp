// Until property_packets.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/property_packets.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP04(WriteState&) { return refuseUnavailable("PAPP04"); }
int PAPM04(WriteState&) { return refuseUnavailable("PAPM04"); }
int NEUB04(ReadState&) { return refuseUnavailable("NEUB04"); }
int PAGM04(ReadState&) { return refuseUnavailable("PAGM04"); }

}  // namespace quandel
