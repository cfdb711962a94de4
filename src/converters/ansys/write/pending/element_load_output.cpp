// Until element_load_output.cpp is there, which replaces this file: delete it together with that
// commit.
#include "converters/ansys/write/element_load_output.h"

namespace quandel {

int ANPP06(int, int, AnsysCounts&) { return 0; }  // ANPP07 has told it
int ANPP14(int, int, AnsysCounts&) { return 0; }

}  // namespace quandel
