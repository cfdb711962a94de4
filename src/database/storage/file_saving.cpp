#include "database/storage/file_saving.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <span>
#include <thread>
#include <utility>

#include "database/storage/buffer_pool.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "foundation/messages/message_library.h"
#include "platform/file_names.h"

namespace quandel {

namespace {

MdFileEntry& fileNumbered(std::int64_t number) { return MDFILES.entries[number - 1]; }
FileSaving& savingOf(std::int64_t number) { return fileNumbered(number).saving; }

// The open files of a chain, in their order.
std::vector<std::int64_t> chainOf(std::int64_t first) {
  std::vector<std::int64_t> chain;
  for (std::int64_t number = first; number >= 1 && number <= std::ssize(MDFILES.entries);) {
    if (std::ranges::find(chain, number) != chain.end()) break;
    chain.push_back(number);
    if (fileNumbered(number).extensionLink <= 0) break;
    number = fileNumbered(number).extensionLink / entryLength;
  }
  return chain;
}

// The same by their handles.
std::vector<std::int64_t> handlesOf(std::span<const std::int64_t> chain) {
  std::vector<std::int64_t> handles;
  for (const std::int64_t number : chain) handles.push_back(fileNumbered(number).packet.handle);
  return handles;
}

// --- what other programs do -----------------------------------------------------------------

// Whether a file that is kept is as this program left it. Where a lock keeps others away the time
// may differ: some servers set it later than they write.
bool isAsLeft(const MdFileEntry& file) {
  const std::int64_t handle = file.packet.handle;
  if (file.saving.savedWords == 0) return true;  // a new one
  const FileStamp now = CioStamp(handle);
  return CioIsAt(handle, file.saving.path) && now.bytes == file.saving.stamp.bytes &&
         (file.packet.isLocked || now == file.saving.stamp) &&
         savingNumberOnDisk(handle) == file.saving.savedNumber;
}

// ESTALE when another program has changed a file of the chain; it is left alone from then on.
int checkForOthers(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  if (!saving.isChangedByOthers) {
    saving.isChangedByOthers = !std::ranges::all_of(
        chainOf(first), [](std::int64_t number) { return isAsLeft(fileNumbered(number)); });
  }
  return saving.isChangedByOthers ? ESTALE : 0;
}

void takeStamps(std::int64_t first) {
  for (const std::int64_t number : chainOf(first)) {
    savingOf(number).stamp = CioStamp(fileNumbered(number).packet.handle);
    savingOf(number).savedNumber = savingOf(number).number;
  }
}

// Before a command changes the first block.
int beginChanges(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  int failure = createChangeFile(saving.path, handlesOf(chainOf(first)), saving.changeFile,
                                 saving.changeWords);
  // From now on nobody else begins; who was faster has changed the files.
  if (failure == 0) failure = checkForOthers(first);
  saving.isChangedByOthers = failure == ESTALE;
  return failure;
}

// An empty file is as good as none, where the folder does not let it go.
int removeChangeFile(FileSaving& saving) {
  if (saving.changeFile < 0) return 0;
  const std::string name = changeFileName(saving.path);
  std::error_code failure;
  if (CioIsAt(saving.changeFile, name)) std::filesystem::remove(name, failure);
  if (failure) {
    if (const int notCut = CioCut(saving.changeFile, 0); notCut != 0) return notCut;
  }
  closeWordFile(saving.changeFile);
  saving.changeWords = 0;
  saving.isDecided = false;
  return 0;
}

// --- the steps of a saving ------------------------------------------------------------------

// From here on the changed blocks count.
int decide(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  const std::vector<std::int64_t> chain = chainOf(first);
  std::vector<ChangedBlock> blocks;
  for (std::size_t place = 0; place < chain.size(); ++place) {
    for (const auto& [address, position] : savingOf(chain[place]).changedBlocks)
      blocks.push_back({static_cast<std::int64_t>(place), address, position});
  }
  const int failure = completeChangeFile(saving.path, handlesOf(chain), saving.changeFile,
                                         saving.changeWords, blocks);
  saving.isDecided = failure == 0;
  saving.isChangedByOthers = saving.isChangedByOthers || failure == ESTALE;
  return failure;
}

int putInPlace(std::int64_t first) {
  FileSaving& saving = savingOf(first);
  const std::vector<std::int64_t> chain = chainOf(first);
  std::vector<std::int64_t> block(POOL.NWR);
  for (const std::int64_t number : chain) {
    const MdFileEntry& file = fileNumbered(number);
    for (const auto& [address, position] : file.saving.changedBlocks) {
      int failure = transferWords(saving.changeFile, false, position, block);
      if (failure == 0) failure = transferWords(file.packet.handle, true, address, block);
      if (failure != 0) return failure;
    }
  }
  for (const std::int64_t number : chain) {
    if (savingOf(number).changedBlocks.empty()) continue;
    if (const int failure = commitFile(fileNumbered(number).packet.handle); failure != 0)
      return failure;
  }
  if (const int failure = removeChangeFile(saving); failure != 0) return failure;
  for (const std::int64_t number : chain) savingOf(number).changedBlocks.clear();
  takeStamps(first);
  return 0;
}

// --- what an interrupted saving has left ----------------------------------------------------

// Changes that are not used stay beside the data base, under a name that nobody looks for.
constexpr std::string_view asideEnding = ".bak";
int moveAside(const std::string& path) {
  const std::string name = changeFileName(path);
  std::error_code failure;
  std::filesystem::rename(name, name + std::string(asideEnding), failure);
  return failure.value();
}

void reportUnused(const FoundChanges& found, const std::string& name) {
  say(asNews,
      {found.kind == ChangesFound::OfStranger
           ? "WARNING: THESE CHANGES ARE OF SOMEBODY WHO MAY NOT WRITE THE FILE,"
           : "WARNING: THESE CHANGES ARE OF ANOTHER STATE OF THE DATA BASE,",
       "         AND ARE NOT USED:", "{}"},
      name);
}

// From here on a change is noticed. Until then the file may have grown.
void takeStamp(MdFileEntry& file, bool mayBeWritten) {
  const std::int64_t handle = file.packet.handle;
  file.saving.stamp = mayBeWritten ? CioSettledStamp(handle) : CioStamp(handle);
  if (file.packet.length > 0) file.packet.length = file.saving.stamp.bytes / 8;
}

// Whether a file of a chain still has its saved state: who has it open for writing may have added
// to it, and not yet changed what it holds.
bool isAsItWasOpened(std::int64_t number, std::size_t place, const std::string& path) {
  MdFileEntry& file = fileNumbered(number);
  // Another one may have its name: a new data base, or a backup that was put back. One that was
  // only moved or removed can still be read. Looking takes as long as reading a block: a thousand
  // times a second is enough.
  constexpr std::chrono::milliseconds seldom(1);
  const auto now = std::chrono::steady_clock::now();
  if (now - file.saving.lookedUp >= seldom) {
    std::error_code unknown;
    if (std::filesystem::exists(file.saving.path, unknown) &&
        !CioIsAt(file.packet.handle, file.saving.path))
      return false;
    file.saving.lookedUp = now;
  }
  return CioStamp(file.packet.handle) == file.saving.stamp ||
         lookedSoBefore(path, place, file.saving.stamp);
}

// Gives a file the blocks that the change file has for it.
bool takeWaitingBlocks(FileSaving& first, std::int64_t place, MdFileEntry& file) {
  return std::erase_if(first.found.blocks, [&](const ChangedBlock& block) {
           if (block.place != place) return false;
           file.saving.changedBlocks[block.address] = block.position;
           file.packet.length = std::max(file.packet.length, block.address + POOL.NWR);
           return true;
         }) > 0;
}

}  // namespace

// --- opening --------------------------------------------------------------------------------

int keepFile(std::int64_t number, std::string_view name, bool isForReading) {
  MdFileEntry& file = fileNumbered(number);
  FileSaving& saving = file.saving;
  saving = {};
  saving.path = uniqueFileName(name);
  std::error_code unknown;
  if (POOL.NWR <= 0 || !std::filesystem::is_regular_file(saving.path, unknown)) return 0;
  (isForReading ? saving.isWatched : saving.isKept) = true;
  saving.output = factsOfOutput(saving.path);
  saving.savedWords = std::max<std::int64_t>(file.packet.length, 0);
  saving.number = saving.savedNumber = savingNumberOnDisk(file.packet.handle);

  if (firstOfChain(number) != number) {
    takeStamp(file, isForReading);
    return 0;
  }
  const ExactOpen how = isForReading ? ExactOpen::ReadOnly : ExactOpen::ReadWrite;
  for (int tries = 0;; ++tries) {
    // While another program puts its changes in place, this one waits.
    constexpr int mostTries = 6000;
    constexpr std::chrono::milliseconds pause(10);
    const bool isHeld = isForReading && CioIsHeld(file.packet.handle);
    takeStamp(file, isHeld);
    saving.found = findChanges(saving.path, file.packet.handle, how);
    if (saving.found.errorNumber != 0) return saving.found.errorNumber;
    // Where the file system has no locks, this is the one that tells.
    if (saving.found.isInUse && !isForReading) {
      closeWordFile(saving.found.handle);
      return EAGAIN;
    }
    switch (saving.found.kind) {
      case ChangesFound::None:
        // Of a command that came to no end.
        return isForReading ? 0 : removeIncomplete(saving.path);
      case ChangesFound::OfOtherState:
      case ChangesFound::OfStranger: {
        const int failure = isForReading ? 0 : moveAside(saving.path);
        const std::string_view ending = isForReading ? "" : asideEnding;
        if (!isHeld && failure == 0)
          reportUnused(saving.found, changeFileName(saving.path).append(ending));
        return failure;
      }
      case ChangesFound::Damaged:
      case ChangesFound::Complete:
        break;
    }
    if (!isHeld) break;
    closeWordFile(saving.found.handle);
    if (tries == mostTries) return EAGAIN;
    std::this_thread::sleep_for(pause);
  }
  if (saving.found.kind == ChangesFound::Damaged) return EBADMSG;
  saving.changeFile = std::exchange(saving.found.handle, -1);
  saving.changeWords = saving.found.words;
  saving.isDecided = true;
  saving.output = {};  // somebody may have given the command that was interrupted
  (void)takeWaitingBlocks(saving, 0, file);
  return 0;
}

namespace {

std::int64_t placeInChain(std::int64_t number) {
  const std::vector<std::int64_t> chain = chainOf(firstOfChain(number));
  return std::ranges::find(chain, number) - chain.begin();
}

}  // namespace

bool fitsChain(std::int64_t number) {
  const MdFileEntry& file = fileNumbered(number);
  const FileSaving& first = savingOf(firstOfChain(number));
  return first.isDecided ? fitsChanges(first.found, placeInChain(number), file.packet.handle,
                                       file.saving.number)
                         : file.saving.number == first.number;
}

bool takeInterruptedBlocks(std::int64_t number) {
  return takeWaitingBlocks(savingOf(firstOfChain(number)), placeInChain(number),
                           fileNumbered(number));
}

int finishInterruptedSaving(std::int64_t number) {
  const std::int64_t firstNumber = firstOfChain(number);
  FileSaving& first = savingOf(firstNumber);
  if (!first.isKept) return 0;
  for (const std::int64_t member : chainOf(firstNumber)) {
    std::error_code ignored;
    std::filesystem::remove(newBackupName(savingOf(member).path), ignored);
  }
  if (!first.isDecided) return 0;
  if (!first.found.blocks.empty()) return ENOENT;  // an extension is missing
  // Who was interrupted may not have brought it to the disk.
  if (const int failure = commitFile(first.changeFile); failure != 0) return failure;
  if (const int failure = CioCommitNames(first.path); failure != 0) return failure;
  if (const int failure = putInPlace(firstNumber); failure != 0) return failure;
  say(asNote,
      {"NOTE: THE LAST COMMAND ON THIS DATA BASE WAS INTERRUPTED, IT IS COMPLETE NOW:", "{}"},
      first.path);
  return 0;
}

void cutFreeEnd(std::int64_t number) {
  const MdFileEntry& file = fileNumbered(number);
  const FileSaving& saving = file.saving;
  const bool isSaved = saving.isKept && saving.isOnDisk && !saving.isDecided &&
                       !saving.isChangedByOthers && saving.changeFile < 0 &&
                       saving.changedBlocks.empty();
  // Without a lock another program may be writing there.
  if (!isSaved || !file.packet.isLocked || file.extensionLink > 0 || firstOfChain(number) != number)
    return;
  const std::int64_t end = endOfDataOnDisk(file.packet.handle);
  if (end > 0) (void)CioCut(file.packet.handle, (end + POOL.NWR - 1) / POOL.NWR * POOL.NWR);
}

void forgetSaving(std::int64_t number) {
  FileSaving& saving = savingOf(number);
  if (saving.isKept && !saving.isDecided) {
    (void)removeChangeFile(saving);  // nobody uses one that is not decided
  }
  closeWordFile(saving.changeFile);
  saving = {};
  forgetScratch(fileNumbered(number));
}

// --- transfers ------------------------------------------------------------------------------

TransferPlace placeToRead(std::int64_t number, std::int64_t address, std::int64_t words) {
  const MdFileEntry& file = fileNumbered(number);
  if (file.isScratch) return placeToReadScratch(file, address, words);
  const auto& changed = file.saving.changedBlocks;
  const TransferPlace inFile{file.packet.handle, address, words};
  if (changed.empty()) return inFile;
  auto next = changed.upper_bound(address);
  if (next != changed.begin()) {
    const auto& [start, position] = *std::prev(next);
    const std::int64_t offset = address - start;
    if (offset < POOL.NWR) {
      return {savingOf(firstOfChain(number)).changeFile, position + offset,
              std::min(words, POOL.NWR - offset)};
    }
  }
  return next == changed.end()
             ? inFile
             : TransferPlace{file.packet.handle, address, std::min(words, next->first - address)};
}

TransferPlace placeToWrite(std::int64_t number, std::int64_t address, std::int64_t words) {
  MdFileEntry& file = fileNumbered(number);
  if (file.isScratch) return placeToWriteScratch(file, address, words);
  const TransferPlace inFile{file.packet.handle, address, words};
  if (!file.saving.isKept) return inFile;
  const std::int64_t first = firstOfChain(number);
  FileSaving& chain = savingOf(first);
  if (chain.isDecided) {  // what was decided comes first
    if (const int failure = putInPlace(first); failure != 0) return {-1, 0, 0, failure};
  }
  if (chain.isChangedByOthers) return {-1, 0, 0, ESTALE};
  if (chain.savedWords > 0 && chain.changeFile < 0) {
    if (const int failure = beginChanges(first); failure != 0) return {-1, 0, 0, failure};
  }
  if (address >= file.saving.savedWords) return inFile;
  if (address % POOL.NWR != 0 || words < POOL.NWR) return {-1, 0, 0, EINVAL};
  const auto found = file.saving.changedBlocks.find(address);
  return {chain.changeFile,
          found != file.saving.changedBlocks.end() ? found->second : chain.changeWords, POOL.NWR};
}

void noteWritten(std::int64_t number, std::int64_t address, const TransferPlace& place,
                 int errorNumber) {
  MdFileEntry& file = fileNumbered(number);
  if (!file.saving.isKept && !file.isScratch) return;
  if (errorNumber != 0) {
    file.saving.failure = errorNumber;
    return;
  }
  if (file.isScratch) {
    file.saving.isOnDisk = false;
    return noteWrittenScratch(file, address, place);
  }
  if (place.handle == file.packet.handle) {
    file.saving.isOnDisk = false;
    if (!file.packet.isLocked) file.saving.stamp = CioStamp(place.handle);
    return;
  }
  FileSaving& chain = savingOf(firstOfChain(number));
  file.saving.changedBlocks[address] = place.address;
  chain.changeWords = std::max(chain.changeWords, place.address + place.words);
}

bool wasChangedByOthers(std::int64_t number) {
  if (!savingOf(number).isWatched) return false;
  // The files of a chain belong to one state: a change of any is one of all.
  const std::int64_t first = firstOfChain(number);
  const std::vector<std::int64_t> chain = chainOf(first);
  const std::string& path = savingOf(first).path;
  bool isChanged = false;
  for (std::size_t place = 0; place < chain.size() && !isChanged; ++place) {
    isChanged = savingOf(chain[place]).isWatched && !isAsItWasOpened(chain[place], place, path);
  }
  if (!isChanged) return false;
  savingOf(first).isChangedByOthers = true;
  say(asError,
      {"ERROR: THE DATA BASE WAS CHANGED BY ANOTHER PROGRAM SINCE IT WAS OPENED.",
       "       OPEN IT AGAIN TO READ WHAT IT HOLDS NOW.", "FILE NAME = {}"},
      path);
  return true;
}

std::int64_t nextWrittenWord(std::int64_t number, std::int64_t address) {
  const MdFileEntry& file = fileNumbered(number);
  const std::int64_t next = CioNextWritten(file.packet.handle, address);
  if (file.isScratch) {  // a block that stands beside may have a hole in its own place
    const TransferPlace place =
        placeToReadScratch(file, address, std::max<std::int64_t>(next - address, 1));
    return place.handle == file.packet.handle ? std::min(next, address + place.words) : address;
  }
  const auto& changed = file.saving.changedBlocks;
  auto block = changed.upper_bound(address);
  if (block != changed.begin() && std::prev(block)->first + POOL.NWR > address) return address;
  return block == changed.end() ? next : std::min(next, block->first);
}

// --- saving ---------------------------------------------------------------------------------

std::string newBackupName(std::string_view path) { return std::string(path) + ".newbak"; }

std::int64_t firstOfChain(std::int64_t number) {
  for (std::size_t steps = 0; steps < MDFILES.entries.size(); ++steps) {
    const auto before =
        std::ranges::find(MDFILES.entries, entryLength * number, &MdFileEntry::extensionLink);
    if (before == MDFILES.entries.end()) break;
    number = before - MDFILES.entries.begin() + 1;
  }
  return number;
}

int saveChain(std::int64_t number) {
  const std::int64_t first = firstOfChain(number);
  FileSaving& saving = savingOf(first);
  if (!saving.isKept) return 0;
  const std::vector<std::int64_t> chain = chainOf(first);
  if (!saving.isDecided) {
    bool hasChanges = false;
    for (const std::int64_t member : chain) {
      FileSaving& file = savingOf(member);
      if (file.isIncomplete) return file.failure != 0 ? file.failure : EIO;
      hasChanges = hasChanges || !file.changedBlocks.empty();
    }
    // What the changed blocks will lead to is on the disk before them.
    for (const std::int64_t member : chain) {
      FileSaving& file = savingOf(member);
      if (file.isOnDisk) continue;
      int failure = commitFile(fileNumbered(member).packet.handle);
      if (failure == 0 && file.savedWords == 0) failure = CioCommitNames(file.path);
      if (failure != 0) return failure;
      file.isOnDisk = true;
    }
    if (hasChanges) {
      // Without locks another program may have written meanwhile.
      const bool isShared = std::ranges::any_of(
          chain, [](std::int64_t member) { return !fileNumbered(member).packet.isLocked; });
      int failure = isShared ? checkForOthers(first) : 0;
      if (failure == 0) failure = decide(first);
      if (failure != 0) return failure;
    }
  }
  if (saving.isDecided) {
    if (const int failure = putInPlace(first); failure != 0) return failure;
  } else if (const int failure = removeChangeFile(saving); failure != 0) {
    return failure;
  }
  for (const std::int64_t member : chain) {
    FileSaving& file = savingOf(member);
    file.savedWords = (CioStamp(fileNumbered(member).packet.handle).bytes + 7) / 8;
    file.failure = 0;
  }
  takeStamps(first);
  return 0;
}

void giveUpChanges(std::int64_t number) {
  const std::int64_t first = firstOfChain(number);
  FileSaving& saving = savingOf(first);
  if (!saving.isKept || saving.isDecided) return;
  // What another program has written since is not touched.
  const bool isOurs = !std::exchange(saving.isChangedByOthers, false);
  // A commit that failed may have brought all of the change file to the disk: it must be gone
  // before what it leads to goes.
  if (saving.changeFile >= 0) {
    const bool isEmpty = CioCut(saving.changeFile, 0) == 0 && commitFile(saving.changeFile) == 0;
    if (removeChangeFile(saving) != 0 && !isEmpty) return;
  }
  for (const std::int64_t member : chainOf(first)) {
    FileSaving& file = savingOf(member);
    const std::int64_t savedBlocks = (file.savedWords + POOL.NWR - 1) / POOL.NWR;
    if (isOurs && !file.isOnDisk && savedBlocks > 0)
      (void)CioCut(fileNumbered(member).packet.handle, savedBlocks * POOL.NWR);
    file.changedBlocks.clear();
    file.isOnDisk = true;
    if (!isOurs) file.output = {};
  }
}

}  // namespace quandel
