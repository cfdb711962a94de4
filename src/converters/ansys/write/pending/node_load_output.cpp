// Until node_load_output.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/ansys/write/node_load_output.h"

#include "converters/ansys/shared_state.h"
#include "workspace/unavailable_kinds.h"

namespace quandel {

int ANPP17(int, int, AnsysCounts&) { return 0; }
int ANPP07(int, int IDENTIFIER, int, AnsysCounts&) {
  if (IDENTIFIER != displacementPacket) return 0;
  (void)refuseUnavailable("SUPPORTS AND LOADS IN ANSYS FILES");
  noteNotConverted();
  return 0;
}

}  // namespace quandel
