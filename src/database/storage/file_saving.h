// file_saving.h: what changes in a saved data base file takes its place as a whole, or not at all.
//
// A file that is open for writing keeps what it held when it was saved last. New blocks go behind
// that part; changed blocks of it go into a change file beside it, and to their places once all of
// them are on the disk. docs/saving.md describes the steps and the change file.
#pragma once
#include <chrono>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "database/storage/change_file.h"
#include "foundation/utility/replaced_files.h"
#include "platform/word_files.h"

namespace quandel {

// What belongs to one open data base file.
struct FileSaving {
  bool isKept = false;             // a named file that is open for writing
  bool isWatched = false;          // a named file that is open for reading: others may change it
  bool isOnDisk = true;            // nothing was written to it since its last saving
  bool isIncomplete = false;       // changed blocks could not be written back
  bool isChangedByOthers = false;  // by a program that does not know of this one
  int failure = 0;                 // the system's error of a write since it was saved last
  std::int64_t number = 0;         // of its last or next saving, as its head has it; 0 none
  std::int64_t savedNumber = 0;    // the same on the disk
  std::int64_t savedWords = 0;     // its length when it was saved last
  std::map<std::int64_t, std::int64_t> changedBlocks;  // address to position in the change file
  std::string path;                                    // absolute
  FileStamp stamp;         // as it was opened for reading, or left by this program's last saving
  OutputFacts output;      // what it counts as (saved_backup.h)
  std::string formerFile;  // the backup of what had its name, until it is settled who is told
  std::chrono::steady_clock::time_point lookedUp;  // when the path led to this file, for reading

  // The change file of a whole chain belongs to its first file.
  std::int64_t changeFile = -1;  // handle; -1 none
  std::int64_t changeWords = 0;  // its length
  bool isDecided = false;        // all is in it: its blocks only have to be put in place
  FoundChanges found;            // of an interrupted saving; its blocks are for later files
};

// --- opening; the answers are 0 or a system's error number ----------------------------------

// Begins with a file that was opened by this name, or with the next one of a chain. What an
// interrupted saving has left for the first one is read in place of the blocks that it changes.
[[nodiscard]] int keepFile(std::int64_t number, std::string_view name, bool isForReading);
// Whether an extension is of the same state as the first file of its chain, as far as the extension
// itself tells.
bool fitsChain(std::int64_t number);
// Now the blocks that an interrupted saving has left for it count. False when there are none.
bool takeInterruptedBlocks(std::int64_t number);
// Puts in place what an interrupted saving has left, once its whole chain is open for writing. A
// backup that was not completed goes: the file is still as it was.
[[nodiscard]] int finishInterruptedSaving(std::int64_t number);
// Gives back the blocks behind the end of data of a file that was saved and is being closed.
void cutFreeEnd(std::int64_t number);
// Forgets a file that is being closed; its change file stays when it is still needed.
void forgetSaving(std::int64_t number);

// --- transfers ------------------------------------------------------------------------------

// Where the beginning of a transfer takes place.
struct TransferPlace {
  std::int64_t handle = -1;
  std::int64_t address = 0;
  std::int64_t words = 0;
  int errorNumber = 0;  // when there is no such place
};
TransferPlace placeToRead(std::int64_t number, std::int64_t address, std::int64_t words);
TransferPlace placeToWrite(std::int64_t number, std::int64_t address, std::int64_t words);
// Tells how the write to that place ended.
void noteWritten(std::int64_t number, std::int64_t address, const TransferPlace& place,
                 int errorNumber);
// Whether another program has changed a file since it was opened for reading; the user is told.
bool wasChangedByOthers(std::int64_t number);
// As CioNextWritten, with the changed blocks.
std::int64_t nextWrittenWord(std::int64_t number, std::int64_t address);

// --- saving ---------------------------------------------------------------------------------

// The first file of the chain that a file belongs to.
std::int64_t firstOfChain(std::int64_t number);
// Saves what was written to the chain of a file. 0, or the error that keeps it from being saved:
// then the file is what it was.
[[nodiscard]] int saveChain(std::int64_t number);
// Gives up what was written to the chain since it was saved last. Its files have to be closed then:
// the memory still holds what was given up.
void giveUpChanges(std::int64_t number);

// The names of the change file of a data base file, and of a backup of it until that is complete.
std::string changeFileName(std::string_view path);
std::string newBackupName(std::string_view path);

}  // namespace quandel
