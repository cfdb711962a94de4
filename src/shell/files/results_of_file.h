// results_of_file.h: whether the working file has the results of an Interface File.
#pragma once
#include <string>

#include "foundation/utility/replaced_files.h"
#include "workspace/selected_files.h"

namespace quandel {

// Compares the values of the open file, up to the first difference, with those of the superelement
// in use, which may have more result cases. When both were written in the same second, the
// beginning of a large file is enough. Nothing of the file is told.
[[nodiscard]] bool hasResultsOf(const ResultsFile& file);

// Stands for a file in this state (stateOfFile), and for whether the working file has other results
// than it: a comparison that is noted needs not be made again until one of them changes.
constexpr std::size_t lengthOfNote = lengthOfDigest;
std::string noteOnPart(const std::string& state, bool isOther);

// What the superelement in use tells of who wrote it, and on which day; without the time, as the
// parts of an analysis are written one after the other. Empty when it tells nothing.
std::string writerOfResults();

}  // namespace quandel
