// Until temperatures.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/temperatures.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPP11(WriteState&) { return refuseUnavailable("PAPP11"); }
int PAGP10(ReadState&) { return refuseUnavailable("PAGP10"); }
int PAGP11(ReadState&) { return refuseUnavailable("PAGP11"); }
int PAGTEM(ReadState&) { return refuseUnavailable("PAGTEM"); }

}  // namespace quandel
