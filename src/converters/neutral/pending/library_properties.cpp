// Until library_properties.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/neutral/library_properties.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int PAPI04(WriteState&, SectionLibrary&) { return refuseUnavailable("PAPI04"); }
int PAGI04(ReadState&, SectionLibrary&) { return refuseUnavailable("PAGI04"); }

}  // namespace quandel
