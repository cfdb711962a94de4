// stored_free_areas.h: the list of free areas that a data base file keeps for the next run.
//
// The head names the largest of them alone. The list of all stands behind its packets, where no
// reader looks, and has the number of the saving that wrote it: one of another saving means
// nothing. docs/data-base-file.md has the layout.
#pragma once
#include <cstdint>

namespace quandel {

// Stores the list of a file that has got the number of its next saving.
void storeFreeAreas(std::int64_t file);
// The last word that the head and the areas in use need, and the list when it stands behind them.
// The whole file when nothing tells that.
std::int64_t lastWordInUse(std::int64_t fileNumber);
// Takes the list into the account of a file that was opened for writing, with its extensions.
void takeStoredFreeAreas(std::int64_t file);

}  // namespace quandel
