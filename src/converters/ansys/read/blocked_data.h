// blocked_data.h: NBLOCK, EBLOCK, RLBLOCK and CMBLOCK.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

// Reads the format line and the data. A broken block is an error of its command, and the file then
// stands behind the block's end.
[[nodiscard]] int ANSBLK(int UNIT, const AnsysFields& FIELDS);

}  // namespace quandel
