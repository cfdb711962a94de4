// Until named_components.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/named_components.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAGP21(ReadState&) { return refuseUnavailable("PAGP21"); }

}  // namespace quandel
