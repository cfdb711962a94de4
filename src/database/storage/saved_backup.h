// saved_backup.h: data bases go by the rule of replaced_files.h, too.
//
// One that command files have made is an output: of the command "DATA BASE", with the first file
// that was read into it. What somebody has changed by hand counts as his from then on.
#pragma once
#include <cstdint>
#include <string>

#include "foundation/utility/replaced_files.h"

namespace quandel {

// What an open data base counts as, with its extensions, until this is called again: its mark is
// renewed when it is closed, as that writes to the file.
void noteDataBase(std::int64_t file, const OutputFacts& facts);

// Tells where the files are that had the names of a new data base, unless the user knows it, or
// need not be told: when they are of the same kind.
void tellFormerFiles(std::int64_t file, const OutputFacts& next = {});

// The backup of a data base whose contents a command replaces: a copy of all its files, as they
// were saved last. `failure`: the system's error; then older backups are still there.
struct SavedBackup {
  int failure = 0;
  std::string path = {};
  bool isNews = false;  // for standard error
};
[[nodiscard]] SavedBackup backUpSaved(std::int64_t file, const OutputFacts& next);

}  // namespace quandel
