// scratch_state.h: what a scratch file held when the last command ended, until the next one has.
//
// Nothing waits for the disk, and nothing is copied: a block that was in use then has two places,
// its own and one in a second scratch file. One of them keeps what the block held; a change goes to
// the other, which counts from the end of the command on.
#pragma once
#include <cstdint>
#include <map>
#include <vector>

#include "database/storage/allocation_accounts.h"
#include "database/storage/free_areas.h"

namespace quandel {

struct MdFileEntry;
struct TransferPlace;

struct ScratchState {
  struct Block {
    std::int64_t position = 0;  // in the second file
    bool isBeside = false;      // what it holds now stands there
    bool wasBeside = false;     // what it held then
  };

  bool isKept = false;                   // a command has ended since the file was opened
  std::int64_t besideFile = -1;          // handle of the second file; -1 none
  std::int64_t besideWords = 0;          // its length
  std::map<std::int64_t, Block> blocks;  // that have a place there, by their address
  std::vector<std::int64_t> moved;       // those that have changed their place since

  // As it was when the last command ended.
  std::int64_t usedWords = 0;  // behind them nothing was in use
  std::int64_t endOfData = 0, length = 0, lengthLimit = 0, extensionLink = 0;
  AllocationAccount account;        // without its list
  std::vector<FreeArea> freeAreas;  // from the lowest on
};

// Where the beginning of a transfer takes place, and what becomes of a block that was written.
TransferPlace placeToReadScratch(const MdFileEntry& file, std::int64_t address, std::int64_t words);
TransferPlace placeToWriteScratch(MdFileEntry& file, std::int64_t address, std::int64_t words);
void noteWrittenScratch(MdFileEntry& file, std::int64_t address, const TransferPlace& place);

// What a scratch file holds now, with its buffers written back, is what it comes back to.
void keepScratch(std::int64_t number);
// It holds again what it held then. Its buffers have to be dropped.
void bringBackScratch(std::int64_t number);
// Forgets a file that is being closed.
void forgetScratch(MdFileEntry& file);

}  // namespace quandel
