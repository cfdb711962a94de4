// Until element_loads.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/element_loads.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int NEUBLE(ReadState&) { return refuseUnavailable("NEUBLE"); }

}  // namespace quandel
