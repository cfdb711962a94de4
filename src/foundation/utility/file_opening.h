// file_opening.h: every sequential file is named and opened here. Answers are I/O statuses.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "platform/record_files.h"

namespace quandel {

// The three parts put together, each without blanks behind it.
void FILNAM(std::string_view PREFIX, std::string_view NAME, std::string_view EXTENSION,
            std::string& RESULT);
// STATUS word: OLD, READ, APPEND, NEW, PRINT (both with a backup, which is chosen as OPENRF does),
// SCRATCH, UNKNOWN. FORM word:
// FORMATTED, UNFORMATTED, IEEE-UNFORMATTED, each with "=" and a record length where wanted.
[[nodiscard]] int OPNFIL(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);
[[nodiscard]] int OPENRF(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);  // OLD opens read-only; NEW: see below
[[nodiscard]] int OPNOLD(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION, std::string_view STATUSWORD,
                         std::string_view FORM);  // the same as OPNFIL
[[nodiscard]] int OPNPRT(int UNIT, std::string_view PREFIX, std::string_view NAME,
                         std::string_view EXTENSION,
                         std::string_view STATUSWORD);  // a print file
// A file that OPENRF opened NEW is written under a scratch name beside its own, which no other
// program uses; what one left that was killed is removed. Closing gives it its name, and only then
// the file that had it becomes the backup (replaced_files.h): a partial file never takes the place
// of a good one.
struct UnfinishedFiles {
  struct Names {
    std::string typed, path;  // that they will have, and where that leads
  };
  std::unordered_map<int, Names> names;  // by unit
  std::unordered_set<int> underOwnName;  // units of those that OPNFIL has opened NEW
  // Closed ones that belong together and wait for the last of them.
  struct Waiting {
    std::string written;  // empty for one that only goes to its backup
    Names names;
    std::unique_ptr<HeldFile> held;
  };
  std::vector<Waiting> waiting;
  bool isTogether = false;
};
extern UnfinishedFiles UNFINISHEDFILES;

// As long as it lives, such files do not get their names when they are closed, but all together
// from `keep`. Without that they go, and the older files stay: an abandoned command has written
// nothing, and no new file stands beside an old one that belongs to it.
class FilesTogether {
 public:
  FilesTogether();
  ~FilesTogether();
  FilesTogether(const FilesTogether&) = delete;
  FilesTogether& operator=(const FilesTogether&) = delete;
  // A file that an older output had, and this one has not, goes to its backup with the others.
  // False for one that may not be replaced: it stays.
  bool withdraw(std::string_view name);
  // The first name that could not be given; empty when all have theirs. Then all are as before,
  // unless the disk fails in the middle.
  [[nodiscard]] std::string keep();
};

std::string finalFileName(int unit);  // of any open file
// Closes such a file and removes it: the file that has its name stays. Others are only closed.
void discardFile(int unit);
// The same for all that a command has left open, as when it was ended right behind their names.
void discardUnfinishedFiles();

// Before a file is made under its own name, which becomes that of the file to which a link leads:
// the one there goes to its backup (replaced_files.h), and hands on its rights. False when it is
// protected.
[[nodiscard]] bool makeRoomFor(std::string& name);

int CLOSUN(int UNIT);  // closes a file, which gets its own name then
int CLOSRF(int UNIT);  // the same
int CLOSEF(int UNIT);  // the same
int CLOSU2(int UNIT);  // the same
void FILEXS(std::string_view KIND, std::string_view PREFIX, std::string_view NAME,
            std::string_view EXTENSION, bool& EXISTS);                 // whatever KIND says
[[nodiscard]] int RENFIL(std::string_view OLD, std::string_view NEW);  // 1: no such file, -1 failed
void IOSTXT(int CODE, std::string& TEXT);                              // the text of an I/O status
inline std::string IOSTXT(int CODE) {                                  // the same
  std::string text;
  IOSTXT(CODE, text);
  return text;
}

}  // namespace quandel
