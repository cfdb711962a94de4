// second_block.h: what an Interface File has behind its first superelement when its hierarchy knows
// no other one.
#pragma once
#include <string_view>

#include "kiftool/record_copy.h"
#include "workspace/selected_files.h"

namespace quandel {

// WRITE of earlier versions has put such a superelement twice on its file, and some programs put
// the hierarchy in front of it. Adds what the first block lacks, and saves it. What both blocks
// have must be the same: else the file goes on with something else, of which nothing is taken. Nor
// is what stands behind the end of the file; END: what ended the first block.
// `nodes`: those of its elements are added. False after a report.
[[nodiscard]] bool readSecondBlock(const ResultsFile& file, std::string_view fullName, int end,
                                   CopiedElementNodes& nodes, bool& goesOn);

}  // namespace quandel
