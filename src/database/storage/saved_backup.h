// saved_backup.h: the backup of a data base whose contents a command replaces.
#pragma once
#include <cstdint>

namespace quandel {

// Copies a data base file and its extensions, as they were saved last, to their names with ".bak"
// behind them. 0, or the system's error: then older copies are still there.
[[nodiscard]] int backUpSaved(std::int64_t IFILE);

}  // namespace quandel
