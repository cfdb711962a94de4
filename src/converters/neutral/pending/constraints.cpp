// Until constraints.cpp is there, which replaces this file: delete it together with that commit.
#include "converters/neutral/constraints.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int NEUB14(ReadState&) { return refuseUnavailable("NEUB14"); }
int PAGMPC(ReadState&, int&) { return refuseUnavailable("PAGMPC"); }

}  // namespace quandel
