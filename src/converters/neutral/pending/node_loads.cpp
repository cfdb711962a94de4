// Until node_loads.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/node_loads.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP07(WriteState&, int) { return refuseUnavailable("PAPP07"); }
int PAGP07(ReadState&) { return refuseUnavailable("PAGP07"); }

}  // namespace quandel
