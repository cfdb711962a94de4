/*
 * Lets a scratch file return to its state at the end of the last command without copying it
 * beforehand. A block that was in use then has two places, its own in the file and one in a second
 * file beside it, and new contents go to the place that does not hold the kept ones.
 * placeToWriteScratch chooses the place and noteWrittenScratch records it; keepScratch then
 * accepts the new places, or bringBackScratch returns to the former ones.
 */
#include "database/storage/scratch_state.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include "database/storage/buffer_pool.h"
#include "database/storage/change_file.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/file_saving.h"
#include "database/storage/md_file_head.h"
#include "database/storage/md_file_table.h"
#include "database/storage/space_allocation.h"

namespace quandel {

namespace {

// Whether a block held something when the last command ended.
bool wasInUse(const ScratchState& state, std::int64_t address) {
  if (!state.isKept || address >= state.usedWords) return false;
  // Finds the last free area that starts at or before the block's first word, counted from 1. The
  // block was free only if that area reaches beyond it: for address 128 and NWR 64, END must be at
  // least 193.
  const auto behind = std::ranges::upper_bound(state.freeAreas, address + 1, {}, &FreeArea::START);
  return behind == state.freeAreas.begin() || std::prev(behind)->END <= address + POOL.NWR;
}

}  // namespace

// Gives the place of the first words only, perhaps fewer than asked for, so the caller goes on
// from there. With NWR 64, a read at 70 from a block kept beside gets at most 58 words.
TransferPlace placeToReadScratch(const MdFileEntry& file, std::int64_t address,
                                 std::int64_t words) {
  const auto& blocks = file.scratch.blocks;
  const std::int64_t offset = address % POOL.NWR, end = address + words;
  auto block = blocks.lower_bound(address - offset);
  if (block != blocks.end() && block->first <= address && block->second.isBeside) {
    return {file.scratch.besideFile, block->second.position + offset,
            std::min(words, POOL.NWR - offset)};
  }
  while (block != blocks.end() && block->first < end && !block->second.isBeside) ++block;
  // A read from the file itself may run over several blocks, up to the next one that lies beside.
  const std::int64_t next = block == blocks.end() ? end : std::min(end, block->first);
  return {file.packet.handle, address, next - address};
}

TransferPlace placeToWriteScratch(MdFileEntry& file, std::int64_t address, std::int64_t words) {
  ScratchState& state = file.scratch;
  const auto block = state.blocks.lower_bound(address);
  const bool isKnown = block != state.blocks.end() && block->first == address;
  // Nothing kept can be lost here, so the block goes to its own place.
  if (!isKnown && !wasInUse(state, address)) {
    // Behind all that was in use whole runs of blocks go to their places.
    const std::int64_t most = address < state.usedWords     ? POOL.NWR
                              : block == state.blocks.end() ? words
                                                            : block->first - address;
    return {file.packet.handle, address, std::min(words, most)};
  }
  // Only whole blocks can change places: the other place lacks the words that a partial write
  // would leave out.
  if (address % POOL.NWR != 0 || words < POOL.NWR) return {-1, 0, 0, EINVAL};
  bool isBeside = isKnown && block->second.isBeside;
  const bool hasMoved = isKnown && isBeside != block->second.wasBeside;
  // The first write after keepScratch changes sides, and later ones stay there, as hasMoved is
  // then true. A block kept in the file goes beside; once that is kept, its next write goes back
  // to the file.
  if (wasInUse(state, address) && !hasMoved) isBeside = !isBeside;
  if (!isBeside) return {file.packet.handle, address, POOL.NWR};
  if (state.besideFile < 0) {
    if (const int failure = openScratchWords(file.name, file.packet.unit, state.besideFile);
        failure != 0)
      return {-1, 0, 0, failure};
  }
  // A known block reuses its position. besideWords grows only in noteWrittenScratch, so a write
  // must be noted before a place for another new block is asked for.
  return {state.besideFile, isKnown ? block->second.position : state.besideWords, POOL.NWR};
}

void noteWrittenScratch(MdFileEntry& file, std::int64_t address, const TransferPlace& place) {
  ScratchState& state = file.scratch;
  const bool isBeside = place.handle == state.besideFile;
  auto block = state.blocks.find(address);
  if (block == state.blocks.end()) {
    // A block without a record is one that lies in its own place.
    if (!isBeside) return;
    block = state.blocks.emplace(address, ScratchState::Block{place.address}).first;
    state.besideWords = place.address + POOL.NWR;
  }
  if (std::exchange(block->second.isBeside, isBeside) != isBeside) state.moved.push_back(address);
}

void keepScratch(std::int64_t number) {
  MdFileEntry& file = *mdFile(number);
  ScratchState& state = file.scratch;
  // Only blocks in this list differ from their kept side, so the others need no visit.
  for (const std::int64_t address : std::exchange(state.moved, {})) {
    ScratchState::Block& block = state.blocks.at(address);
    block.wasBeside = block.isBeside;
  }
  state.isKept = true;
  file.saving.isOnDisk = true;
  file.saving.failure = 0;
  // usedWords may be lowered below: with endOfData 1000, IPLU 700 and IPL1 650 it becomes 699.
  state.endOfData = state.usedWords = file.endOfData;
  state.length = file.packet.length;
  state.lengthLimit = file.lengthLimit;
  state.extensionLink = file.extensionLink;
  const AllocationAccount* account = allocationAccount(number);
  if (account == nullptr || account->state <= 0) return;
  state.account = withoutFreeAreas(*account);
  state.freeAreas = account->freeAreas.sorted();
  // With an extension the account counts on behind the file.
  if (file.extensionLink <= 0)
    state.usedWords = std::min(file.endOfData, std::max(account->IPLU, account->IPL1) - 1);
}

void bringBackScratch(std::int64_t number) {
  MdFileEntry& file = *mdFile(number);
  ScratchState& state = file.scratch;
  // No data is moved: each block just points to its former side again, where the kept words still
  // are.
  for (const std::int64_t address : std::exchange(state.moved, {})) {
    ScratchState::Block& block = state.blocks.at(address);
    block.isBeside = block.wasBeside;
  }
  file.saving.isOnDisk = true;
  file.saving.isIncomplete = false;
  file.saving.failure = 0;
  file.endOfData = state.endOfData;
  file.lengthLimit = state.lengthLimit;
  file.extensionLink = state.extensionLink;
  // The length is set back only if the cut succeeds, so that it goes on matching the file.
  if (file.packet.length > state.length && CioCut(file.packet.handle, state.length) == 0)
    file.packet.length = state.length;
  renewHead(number);
  AllocationAccount* account = allocationAccount(number);
  if (account == nullptr || state.account.state <= 0) return;
  *account = state.account;
  // The account was kept without its free areas, so they are entered one by one after it has been
  // put back.
  for (const FreeArea& area : state.freeAreas) ADFR03(number, area.START, area.END);
}

void forgetScratch(MdFileEntry& file) {
  // Closed first, because clearing the state loses the handle.
  closeWordFile(file.scratch.besideFile);
  file.scratch = {};
}

}  // namespace quandel
