// saved_backup.h: the backup of a data base whose contents a command replaces.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "foundation/utility/replaced_files.h"

namespace quandel {

// A data base that one command file has made, from its beginning on, counts as an output of this.
// One that further command files have changed has another source, which tells their commands.
inline const OutputFacts dataBaseOutput{.command = "DATA BASE", .source = "ONE RUN"};

// The source of the open data base when it is as command files have left it; else empty.
std::string sourceOfDataBase(std::int64_t IFILE);
// Notes it, with the extensions.
void noteDataBase(std::int64_t IFILE, const std::string& SOURCE = dataBaseOutput.source);
// Whether nobody needs to be told of a backup: the same command files make it again and again.
// Before the data base with this source goes there.
bool isRoutine(const std::string& SOURCE, const std::string& BACKUP);

// Closing a data base writes to it: one that counts as an output does so afterwards, too.
class ClosingOutput {
 public:
  explicit ClosingOutput(std::int64_t IFILE);
  ~ClosingOutput();
  ClosingOutput(const ClosingOutput&) = delete;
  ClosingOutput& operator=(const ClosingOutput&) = delete;

 private:
  std::string source_;
  std::vector<std::string> paths_;
};

// Copies a data base file and its extensions, as they were saved last, to the names of backups.
// BACKUP is that of the first one. 0, or the system's error: then older copies are still there.
[[nodiscard]] int backUpSaved(std::int64_t IFILE, std::string& BACKUP, bool& ISROUTINE);

}  // namespace quandel
