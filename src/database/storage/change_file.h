// change_file.h: the file beside a data base that has the changed blocks of its saved part.
//
// It is filled while a command runs. Once its head says that it is complete, its blocks count, and
// whoever opens the data base puts them in place. docs/saving.md has the layout.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/word_files.h"

namespace quandel {

// A block of the saved part that is in the change file.
struct ChangedBlock {
  std::int64_t place = 0;     // of its file in the chain: 0 the first, 1 its extension, ...
  std::int64_t address = 0;   // file words in front of it
  std::int64_t position = 0;  // words in front of it in the change file
  std::uint64_t checksum = 0;
};

std::string changeFileName(std::string_view path);  // of the data base file

// The files of a chain by their handles, the first one in front.
using ChainHandles = std::span<const std::int64_t>;

// All words, or the system's error number; EIO where the file ends too early.
[[nodiscard]] int transferWords(std::int64_t handle, bool writing, std::int64_t address,
                                std::span<std::int64_t> words);
[[nodiscard]] int commitFile(std::int64_t handle);
void closeWordFile(std::int64_t& handle);

// --- writing; the answers are 0 or a system's error number ----------------------------------

// Creates an empty change file, which keeps what the files look like now, and keeps others from
// changing them. ESTALE: there is one that another program has made.
[[nodiscard]] int createChangeFile(std::string_view path, ChainHandles chain, std::int64_t& handle,
                                   std::int64_t& words);
// All changed blocks are in the file, which has so many words: it reaches the disk, and counts from
// then on. ESTALE: another program has taken it away.
[[nodiscard]] int completeChangeFile(std::string_view path, ChainHandles chain, std::int64_t handle,
                                     std::int64_t words, std::span<const ChangedBlock> blocks);
// Takes away what a command without an end has left; another file of that name stays (EEXIST).
[[nodiscard]] int removeIncomplete(std::string_view path);

// --- what an interrupted saving has left ----------------------------------------------------

enum class ChangesFound {
  None,          // there is nothing that counts
  Complete,      // its blocks belong to the data base
  OfOtherState,  // of the data base: a backup took its place
  OfStranger,    // made by somebody who may not write to the data base
  Damaged,       // complete once, but not any more
};
struct FoundChanges {
  ChangesFound kind = ChangesFound::None;
  int errorNumber = 0;       // it could not be opened
  std::int64_t handle = -1;  // of a complete one
  std::int64_t words = 0;
  std::int64_t wordsThere = 0;  // of them, in a damaged one
  bool isInUse = false;         // the program that has made it is still at work
  std::vector<ChangedBlock> blocks;
  std::vector<std::int64_t> lengths;          // of the files of the chain, in bytes
  std::int64_t formerNumber = 0, number = 0;  // of the saving before, and of the interrupted one
};
FoundChanges findChanges(std::string_view path, std::int64_t dataBase, ExactOpen how);
// Whether a file of the chain is the one that the changes were made for.
bool fitsChanges(const FoundChanges& found, std::size_t place, std::int64_t handle,
                 std::int64_t number);

// The number of its last saving that a data base file has on the disk.
std::int64_t savingNumberOnDisk(std::int64_t dataBase);
// Whether nothing was written to a file but zeros, one block at most.
bool isBlankFile(std::int64_t handle);
// The end of data that its head has on the disk; -1 when that is no head.
std::int64_t endOfDataOnDisk(std::int64_t dataBase);
// Whether it is a data base file with nothing but its first block.
bool isHeadAlone(std::int64_t dataBase);
// Whether the change file says that this file of the chain looked so before the running command.
bool lookedSoBefore(std::string_view path, std::size_t place, const FileStamp& stamp);

}  // namespace quandel
