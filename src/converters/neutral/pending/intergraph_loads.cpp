// Until intergraph_loads.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/intergraph_loads.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPI90(WriteState&) { return refuseUnavailable("PAPI90"); }
int PAGI90(ReadState&) { return refuseUnavailable("PAGI90"); }
int PAPI92(WriteState&) { return refuseUnavailable("PAPI92"); }
int PAGI92(ReadState&) { return refuseUnavailable("PAGI92"); }
int PAPI93(WriteState&) { return refuseUnavailable("PAPI93"); }
int PAGI93(ReadState&) { return refuseUnavailable("PAGI93"); }

}  // namespace quandel
