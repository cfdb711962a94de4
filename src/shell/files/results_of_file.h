// results_of_file.h: whether the working file has the results of an Interface File.
#pragma once
#include "workspace/selected_files.h"

namespace quandel {

// Compares the values of the open file, up to the first difference, with those of the superelement
// in use, which may have more result cases. Nothing of the file is told.
[[nodiscard]] bool hasResultsOf(const ResultsFile& file);

}  // namespace quandel
