// group_header_record.h: the record that stands in front of a data group on an Interface File, so
// that its reader can make the pointer table. docs/interface-file.md has the layout.
#pragma once
#include <string_view>

#include "database/results/result_state.h"

namespace quandel {

// On cards only groups that a reader does not know get one. A double-precision group also turns the
// file to the wide form. 0, or -7316 and -7317 when it could not be written.
[[nodiscard]] int writeGroupHeader(ResultFileSlot& file, std::string_view groupName,
                                   const References& extents, int tableCode);

}  // namespace quandel
