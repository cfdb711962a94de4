// Until extra_nodes.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/extra_nodes.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPA01(WriteState&) { return refuseUnavailable("PAPA01"); }

}  // namespace quandel
