// saved_backup.h: the backup of a data base whose contents a command replaces.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "foundation/utility/replaced_files.h"

namespace quandel {

// A data base that command files have made, from its beginning on, counts as an output of this.
inline const OutputFacts dataBaseOutput{.command = "DATA BASE"};

// What is known of the open data base when it is as command files have left it.
OutputFacts factsOfDataBase(std::int64_t file);
// Notes it, with the extensions.
void noteDataBase(std::int64_t file, const OutputFacts& facts);

// What the user is to know of a data base that goes to its backup.
struct BackupNews {
  bool isKept = false;  // it stays there: somebody has worked on it
  // On standard error. What command files make again and again needs no word, but for one more
  // backup beside the first: each analysis has its own, and they are large.
  bool isTold = false;
  // The first one is told when the data base turns out to hold another model.
  bool isFirst = false;
};
BackupNews newsOfBackup(const std::string& dataBase, const std::string& backup);
// Whether there is a backup that nobody may replace: one with the same contents stays so.
bool isKeptBackup(const std::string& backup);

// Closing a data base writes to it: one that counts as an output does so afterwards, too.
class ClosingOutput {
 public:
  explicit ClosingOutput(std::int64_t file);
  ~ClosingOutput();
  ClosingOutput(const ClosingOutput&) = delete;
  ClosingOutput& operator=(const ClosingOutput&) = delete;

 private:
  OutputFacts facts_;
  std::vector<std::string> paths_;
};

// Copies a data base file and its extensions, as they were saved last, to the names of backups.
// `backupPath` is that of the first one. 0, or the system's error: then older copies are still
// there.
[[nodiscard]] int backUpSaved(std::int64_t file, std::string& backupPath, BackupNews& news);

}  // namespace quandel
