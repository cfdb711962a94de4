// saved_backup.h: the backup of a data base whose contents a command replaces.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "foundation/utility/replaced_files.h"

namespace quandel {

// A data base that one command file has made, from its beginning on, counts as an output of this.
inline const OutputFacts dataBaseOutput{.command = "DATA BASE"};

// Whether the open data base is such an output, as that has left it.
bool isOutput(std::int64_t IFILE);
// Notes that it is one, with its extensions.
void noteDataBase(std::int64_t IFILE);

// Closing a data base writes to it: one that counts as an output does so afterwards, too.
class ClosingOutput {
 public:
  explicit ClosingOutput(std::int64_t IFILE);
  ~ClosingOutput();
  ClosingOutput(const ClosingOutput&) = delete;
  ClosingOutput& operator=(const ClosingOutput&) = delete;

 private:
  std::vector<std::string> paths_;
};

// Copies a data base file and its extensions, as they were saved last, to the names of backups.
// BACKUP is that of the first one. 0, or the system's error: then older copies are still there.
[[nodiscard]] int backUpSaved(std::int64_t IFILE, std::string& BACKUP);

}  // namespace quandel
