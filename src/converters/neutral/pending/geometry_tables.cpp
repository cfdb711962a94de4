// Until geometry_tables.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/geometry_tables.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int NEUB34(ReadState&) { return refuseUnavailable("NEUB34"); }
int NEUB44(ReadState&) { return refuseUnavailable("NEUB44"); }
int PAGP45(ReadState&) { return refuseUnavailable("PAGP45"); }

}  // namespace quandel
