// results_file_copy.h: copies all data of the input results file to the output results file,
// between any two kinds of file.
#pragma once
#include "kiftool/record_copy.h"

namespace quandel {

// IOPT 10 x T + U. U 0 all groups of a data base file, 1 all but HIERARCH and HSUPTRAN, 2 only
// those; T 1 keeps the output's superelement selection. 0 done, 7301 or 7302 the end of an
// Interface File or of its superelement, 7308 both files are the same, copyInterrupted when the
// user broke off. A file that ends without IEND gives 7301 and a warning. `nodes`: as RecordCopier.
[[nodiscard]] int MRES73(int IOPT, CopiedElementNodes* nodes = nullptr);

}  // namespace quandel
