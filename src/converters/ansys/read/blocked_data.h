// blocked_data.h: NBLOCK, EBLOCK, RLBLOCK, CMBLOCK and SECBLOCK.
#pragma once
#include "converters/ansys/read/input_parser.h"

namespace quandel {

// Reads the format line, if there is one, and the data. A broken block is an error of its command,
// and the file then stands behind the block's end.
[[nodiscard]] int ANSBLK(int UNIT, const AnsysFields& FIELDS);

// Passes the lines of a block that is not converted, as far as the next command.
void passBlock(int unit, std::string_view command);

}  // namespace quandel
