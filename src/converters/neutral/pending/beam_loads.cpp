// Until beam_loads.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/beam_loads.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP06(WriteState&) { return refuseUnavailable("PAPP06"); }
int PAGP06(ReadState&) { return refuseUnavailable("PAGP06"); }

}  // namespace quandel
